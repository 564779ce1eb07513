/** Keeps one keyboard shortcut working in every program, and the old one when a new one is refused. */
import { isCanonicalShortcut } from '../../protocol/accelerator';
import type { ShortcutSnapshot } from '../../protocol/control-center';
import type { Shortcuts } from '../platform';

export interface GlobalShortcut {
  /** An empty accelerator switches the shortcut off. Nothing here fails; the snapshot tells what happened. */
  configure(accelerator: string): Promise<ShortcutSnapshot>;
  /** Once `isOfUse` may answer otherwise. */
  reconsider(): Promise<void>;
  getSnapshot(): ShortcutSnapshot;
}

export interface GlobalShortcutDeps {
  registry: Shortcuts;
  pressed(): void;
  /** While it isn't, other programs have the keys. */
  isOfUse?(): boolean;
  /** What people read while the shortcut is off. */
  disabledReason: string;
}

export function createGlobalShortcut({
  registry,
  pressed,
  isOfUse = () => true,
  disabledReason,
}: GlobalShortcutDeps): GlobalShortcut {
  const disabled: ShortcutSnapshot = { accelerator: '', status: 'unavailable', reason: disabledReason };
  let registered: string | undefined;
  let snapshot = disabled;
  let changes: Promise<unknown> = Promise.resolve();

  function inOrder<T>(act: () => Promise<T>): Promise<T> {
    const change = changes.then(act);
    changes = change;
    return change;
  }

  return {
    configure: accelerator =>
      inOrder(async () => {
        snapshot = await register(accelerator);
        return { ...snapshot };
      }),
    reconsider: () =>
      inOrder(async () => {
        // Some desktops ask people for each shortcut anew, so what was refused isn't asked for again.
        const changed = isOfUse() ? snapshot.rests && snapshot.accelerator : registered;
        if (changed) snapshot = await register(changed);
      }),
    getSnapshot: () => ({ ...snapshot }),
  };

  async function register(accelerator: string): Promise<ShortcutSnapshot> {
    if (accelerator === '') {
      release();
      return disabled;
    }
    if (!isCanonicalShortcut(accelerator))
      return {
        accelerator,
        status: 'invalid',
        reason: 'The shortcut must use the canonical accelerator spelling.',
      };
    if (!isOfUse()) {
      release();
      return { accelerator, status: 'registered', rests: true };
    }
    if (accelerator === registered) return { accelerator, status: 'registered' };

    const answer = await registry.register(accelerator, pressed).catch(() => 'unavailable' as const);
    if (answer === 'registered') {
      release();
      registered = accelerator;
      return { accelerator, status: 'registered' };
    }
    return registered ? keptBecause(answer, registered) : refusedBecause(answer, accelerator);
  }

  function release(): void {
    if (registered) registry.unregister(registered);
    registered = undefined;
  }
}

type Refusal = Exclude<Awaited<ReturnType<Shortcuts['register']>>, 'registered'>;

const refusedBecause = (refusal: Refusal, accelerator: string): ShortcutSnapshot =>
  refusal === 'taken'
    ? { accelerator, status: 'conflict', reason: 'Another application already owns this shortcut.' }
    : { accelerator, status: 'unavailable', reason: 'The operating system rejected shortcut registration.' };

const keptBecause = (refusal: Refusal, accelerator: string): ShortcutSnapshot => ({
  accelerator,
  status: 'registered',
  reason:
    refusal === 'taken'
      ? 'The requested shortcut is already in use; the previous shortcut remains active.'
      : 'The requested shortcut could not be registered; the previous shortcut remains active. The operating system rejected shortcut registration.',
});

/** The accelerator to store after a change: the requested one only if it really works now. */
export const resolveShortcutPreference = (
  stored: string,
  requested: string,
  { status, accelerator }: ShortcutSnapshot,
): string =>
  requested === '' || (status === 'registered' && accelerator === requested) ? requested : stored;
