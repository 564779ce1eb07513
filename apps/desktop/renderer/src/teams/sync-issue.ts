import type { MessageKey } from '../../../src/i18n';

export interface TeamSyncIssue {
  titleKey: MessageKey;
  /** Text that comes with the failure itself stands as it is. */
  description: { key: MessageKey } | { text: string };
  /** The user can solve it right here. */
  isPermissionBlock: boolean;
  canRetry: boolean;
}

const issues = {
  secure_storage_unavailable: 'secureStorage',
  stage_failed: 'stage',
  apply_failed: 'apply',
  remove_failed: 'remove',
  sync_failed: 'sync',
  leave_failed: 'leave',
} as const;

/** What the last trouble with the organization means, from its code or its words. */
export function describeTeamSyncIssue(error = ''): TeamSyncIssue | undefined {
  const text = error.trim();
  if (!text) return undefined;
  const isPermissionBlock = /permission/i.test(text);
  const issue = isPermissionBlock
    ? 'permission'
    : Object.hasOwn(issues, text) && issues[text as keyof typeof issues];
  return {
    titleKey: `teams.issue.${issue || 'other'}.title`,
    description: issue ? { key: `teams.issue.${issue}.text` } : { text },
    isPermissionBlock,
    canRetry: issue !== 'leave',
  };
}
