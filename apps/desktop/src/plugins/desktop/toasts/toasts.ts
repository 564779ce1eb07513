/** Short lines of plugins in the corner of the screen, one above the other. Each goes by itself, whatever its plugin does. */
import { join } from 'node:path';
import { type ToastContent, toastSays } from '../../../../protocol/toast';
import { getActiveLocale } from '../../../i18n';
import { areaOf, overlap } from '../../../motion';
import { type PetWindows, textSizeOnPets } from '../../../pet-window';
import { createWatch, type Platform, type Rect } from '../../../platform';
import type { PluginToast } from '../../capabilities';
import type { MayAppear } from '../waiting-room';

const size = { width: 300, height: 64 };
const margin = 16;
/** Round what is seen of a toast. */
const edge = 4;
const gap = 8;
const usualMs = 4000;
const lookEveryMs = 2000;
/** Each takes nine megabytes, and while nobody is there, none goes. Who comes back finds the latest. */
const most = 3;
/** KDE shows its own notifications in this corner, over everything else. */
const desktopsCorner = /\bKDE\b/.test(process.env.XDG_CURRENT_DESKTOP ?? '')
  ? { width: 380, height: 260 }
  : undefined;

/** With the name of whoever says it, unless that came with the program. */
type SignedToast = PluginToast & { from?: string | undefined };

interface OpenToast {
  owner: string | undefined;
  /** In place of what it has said. */
  say(toast: SignedToast): void;
}

/** Settles when the toast is seen, or can't be shown. `owner` is its plugin, and nothing for the program's own words. */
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
  const open = new Set<OpenToast>();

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

  /** Of whoever has most of them, so that nobody's words push away all others. */
  function findOldest(): OpenToast | undefined {
    const all = [...open];
    const countOf = ({ owner }: OpenToast) => all.filter(other => other.owner === owner).length;
    return all.sort((one, other) => countOf(other) - countOf(one))[0];
  }

  return async (toast: SignedToast, owner?: string): Promise<void> => {
    if (open.size === most) return findOldest()?.say(toast);
    const textSize = textSizeOnPets(displays.textSize());
    let { row, bounds } = findPlace(textSize);
    taken.add(row);
    const shape = () => (windows.letsClicksThrough ? bounds : withoutEdge(bounds));
    const window = windows.create({
      title: 'Burrowly',
      kind: 'companion',
      focusable: false,
      isUndraggable: true,
      bounds: shape(),
      page: { script: 'toast', argument: contentOf(toast), processGroup: 'pets', zoom: textSize },
    });
    let { durationMs = usualMs } = toast;
    let timer: NodeJS.Timeout | undefined;
    const after = (ms: number, act: () => void) => {
      clearTimeout(timer);
      timer = setTimeout(act, ms).unref();
    };
    const own: OpenToast = {
      owner,
      say(next) {
        open.delete(own);
        open.add(own);
        taken.delete(row);
        ({ row, bounds } = findPlace(textSize));
        taken.add(row);
        window.page.keep(toastSays, contentOf(next));
        window.setBounds(shape());
        durationMs = next.durationMs ?? usualMs;
        after(durationMs, end);
      },
    };
    open.add(own);
    const stopMinding = subscribeMayAnythingAppear(() => mayAnythingAppear() || window.destroy());
    window.on('closed', () => {
      clearTimeout(timer);
      stopMinding();
      taken.delete(row);
      open.delete(own);
    });

    /** Whoever was away meanwhile finds it, and has all of its time. */
    async function end(): Promise<void> {
      const ended = timer;
      const isThere = await watch.isSomebodyThere();
      // It may have said something new since.
      if (timer !== ended || window.isDestroyed()) return;
      if (isThere) window.destroy();
      else after(lookEveryMs, awaitSomebody);
    }
    async function awaitSomebody(): Promise<void> {
      const ended = timer;
      const isThere = await watch.isSomebodyThere();
      if (timer !== ended || window.isDestroyed()) return;
      after(isThere ? durationMs : lookEveryMs, isThere ? end : awaitSomebody);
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

const contentOf = ({ text, from, tone = 'info' }: SignedToast): ToastContent => ({
  text,
  ...(from !== undefined && { from }),
  locale: getActiveLocale(),
  tone,
});

const withoutEdge = ({ x, y, width, height }: Rect): Rect => ({
  x: x + edge,
  y: y + edge,
  width: width - 2 * edge,
  height: height - 2 * edge,
});
