/** Which of its plugins' bubbles a pet shows: one that passes, with others waiting behind it, and one that is pinned. */
import type { Stop } from '../platform';
import type { ActiveBubble, PluginBubbleDescriptor } from './page';
import { createSeenTime, type PetWords } from './seen-time';

const defaultDurationMs = 6000;
const maxQueueLength = 16;
/** So many of its passing bubbles a plugin keeps while nobody can see them. A whole evening's would be too much at once. */
const mostUnseen = 3;
/** A question whose time is over asks this often whether somebody still writes. */
const stillWritesMs = 1000;
const priorityRank = { low: 0, normal: 1, high: 2, urgent: 3 };

export type BubbleDismissReason = 'manual' | 'click' | 'timeout' | 'replaced' | 'unpinned';

export interface BubbleCallbacks {
  /** People see it now. One that waited for its turn, or below a panel, may have waited long. */
  onPresent?(): void;
  onAction(actionId: string): void;
  onSubmit(values: Record<string, string | number>): void;
  /** Exactly once, perhaps before the bubble was ever shown. */
  onDismiss(reason: BubbleDismissReason): void;
}

/** Once the bubble has ended, none of it does anything. */
export interface BubbleHandle {
  readonly id: string;
  /** It has its turn, and nothing hides it. */
  isSeen(): boolean;
  /** What the patch leaves out stays. Neither time nor place begins anew. */
  update(patch: PluginBubbleDescriptor): void;
  dismiss(): void;
  pin(): void;
  unpin(): void;
}

export interface PetBubbleArbiter {
  show(pluginId: string, bubble: PluginBubbleDescriptor, callbacks: BubbleCallbacks): BubbleHandle;
  // What people do to the bubble that has the token.
  handleAction(token: string, actionId: string): void;
  handleSubmit(token: string, values: Record<string, string | number>): void;
  handleDismissed(token: string): void;
  /** A panel hides other words than before. */
  sightChanged(): void;
  /** The pet is gone. */
  endAll(): void;
}

interface Entry extends ActiveBubble {
  callbacks: BubbleCallbacks;
  /** Of its time, and of whoever waits to hear that it is seen. */
  stops: Stop[];
}

const tokenPrefix = 'plugin-bubble:';
/** One count for all pets. */
let lastToken = 0;

export const isArbiterToken = (token: string): boolean => token.startsWith(tokenPrefix);

/** `isTypedInto` tells whether the pet has the keyboard, and `hasOwnWords` whether it has something to say itself. */
export function createPetBubbleArbiter(
  present: (place: 'transient' | 'pinned', bubble: ActiveBubble | undefined) => void,
  isTypedInto: () => boolean,
  time = createSeenTime(),
  hasOwnWords = () => false,
): PetBubbleArbiter {
  const live = new Map<string, Entry>();
  let current: Entry | undefined;
  let pinned: Entry | undefined;
  /** The next to show comes first. */
  let queue: Entry[] = [];
  /** A plugin whose staying bubble was just put away. Its next one comes after whatever that has kept waiting. */
  let hadItsTurn: string | undefined;
  let othersTurn: NodeJS.Timeout | undefined;

  const rankOf = ({ bubble }: Entry) => priorityRank[bubble.priority ?? 'normal'];
  const isLive = (entry: Entry) => live.has(entry.token);
  const wordsOf = (entry: Entry): PetWords =>
    entry === pinned ? 'pinned' : entry.bubble.priority === 'urgent' ? 'urgent' : 'bubble';
  const isSeen = (entry: Entry) => time.isSeen(wordsOf(entry));

  function draw(place: 'transient' | 'pinned', entry: Entry | undefined): void {
    present(place, entry && { token: entry.token, pluginId: entry.pluginId, bubble: entry.bubble });
  }

  function endAfter(entry: Entry, durationMs: number | undefined): void {
    if (durationMs === undefined) return;
    const stop = time.after(wordsOf(entry), durationMs, () => {
      if (entry.bubble.input && isTypedInto()) endAfter(entry, stillWritesMs);
      else end(entry, 'timeout');
    });
    entry.stops.push(stop);
  }

  function stopTime(entry: Entry): void {
    for (const stop of entry.stops.splice(0)) stop();
  }

  function display(entry: Entry | undefined): void {
    current = entry;
    draw('transient', entry);
    if (!entry) return;
    const { sticky, durationMs = sticky ? undefined : defaultDurationMs } = entry.bubble;
    endAfter(entry, durationMs);
    const { onPresent } = entry.callbacks;
    if (onPresent) entry.stops.push(time.after(wordsOf(entry), 0, onPresent));
  }

  function displayNext(): void {
    const next = queue.find(({ pluginId }) => pluginId !== hadItsTurn);
    if (next) endOthersTurn();
    queue = queue.filter(entry => entry !== next);
    display(next);
  }

  function letOthersSpeak(pluginId: string): void {
    if (!hasOwnWords() && queue.every(other => other.pluginId === pluginId)) return;
    endOthersTurn();
    hadItsTurn = pluginId;
    othersTurn = setTimeout(() => {
      endOthersTurn();
      if (!current) displayNext();
    }, defaultDurationMs).unref();
  }

  function endOthersTurn(): void {
    clearTimeout(othersTurn);
    hadItsTurn = undefined;
  }

  const sort = (entries: Entry[]) => entries.toSorted((one, other) => rankOf(other) - rankOf(one));

  /** What nobody can see gives its place to what is weightier, and has it back afterwards. */
  function stepAside(entry: Entry): void {
    removeFromTransient(entry);
    queue = sort([entry, ...queue]);
  }

  function enqueue(entry: Entry): void {
    const last = queue.at(-1) ?? current;
    if (last && saysTheSame(last, entry)) {
      end(entry, 'replaced');
      return;
    }
    if (isStatus(entry)) {
      const isOutdated = (other: Entry) => isStatus(other) && other.pluginId === entry.pluginId;
      for (const other of queue.filter(isOutdated)) end(other, 'replaced');
      if (current && isOutdated(current)) {
        queue.unshift(entry);
        end(current, 'replaced');
        return;
      }
    }
    const unseen = [...(current ? [current] : []), ...queue].filter(
      other => other.pluginId === entry.pluginId && !isSeen(other),
    );
    if (unseen[0] && unseen.length >= mostUnseen) end(unseen[0], 'replaced');
    if (queue[0] && queue.length >= maxQueueLength) end(queue[0], 'replaced');
    const gives = current && !current.bubble.sticky && current.bubble.priority !== 'urgent';
    if (!current) {
      queue = sort([...queue, entry]);
      displayNext();
    } else if (entry.bubble.isWished && !current.bubble.isWished) {
      queue.unshift(entry);
      stepAside(current);
    } else if ((gives || !isSeen(current)) && rankOf(entry) > rankOf(current)) {
      queue.unshift(entry);
      if (isSeen(current)) end(current, 'replaced');
      else stepAside(current);
    } else queue = sort([...queue, entry]);
  }

  function takePinnedSlot(entry: Entry): void {
    const before = pinned;
    if (before && rankOf(entry) < rankOf(before)) end(entry, 'replaced');
    else {
      pinned = entry;
      draw('pinned', entry);
      endAfter(entry, entry.bubble.durationMs);
      if (before) end(before, 'replaced');
    }
  }

  /** It stays alive, with no place of its own. */
  function removeFromTransient(entry: Entry): void {
    stopTime(entry);
    queue = queue.filter(waiting => waiting !== entry);
    if (current === entry) displayNext();
  }

  /** By the time its owner hears of it, the next one is there. */
  function end(entry: Entry, reason: BubbleDismissReason): void {
    if (!live.delete(entry.token)) return;
    if (reason === 'click' && entry === current && entry.bubble.sticky) letOthersSpeak(entry.pluginId);
    removeFromTransient(entry);
    if (pinned === entry) {
      pinned = undefined;
      draw('pinned', undefined);
    }
    entry.callbacks.onDismiss(reason);
  }

  function update(entry: Entry, patch: PluginBubbleDescriptor): void {
    if (!isLive(entry)) return;
    entry.bubble = { ...entry.bubble, ...patch };
    if (entry === pinned) draw('pinned', entry);
    if (entry === current) draw('transient', entry);
  }

  return {
    show(pluginId, bubble, callbacks) {
      const token = `${tokenPrefix}${++lastToken}`;
      const entry: Entry = { token, pluginId, bubble, callbacks, stops: [] };
      live.set(token, entry);
      if (bubble.pin) takePinnedSlot(entry);
      else enqueue(entry);
      return {
        id: token,
        isSeen: () => (entry === current || entry === pinned) && isSeen(entry),
        update: patch => update(entry, patch),
        dismiss: () => end(entry, 'manual'),
        pin() {
          if (!isLive(entry) || entry === pinned) return;
          removeFromTransient(entry);
          takePinnedSlot(entry);
        },
        unpin() {
          if (entry === pinned) end(entry, 'unpinned');
        },
      };
    },
    handleAction(token, actionId) {
      const entry = live.get(token);
      if (!entry) return;
      entry.callbacks.onAction(actionId);
      const action = entry.bubble.actions?.find(({ id }) => id === actionId);
      if (action?.dismissesBubble !== false) end(entry, 'click');
    },
    handleSubmit: (token, values) => live.get(token)?.callbacks.onSubmit(values),
    handleDismissed(token) {
      const entry = live.get(token);
      if (entry) end(entry, 'click');
    },
    sightChanged() {
      time.changed();
      const [next] = queue;
      if (current && next && !isSeen(current) && rankOf(next) > rankOf(current)) stepAside(current);
    },
    endAll() {
      for (const entry of live.values()) end(entry, 'manual');
    },
  };
}

/** It tells the present, so the plugin's next one puts it out of date. */
const isStatus = ({ bubble: { priority, sticky, actions, input } }: Entry) =>
  priority === 'low' && !sticky && !actions && !input;

/** Bubbles without plain text always differ. */
function saysTheSame(one: Entry, other: Entry): boolean {
  return (
    one.pluginId === other.pluginId &&
    other.bubble.text !== undefined &&
    one.bubble.text === other.bubble.text &&
    one.bubble.markdownHtml === other.bubble.markdownHtml
  );
}
