/** What the X server tells by itself, so that nobody has to ask while nothing happens. */
import x11, { type SyncExtension } from 'x11';
import type { ReportFailure } from '../emitter';
import type { Size, Stop } from '../platform';
import { watchLock } from './lock-window';
import { answerTo, numbers, type XConnection, xConnection } from './x-connection';

export interface X11Watch {
  whenPointerMoves(listener: () => void): Stop;
  /** Another program's window has come to stand above one of this program's companions. */
  onRestacked(listener: () => void): Stop;
}

/** The time since the pointer's last move, in milliseconds; device 2 stands for all pointers together. */
const pointerRestCounter = 'DEVICEIDLETIME 2';
const shortestRestMs = 5;

type Deps = {
  ownPid(): number | undefined;
  /** A panel came, went or changed its size. */
  workAreaChanged(): void;
  /** In the display's own pixels. */
  coversMonitor(size: Size): boolean;
  screenLocked(isLocked: boolean): void;
  /** Hears why it is deaf: without a connection or the counter, no listener is ever called. */
  report: ReportFailure;
};

export function createX11Watch({
  ownPid,
  workAreaChanged,
  coversMonitor,
  screenLocked,
  report,
}: Deps): X11Watch {
  const pointerListeners = new Set<() => void>();
  const coverListeners = new Set<() => void>();
  let setPointerAlarm = (_listen: boolean) => {};

  async function watchPointer({ client }: XConnection): Promise<void> {
    const sync = await answerTo<SyncExtension>(reply => client.require('sync', reply));
    const counters = await answerTo<{ counter: number; name: string }[]>(sync.ListSystemCounters);
    const counter = counters.find(({ name }) => name === pointerRestCounter)?.counter;
    if (counter === undefined) throw new Error(`The X server has no ${pointerRestCounter}`);
    const alarm = client.AllocID();
    const testType = sync.TestType.NegativeTransition;
    sync.CreateAlarm(alarm, { counter, valueType: 0, value: shortestRestMs, testType, delta: 0, events: 0 });
    setPointerAlarm = listen => sync.ChangeAlarm(alarm, { events: listen ? 1 : 0 });
    if (pointerListeners.size > 0) setPointerAlarm(true);
    client.on('event', ({ name }) => name === 'AlarmNotify' && pointerMoved());
  }

  function pointerMoved(): void {
    setPointerAlarm(false);
    const listeners = [...pointerListeners];
    pointerListeners.clear();
    for (const listener of listeners) listener();
  }

  async function watchRoot(x: XConnection): Promise<void> {
    const { client, root, atom } = x;
    const [stacking, workArea, dock] = await Promise.all([
      atom('_NET_CLIENT_LIST_STACKING'),
      atom('_NET_WORKAREA'),
      atom('_NET_WM_WINDOW_TYPE_DOCK'),
    ]);
    let known = new Map<number, Promise<boolean>>();

    async function isCompanion(window: number): Promise<boolean> {
      const [[pid], types] = await Promise.all([
        numbers(window, '_NET_WM_PID'),
        numbers(window, '_NET_WM_WINDOW_TYPE'),
      ]);
      return pid === ownPid() && types.includes(dock);
    }

    /** The windows above the lowest companion. */
    async function covering(): Promise<string> {
      const stack = await numbers(root, '_NET_CLIENT_LIST_STACKING');
      known = new Map(stack.map(window => [window, known.get(window) ?? isCompanion(window)]));
      const companions = await Promise.all(known.values());
      const lowest = companions.indexOf(true);
      return stack.filter((_, at) => lowest >= 0 && at > lowest && !companions[at]).join();
    }

    // Listeners raise the companions, which changes the stacking again, and some window managers leave them below all
    // the same. So only another set of windows above them is told of, or this would never end.
    let lastCovering = '';
    async function lookAtCovering(): Promise<void> {
      if (coverListeners.size === 0) return;
      const now = await covering().catch(() => '');
      const isNews = now !== '' && now !== lastCovering;
      lastCovering = now;
      if (isNews) for (const listener of [...coverListeners]) listener();
    }
    client.on('event', ({ name, atom }) => {
      if (name === 'PropertyNotify' && atom === workArea) workAreaChanged();
      if (name === 'PropertyNotify' && atom === stacking) void lookAtCovering();
    });
    // Others have the window manager keep companions below the window that locks the screen.
    const hasPopups = !(await numbers(root, '_NET_SUPPORTED')).includes(workArea);
    if (hasPopups) watchLock(x, coversMonitor, screenLocked);
    const { PropertyChange, SubstructureNotify } = x11.eventMask;
    const eventMask = hasPopups ? PropertyChange | SubstructureNotify : PropertyChange;
    await answerTo<void>(reply => client.ChangeWindowAttributes(root, { eventMask }, reply));
    // Of what happened until now nobody has told.
    await lookAtCovering();
  }

  const deaf = (error: unknown) => report('the X server tells nothing', error);
  xConnection().then(x => {
    watchPointer(x).catch(deaf);
    watchRoot(x).catch(deaf);
  }, deaf);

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
      coverListeners.add(own);
      return () => coverListeners.delete(own);
    },
  };
}
