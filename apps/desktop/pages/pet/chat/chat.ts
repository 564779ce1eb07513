/**
 * Chatting with the default pet: in a small composer on its head, or in a panel with the whole conversation. The host says
 * which of them is open and what was said. What is being written belongs to both, and stays until it is sent.
 */
import type { PageHost } from '../../../protocol/bridge';
import {
  defaultPetChatCancelTurn,
  defaultPetChatCollapse,
  defaultPetChatCompactClose,
  defaultPetChatCompactOpen,
  defaultPetChatEvent,
  defaultPetChatExpand,
  defaultPetChatHasModel,
  defaultPetChatOpenProviders,
  defaultPetChatSendMessage,
  findUnansweredQuestion,
  type PetAssistantConversationSnapshot,
} from '../../../protocol/conversation';
import {
  applyChange,
  defaultPetChatChange,
  defaultPetChatMissed,
} from '../../../protocol/conversation-change';
import type { DefaultPetPanelState } from '../../../protocol/pet-page';
import {
  defaultPetChatVoiceEvent,
  defaultPetChatVoiceRequests,
  type TalkOperation,
  type TalkSnapshot,
} from '../../../protocol/talk';
import { describeActivity } from './activity';
import { composerMarkup, panelMarkup } from './markup';
import { createMessageField } from './message-field';
import { createTranscript } from './transcript';
import { describeStop, describeTalk, isTalking, showTalk } from './voice';

export interface Chat {
  /** Once the page has made room for it. */
  carry(surface: DefaultPetPanelState): void;
  /** Types on in the field of what is open of it. */
  focus(): void;
}

const errorShownMs = 6000;
const needsModel = 'I need a model to think with.';
const cannotAnswer = 'First choose a model for me.';
const stillAnswers = "I'm still at your last message. Wait for it, or stop me.";
const stillTalks = "We're still talking. Wait for it, or end it.";
const surfaces = '.burrowly-compact-composer, .burrowly-chat-panel';
/** Where words are selected, or written. */
const takingPresses = 'textarea, .chat-transcript';

/** `changed` hears of everything that makes the page look different. */
export function startChat(host: PageHost, changed: () => void): Chat {
  document.body.insertAdjacentHTML('beforeend', composerMarkup + panelMarkup);
  const transcript = createTranscript(find('.chat-transcript'));
  const fields = new Map([
    ['compact-chat', createField('.compact-composer-form')],
    ['expanded-chat', createField('.chat-composer')],
  ]);
  let surface: DefaultPetPanelState = 'collapsed';
  let conversation: PetAssistantConversationSnapshot | undefined;
  let talk: TalkSnapshot | undefined;
  let hasModel = true;
  let draft = '';
  let error = '';
  let isOfModel = false;
  let errorTimer: ReturnType<typeof setTimeout> | undefined;

  function createField(form: string) {
    return createMessageField(find<HTMLFormElement>(form), {
      typed: write,
      send() {
        const message = draft.trim();
        if (!message) return;
        if (!hasModel) return showError(cannotAnswer);
        if (describeTalk(talk)) return showError(stillTalks);
        if (conversation && describeActivity(conversation)) return showError(stillAnswers);
        write('');
        void send(message);
      },
      cancel() {
        const stop = describeStop(talk);
        if (stop) void ask(stop.name);
        else host.notify(defaultPetChatCancelTurn);
      },
    });
  }

  function write(text: string): void {
    draft = text;
    for (const field of fields.values()) field.show(draft);
  }

  async function send(message: string): Promise<void> {
    showError('');
    transcript.followAnswer();
    // A suggestion that goes would take the keyboard along.
    fields.get(surface)?.focus();
    try {
      await host.request(defaultPetChatSendMessage, message);
      // A pet that is paused says nothing in bubbles.
      const isPaused = document.documentElement.dataset.paused === 'true';
      if (surface === 'compact-chat')
        host.notify(isPaused ? defaultPetChatExpand : defaultPetChatCompactClose);
    } catch (refusal) {
      write([message, draft].filter(Boolean).join('\n'));
      showError((refusal as Error).message || 'Failed to send message');
    }
  }

  function showError(message: string, ofModel = false): void {
    clearTimeout(errorTimer);
    error = message;
    isOfModel = ofModel;
    if (error) errorTimer = setTimeout(showError, errorShownMs, '');
    render();
  }

  function render(): void {
    const spoken = describeTalk(talk);
    const activity = (conversation && describeActivity(conversation)) ?? spoken;
    const isFresh = conversation?.activity === 'idle' && conversation.items.length === 0;
    say('.compact-composer-label', activity?.text ?? 'Chat');
    say('.chat-title', document.documentElement.dataset.petDisplayName || 'Assistant');
    say('.chat-status-text', activity?.text ?? 'Ready');
    find('.compact-composer-status-dot').hidden = !activity;
    // While people talk, the banner below says all but what the pet is getting done.
    find('.chat-status-pill').hidden = spoken ? conversation?.activity !== 'acting' : !hasModel && !activity;
    find('.chat-status-pill').className = `chat-status-pill ${activity?.className ?? ''}`;
    find('.chat-suggestions').hidden = !isFresh || !hasModel || activity !== undefined;
    const { name, label } = describeStop(talk) ?? { label: 'Cancel turn' };
    const cancel = activity && { label, sends: name === 'toggle' };
    for (const field of fields.values()) field.setAnswering(cancel);
    if (conversation) transcript.show(conversation, hasModel);
    const question = conversation?.activity === 'failed' && hasModel && findUnansweredQuestion(conversation);
    find('.compact-composer-error .chat-retry-btn').hidden = !question || error !== '';
    // The panel shows in its conversation that it needs a model, and what has no answer.
    showNotice('.compact-composer-error', error || (hasModel ? question || '' : needsModel));
    showNotice('.chat-error-banner', error);
  }

  function showNotice(line: string, text: string): void {
    find(line).hidden = text === '';
    say(`${line} .chat-error-text`, text);
    find(`${line} .chat-providers-btn`).hidden = hasModel && !isOfModel;
  }

  const buttons: Record<string, (button: HTMLElement) => void> = {
    '[data-burrowly-companion-launcher]': () => host.notify(defaultPetChatCompactOpen),
    '.compact-composer-btn.is-open-chat': () => host.notify(defaultPetChatExpand),
    '.compact-composer-btn.is-close, .chat-close-btn': close,
    '.chat-providers-btn': () => host.notify(defaultPetChatOpenProviders),
    '.chat-retry-btn': () => {
      const question = conversation && findUnansweredQuestion(conversation);
      if (question) void send(question);
    },
    '.chat-error-dismiss': () => showError(''),
    '.chat-chip': ({ textContent }) => void send(textContent),
    '[data-voice]': ({ dataset }) => void ask(dataset.voice as TalkOperation),
  };
  document.addEventListener('click', ({ target, detail }) => {
    // By the second click of two, another button may stand there.
    if (detail > 1 && (target as Element).closest('[data-voice]')) return;
    for (const [selector, press] of Object.entries(buttons)) {
      const button = (target as Element).closest<HTMLElement>(selector);
      if (button) press(button);
    }
  });
  // A press beside it takes the cursor out of no field.
  document.addEventListener('mousedown', event => {
    const { target } = event;
    if (target instanceof Element && target.closest(surfaces) && !target.closest(takingPresses))
      event.preventDefault();
  });
  document.addEventListener('keydown', ({ key, isComposing }) => {
    // An input method uses Escape to take back its suggestions.
    if (key === 'Escape' && !isComposing) close();
  });

  async function ask(operation: TalkOperation): Promise<void> {
    try {
      await host.request(defaultPetChatVoiceRequests[operation]);
    } catch (refusal) {
      showError((refusal as Error).message || 'Failed to start voice');
    }
  }

  function close(): void {
    if (surface === 'compact-chat') host.notify(defaultPetChatCompactClose);
    else if (surface === 'expanded-chat') host.notify(defaultPetChatCollapse);
  }

  function showConversation(now: PetAssistantConversationSnapshot): void {
    conversation = now;
    if (error === stillAnswers && !describeActivity(now)) showError('');
    else render();
  }

  host.on(defaultPetChatEvent, ({ snapshot }) => showConversation(snapshot));
  host.on(defaultPetChatChange, change => {
    const now = applyChange(conversation, change);
    if (now) showConversation(now);
    else host.notify(defaultPetChatMissed);
  });
  host.on(defaultPetChatVoiceEvent, now => {
    // Elsewhere the pet says why it has ended, and below it stands with the question that has failed.
    const { status, turnId } = conversation?.terminal ?? {};
    const isTold = surface !== 'expanded-chat' || (status === 'failed' && turnId === now.turnId);
    if (isTalking(talk) && now.status === 'ended' && now.error && !isTold)
      showError(now.error.message, now.error.isOfModel);
    // Who tries again has read it, and who was to wait can write now.
    if ((!isTalking(talk) && isTalking(now)) || (error === stillTalks && !describeTalk(now))) showError('');
    talk = now;
    showTalk(find('.burrowly-chat-panel'), talk);
    // A button that goes would take the keyboard along.
    if (document.activeElement?.closest('[hidden]')) fields.get(surface)?.focus();
    render();
  });
  host.on(defaultPetChatHasModel, now => {
    hasModel = now;
    render();
  });
  new MutationObserver(render).observe(document.documentElement, {
    attributeFilter: ['data-pet-display-name'],
  });
  const sizes = new ResizeObserver(changed);
  for (const surface of document.querySelectorAll(surfaces)) sizes.observe(surface);
  render();

  return {
    carry(next) {
      fields.get(surface)?.blur();
      surface = next;
      // What was entering when the panel closed would do it again each time that it opens, on a layer of its own.
      transcript.settle();
      const field = fields.get(surface);
      if (!field) return;
      // What isn't seen has no height to be measured.
      field.show(draft);
      field.focus();
      transcript.followAnswer();
    },
    focus: () => fields.get(surface)?.focus(),
  };
}

const find = <E extends HTMLElement>(selector: string) => document.querySelector(selector) as E;

/** A screen reader reads a text again that is written again. */
function say(selector: string, text: string): void {
  const element = find(selector);
  if (element.textContent !== text) element.textContent = text;
}
