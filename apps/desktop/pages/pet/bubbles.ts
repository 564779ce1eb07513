/** Clicks on bubbles: their buttons, their fields, and the click that sends a bubble away. */
import type { PageHost } from '../../protocol/bridge';
import { defaultPetChatExpand } from '../../protocol/conversation';
import { bubbleAction, bubbleDismissed, bubbleSubmit } from '../../protocol/pet-page';
import { isCut } from './fit-bubble';

/** `removed` hears of a click that has sent its bubble away. */
export function listenToBubbles(host: PageHost, removed: (click: MouseEvent) => void): void {
  document.addEventListener('click', event => {
    if (!(event.target instanceof Element)) return;
    const act = findAct(host, removed, event.target, event);
    if (!act) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    act();
  });
  // An input method uses these keys for its own suggestions.
  document.addEventListener('keydown', ({ key, target, isComposing }) => {
    const button = { Enter: '[data-bubble-submit]', Escape: '.bubble-close' }[key];
    if (!button || isComposing || !(target instanceof HTMLInputElement)) return;
    target.closest('.bubble')?.querySelector<HTMLElement>(button)?.click();
  });
}

function findAct(
  host: PageHost,
  removed: (click: MouseEvent) => void,
  target: Element,
  event: MouseEvent,
): (() => void) | undefined {
  const action = target.closest<HTMLElement>('[data-bubble-action]');
  if (action) {
    const { bubbleToken = '', bubbleAction: id = '' } = action.dataset;
    return () => host.notify(bubbleAction, bubbleToken, id);
  }
  const submit = target.closest<HTMLElement>('[data-bubble-submit]');
  if (submit)
    return () => host.notify(bubbleSubmit, submit.dataset.bubbleSubmit ?? '', collectInputValues(submit));
  if (target.closest('.bubble-input-control')) return undefined;

  const bubble = target.closest('.bubble');
  const token = target.closest<HTMLElement>('[data-dismiss-token]')?.dataset.dismissToken;
  const isPlain = event.button === 0 && !event.ctrlKey && !event.metaKey && !event.shiftKey && !event.altKey;
  if (!bubble || !token || !isPlain) return undefined;
  // The rest of what the pet has said stands there.
  if (bubble.matches('.is-answer') && isCut(bubble)) return () => host.notify(defaultPetChatExpand);
  return () => {
    bubble.remove();
    removed(event);
    host.notify(bubbleDismissed, token);
  };
}

function collectInputValues(submit: Element): Record<string, string | number> {
  const controls =
    submit
      .closest('.bubble')
      ?.querySelectorAll<HTMLInputElement | HTMLSelectElement>('.bubble-input-control[data-input-id]') ?? [];
  return Object.fromEntries(
    [...controls]
      .filter(({ dataset }) => dataset.inputId)
      .map(({ dataset, type, value }) => [dataset.inputId, type === 'number' ? Number(value) : value]),
  );
}
