/** Where an event leaves an agent and its helpers, in the notes of what they are at. */
import { isBusyReaction, type Reaction } from '@burrowly/client';
import { getAgentPid } from './agent-process';
import { findHelpersAtWork, type HookEvent, nameOf, reactionTo } from './events';
import { forgetWork, noteWork, type Question, readWork, type Work } from './work';

/** It may be the text of a whole file. Up to a whole word, by which it is found among what runs. */
const longestSubject = 500;

/** Answers what the pet shall show of it. None where that is no news. */
export function noteProgress(event: HookEvent): Reaction | undefined {
  const reaction = reactionTo(event);
  const own = readWork().filter(({ agentPid }) => agentPid === getAgentPid());
  const over = own.filter(work => isOver(work, event));
  for (const work of over) forgetWork(work);
  // A question ends with its tool, whose end is no news otherwise. Nor is it one that somebody rests.
  const isEnd = reaction === 'idle' || /^PostToolUse/.test(nameOf(event));
  if (!reaction || (isEnd && over.length === 0)) return undefined;
  if (reaction === 'waiting') noteQuestion(event, own);
  else if (isBusyReaction(reaction)) noteWork({ worker: workerOf(event), reaction });
  return reaction;
}

function noteQuestion(event: HookEvent, own: readonly Work[]): void {
  // Agents tell it once more when nobody answers, and no longer what it was.
  if (nameOf(event) === 'Notification' && own.some(({ question }) => question)) return;
  noteWork({ worker: workerOf(event), reaction: 'waiting', question: questionOf(event) });
}

function isOver({ worker, question, since }: Work, event: HookEvent): boolean {
  const isOwn = worker === workerOf(event);
  switch (nameOf(event)) {
    case 'SessionEnd':
      return true;
    case 'Stop':
    case 'StopFailure':
    case 'post_cascade_response':
      return !findHelpersAtWork(event).includes(worker);
    case 'Notification':
      return isOwn && event.notification_type === 'idle_prompt';
    case 'PostToolUse':
    case 'PostToolUseFailure':
      return isOwn && isAbout(question, event);
    case 'SubagentStop':
    case 'Interrupt':
    case 'PostCompact':
      return isOwn;
    case 'PreToolUse':
    case 'UserPromptSubmit':
      return isOwn && question !== undefined && (isAbout(question, event) || hasBegunAfter(since));
    default:
      return false;
  }
}

/**
 * Refused with another idea, an agent just goes on. But tools of one answer begin together, and the hook of one may be slower
 * than the question about another. What runs inside an agent tells the end of each question.
 */
const hasBegunAfter = (since: number): boolean => performance.timeOrigin > since;

const workerOf = ({ agent_id: helper }: HookEvent): string => String(helper ?? 'agent');

/** With the answer, more fields may come. */
function questionOf({ tool_name, tool_input = {} }: HookEvent): Question {
  const subject = tool_input.command ?? Object.values(tool_input)[0] ?? '';
  const text = typeof subject === 'string' ? subject : JSON.stringify(subject);
  return { tool: String(tool_name ?? ''), subject: shorten(text) };
}

const shorten = (text: string): string =>
  text.length > longestSubject ? text.slice(0, longestSubject).replace(/[\p{L}\p{N}]*$/u, '') : text;

/** Not every agent names what it asks for. */
function isAbout(question: Question | undefined, event: HookEvent): boolean {
  const { tool, subject } = questionOf(event);
  return question?.tool === '' || (question?.tool === tool && question.subject === subject);
}
