/**
 * The conversation in the open panel. Only what is new is built anew, so that selected words stay selected, and a screen reader
 * reads each message once.
 */
import { PawPrint, Wrench } from 'lucide';
import {
  findUnansweredQuestion,
  type PetAssistantConversationItem,
  type PetAssistantConversationSnapshot,
} from '../../../protocol/conversation';
import { escapeHtml } from '../../../protocol/markup';
import { strokeIcon, strokesOf } from '../../../protocol/stroke-icon';
import { renderMarkdown } from './markdown';

export interface Transcript {
  show(conversation: PetAssistantConversationSnapshot, hasModel: boolean): void;
  /** From now on what is new is in sight, until somebody scrolls back. */
  followAnswer(): void;
  /** Nobody sees it any more: what is still entering stands in its place, and what is old goes. */
  settle(): void;
}

type Item = Readonly<PetAssistantConversationItem>;

interface Piece {
  place: string;
  /** What it shows: something that was said or done, or markup. */
  content: Item | string;
  isBeingWritten: boolean;
}
/** The place of what is no message. */
const end = 'end';

/** How far from the end people may be who still want to see what comes. */
const nearEndPx = 35;
const marginPx = 4;
/** All of a long conversation takes 30 MB and a moment at each opening. Earlier ones come when somebody scrolls there. */
const mostAtOnce = 30;
const nearStartPx = 200;

export function createTranscript(list: HTMLElement): Transcript {
  const shown = new Map<string, { piece: Piece; element: Element }>();
  let items: readonly Item[] = [];
  /** Below them. */
  let closing: string | undefined;
  let isAnswering = false;
  /** The place of the first that is shown. */
  let first: string | undefined;
  /** What is kept in sight: an answer from its question on, or the end. Nothing for whoever has scrolled back. */
  let followed: 'answer' | 'end' | undefined = 'answer';
  let question: HTMLElement | undefined;
  let placed = { top: 0, height: 0, length: 0 };

  /** Near the top of the screen there is no room for all of it. */
  function fitWelcome(): void {
    const parts = list.querySelectorAll<HTMLElement>('.chat-empty-icon, .chat-empty-subtitle');
    for (const part of parts) part.hidden = false;
    for (const part of parts) part.hidden = list.scrollHeight > list.clientHeight;
  }

  function follow(): void {
    fitWelcome();
    const latest = [...list.querySelectorAll<HTMLElement>(':scope > .is-user')].at(-1);
    if (followed && latest !== question) followed = 'answer';
    question = latest;
    if (!followed) return;
    const end = list.scrollHeight - list.clientHeight;
    list.scrollTop = followed === 'answer' && question ? Math.min(end, topOfAnswer(question)) : end;
    placed = { top: list.scrollTop, height: list.clientHeight, length: list.scrollHeight };
  }

  /** Whoever gets a long answer reads it from its beginning, and still sees what it is about. */
  function topOfAnswer(question: HTMLElement): number {
    const answer = question.nextElementSibling as HTMLElement | null;
    const isLong = question.offsetHeight > list.clientHeight / 2;
    return ((isLong && answer) || question).offsetTop - list.offsetTop - marginPx;
  }

  /** Asked before anything new comes, too, for the event of the last scroll may still be on its way. */
  function noticeScroll(): void {
    // A list of another size moves by itself.
    const isSameSize = list.clientHeight === placed.height && list.scrollHeight === placed.length;
    if (followed && !isSameSize) follow();
    else if (Math.abs(list.scrollTop - placed.top) >= 1) {
      const isAtEnd = list.scrollTop + list.clientHeight >= list.scrollHeight - nearEndPx;
      followed = isAtEnd ? 'end' : undefined;
    }
  }

  list.addEventListener('scroll', () => {
    noticeScroll();
    showEarlier();
  });
  // A long draft takes some of its height.
  new ResizeObserver(() => {
    follow();
    showEarlier();
  }).observe(list);

  list.addEventListener('animationend', ({ target }) => (target as Element).classList.remove('is-new'));

  /** Before somebody gets there, and without moving what they read. */
  function showEarlier(): void {
    const start = findFirst();
    if (start <= 0 || list.clientHeight === 0 || list.scrollTop > nearStartPx) return;
    const left = list.scrollHeight - list.scrollTop;
    first = placeAt(Math.max(0, start - mostAtOnce));
    render();
    settle();
    list.scrollTop = list.scrollHeight - left;
    placed = { top: list.scrollTop, height: list.clientHeight, length: list.scrollHeight };
  }

  const findFirst = () => items.findIndex(item => placeOf(item) === first);

  function placeAt(at: number): string | undefined {
    const item = items[at];
    return item && placeOf(item);
  }

  function render(): void {
    const start = Math.max(0, first ? findFirst() : items.length - mostAtOnce);
    first = placeAt(start);
    const latest = items.at(-1);
    const wanted = items.slice(start).map(
      (item): Piece => ({
        place: placeOf(item),
        content: item,
        isBeingWritten:
          item.kind === 'message' && (item.partial === true || (item === latest && isAnswering)),
      }),
    );
    if (closing) wanted.push({ place: end, content: closing, isBeingWritten: false });
    const places = new Set(wanted.map(({ place }) => place));
    for (const [place, { element }] of shown)
      if (!places.has(place)) {
        element.remove();
        shown.delete(place);
      }
    let last: Element | null = null;
    for (const piece of wanted) {
      const element = bring(piece);
      if (!element.isConnected || element.previousElementSibling !== last)
        last ? last.after(element) : list.prepend(element);
      last = element;
    }
  }

  function settle(): void {
    for (const element of list.querySelectorAll('.is-new')) element.classList.remove('is-new');
  }

  function bring(piece: Piece): Element {
    const before = shown.get(piece.place);
    if (before && looksAlike(before.piece, piece)) {
      before.piece = piece;
      return before.element;
    }
    const element = build(createMarkup(piece));
    // Whoever opens the panel finds everything in its place.
    const isNew = !before && shown.size > 0 && list.clientHeight > 0;
    element.classList.toggle('is-new', isNew);
    before?.element.replaceWith(element);
    shown.set(piece.place, { piece, element });
    return element;
  }

  return {
    show(conversation, hasModel) {
      noticeScroll();
      items = conversation.items;
      isAnswering = conversation.activity === 'responding';
      closing = describeEnd(conversation, hasModel);
      render();
      follow();
    },
    followAnswer() {
      followed = 'answer';
      follow();
    },
    settle() {
      first = undefined;
      render();
      settle();
    },
  };
}

function build(markup: string): Element {
  const template = document.createElement('template');
  template.innerHTML = markup;
  return template.content.firstElementChild as Element;
}

/** An id is unique only within its turn. */
const placeOf = ({ turnId, kind, id }: Item) => `${turnId} ${kind} ${id}`;

/** After a conversation that was told whole again, what was said is the same in another object. */
const looksAlike = (one: Piece, other: Piece) =>
  one.isBeingWritten === other.isBeingWritten &&
  (one.content === other.content || JSON.stringify(one.content) === JSON.stringify(other.content));

function describeEnd(conversation: PetAssistantConversationSnapshot, hasModel: boolean): string | undefined {
  const { items, activity, terminal } = conversation;
  if (activity === 'failed')
    return createFailure(terminal?.explanation, findUnansweredQuestion(conversation) !== undefined);
  if (items.length === 0) return hasModel ? greeting : invitation;
  return undefined;
}

function createMarkup({ content, isBeingWritten }: Piece): string {
  if (typeof content === 'string') return content;
  return content.kind === 'action'
    ? createActionMarkup(content)
    : createMessageMarkup(content, isBeingWritten);
}

function createMessageMarkup(
  { role, text }: Extract<Item, { kind: 'message' }>,
  isBeingWritten: boolean,
): string {
  const words = role === 'user' ? escapeHtml(text) : renderMarkdown(text);
  const cursor = isBeingWritten ? '<span class="chat-typing-cursor" aria-hidden="true"></span>' : '';
  const speaker = role === 'user' ? 'You' : document.documentElement.dataset.petDisplayName || 'Assistant';
  const name = `<span class="chat-speaker">${escapeHtml(speaker)}: </span>`;
  return `<div class="chat-msg is-${role}">${name}<div class="chat-msg-bubble">${words}${cursor}</div></div>`;
}

const wrench = strokeIcon(strokesOf(Wrench), { size: 14 });

const createActionMarkup = ({ label, status, reason = '' }: Extract<Item, { kind: 'action' }>): string => `
<div class="chat-action-card" title="${escapeHtml([label, reason].filter(Boolean).join('\n'))}">
  <div class="chat-action-left">
    <span class="chat-action-icon">${wrench}</span>
    <span class="chat-action-name">${escapeHtml(label || 'Capability action')}</span>
  </div>
  <span class="chat-action-badge is-${status}">${status}</span>
</div>`;

const createWelcome = (title: string, subtitle: string, more = '') => `
<div class="chat-empty">
  <span class="chat-empty-icon">${strokeIcon(strokesOf(PawPrint), { size: 28 })}</span>
  <span class="chat-empty-title">${title}</span>
  <span class="chat-empty-subtitle">${subtitle}</span>${more}
</div>`;

const greeting = createWelcome(
  'Hi, how can I help?',
  'Ask questions, generate actions, or start a voice conversation.',
);
const invitation = createWelcome(
  'I need a model to think with',
  'Choose one, and we can talk.',
  '<button type="button" class="chat-providers-btn">Open Providers</button>',
);
const createFailure = (explanation = "I couldn't answer that.", canTryAgain: boolean) => `
<div class="chat-failure">
  <span>${escapeHtml(explanation)}</span>
  ${canTryAgain ? '<button type="button" class="chat-retry-btn">Try again</button>' : ''}
  <button type="button" class="chat-providers-btn">Providers</button>
</div>`;
