/**
 * Keeps a pet out of the taskbar, the pager and the window switcher. A window manager reads a window's state as it maps
 * it and from then on listens to messages only, so the hints are written before the window is shown, asked for again
 * once it is mapped, and checked.
 */
import x11, { type Reply, type XClient, type XDisplay } from 'x11';
import type { Log } from '../log';

export const petWindowStateAtoms = ['_NET_WM_STATE_SKIP_TASKBAR', '_NET_WM_STATE_SKIP_PAGER'] as const;
/** Asked for always, expected only of window managers that know it. */
export const optionalPetWindowStateAtoms = ['_KDE_NET_WM_STATE_SKIP_SWITCHER'] as const;

/** For everything, from the connection to the last check. */
const x11ReadyTimeoutMs = 1200;
const longestPropertyRead = 1024;
const atomType = 4;
const addState = 1;
const fromApplication = 1;
const unmapped = 0;

export interface PetWindowX11MapLifecycle {
  /** The window may be shown. Rejects when the hints could not be written; it should be shown all the same. */
  readonly ready: Promise<void>;
  /** Settles when nothing more happens, whatever the outcome. */
  readonly finished: Promise<void>;
  cancel(): void;
}

export function beginPetWindowX11MapLifecycle(
  windowId: number,
  displayName: string | undefined,
  log: Log,
): PetWindowX11MapLifecycle {
  const display = localDisplay(displayName ?? ':0');
  const ready = promiseWithSettlers();
  const finished = promiseWithSettlers();
  // Whoever shows the window may have stopped waiting.
  ready.promise.catch(() => {});
  let isReady = false;
  let isOver = false;
  let client: XClient | undefined;

  /** Only the first end counts: success, a failure, the time limit or a cancel. */
  function end(error?: unknown): void {
    if (isOver) return;
    isOver = true;
    clearTimeout(timer);
    client?.stream?.destroy();
    if (error === undefined) ready.resolve();
    else if (!isReady) ready.reject(error);
    else
      log.error('pet.window', 'X11 map lifecycle failed after readiness', {
        windowId,
        error: messageOf(error),
      });
    finished.resolve();
  }

  const timer = setTimeout(
    () => end(new Error(`X11 map lifecycle timed out after ${x11ReadyTimeoutMs}ms`)),
    x11ReadyTimeoutMs,
  );

  async function run(xDisplay: XDisplay): Promise<void> {
    const x = xDisplay.client;
    const root = xDisplay.screen[0]!.root;
    const atom = (name: string) => reply<number>(done => x.InternAtom(false, name, done));
    const [state, supported, ...states] = (await Promise.all(
      ['_NET_WM_STATE', '_NET_SUPPORTED', ...petWindowStateAtoms, ...optionalPetWindowStateAtoms].map(atom),
    )) as [number, number, ...number[]];
    const standard = states.slice(0, petWindowStateAtoms.length);
    const optional = states.slice(petWindowStateAtoms.length);

    const mapped = promiseWithSettlers();
    let changed = promiseWithSettlers();
    x.on('event', event => {
      if (event.wid !== windowId) return;
      if (event.name === 'MapNotify') mapped.resolve();
      if (event.name === 'PropertyNotify' && event.atom === state) changed.resolve();
    });
    const { StructureNotify, PropertyChange } = x11.eventMask;
    await reply(done =>
      x.ChangeWindowAttributes(windowId, { eventMask: StructureNotify | PropertyChange }, done),
    );

    const required = [...standard, ...optional.filter(includedIn(await readAtoms(x, root, supported)))];
    const { mapState } = await reply<{ mapState: number }>(done => x.GetWindowAttributes(windowId, done));
    if (mapState === unmapped) {
      const existing = await readAtoms(x, windowId, state);
      const merged = [...new Set([...existing, ...states])];
      await reply(done => x.ChangeProperty(0, windowId, state, atomType, 32, merged, done));
      await x.sync();
      isReady = true;
      ready.resolve();
      const atoms = [...petWindowStateAtoms, ...optionalPetWindowStateAtoms];
      log.info('pet.window', 'Linux X11 MapNotify watcher ready', { windowId, atoms });
      await mapped.promise;
    }

    for (const [first = 0, second = 0] of [standard, optional])
      await reply(done =>
        x.SendClientMessage(root, windowId, state, 32, [addState, first, second, fromApplication], done),
      );
    await x.sync();
    for (;;) {
      changed = promiseWithSettlers();
      const current = await readAtoms(x, windowId, state);
      if (required.every(includedIn(current))) {
        log.info('pet.window', 'Linux X11 post-map state atoms verified', {
          windowId,
          verifiedRequiredAtoms: required,
          optionalKdeHintsPresent: optional.filter(includedIn(current)).length,
          note: 'Property presence does not confirm compositor UI behavior.',
        });
        return;
      }
      await changed.promise;
    }
  }

  client = x11.createClient({ display, shm: false }, (error, xDisplay) => {
    if (error) end(error);
    else if (isOver) xDisplay.client.stream?.destroy();
    else run(xDisplay).then(() => end(), end);
  });
  client.on('error', end);
  return { ready: ready.promise, finished: finished.promise, cancel: () => end() };
}

/** The connection never leaves the machine. */
function localDisplay(name: string): string {
  const { protocol, host, displayNum } = x11.parseDisplay(name);
  if (Number(displayNum) > 65_535 - 6000)
    throw new Error('X11 DISPLAY number is outside the supported port range');
  if (!['', 'localhost', '127.0.0.1', '::1'].includes(host))
    throw new Error('X11 shell exclusion refuses non-loopback TCP displays');
  if (!['', 'unix', 'local', 'tcp', 'inet', 'inet6'].includes(protocol))
    throw new Error(`Unsupported X11 display protocol: ${protocol}`);
  return name;
}

async function readAtoms(x: XClient, window: number, property: number): Promise<number[]> {
  const { type, format, bytesAfter, data } = await reply<{
    type: number;
    format: number;
    bytesAfter: number;
    data: Buffer;
  }>(done => x.GetProperty(0, window, property, 0, 0, longestPropertyRead, done));
  if (type === 0) return [];
  if (type !== atomType || format !== 32)
    throw new Error('_NET_WM_STATE has an unexpected property type or format');
  if (bytesAfter > 0) throw new Error('_NET_WM_STATE is too large or malformed; refusing to replace it');
  return Array.from({ length: data.length / 4 }, (_, at) => data.readUInt32LE(at * 4));
}

const reply = <T = void>(send: (done: Reply<T>) => void): Promise<T> =>
  new Promise((resolve, reject) =>
    send((error, value) => {
      if (error) reject(error);
      else resolve(value);
      return true;
    }),
  );

const includedIn = (atoms: readonly number[]) => (atom: number) => atoms.includes(atom);
const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));

function promiseWithSettlers() {
  let resolve!: () => void;
  let reject!: (error: unknown) => void;
  const promise = new Promise<void>((...settlers) => {
    [resolve, reject] = settlers;
  });
  return { promise, resolve, reject };
}
