/** A pet on the layer shell: its helper process, which starts again when it ends, and all that passes between the two. */
import type { ChildProcess } from 'node:child_process';
import { rmSync } from 'node:fs';
import { noPlaceHere } from '../../protocol/layer-shell';
import { petMenuClose } from '../../protocol/pet-page';
import type { Log } from '../log';
import type { OffscreenWindow, Point, PointerTouch, Size } from '../platform';
import { createFrameStream } from './frame-stream';
import { type HelperLine, openHelperLine } from './helper-line';
import {
  createWaylandMessageDecoder,
  encodeHide,
  encodeMove,
  encodeShow,
  mapPointerButton,
  mapPointerCoordinates,
  type WaylandHelperMessage,
} from './wayland-layer-protocol';

export interface LayerShellSurface {
  /** No helper can show the pet. By then everything of the surface has ended. */
  onFatal?: () => void;
}

type Deps = {
  offscreen: OffscreenWindow;
  position: Point;
  socketPath: string;
  log: Log;
  /** One that somebody else has written knows of no pixels but the desktop's. */
  isOwnHelper: boolean;
  /** None where it can't be launched. */
  spawnHelper(size: Size, position: Point): ChildProcess | undefined;
};

/** Exits that are answered with another start; one more without a stable run in between is fatal. */
const MAX_RESTARTS = 2;
const STARTUP_TIMEOUT_MS = 10_000;
const STABLE_RUNTIME_MS = 30_000;
/** A place that is in no page. */
const outside: Point = { x: -1, y: -1 };

/** None where the helper can't be launched. */
export function startLayerShellSurface(deps: Deps): LayerShellSurface | undefined {
  const { offscreen, socketPath, log, isOwnHelper, spawnHelper } = deps;
  const { width, height } = offscreen.window.getBounds();
  const surface: LayerShellSurface = {};
  const decoder = createWaylandMessageDecoder();
  let position = { ...deps.position };
  let visible = true;
  let helper: ChildProcess | undefined;
  let line: HelperLine | undefined;
  let ready = false;
  let destroyed = false;
  let leftButtonDown = false;
  let restartCount = 0;
  let startupTimer: NodeJS.Timeout | undefined;
  let stabilityTimer: NodeJS.Timeout | undefined;
  const frames = createFrameStream({
    offscreen,
    log,
    isSharp: isOwnHelper,
    isHeld: () => leftButtonDown,
    write: frame => line?.writeFrame(frame),
  });

  function launch(): boolean {
    helper = spawnHelper({ width, height }, position);
    if (!helper) return false;
    helper.once('exit', restart);
    line = openHelperLine({ socketPath, log, heard: handleIncoming });
    if (!visible) line.write(encodeHide());
    startupTimer = setTimeout(() => {
      log.debug('pet.wayland', 'helper did not become ready in time');
      fatal();
    }, STARTUP_TIMEOUT_MS);
    return true;
  }

  function restart(exitCode: number | null): void {
    if (destroyed) return;
    if (exitCode === noPlaceHere) {
      fatal();
      return;
    }
    clearTimers();
    restartCount++;
    if (restartCount > MAX_RESTARTS) {
      log.error('pet.wayland', 'helper kept failing; giving up on layer-shell', { socketPath, restartCount });
      fatal();
      return;
    }
    log.info('pet.wayland', 'helper exited; restarting layer-shell surface', { socketPath, restartCount });
    line?.close();
    ready = leftButtonDown = false;
    decoder.reset();
    removeSocket();
    if (launch()) return;
    log.error('pet.wayland', 'helper restart failed', { socketPath });
    fatal();
  }

  function handleIncoming(chunk: Buffer): void {
    const { messages, diagnostics, fatal: isFatal } = decoder.push(chunk);
    for (const { severity, message } of diagnostics)
      if (severity === 'fatal') log.error('pet.wayland', 'helper protocol fatal', { message });
      else log.debug('pet.wayland', 'helper protocol diagnostic', { message });
    if (isFatal) fatal();
    else for (const message of messages) obey(message);
  }

  function obey(message: WaylandHelperMessage): void {
    if (message.type === 'ready') handleReady();
    else if (message.type === 'position') handlePositionUpdate(message);
    else if (message.kind === 'leave') handleLeave(message);
    else if (message.kind !== 'enter') handlePointer(message.kind, message, message.button);
  }

  function handleLeave(message: Point): void {
    // No click beside the pet ever reaches its page, which would close the menu.
    offscreen.window.page.send(petMenuClose);
    const { globalX, globalY } = placesOf(message);
    // Otherwise the page would show for good what it shows under the pointer.
    if (!leftButtonDown)
      offscreen.touch({ kind: 'move', button: 'left', at: outside, pointer: { x: globalX, y: globalY } });
  }

  function handleReady(): void {
    if (ready) return;
    ready = true;
    clearTimers();
    stabilityTimer = setTimeout(() => {
      restartCount = 0;
      log.debug('pet.wayland', 'helper runtime considered stable');
    }, STABLE_RUNTIME_MS);
    log.info('pet.wayland', 'helper surface ready (layer-shell configured)');
    frames.attach();
  }

  function handlePointer(kind: PointerTouch['kind'], { x, y }: Point, code: number): void {
    const { button, isPrimary } = mapPointerButton(code);
    if (isPrimary && kind !== 'move') leftButtonDown = kind === 'press';
    const at = placesOf({ x, y });
    offscreen.touch({
      kind,
      button,
      at: { x: at.logicalX, y: at.logicalY },
      pointer: { x: at.globalX, y: at.globalY },
    });
  }

  const placesOf = ({ x, y }: Point) =>
    mapPointerCoordinates(x, y, line?.frameOffset() ?? { x: 0, y: 0 }, position);

  /** The helper moves its surface itself while the pet is in the hand. */
  function handlePositionUpdate({ x, y }: Point): void {
    if (x === position.x && y === position.y) return;
    position = { x, y };
    offscreen.moved(position);
  }

  function fatal(): void {
    if (destroyed) return;
    end();
    log.error('pet.wayland', 'layer-shell backend fatal; falling back', { socketPath });
    surface.onFatal?.();
  }

  function end(isWanted = false): void {
    destroyed = true;
    clearTimers();
    frames.stop();
    line?.close(isWanted);
    helper?.kill();
    removeSocket();
  }

  function clearTimers(): void {
    clearTimeout(startupTimer);
    clearTimeout(stabilityTimer);
  }

  /** A killed helper leaves it, and the next one couldn't listen. */
  const removeSocket = () => rmSync(socketPath, { force: true });

  if (!launch()) return undefined;
  offscreen.showOn({
    move({ x, y }) {
      position = { x, y };
      line?.write(encodeMove(x, y));
    },
    show() {
      frames.expectPicture();
      if (visible) return;
      visible = true;
      line?.write(encodeShow());
    },
    hide() {
      if (!visible) return;
      visible = false;
      line?.write(encodeHide());
    },
    destroy() {
      if (!destroyed) end(true);
    },
  });
  return surface;
}
