import type { MessageKey } from '../../../src/i18n';

export interface TeamSyncIssue {
  titleKey: MessageKey;
  /** Text that comes with the failure itself stands as it is. */
  description: { key: MessageKey } | { text: string };
  /** The user can solve it right here. */
  isPermissionBlock: boolean;
  canRetry: boolean;
}

/** By code, or by what the service's answer was. */
const issues = {
  permission: /permission/i,
  secureStorage: /^secure_storage_unavailable$/,
  stage: /^stage_failed$/,
  apply: /^apply_failed$/,
  remove: /^remove_failed$/,
  leave: /^leave_failed$/,
  forgotten: /^Teams API .* HTTP 401\.$/,
  sync: /^(sync_failed$|Teams API )/,
} as const;

/** What the last trouble with the organization means. */
export function describeTeamSyncIssue(error = ''): TeamSyncIssue | undefined {
  const text = error.trim();
  if (!text) return undefined;
  const issue = (Object.keys(issues) as (keyof typeof issues)[]).find(name => issues[name].test(text));
  return {
    titleKey: `teams.issue.${issue ?? 'other'}.title`,
    description: issue ? { key: `teams.issue.${issue}.text` } : { text },
    isPermissionBlock: issue === 'permission',
    canRetry: issue !== 'leave',
  };
}
