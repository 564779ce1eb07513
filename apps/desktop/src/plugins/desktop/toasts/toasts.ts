/** Short lines of plugins in the corner of the screen, one above the other. Each goes by itself, whatever its plugin does. */
import { join } from 'node:path';
import type { ToastContent } from '../../../../protocol/toast';
import { getActiveLocale } from '../../../i18n';
import type { PetWindows } from '../../../pet-window';
import type { Platform } from '../../../platform';

export interface Toast {
  text: string;
  tone?: ToastContent['tone'];
  durationMs?: number;
}

const size = { width: 300, height: 64 };
const margin = 16;
const gap = 8;
const usualMs = 4000;

/** Settles when the toast is seen, or can't be shown. */
export function createToasts(
  { app, windows, displays }: Pick<Platform, 'app' | 'windows' | 'displays'>,
  { keepBeforePets }: Pick<PetWindows, 'keepBeforePets'>,
) {
  /** Places that are taken, from the bottom up. */
  const taken = new Set<number>();

  return async ({ text, tone = 'info', durationMs = usualMs }: Toast): Promise<void> => {
    let place = taken.size;
    while (taken.has(place)) place++;
    taken.add(place);
    const { workArea } = displays.nearestTo(displays.pointer());
    const window = windows.create({
      title: 'Burrowly',
      kind: 'companion',
      focusable: false,
      bounds: {
        ...size,
        x: workArea.x + workArea.width - size.width - margin,
        y: workArea.y + workArea.height - size.height - margin - place * (size.height + gap),
      },
      page: {
        script: 'toast',
        argument: { text, locale: getActiveLocale(), tone } satisfies ToastContent,
        processGroup: 'pets',
      },
    });
    window.on('closed', () => taken.delete(place));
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
