/** Short lines of plugins in the corner of the screen, one above the other. Each goes by itself, whatever its plugin does. */
import { join } from 'node:path';
import type { ToastContent } from '../../../../protocol/toast';
import { getActiveLocale } from '../../../i18n';
import { areaOf, overlap } from '../../../motion';
import { type PetWindows, textSizeOnPets } from '../../../pet-window';
import { createWatch, type DesktopWindow, type Platform, type Rect } from '../../../platform';
import type { PluginToast } from '../../capabilities';
import type { MayAppear } from '../waiting-room';

const size = { width: 300, height: 64 };
const margin = 16;
/** Round what is seen of a toast. */
const edge = 4;
const gap = 8;
const usualMs = 4000;
const lookEveryMs = 2000;
/** Each takes some megabytes, and while nobody is there, none goes. Who comes back finds the latest. */
const most = 6;
/** KDE shows its own notifications in this corner, over everything else. */
const desktopsCorner = /\bKDE\b/.test(process.env.XDG_CURRENT_DESKTOP ?? '')
  ? { width: 380, height: 260 }
  : undefined;

/** Settles when the toast is seen, or can't be shown. */
export function createToasts(
  { app, windows, displays, session }: Pick<Platform, 'app' | 'windows' | 'displays' | 'session'>,
  { keepAmongPets, whatPetsNeed }: Pick<PetWindows, 'keepAmongPets' | 'whatPetsNeed'>,
  { mayAnythingAppear, subscribeMayAnythingAppear }: MayAppear,
) {
  const watch = createWatch(session);
  watch.start();
  /** Rows that are taken, from the bottom up. */
  const taken = new Set<number>();
  /** Oldest first. */
  const open = new Set<DesktopWindow>();

  /** In the corner, or as near as pets leave room for it: beside them rather than above. */
  function findPlace(textSize: number): { row: number; bounds: Rect } {
    const { workArea } = displays.nearestTo(displays.pointer());
    const width = Math.round(size.width * textSize);
    const height = Math.round(size.height * textSize);
    const [right, bottom] = [workArea.x + workArea.width, workArea.y + workArea.height];
    const inTheWay = whatPetsNeed();
    if (desktopsCorner)
      inTheWay.push({
        ...desktopsCorner,
        x: right - desktopsCorner.width,
        y: bottom - desktopsCorner.height,
      });
    const boundsIn = (row: number): Rect => ({
      x: right - width - margin,
      y: bottom - height - margin - row * (height + gap),
      width,
      height,
    });
    const besideAll = (bounds: Rect): Rect | undefined => {
      const next = inTheWay.find(box => areaOf(overlap(box, bounds)) > 0);
      if (!next) return bounds;
      const x = Math.floor(next.x) - gap - width;
      return x < workArea.x ? undefined : besideAll({ ...bounds, x });
    };
    const inView = Math.floor((workArea.height - margin) / (height + gap));
    const free = Array.from({ length: inView + 2 * taken.size + 1 }, (_, row) => row).filter(
      row => row >= taken.size && !taken.has(row),
    );
    for (const row of free) {
      const bounds = row < inView && besideAll(boundsIn(row));
      if (bounds) return { row, bounds };
    }
    const [row] = free as [number];
    return { row, bounds: boundsIn(row) };
  }

  return async ({ text, tone = 'info', durationMs = usualMs }: PluginToast): Promise<void> => {
    const [oldest] = open;
    if (open.size === most) oldest?.destroy();
    const textSize = textSizeOnPets(displays.textSize());
    const { row, bounds } = findPlace(textSize);
    taken.add(row);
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
        zoom: textSize,
      },
    });
    open.add(window);
    let timer: NodeJS.Timeout | undefined;
    const after = (ms: number, act: () => void) => {
      timer = setTimeout(act, ms).unref();
    };
    const stopMinding = subscribeMayAnythingAppear(() => mayAnythingAppear() || window.destroy());
    window.on('closed', () => {
      clearTimeout(timer);
      stopMinding();
      taken.delete(row);
      open.delete(window);
    });

    /** Whoever was away meanwhile finds it, and has all of its time. */
    async function end(): Promise<void> {
      if (await watch.isSomebodyThere()) window.destroy();
      else if (!window.isDestroyed()) after(lookEveryMs, awaitSomebody);
    }
    async function awaitSomebody(): Promise<void> {
      const isThere = await watch.isSomebodyThere();
      if (!window.isDestroyed()) after(isThere ? durationMs : lookEveryMs, isThere ? end : awaitSomebody);
    }

    // What lies below can be used meanwhile.
    window.setClickThrough(true);
    // They stand in the corner where the user's own pet begins.
    keepAmongPets(window, 'toast');
    try {
      await window.page.loadFile(join(app.paths.application, 'dist/renderer/desktop/toast.html'));
      window.showInactive();
      after(durationMs, end);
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
