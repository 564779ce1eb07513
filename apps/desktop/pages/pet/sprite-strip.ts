/** Shows a plugin's strip of square frames in place of the pet. */
import type { PageHost } from '../../protocol/bridge';
import { petSpriteOverride } from '../../protocol/pet-page';

type Strip = { fileUrl: string; fps?: number | undefined; loop?: boolean | undefined };

const defaultFps = 8;
const mostFps = 30;

export function showSpriteStrips(host: PageHost, changed: () => void): void {
  let shown: HTMLElement | undefined;
  /** The latest wish: a picture that is ready too late is dropped. */
  let wanted: Strip | null = null;

  host.on(petSpriteOverride, strip => {
    wanted = strip;
    if (!strip?.fileUrl.startsWith('file://')) return show(undefined);
    const picture = new Image();
    picture.onload = () => {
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

/** The picture's height is the side of a frame. */
function createStrip({ naturalWidth, naturalHeight: side }: HTMLImageElement, strip: Strip): HTMLElement {
  const frames = Math.max(1, Math.floor(naturalWidth / side));
  const fps = Math.min(Math.max(strip.fps || defaultFps, 1), mostFps);
  const element = document.createElement('div');
  element.className = 'plugin-sprite-override';
  Object.assign(element.style, {
    width: `${side}px`,
    height: `${side}px`,
    marginLeft: `${-side / 2}px`,
    backgroundImage: `url("${strip.fileUrl.replaceAll('"', '%22')}")`,
    backgroundSize: `${naturalWidth}px ${side}px`,
  });
  element.animate(
    { backgroundPosition: ['0px 0px', `${-frames * side}px 0px`] },
    {
      duration: (frames / fps) * 1000,
      easing: `steps(${frames})`,
      iterations: strip.loop === false ? 1 : Number.POSITIVE_INFINITY,
    },
  );
  return element;
}
