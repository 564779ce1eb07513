/** What a team's plugin asks for, as the user reads it before agreeing. */
import type { PluginPermission } from '../../../protocol/plugins';
import type { PillTone } from '../kit/Pill';

/** The organization gets something with these that many would rather keep to themselves. */
const highRiskTeamPermissions: readonly string[] = [
  'voice:listen',
  'clipboard',
  'pet:speak:dynamic',
  'network:local',
  'files',
  'secrets',
] satisfies PluginPermission[];

export const isHighRiskTeamPermission = (permission: string): boolean =>
  highRiskTeamPermissions.includes(permission);

export function teamPermissionTone(permission: string): PillTone {
  if (isHighRiskTeamPermission(permission)) return 'red';
  return permission === 'network' || permission === 'network:write' ? 'orange' : 'blue';
}
