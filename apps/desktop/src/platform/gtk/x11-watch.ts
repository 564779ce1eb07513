/** What the X server tells by itself, so that nobody has to ask while nothing happens. */
import x11, { type SyncExtension, type XClient } from 'x11';
import type { Stop } from '../platform';

export interface X11Watch {
  whenPointerMoves(listener: () => void): Stop;
  onRestacked(listener: () => void): Stop;
  stop(): void;
}

/** The time since the pointer's last move, in milliseconds; device 2 stands for all pointers together. */
const pointerRestCounter = 'DEVICEIDLETIME 2';
const shortestRestMs = 5;

/** `failed` hears why it is deaf: without a connection or the counter, no listener is ever called. */
export function createX11Watch(display: string | undefined, failed: (error: unknown) => void): X11Watch {
  const pointerListeners = new Set<() => void>();
  const stackingListeners = new Set<() => void>();
  let setPointerAlarm = (_listen: boolean) => {};
  let client: XClient | undefined;

  function watchPointer(x: XClient, sync: SyncExtension): void {
    sync.ListSystemCounters((error, counters) => {
      const counter = counters?.find(({ name }) => name === pointerRestCounter)?.counter;
      if (error || counter === undefined)
        return failed(error ?? new Error(`X11 has no ${pointerRestCounter}`));
      const alarm = x.AllocID();
      const testType = sync.TestType.NegativeTransition;
      sync.CreateAlarm(alarm, {
        counter,
        valueType: 0,
        value: shortestRestMs,
        testType,
        delta: 0,
        events: 0,
      });
      setPointerAlarm = listen => sync.ChangeAlarm(alarm, { events: listen ? 1 : 0 });
      if (pointerListeners.size > 0) setPointerAlarm(true);
    });
  }

  function watchStacking(x: XClient, root: number): void {
    x.InternAtom(false, '_NET_CLIENT_LIST_STACKING', (error, stacking) => {
      if (error) return failed(error);
      const eventMask = x11.eventMask.PropertyChange;
      x.ChangeWindowAttributes(root, { eventMask }, error => !error || failed(error));
      x.on('event', ({ name, atom }) => {
        if (name === 'PropertyNotify' && atom === stacking)
          for (const listener of [...stackingListeners]) listener();
      });
    });
  }

  client = x11.createClient({ ...(display && { display }), shm: false }, (error, connected) => {
    if (error) return failed(error);
    const x = connected.client;
    watchStacking(x, connected.screen[0]!.root);
    x.require('sync', (error, sync) => (error ? failed(error) : watchPointer(x, sync)));
    x.on('event', ({ name }) => {
      if (name !== 'AlarmNotify') return;
      setPointerAlarm(false);
      const listeners = [...pointerListeners];
      pointerListeners.clear();
      for (const listener of listeners) listener();
    });
  });
  client.on('error', failed);

  return {
    whenPointerMoves(listener) {
      const once = () => listener();
      pointerListeners.add(once);
      setPointerAlarm(true);
      return () => {
        if (pointerListeners.delete(once) && pointerListeners.size === 0) setPointerAlarm(false);
      };
    },
    onRestacked(listener) {
      const own = () => listener();
      stackingListeners.add(own);
      return () => stackingListeners.delete(own);
    },
    stop: () => client?.stream?.destroy(),
  };
}
