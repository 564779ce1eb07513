/** What plugins want to show while nothing may appear by itself. Of those under one key the latest comes afterwards. */
import type { DefaultPet } from '../../default-pet';

export type MayAppear = Pick<
  DefaultPet,
  'mayAnythingAppear' | 'areLettersSealed' | 'subscribeMayAnythingAppear'
>;

type Show = () => void | Promise<void>;

export interface WaitingRoom<Key> {
  /** At once, if it may. Nobody waits for what comes later. */
  show(key: Key, show: Show): Promise<void>;
  /** It isn't wanted any more. */
  leave(key: Key): void;
}

export function createWaitingRoom<Key>({
  mayAnythingAppear,
  subscribeMayAnythingAppear,
}: Omit<MayAppear, 'areLettersSealed'>): WaitingRoom<Key> {
  const waiting = new Map<Key, Show>();
  subscribeMayAnythingAppear(() => {
    if (!mayAnythingAppear()) return;
    const shows = [...waiting.values()];
    waiting.clear();
    for (const show of shows) void (async () => show())().catch(() => {});
  });
  return {
    async show(key, show) {
      if (mayAnythingAppear()) await show();
      else waiting.set(key, show);
    },
    leave: key => void waiting.delete(key),
  };
}
