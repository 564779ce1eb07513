/** What differs between two snapshots of the conversation. All of it may be a hundred kilobytes, and most changes are a word. */

import { notice, push } from './bridge';
import { type Checked, either, integer, list, params, record } from './check';
import { conversationItem, conversationState, type PetAssistantConversationSnapshot } from './conversation';

type Snapshot = PetAssistantConversationSnapshot;

/** Items that stay as they were, by their places there: from, and up to. */
const run = record({ from: integer, to: integer });

const change = record({
  /** The revision that it changes. */
  since: integer,
  now: conversationState,
  /** From the first to the last. */
  items: list(either(run, conversationItem)),
});
export type ConversationChange = Checked<typeof change>;

/** Told instead of the whole snapshot to a page that has the last one. */
export const defaultPetChatChange = push('burrowly:default-pet-chat-change', params(change));

/** A change has come to a page that doesn't have what it changes. */
export const defaultPetChatMissed = notice('burrowly:default-pet-chat-missed', params());

/** Snapshots share the items that are the same in both. */
export function findChange(last: Snapshot, { items, ...now }: Snapshot): ConversationChange {
  const places = new Map(last.items.map((item, place) => [item, place]));
  const found: ConversationChange['items'] = [];
  for (const item of items) {
    const place = places.get(item);
    const before = found.at(-1);
    if (place === undefined) found.push(item);
    else if (before && 'to' in before && before.to === place) before.to++;
    else found.push({ from: place, to: place + 1 });
  }
  return { since: last.revision, now, items: found };
}

/** None where another snapshot was changed. What stays is the same object afterwards. */
export function applyChange(last: Snapshot | undefined, change: ConversationChange): Snapshot | undefined {
  if (last?.revision !== change.since) return undefined;
  const items = change.items.flatMap(part => ('to' in part ? last.items.slice(part.from, part.to) : [part]));
  return { ...change.now, items };
}
