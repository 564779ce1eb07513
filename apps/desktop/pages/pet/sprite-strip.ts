/** Shows a plugin's strip of frames in place of the pet. */
import type { PageHost } from '../../protocol/bridge';
import { petSpriteOverride, type SpriteStrip } from '../../protocol/pet-page';

const defaultFps = 8;
const mostFps = 30;

export function showSpriteStrips(host: PageHost, changed: () => void): void {
  let shown: HTMLElement | undefined;
  /** The latest wish: a picture that is ready too late is dropped. */
  let wanted: SpriteStrip | null = null;

  host.on(petSpriteOverride, strip => {
    wanted = strip;
    // No strip, or one from anywhere but a file, takes away what is shown.
    if (!strip?.fileUrl.startsWith('file://')) return show(undefined);
    const picture = new Image();
    picture.onload = () => {
      // Compares the object itself, so even a repeated wish for the same file makes the earlier
      // load count for nothing.
      if (wanted === strip) show(createStrip(picture, strip));
    };
    picture.onerror = () => {
      if (wanted === strip) show(undefined);
    };
    picture.src = strip.fileUrl;
  });

  function show(strip: HTMLElement | undefined): void {
    shown?.remove();
    shown = strip;
    if (strip) document.querySelector('.pet-shell')?.append(strip);
    changed();
  }
}

function createStrip({ naturalWidth, naturalHeight }: HTMLImageElement, strip: SpriteStrip): HTMLElement {
  // Without sizes, frames are squares as high as the picture: 640 by 128 gives five frames of 128.
  const { frameWidth: width = naturalHeight, frameHeight: height = naturalHeight } = strip;
  const frames = Math.max(1, Math.floor(naturalWidth / width));
  // Missing or 0 becomes 8; others are kept within 1 to 30.
  const fps = Math.min(Math.max(strip.fps || defaultFps, 1), mostFps);
  const element = document.createElement('div');
  element.className = 'plugin-sprite-override';
  // A double quote in the address would end the CSS string early, so it is encoded.
  Object.assign(element.style, {
    width: `${width}px`,
    height: `${height}px`,
    marginLeft: `${-width / 2}px`,
    backgroundImage: `url("${strip.fileUrl.replaceAll('"', '%22')}")`,
    backgroundSize: `${naturalWidth}px ${naturalHeight}px`,
  });
  // Moves the picture left by one frame per step. Five frames of 128 at 8 a second take 625 ms and
  // stand at 0, -128 and so on to -512; -640 is only the end point.
  element.animate(
    { backgroundPosition: ['0px 0px', `${-frames * width}px 0px`] },
    {
      duration: (frames / fps) * 1000,
      easing: `steps(${frames})`,
      iterations: strip.loop === false ? 1 : Number.POSITIVE_INFINITY,
    },
  );
  return element;
}
