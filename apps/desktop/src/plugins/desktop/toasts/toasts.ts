/** Short lines of plugins in the corner of the screen, one above the other. Each goes by itself, whatever its plugin does. */
import { join } from 'node:path';
import type { ToastContent } from '../../../../protocol/toast';
import { getActiveLocale } from '../../../i18n';
import { areaOf, overlap } from '../../../motion';
import type { PetWindows } from '../../../pet-window';
import type { Platform, Rect } from '../../../platform';
import type { PluginToast } from '../../capabilities';
import type { MayAppear } from '../waiting-room';

const size = { width: 300, height: 64 };
const margin = 16;
/** Round what is seen of a toast. */
const edge = 4;
const gap = 8;
const usualMs = 4000;

/** Settles when the toast is seen, or can't be shown. */
export function createToasts(
  { app, windows, displays }: Pick<Platform, 'app' | 'windows' | 'displays'>,
  { keepBeforePets, whereThereIsToRead }: Pick<PetWindows, 'keepBeforePets' | 'whereThereIsToRead'>,
  { mayAnythingAppear, subscribeMayAnythingAppear }: MayAppear,
) {
  /** Places that are taken, from the bottom up. */
  const taken = new Set<number>();

  return async ({ text, tone = 'info', durationMs = usualMs }: PluginToast): Promise<void> => {
    const { workArea } = displays.nearestTo(displays.pointer());
    const boundsAt = (place: number): Rect => ({
      ...size,
      x: workArea.x + workArea.width - size.width - margin,
      y: workArea.y + workArea.height - size.height - margin - place * (size.height + gap),
    });
    const inView = Math.floor((workArea.height - margin) / (size.height + gap));
    const free = Array.from({ length: inView + 2 * taken.size + 1 }, (_, place) => place).filter(
      place => place >= taken.size && !taken.has(place),
    );
    const words = whereThereIsToRead();
    const coversNone = (place: number) => words.every(box => areaOf(overlap(box, boundsAt(place))) === 0);
    const place = free.find(place => place < inView && coversNone(place)) ?? (free[0] as number);
    taken.add(place);
    const bounds = boundsAt(place);
    const window = windows.create({
      title: 'Burrowly',
      kind: 'companion',
      focusable: false,
      isUndraggable: true,
      bounds: windows.letsClicksThrough ? bounds : withoutEdge(bounds),
      page: {
        script: 'toast',
        argument: { text, locale: getActiveLocale(), tone } satisfies ToastContent,
        processGroup: 'pets',
      },
    });
    const stopMinding = subscribeMayAnythingAppear(() => mayAnythingAppear() || window.destroy());
    window.on('closed', () => {
      stopMinding();
      taken.delete(place);
    });
    // What lies below can be used meanwhile.
    window.setClickThrough(true);
    // They stand in the corner where the user's own pet begins.
    keepBeforePets(window);
    try {
      await window.page.loadFile(join(app.paths.application, 'dist/renderer/desktop/toast.html'));
      window.showInactive();
      setTimeout(window.destroy, durationMs).unref();
    } catch {
      window.destroy();
    }
  };
}

const withoutEdge = ({ x, y, width, height }: Rect): Rect => ({
  x: x + edge,
  y: y + edge,
  width: width - 2 * edge,
  height: height - 2 * edge,
});
