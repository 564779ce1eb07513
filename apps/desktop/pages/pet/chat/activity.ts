import type { PetAssistantConversationSnapshot } from '../../../protocol/conversation';

export interface ShownActivity {
  /** Of the dot beside it. */
  className: string;
  text: string;
}

/** What the pet does about the latest message; nothing while it only listens. */
export function describeActivity({
  activity,
  activeToolName,
  items,
}: PetAssistantConversationSnapshot): ShownActivity | undefined {
  const className = `is-${activity}`;
  if (activity === 'thinking') return { className, text: 'Thinking...' };
  if (activity === 'responding') return { className, text: 'Responding...' };
  if (activity !== 'acting') return undefined;
  const action = items.find(
    item =>
      item.kind === 'action' &&
      item.toolName === activeToolName &&
      (item.status === 'pending' || item.status === 'running'),
  );
  return {
    className,
    text: action?.kind === 'action' && action.label ? `Doing: ${action.label}` : 'Acting...',
  };
}
