/** Clicks on bubbles: their buttons, their fields, and the click that sends a bubble away. */
import type { PageHost } from '../../protocol/bridge';
import { defaultPetChatExpand } from '../../protocol/conversation';
import { bubbleAction, bubbleDismissed, bubbleSubmit } from '../../protocol/pet-page';
import { isCut } from './fit-bubble';

/** Until people see that the button is gone for which they reach. */
const reachMs = 500;

/**
 * `removed` hears of a click that has sent its bubble away. Call the answer whenever the page has changed: who reaches for a
 * button shall not send away what has taken its place, such as an agent's question.
 */
export function listenToBubbles(host: PageHost, removed: (click: MouseEvent) => void): () => void {
  let buttonsOf: string | undefined;
  let buttonsWentAt = Number.NEGATIVE_INFINITY;
  let pressedAt = 0;
  document.addEventListener(
    'mousedown',
    ({ timeStamp }) => {
      pressedAt = timeStamp;
    },
    { capture: true },
  );
  document.addEventListener('click', event => {
    if (!(event.target instanceof Element)) return;
    const act = findAct(host, removed, event.target, event);
    if (!act) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    // Keys press what has the focus, and no other.
    if (event.detail === 0 || pressedAt > buttonsWentAt + reachMs) act();
  });
  document.addEventListener(
    'keydown',
    event => {
      const { key, target, isComposing } = event;
      const bubble = target instanceof Element && target.closest('.bubble');
      // An input method uses these keys for its own suggestions.
      if (!bubble || isComposing) return;
      if (key === 'Enter' && target instanceof HTMLInputElement)
        bubble.querySelector<HTMLElement>('[data-bubble-submit]')?.click();
      const way = key === 'Escape' && findWayOut(bubble);
      if (!way) return;
      // What lies around it closes with the next press.
      event.stopPropagation();
      way.click();
    },
    { capture: true },
  );
  return () => {
    const shown = document.querySelector<HTMLElement>('[data-bubble-action]')?.dataset.bubbleToken;
    if (buttonsOf !== undefined && shown !== buttonsOf) buttonsWentAt = performance.now();
    buttonsOf = shown;
  };
}

const findWayOut = (bubble: Element): HTMLElement | null =>
  bubble.querySelector<HTMLElement>('.bubble-close') ?? bubble.closest<HTMLElement>('[data-dismiss-token]');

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
  if (bubble.matches('.is-answer') && isCut(bubble) && !target.matches('.bubble-close'))
    return () => host.notify(defaultPetChatExpand);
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
