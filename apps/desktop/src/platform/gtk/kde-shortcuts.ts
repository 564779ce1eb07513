/**
 * KDE's own service for shortcuts. Under Wayland it hears keys wherever the focus is, which the X server doesn't; where
 * it isn't there, the other registry serves.
 */
import { createHash } from 'node:crypto';
import {
  askKeyboard,
  firstKey,
  holdKdeShortcuts,
  kdeHasShortcuts,
  kdeShortcutPressed,
} from '../../../protocol/window-process';
import type { ReportFailure } from '../emitter';
import type { Application, Shortcuts } from '../platform';
import { kdeKeys } from './kde-keys';
import { keySigns } from './physical-keys';
import type { WindowProcess } from './window-process';

type Deps = {
  gtk: WindowProcess;
  application: Application;
  otherwise: Omit<Shortcuts, 'getKeySigns'>;
  report: ReportFailure;
};

export function createKdeShortcuts({ gtk, application, otherwise, report }: Deps): Shortcuts {
  // Keys outlive the program that took them. The next one with the same user data takes them over, and no other.
  const owner = createHash('sha256').update(application.paths.userData).digest('hex').slice(0, 12);
  const wanted = new Map<string, { keys: number[]; pressed(): void }>();
  let granted: string[] = [];
  let changes: Promise<unknown> = Promise.resolve();
  let isThere = false;
  let isEnding = false;

  const isKnown = new Promise<void>(resolve =>
    gtk.on(kdeHasShortcuts, now => {
      isThere = now;
      // Either side may be a new one.
      if (now) void tell();
      resolve();
    }),
  );
  gtk.on(kdeShortcutPressed, accelerator => {
    try {
      wanted.get(accelerator)?.pressed();
    } catch (error) {
      report('a shortcut failed', error);
    }
  });
  application.onBeforeQuit(quit => {
    if (granted.length === 0) return;
    quit.hold();
    if (isEnding) return;
    isEnding = true;
    wanted.clear();
    void tell().then(() => application.quit());
  });

  /** All keys each time, so that whatever else stands under this owner is given back. Nothing where that failed. */
  function tell(): Promise<string[] | undefined> {
    const told = changes.then(async () => {
      const shortcuts = [...wanted].map(([accelerator, { keys }]) => ({ accelerator, keys }));
      const answer = await gtk.ask(holdKdeShortcuts, owner, shortcuts).catch(() => undefined);
      granted = answer ?? [];
      return answer;
    });
    changes = told;
    return told;
  }

  async function readKeyboard(): Promise<(code: number) => number[]> {
    const keyboard = await gtk.ask(askKeyboard);
    return code => keyboard[code - firstKey] ?? [];
  }

  return {
    async register(accelerator, pressed) {
      await isKnown;
      if (!isThere) return otherwise.register(accelerator, pressed);
      if (wanted.has(accelerator)) return 'taken';
      const typedBy = await readKeyboard().catch(() => undefined);
      if (!typedBy) return 'unavailable';
      const keys = kdeKeys(accelerator, typedBy);
      if (keys.length === 0) return 'invalid';
      wanted.set(accelerator, { keys, pressed });
      const answer = await tell();
      if (answer?.includes(accelerator)) return 'registered';
      wanted.delete(accelerator);
      return answer ? 'taken' : 'unavailable';
    },
    unregister(accelerator) {
      if (wanted.delete(accelerator)) void tell();
      else otherwise.unregister(accelerator);
    },
    getKeySigns: async () => keySigns(await readKeyboard()),
    get reachEverywhere() {
      return isThere || otherwise.reachEverywhere;
    },
  };
}
