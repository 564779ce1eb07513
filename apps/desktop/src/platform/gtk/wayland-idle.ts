/** KDE, sway and others say that nobody touches the machine only to Wayland clients, and only after some time. */
import { connectToWayland, firstObject } from './wayland-client';

export interface IdleWatch {
  /** 0 until nobody has touched it for as long as was asked. Nothing where the compositor doesn't tell. */
  idleSeconds(): number | undefined;
}

const [seat, notifier, notification] = [firstObject, firstObject + 1, firstObject + 2];

/** How each wants to be asked for the same two events. */
const notifiers: Record<string, (fromMs: number) => [operation: number, ...words: number[]]> = {
  ext_idle_notifier_v1: fromMs => [1, notification, fromMs, seat],
  org_kde_kwin_idle: fromMs => [0, notification, seat, fromMs],
};

export function watchIdle(path: string, fromMs = 60_000): IdleWatch {
  let bindSeat: ((object: number) => void) | undefined;
  let bindNotifier: (() => void) | undefined;
  let isTold = false;
  let idleSince: number | undefined;

  const { socket, send } = connectToWayland(path, {
    offered(name, bind) {
      if (isTold) return;
      const ask = notifiers[name];
      if (name === 'wl_seat') bindSeat ??= bind;
      if (ask)
        bindNotifier = () => {
          bind(notifier);
          send(notifier, ...ask(fromMs));
        };
      if (!bindSeat || !bindNotifier) return;
      bindSeat(seat);
      bindNotifier();
      isTold = true;
    },
    heard(object, operation) {
      if (object === notification) idleSince = operation === 0 ? Date.now() - fromMs : undefined;
    },
  });
  socket.on('error', () => {});
  socket.on('close', () => {
    isTold = false;
  });

  return {
    idleSeconds() {
      if (!isTold) return undefined;
      return idleSince === undefined ? 0 : (Date.now() - idleSince) / 1000;
    },
  };
}
