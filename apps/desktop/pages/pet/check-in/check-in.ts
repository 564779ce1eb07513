/** The panel in which people say how they are, once for each time that their organization asks today. */
import type { PageHost } from '../../../protocol/bridge';
import {
  defaultPetCheckInClose,
  defaultPetCheckInEvent,
  defaultPetCheckInOpen,
  defaultPetCheckInSubmit,
  type ManagerCheckInFeelingCode,
  type ManagerCheckInPetItem,
  type ManagerCheckInPetSnapshot,
  managerCheckInFeelingCodes,
} from '../../../protocol/check-ins';
import type { DefaultPetPanelState } from '../../../protocol/pet-page';
import { checkInMarkup, defaultFeelingLabels } from './markup';

export interface CheckIn {
  /** Once the page has made room for it. */
  carry(surface: DefaultPetPanelState): void;
}

const unreadText = 'Your last answer came too late. Here is your note again.';
const keptText =
  "I can't reach your organization right now, so I'm keeping your answer. It goes out as soon as I can.";

/** `changed` hears of everything that makes the page look different. */
export function startCheckIn(host: PageHost, changed: () => void): CheckIn {
  document.body.insertAdjacentHTML('beforeend', checkInMarkup);
  const panel = document.querySelector('.burrowly-check-in-panel') as HTMLFormElement;
  const find = <E extends HTMLElement>(selector: string) => panel.querySelector(selector) as E;
  const note = find<HTMLTextAreaElement>('.check-in-textarea');
  const feelings = [...panel.querySelectorAll<HTMLInputElement>('input')];

  let isOpen = false;
  let isSending = false;
  let snapshot: ManagerCheckInPetSnapshot | undefined;
  /** Since the panel was opened. */
  let answered: ManagerCheckInPetItem[] = [];
  /** To this an answer stands in the form. */
  let asked: Pick<ManagerCheckInPetItem, 'scheduleId' | 'cycleId'> | undefined;
  let error = '';

  const chosen = () => feelings.find(({ checked }) => checked);

  function say(selector: string, text: string): void {
    const element = find(selector);
    element.hidden = text === '';
    // A screen reader reads a text again that is written again.
    if (element.textContent !== text) element.textContent = text;
  }

  function render(): void {
    if (!isOpen || !snapshot) return;
    const { activeItem, isAnswerKept } = snapshot;
    // Whoever answered in vain shall read why.
    if (!activeItem && !isAnswerKept && !isSending && !error) {
      close();
      return;
    }
    // What comes in while an answer is on its way waits for it.
    if (activeItem && !isSending) ask(activeItem, snapshot.pendingCount);
    panel.classList.toggle('is-kept', isAnswerKept && !isSending);
    say('.check-in-kept', isAnswerKept && !isSending ? keptText : '');
    const isNoteUnread =
      !isAnswerKept && !error && note.value !== '' && note.value === activeItem?.unreadNote;
    say('.check-in-unread', isNoteUnread ? unreadText : '');
    say('.check-in-error-banner', error);
    say('.check-in-char-counter', `${note.value.length} / ${note.maxLength}`);
    for (const field of [...feelings, note]) field.disabled = isSending;
    panel.ariaBusy = String(isSending);
    find('.check-in-submit-spinner').hidden = !isSending;
    say('.check-in-submit-text', isSending ? 'Sharing...' : isAnswerKept ? 'OK' : 'Share');
    find<HTMLButtonElement>('.check-in-submit-btn').disabled =
      isSending || !(isAnswerKept || (activeItem && chosen()));
  }

  function ask(item: ManagerCheckInPetItem, pendingCount: number): void {
    // Whoever writes past midnight goes on, for the new day.
    if (item.scheduleId !== asked?.scheduleId) {
      panel.reset();
      note.value = item.unreadNote ?? '';
    }
    asked = item;
    const before = answered.filter(
      ({ cycleId, cycleLocalDate }) => cycleLocalDate === item.cycleLocalDate && cycleId !== item.cycleId,
    ).length;
    const count = before + pendingCount;
    say('.check-in-title', item.title.trim() || 'Check-in');
    say('.check-in-progress', count > 1 ? `${before + 1} of ${count}` : '');
    say('.check-in-intro', item.introduction.trim());
    say('.check-in-visibility-text', item.visibilityNotice.text);
    note.placeholder = item.notePlaceholder.trim();
    for (const code of managerCheckInFeelingCodes)
      say(
        `[data-code="${code}"] .check-in-feeling-name`,
        item.labels[code].trim() || defaultFeelingLabels[code],
      );
  }

  async function submit(): Promise<void> {
    const feelingCode = chosen()?.value as ManagerCheckInFeelingCode | undefined;
    const item = snapshot?.activeItem;
    if (snapshot?.isAnswerKept) return close();
    if (isSending || !feelingCode || !item) return;
    const { scheduleId, scheduleRevision } = item;
    const answer = { scheduleId, scheduleRevision, cycleId: item.cycleId, feelingCode };
    isSending = true;
    error = '';
    render();
    try {
      snapshot = await host.request(defaultPetCheckInSubmit, { ...answer, note: note.value.trim() || null });
      answered.push(item);
      asked = undefined;
    } catch (refusal) {
      error = (refusal as Error).message || "Couldn't share this check-in.";
    }
    isSending = false;
    render();
    focus();
  }

  function close(): void {
    host.notify(defaultPetCheckInClose);
  }

  function focus(): void {
    if (!isOpen) return;
    const first = snapshot?.isAnswerKept ? find('.check-in-submit-btn') : (chosen() ?? feelings[0]);
    first?.focus({ preventScroll: true });
    // People read from the top. While nobody sees it, nothing can be scrolled.
    find('.check-in-body').scrollTop = 0;
  }

  panel.addEventListener('submit', event => {
    event.preventDefault();
    void submit();
  });
  panel.addEventListener('input', () => {
    error = '';
    render();
  });
  panel.addEventListener('keydown', event => {
    // The first arrow would skip the first feeling.
    if (!event.key.startsWith('Arrow') || chosen() || !feelings.includes(event.target as HTMLInputElement))
      return;
    event.preventDefault();
    const feeling = event.target as HTMLInputElement;
    feeling.click();
    feeling.scrollIntoView({ block: 'nearest' });
  });
  find('.check-in-submit-btn').addEventListener('click', event => {
    // The second half of a double-click would answer what nobody has read yet.
    if (event.detail > 1) event.preventDefault();
  });
  document.addEventListener('keydown', ({ key, isComposing }) => {
    // An input method uses Escape to take back its suggestions.
    if (isOpen && key === 'Escape' && !isComposing) close();
  });
  document.addEventListener('click', ({ target }) => {
    if (!(target instanceof Element)) return;
    if (target.closest('[data-burrowly-check-in-button]')) host.notify(defaultPetCheckInOpen);
    if (target.closest('.check-in-close-btn')) close();
  });
  host.on(defaultPetCheckInEvent, now => {
    snapshot = now;
    render();
  });
  new ResizeObserver(changed).observe(panel);

  return {
    carry(surface) {
      const wasOpen = isOpen;
      isOpen = surface === 'expanded-check-in';
      if (isOpen === wasOpen) return;
      answered = [];
      error = '';
      if (snapshot?.activeItem?.cycleId !== asked?.cycleId) asked = undefined;
      render();
      if (isOpen) focus();
      else panel.querySelector<HTMLElement>(':focus')?.blur();
    },
  };
}
