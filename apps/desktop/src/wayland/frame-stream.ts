/** Turns the pictures of an off-screen window into frames for its helper, each of them only once. */
import type { Log } from '../log';
import type { Bitmap, OffscreenWindow, Stop } from '../platform';
import { cropTransparentFrame, type WaylandFrame } from './wayland-layer-protocol';

export interface FrameStream {
  /** Begins anew: what is seen now comes first. */
  attach(): void;
  /** The window is seen again. */
  expectPicture(): void;
  stop(): void;
}

type Deps = {
  offscreen: OffscreenWindow;
  log: Log;
  /** Whether the helper can show pictures with the screen's own pixels. */
  isSharp: boolean;
  /** The pointer holds the pet: captures would delay what it does. */
  isHeld(): boolean;
  write(frame: WaylandFrame): void;
};

const FRAME_POLL_MS = 33;
/** So long has the window to tell its first picture, before the page is captured instead. */
const FRAME_PROBE_MS = 1_200;

export function createFrameStream({ offscreen, log, isSharp, isHeld, write }: Deps): FrameStream {
  let last: WaylandFrame | undefined;
  let sent = 0;
  let skipped = 0;
  /** A window that isn't seen, or whose helper isn't ready, has none to tell. */
  let isExpected = false;
  let isCapturing = false;
  let probe: NodeJS.Timeout | undefined;
  let frameTimer: NodeJS.Timeout | undefined;
  let unsubscribe: Stop = () => {};

  function send(frame: WaylandFrame | undefined): void {
    if (!frame) return;
    if (last && isSame(last, frame)) {
      if (++skipped % 300 === 0) log.debug('pet.wayland', 'frame dedup', { sent, skipped });
      return;
    }
    last = frame;
    if (++sent % 60 === 0) log.debug('pet.wayland', 'frame sent', { sent, skipped });
    write(frame);
  }

  function expectPicture(): void {
    clearTimeout(probe);
    if (isExpected && offscreen.window.isVisible())
      probe = setTimeout(attachFallback, FRAME_PROBE_MS).unref();
  }

  function attachFallback(): void {
    log.debug('pet.wayland', 'no picture came; capturing the page instead');
    clearInterval(frameTimer);
    frameTimer = setInterval(capture, FRAME_POLL_MS).unref();
  }

  async function capture(): Promise<void> {
    const { window } = offscreen;
    if (isCapturing || isHeld() || !window.isVisible()) return;
    isCapturing = true;
    await window.page.capture().then(
      picture => isExpected && send(frameOf(picture)),
      () => {},
    );
    isCapturing = false;
  }

  function stop(): void {
    clearTimeout(probe);
    clearInterval(frameTimer);
    unsubscribe();
  }

  return {
    attach() {
      stop();
      log.debug('pet.wayland', 'frame streaming attached', { window: offscreen.window.id });
      last = undefined;
      sent = skipped = 0;
      isExpected = true;
      expectPicture();
      const frames = new Map<number, WaylandFrame | undefined>();
      unsubscribe = offscreen.onPicture((look, picture) => {
        isExpected = false;
        clearTimeout(probe);
        clearInterval(frameTimer);
        if (picture) frames.set(look, frameOf(picture));
        send(frames.get(look));
      }, isSharp);
    },
    expectPicture,
    stop,
  };
}

function frameOf(picture: Bitmap): WaylandFrame | undefined {
  const frame = cropTransparentFrame(picture.data, picture);
  return frame && { ...frame, scale: picture.scale };
}

/** The same pixels may have moved. */
const isSame = (one: WaylandFrame, other: WaylandFrame) =>
  one === other ||
  (one.scale === other.scale &&
    one.offsetX === other.offsetX &&
    one.offsetY === other.offsetY &&
    one.width === other.width &&
    Buffer.compare(one.bitmap, other.bitmap) === 0);
