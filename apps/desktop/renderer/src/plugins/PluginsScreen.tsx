/** What pets have learnt from others: every plugin, what it may do, and its settings. */
import { useState } from 'react';
import type { ControlCenterApi } from '../../../protocol/control-center';
import { useI18n } from '../app/i18n';
import { Banners } from '../kit/Banners';
import { Button } from '../kit/Button';
import { Filters } from '../kit/Filters';
import { LoadFolderIcon, RefreshArrowsIcon } from '../kit/icons';
import { NothingYet } from '../kit/NothingYet';
import { type PluginFilter, pluginFilters } from './describe';
import type { PluginEntry } from './entries';
import { PluginCard } from './PluginCard';
import { PluginInspector } from './PluginInspector';
import { type Plugins, usePlugins } from './use-plugins';
import './plugins.css';

/**
 * Object.keys gives string keys in the order in which they are written, so the choices appear as
 * `pluginFilters` lists them: all, installed, catalog, local, broken. The cast is needed because
 * Object.keys is typed as plain strings.
 */
const pluginFilterNames = Object.keys(pluginFilters) as PluginFilter[];

/**
 * Everything here hangs on the one object from `usePlugins`, which goes down whole to the parts
 * below, so they share the same busy label, filter and actions. The inspector is keyed by the
 * plugin's id: opening another plugin mounts a fresh one, and nothing half typed carries over from
 * the last.
 */
export function PluginsScreen({ api }: { api: ControlCenterApi }) {
  const { t } = useI18n();
  const plugins = usePlugins(api);
  const { entries, catalog, opened, error } = plugins;
  // An empty list isn't enough, since the catalog may still be on its way. Until it is there,
  // `PluginHub` is shown with its line about loading. While `entries` is undefined this is false
  // as well, because undefined isn't 0.
  const hasNone = entries?.length === 0 && catalog !== undefined;
  // An error ends the waiting even though there are still no entries, so the busy label doesn't go
  // on beside it.
  const isWaiting = !entries && !error;
  return (
    <>
      <Banners
        error={error}
        success={plugins.success}
        busy={isWaiting ? t('plugins.busy.loading') : plugins.busyLabel}
        action={
          !entries && (
            <Button variant="secondary" size="compact" icon={<RefreshArrowsIcon />} onClick={plugins.load}>
              {t('common.retry')}
            </Button>
          )
        }
      />
      {plugins.trouble && <p className="banner banner-warning">{t(`plugins.${plugins.trouble}`)}</p>}
      {entries && <DeveloperPanel plugins={plugins} />}
      {entries && !hasNone && <PluginHub entries={entries} plugins={plugins} />}
      {hasNone && plugins.trouble !== 'outOfReach' && <NoPlugins plugins={plugins} />}
      {opened && <PluginInspector key={opened.id} entry={opened} plugins={plugins} />}
    </>
  );
}

/**
 * The two numbers are counted over `entries`, while the cards come from `shown`. A plugin that is
 * both installed and in the catalog counts in both: with a and b installed and a and c on offer,
 * three entries give 2 and 2.
 */
function PluginHub({ entries, plugins }: { entries: PluginEntry[]; plugins: Plugins }) {
  const { t } = useI18n();
  const { filter, shown } = plugins;
  return (
    <div className="plugin-hub">
      <div className="gallery-tools">
        <div className="gallery-choices">
          <Filters
            filters={pluginFilterNames.map(id => ({ id, label: t(pluginFilters[id].labelKey) }))}
            chosen={filter}
            onChoose={plugins.setFilter}
          />
          <div className="plugin-count">
            <p>
              <b>{entries.filter(({ installed }) => installed).length}</b> {t('plugins.footer.installed')} ·{' '}
              <b>{entries.filter(({ catalog }) => catalog).length}</b> {t('plugins.footer.catalog')}
            </p>
            <Button
              variant="secondary"
              size="compact"
              icon={<RefreshArrowsIcon />}
              disabled={plugins.busyLabel !== ''}
              onClick={plugins.refreshCatalog}
            >
              {t('plugins.footer.refresh')}
            </Button>
            <LoadLocalPlugin plugins={plugins} />
          </div>
        </div>
      </div>
      <ul className="card-grid">
        {shown.map(entry => (
          <PluginCard key={entry.id} entry={entry} plugins={plugins} />
        ))}
      </ul>
      {shown.length === 0 && (
        <NothingFound mayBeInCatalog={filter === 'all' || filter === 'catalog'} plugins={plugins} />
      )}
    </div>
  );
}

/**
 * Tells apart three reasons for an empty grid: the catalog hasn't come yet, it came with an error,
 * or nothing fits the filter.
 */
function NothingFound({ mayBeInCatalog, plugins }: { mayBeInCatalog: boolean; plugins: Plugins }) {
  const { t } = useI18n();
  const { catalog } = plugins;
  // Only under "all" and "catalog" could something still arrive from the catalog. Under the other
  // filters waiting for it would change nothing, so they say at once that nothing fits.
  if (mayBeInCatalog && !catalog) return <p className="plugins-awaited">{t('plugins.catalog.loading')}</p>;
  const isOffline = mayBeInCatalog && catalog?.error;
  return (
    <NothingYet
      title={t('plugins.empty.title')}
      text={t(isOffline ? 'plugins.catalog.offline' : 'plugins.empty.description')}
    />
  );
}

/**
 * Stands in for `PluginHub`, whose button for a local plugin is then missing too, so it brings its
 * own.
 */
const NoPlugins = ({ plugins }: { plugins: Plugins }) => {
  const { t } = useI18n();
  return (
    <NothingYet title={t('plugins.none.title')} text={t('plugins.none.description')}>
      <LoadLocalPlugin plugins={plugins} isFirst />
    </NothingYet>
  );
};

/**
 * Used in the tools of the hub and, with `isFirst`, as the main button of the empty screen. It is
 * disabled as long as any busy label is set, so that it can't start a load while something else is
 * under way.
 */
const LoadLocalPlugin = ({ plugins, isFirst }: { plugins: Plugins; isFirst?: boolean }) => {
  const { t } = useI18n();
  return (
    <Button
      variant={isFirst ? 'primary' : 'secondary'}
      size={isFirst ? 'normal' : 'compact'}
      icon={<LoadFolderIcon />}
      disabled={plugins.busyLabel !== ''}
      onClick={plugins.loadLocal}
    >
      {t('plugins.footer.loadLocal')}
    </Button>
  );
};

/**
 * Shown as soon as there are entries, even an empty list. Whether it is open is kept only here, so
 * it starts closed whenever it is mounted again. Its button calls the same `loadLocal` as
 * `LoadLocalPlugin`.
 */
function DeveloperPanel({ plugins }: { plugins: Plugins }) {
  const { t } = useI18n();
  const [isOpen, setOpen] = useState(false);
  return (
    <section className="developer">
      <button type="button" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        <span className="eyebrow">{t('plugins.developer.eyebrow')}</span>
        <small>{t(isOpen ? 'plugins.developer.hide' : 'plugins.developer.show')}</small>
      </button>
      {isOpen && (
        <div className="well developer-body">
          <p>{t('plugins.developer.description')}</p>
          <Button
            variant="secondary"
            size="compact"
            icon={<LoadFolderIcon />}
            disabled={plugins.busyLabel !== ''}
            onClick={plugins.loadLocal}
          >
            {t('plugins.developer.loadUnpacked')}
          </Button>
        </div>
      )}
    </section>
  );
}
