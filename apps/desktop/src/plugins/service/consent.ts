/** Asks before a plugin may do more than before. */

import type { PluginPermission, PluginWishes } from '../../../protocol/plugins';
import { inTurn } from '../../files';
import { getActiveLocale, inOneShortLine, t } from '../../i18n';
import type { Dialogs } from '../../platform';
import { isLocalNetworkHost, type PluginManifest, type PluginTexts } from '../package';
import type { PluginStateRecord } from '../state';

export const networkHostsOf = (manifest: PluginManifest): string[] =>
  (manifest.runtime === 'javascript' && manifest.network?.hosts) || [];

type Approved = Pick<PluginStateRecord, 'approvedPermissions' | 'approvedNetworkHosts'>;

export function newWishes(manifest: PluginManifest, approved: Approved): PluginWishes {
  const { approvedPermissions, approvedNetworkHosts = [] } = approved;
  return {
    permissions: manifest.permissions.filter(permission => !approvedPermissions.includes(permission)),
    hosts: networkHostsOf(manifest).filter(host => !approvedNetworkHosts.includes(host)),
  };
}

/** A plugin that asks for less than before needs nobody's word. */
export const asksForMore = (manifest: PluginManifest, approved: Approved | undefined): boolean =>
  !approved || Object.values(newWishes(manifest, approved)).flat().length > 0;

export interface ConsentDeps {
  dialogs: Dialogs;
  nameOf: PluginTexts['nameOf'];
}

export interface ConsentQuestion {
  manifest: PluginManifest;
  /** What its user has agreed to before. */
  approved?: Approved | undefined;
  /** Asked right before the box opens: the one before it may have settled this. */
  isNeeded(): boolean;
  /** The box comes by itself, so a key that was meant for another window must not agree. */
  isUnexpected?: boolean;
}

export type ConfirmPermissions = (question: ConsentQuestion) => Promise<boolean>;

/** One box at a time. */
export function createConsent({ dialogs, nameOf }: ConsentDeps): ConfirmPermissions {
  return ({ manifest, approved, isNeeded, isUnexpected }) =>
    inTurn('plugin consent', async () => {
      if (!isNeeded()) return true;
      const answer = await dialogs.showMessage({
        type: 'question',
        title: t('plugins.consent.title'),
        message: t('plugins.consent.question', { name: inOneShortLine(nameOf(manifest), longestName) }),
        detail: formatPermissionDialogDetail(manifest, approved),
        buttons: [t('plugins.consent.agree'), t('common.cancel')],
        defaultId: isUnexpected ? 1 : 0,
        cancelId: 1,
      });
      return answer === 0;
    });
}

const longestName = 40;

/** As on the plugin's card. In English, as its author has declared it. */
function permissionName(permission: PluginPermission): string {
  if (getActiveLocale() === 'en') return permission;
  return permission === 'ui:session' ? t('plugins.practices') : t(`plugins.permission.${permission}`);
}

export function formatPermissionDialogDetail(manifest: PluginManifest, approved?: Approved): string {
  const { permissions } = manifest;
  const news = approved && newWishes(manifest, approved);
  const added = news ? [...news.permissions.map(permissionName), ...news.hosts] : [];
  const hosts = networkHostsOf(manifest);
  const reachesNetwork =
    hosts.length > 0 || permissions.some(name => /^network(?::write|:local)?$/.test(name));
  const reachesLocalNetwork = permissions.includes('network:local') || hosts.some(isLocalNetworkHost);
  return [
    // Below hundreds of hosts nobody would see it.
    reachesLocalNetwork && t('plugins.consent.localNetwork'),
    added.length > 0 && t('plugins.consent.new', { wishes: added.join(', ') }),
    t('plugins.consent.permissions', {
      permissions: permissions.map(permissionName).join(', ') || t('plugins.inspector.noPermissions'),
    }),
    reachesNetwork &&
      t('plugins.consent.endpoints', { hosts: hosts.join(', ') || t('plugins.consent.noEndpoints') }),
  ]
    .filter(Boolean)
    .join('\n');
}
