/*
 * Lists a team's plugins as cards under a heading that counts them. Each plugin is paired with its
 * installed record by id, and the teams object is handed on to every card so that they share one
 * running action.
 */
import type { SafePluginRecord } from '../../../protocol/plugins';
import type { TeamPluginEntry } from '../../../protocol/teams';
import { useI18n } from '../app/i18n';
import { Pill } from '../kit/Pill';
import { TeamPluginCard } from './TeamPluginCard';
import type { Teams } from './use-teams';

export function TeamPluginList(props: {
  plugins: TeamPluginEntry[];
  records: ReadonlyMap<string, SafePluginRecord>;
  teams: Teams;
}) {
  const { t } = useI18n();
  const { plugins, records, teams } = props;
  // Counts the plugins that permissions hold back. With 2 of 5 blocked the heading shows 5 and an
  // orange pill for 2; with none blocked the pill is left out.
  const waiting = plugins.filter(({ permissionBlocked }) => permissionBlocked).length;
  return (
    <section className="team-part">
      <header>
        <h2>
          {t('teams.plugins.title')} <Pill tone="slate">{plugins.length}</Pill>{' '}
          {waiting > 0 && <Pill tone="orange">{t('teams.plugins.awaiting', { count: waiting })}</Pill>}
        </h2>
        <p className="hint">{t('teams.plugins.description')}</p>
      </header>
      {plugins.length === 0 && <p className="team-none">{t('teams.plugins.none')}</p>}
      <ul className="card-grid">
        {plugins.map(plugin => (
          <TeamPluginCard key={plugin.id} plugin={plugin} record={records.get(plugin.id)} teams={teams} />
        ))}
      </ul>
    </section>
  );
}
