/** For tests of what people do above the default pet. */
import type { ManagerCheckInPetItem } from '../../protocol/check-ins';
import type { TalkSnapshot } from '../../protocol/talk';
import type { DefaultPetChatDeps } from './chat';

export { createDefaultPetBody } from './body';

/**
 * Resolves at once and changes nothing, so awaiting a talk command in a test never blocks.
 */
const unasked = async () => {};

/** Somebody else decides what may appear by itself: everything, until the test says no. */
export function createTestScreen() {
  let may = true;
  let areSealed = false;
  // Both switches share this set. A function subscribed twice is held once, so its first
  // unsubscribe ends both.
  const listeners = new Set<() => void>();
  return {
    mayAnythingAppear: () => may,
    areLettersSealed: () => areSealed,
    subscribeMayAnythingAppear(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    letAppear(now: boolean) {
      may = now;
      // The new value is already set, so listeners can read it back. The copy keeps one that
      // subscribes meanwhile out of this round.
      for (const listener of [...listeners]) listener();
    },
    sealLetters(now: boolean) {
      areSealed = now;
      // Nothing is passed along: a listener must ask both getters to learn which switch was set.
      for (const listener of [...listeners]) listener();
    },
  };
}

/** Nobody talks aloud. */
export const silentTalk: DefaultPetChatDeps['talk'] = {
  getTalkSnapshot: () => ({ status: 'ended', activity: null, muted: false }) as TalkSnapshot,
  // Drops the listener and hands back an unsubscribe that does nothing.
  onTalkEvent: () => () => {},
  toggleTalk: unasked,
  startTalk: unasked,
  retryTalk: unasked,
  muteTalk: unasked,
  unmuteTalk: unasked,
  interruptTalk: unasked,
  endTalk: unasked,
};

/**
 * The id runs through the item: 'sleep' gives cycle 'sleep:2027-01-01' and title 'How is your
 * sleep?'.
 */
export const createDueCheckIn = (scheduleId: string): ManagerCheckInPetItem => ({
  scheduleId,
  scheduleRevision: 1,
  cycleId: `${scheduleId}:2027-01-01`,
  cycleLocalDate: '2027-01-01',
  title: `How is your ${scheduleId}?`,
  introduction: 'Noor reads this.',
  acknowledgement: 'Thank you.',
  notePlaceholder: 'Anything else?',
  labels: { good: 'Well', steady: ' ', stretched: 'Busy', struggling: 'Badly', need_support: 'Help' },
  visibilityNotice: { version: 1, text: 'Noor sees it.' },
});
