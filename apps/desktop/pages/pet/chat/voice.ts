/** What people and the pet say to each other aloud, as the panel shows it, and what they can do about it there. */
import { isTalkOn, type TalkOperation, type TalkSnapshot } from '../../../protocol/talk';
import type { ShownActivity } from './activity';

interface Action {
  name: TalkOperation;
  label: string;
}

const activities = {
  /** Nothing that is said is heard yet. */
  starting: { pill: 'Starting...', button: 'Starting', banner: 'One moment...' },
  listening: { pill: 'Listening...', button: 'Listening', banner: 'Listening to you...' },
  thinking: { pill: 'Thinking...', button: 'Thinking', banner: 'Thinking...' },
  acting: { pill: 'Acting...', button: 'Acting', banner: 'Thinking...' },
  speaking: { pill: 'Speaking...', button: 'Speaking', banner: 'Speaking...' },
  none: { pill: 'Voice active', button: 'Active', banner: 'Voice connected' },
};

const activityOf = ({ activity, canSubmitRecording }: TalkSnapshot) =>
  activity === 'listening' && canSubmitRecording === false ? 'starting' : (activity ?? 'none');

export const isTalking = (talk: TalkSnapshot | undefined): talk is TalkSnapshot =>
  talk !== undefined && !['idle', 'ended'].includes(talk.status);

/** While it waits for another try, people may write instead. */
export function describeTalk(talk: TalkSnapshot | undefined): ShownActivity | undefined {
  if (!talk || !isTalkOn(talk)) return undefined;
  return { className: 'is-voice', text: talk.muted ? 'Muted' : activities[activityOf(talk)].pill };
}

/** Whoever is still being heard wants an answer to what they have said. */
export function describeStop(talk: TalkSnapshot | undefined): Action | undefined {
  if (!isTalking(talk)) return undefined;
  return talk.canSubmitRecording
    ? { name: 'toggle', label: 'Stop recording and send' }
    : { name: 'end', label: 'End talk' };
}

/** Each button says in `data-voice` what it asks for. */
export function showTalk(panel: HTMLElement, talk: TalkSnapshot): void {
  const find = (selector: string) => panel.querySelector(selector) as HTMLElement;
  const talks = isTalking(talk);
  const activity = activityOf(talk);
  const words = activities[activity];
  const button = find('.chat-voice-btn');
  const { name, label } = actionOf(talk) ?? { name: 'mute', label: words.button };
  button.dataset.voice = name;
  button.classList.toggle('is-active', talks);
  button.classList.toggle('is-muted', talks && talk.muted);
  find('.chat-voice-label').textContent = label;

  const banner = find('.chat-voice-banner');
  const text = find('.chat-voice-text');
  const said = talk.status === 'paused' ? (talk.error?.message ?? 'Voice paused') : words.banner;
  banner.hidden = !talks;
  banner.dataset.activity = activity;
  // A screen reader reads a text again that is written again.
  if (text.textContent !== said) text.textContent = said;
  find('.chat-voice-actions .chat-providers-btn').hidden = talk.status !== 'paused' || !talk.error?.isOfModel;
  const offered = offeredBy(talk);
  for (const action of panel.querySelectorAll<HTMLElement>('.chat-voice-action-btn'))
    action.hidden = !offered.includes(action.dataset.voice as TalkOperation);
}

/** What the button in the panel's head is for. Where it only mutes, it says what goes on. */
function actionOf(talk: TalkSnapshot): Action | undefined {
  if (!isTalking(talk)) return { name: 'start', label: 'Talk' };
  if (talk.status === 'paused') return { name: 'retry', label: 'Retry' };
  return talk.muted ? { name: 'unmute', label: 'Unmute' } : undefined;
}

function offeredBy(talk: TalkSnapshot): TalkOperation[] {
  if (talk.status === 'ending') return [];
  // The panel's head offers another try, too.
  if (talk.status === 'paused') return talk.error?.isOfModel ? ['end'] : ['retry', 'end'];
  return [
    ...(talk.canSubmitRecording ? (['toggle'] as const) : []),
    talk.muted ? 'unmute' : 'mute',
    ...(talk.activity === 'speaking' ? (['interrupt'] as const) : []),
    'end',
  ];
}
