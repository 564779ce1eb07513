/** A plugin of the organization: whether it runs, and what it wants to be allowed. */
import { useState } from 'react';
import type { PluginPermission, SafePluginRecord } from '../../../protocol/plugins';
import type { TeamPluginEntry } from '../../../protocol/teams';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { ApproveIcon, CredentialOkIcon, GlobeIcon } from '../kit/icons';
import { Pill } from '../kit/Pill';
import { permissionLabel } from '../plugins/describe';
import { PluginIcon } from '../plugins/PluginIcon';
import { isHighRiskTeamPermission, teamPermissionTone } from './permissions';
import type { Teams } from './use-teams';

interface TeamPluginProps {
  plugin: TeamPluginEntry;
  teams: Teams;
}

/**
 * One list item for one plugin. What it shows of the plugin's state comes from the entry alone;
 * the record may be undefined and serves only the icon, so a plugin without one still gets a whole
 * card. The lower half is either Approval, while permissions block the plugin, or Running.
 */
export function TeamPluginCard({
  plugin,
  record,
  teams,
}: TeamPluginProps & { record: SafePluginRecord | undefined }) {
  const { t } = useI18n();
  const { id, version, policy, enabled, permissionBlocked } = plugin;
  // The id is added after the version only where it differs from this name, so that it isn't read
  // twice.
  const name = teams.nameOf(plugin);
  // Blocked has to be asked first: a plugin with both permissionBlocked and enabled set shows the
  // orange pill, not the green one. Only an unblocked plugin is told apart by enabled.
  const status = permissionBlocked
    ? ({ key: 'teams.plugin.blocked', tone: 'orange' } as const)
    : enabled
      ? ({ key: 'teams.plugin.active', tone: 'green' } as const)
      : ({ key: 'teams.plugin.disabled', tone: 'slate' } as const);
  return (
    <li className="glass card team-plugin" data-blocked={permissionBlocked}>
      <PluginIcon entry={{ id, ...(record && { installed: record }) }} />
      <div className="card-words of-one-size">
        <h3 title={name}>{name}</h3>
        <code>
          v{version}
          {name !== id && ` · ${id}`}
        </code>
      </div>
      <div className="badges">
        <Pill tone={policy === 'required' ? 'purple' : 'slate'}>{t(`teams.plugin.${policy}`)}</Pill>
        <Pill tone={status.tone}>{t(status.key)}</Pill>
        <Pill>{t('teams.managed')}</Pill>
      </div>
      {permissionBlocked ? (
        <Approval plugin={plugin} teams={teams} />
      ) : (
        <Running plugin={plugin} teams={teams} />
      )}
    </li>
  );
}

/** It may do all that it asks for. */
function Running({ plugin, teams }: TeamPluginProps) {
  const { t } = useI18n();
  // Each card opens and closes by itself. This is forgotten when the card turns to Approval, since
  // Running is then unmounted, and it starts closed when it comes back.
  const [isOpen, setOpen] = useState(false);
  const { id, policy, enabled, approvedPermissions, approvedNetworkHosts } = plugin;
  // Both lists have to be empty. No permissions but one host gives 0 + 1 = 1, so the button that
  // opens the list stays and the host can still be looked up.
  const asksNothing = approvedPermissions.length + approvedNetworkHosts.length === 0;
  // teams.running is one string shared by the whole screen, empty while nothing runs. Any value
  // disables this button, but only the card whose id is in it changes its words: "switch a" makes
  // card a say that it is switching, while card b is merely disabled. The text must match to the
  // letter what is set when a switch starts.
  const isSwitching = teams.running === `switch ${id}`;
  // What a click would do, so the opposite of the present state: an enabled plugin gives
  // "disable", and the click then calls setEnabled with false. Only a plugin with the optional
  // policy gets the button at all.
  const change = enabled ? 'disable' : 'enable';
  return (
    <>
      <div className="card-actions">
        <div className="team-consent">
          <p>
            <CredentialOkIcon />
            {t(asksNothing ? 'teams.plugin.noPermissions' : 'teams.plugin.approved')}
          </p>
          {asksNothing ? (
            <small>{t('teams.plugin.managed')}</small>
          ) : (
            <button
              type="button"
              className="text-button"
              aria-expanded={isOpen}
              onClick={() => setOpen(!isOpen)}
            >
              {isOpen
                ? t('teams.plugin.hide')
                : t('teams.plugin.view', { count: approvedPermissions.length })}
            </button>
          )}
        </div>
        {policy === 'optional' && (
          <Button
            variant={enabled ? 'secondary' : 'primary'}
            size="compact"
            ariaLabel={`${t(`teams.plugin.${change}`)}: ${teams.nameOf(plugin)}`}
            disabled={teams.running !== ''}
            onClick={() => teams.setEnabled(plugin, !enabled)}
          >
            {t(isSwitching ? `teams.plugin.${enabled ? 'disabling' : 'enabling'}` : `teams.plugin.${change}`)}
          </Button>
        )}
      </div>
      {isOpen && (
        <div className="well team-allowed">
          <div className="badges">
            {approvedPermissions.map(permission => (
              <Permission key={permission} permission={permission} />
            ))}
          </div>
          <Hosts caption={t('teams.plugin.hosts')} hosts={approvedNetworkHosts} />
        </div>
      )}
    </>
  );
}

/** What it asks for, for its user to read before they agree. */
function Approval({ plugin, teams }: TeamPluginProps) {
  const { t } = useI18n();
  // These are the requested lists, where Running reads the approved ones: here the user decides on
  // what isn't granted yet.
  const { id, policy, requestedPermissions: permissions, requestedNetworkHosts: hosts } = plugin;
  // A required plugin is activated, any other is approved. Only the words differ: both call
  // teams.approve, and both give way to the "approving" text while running is "approve" followed
  // by this id.
  const agree = policy === 'required' ? 'teams.approval.activate' : 'teams.approval.approve';
  return (
    <div className="team-approval">
      <p className="note note-orange">
        <b>{t('teams.approval.title')}</b>{' '}
        {t(policy === 'required' ? 'teams.approval.required' : 'teams.approval.offered')}
      </p>
      <h4 className="eyebrow">{t('teams.approval.permissions', { count: permissions.length })}</h4>
      {permissions.length === 0 && <p className="hint">{t('teams.approval.noPermissions')}</p>}
      <ul className="team-permissions">
        {permissions.map(permission => (
          <li key={permission}>
            <Permission permission={permission} />
            <p>
              {t(`teams.permission.${permission as PluginPermission}`)} <code>{permission}</code>
            </p>
            {isHighRiskTeamPermission(permission) && <Pill tone="red">{t('teams.approval.sensitive')}</Pill>}
          </li>
        ))}
      </ul>
      <Hosts caption={t('teams.approval.hosts', { count: hosts.length })} hosts={hosts} />
      <footer>
        <small>{t('teams.approval.thisDevice')}</small>
        <Button icon={<ApproveIcon />} disabled={teams.running !== ''} onClick={() => teams.approve(plugin)}>
          {t(teams.running === `approve ${id}` ? 'teams.approval.approving' : agree)}
        </Button>
      </footer>
    </div>
  );
}

/**
 * Shared by both halves of the card. The permission comes as a plain string, and the casts only
 * satisfy the compiler: nothing checks at run time that it is a known one. The colour comes from
 * teamPermissionTone, so "files" is red, "network" orange and a permission on neither list blue.
 * The title holds the longer explanation.
 */
function Permission({ permission }: { permission: string }) {
  const { t } = useI18n();
  return (
    <span title={t(`teams.permission.${permission as PluginPermission}`)}>
      <Pill tone={teamPermissionTone(permission)}>{permissionLabel(permission as PluginPermission, t)}</Pill>
    </span>
  );
}

/** Where it may send something. */
const Hosts = ({ caption, hosts }: { caption: string; hosts: string[] }) =>
  hosts.length > 0 && (
    <div className="team-hosts">
      <p className="eyebrow">
        <GlobeIcon size={14} /> {caption}
      </p>
      <ul className="badges">
        {hosts.map(host => (
          <li key={host}>
            <code>{host}</code>
          </li>
        ))}
      </ul>
    </div>
  );
