/*
 * Sums up the installation in a list of lines: pets, plugins, catalogue and updates, with the
 * running version below. All of it comes from one snapshot, and nothing is fetched or kept here.
 * States are turned into message keys first and translated while rendering.
 */
import type { ReactNode } from 'react';
import type { DashboardSnapshot, UpdateStatus } from '../../../protocol/control-center';
import type { MessageKey } from '../../../src/i18n';
import { useI18n } from '../app/i18n';
import { GlassCard } from '../kit/GlassCard';
import { LayersIcon, PetsCountIcon, PlainStarIcon, ShieldIcon, ZapIcon } from '../kit/icons';
import { Pill } from '../kit/Pill';

/**
 * Typed as a `Record` over the states, so a new update state won't compile until it has a text.
 * `isNothingPublished` takes precedence over this table for the text, while the pill's colour
 * still follows the state.
 */
const updateTexts: Record<UpdateStatus['state'], MessageKey> = {
  available: 'dashboard.update.available',
  error: 'dashboard.update.error',
  checking: 'dashboard.update.checking',
  current: 'dashboard.update.current',
  idle: 'dashboard.update.notChecked',
};

export function SystemCard({ snapshot }: { snapshot: DashboardSnapshot }) {
  const { t } = useI18n();
  // `plugins` may be missing, and then its line is left out. The red pill appears only from one
  // broken plugin on, so a zero isn't shown as an alarm.
  const { installedPetCount, plugins, catalog, updateStatus } = snapshot;
  const catalogText = () => {
    // An error comes first: even if a total is there too, the catalogue is called offline. Without
    // an error, a total of 0 or none at all reads as ready rather than as "0 pets".
    if (catalog.error) return t('dashboard.system.catalog.offline');
    return catalog.total
      ? t('dashboard.system.catalog.pets', { count: catalog.total })
      : t('dashboard.system.catalog.ready');
  };
  return (
    <GlassCard className="system">
      <h2 className="card-title">
        <ZapIcon />
        {t('dashboard.system.title')}
      </h2>
      <dl>
        <Line icon={<PetsCountIcon />} label={t('dashboard.system.pets')}>
          {t('dashboard.system.pets.value', { count: installedPetCount })}
        </Line>
        {plugins && (
          <Line icon={<LayersIcon />} label={t('dashboard.system.plugins')}>
            <Pill tone="green">{t('dashboard.system.plugins.enabled', { count: plugins.enabled })}</Pill>
            {plugins.broken > 0 && <Pill tone="red">{plugins.broken}</Pill>}
          </Line>
        )}
        <Line icon={<PlainStarIcon />} label={t('dashboard.system.catalog')}>
          {catalogText()}
        </Line>
        <Line icon={<ShieldIcon />} label={t('dashboard.system.updates')}>
          <Pill tone={updateStatus.state === 'available' ? 'orange' : 'blue'}>
            {t(updateStatus.isNothingPublished ? 'dashboard.update.none' : updateTexts[updateStatus.state])}
          </Pill>
        </Line>
      </dl>
      <p className="version">
        {t('dashboard.system.version')} <code>{updateStatus.currentVersion}</code>
      </p>
    </GlassCard>
  );
}

/**
 * A `const` isn't usable before this line has run. `SystemCard` may still name it above, because
 * it does so only when it renders, after the module has loaded.
 */
const Line = ({ icon, label, children }: { icon: ReactNode; label: string; children: ReactNode }) => (
  <div className="system-line">
    <dt>
      {icon}
      {label}
    </dt>
    <dd>{children}</dd>
  </div>
);
