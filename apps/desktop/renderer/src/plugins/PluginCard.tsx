/*
 * Draws one plugin as a list item, whether it is installed, only in the catalog, or both. Where
 * both records exist, the installed one decides the runtime and version shown. An installed plugin
 * gets its switch and actions, with an offer above them when something new waits; any other gets
 * an install button. Clicks go to the shared `plugins` object, whose `busyLabel` disables these
 * controls while it isn't empty.
 */
import type { SafePluginRecord } from '../../../protocol/plugins';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { InstallIcon, RefreshFolderIcon, SlidersIcon } from '../kit/icons';
import { Pill } from '../kit/Pill';
import { isOutdated, pluginDescriptionText, pluginOrigin, pluginStatus } from './describe';
import { type PluginEntry, pluginDisplayName } from './entries';
import { PluginIcon } from './PluginIcon';
import type { Plugins } from './use-plugins';

export function PluginCard({ entry, plugins }: { entry: PluginEntry; plugins: Plugins }) {
  const { t } = useI18n();
  const { installed, catalog } = entry;
  const name = pluginDisplayName(entry);
  const description = pluginDescriptionText(entry, t);
  // The label keys serve as React keys below, so the status and the origins must not share one.
  const pills = [pluginStatus(entry), ...pluginOrigin(entry)];
  return (
    <li
      id={`plugin-${entry.id}`}
      className="glass card plugin-card"
      data-broken={Boolean(installed?.brokenReason)}
    >
      <PluginIcon entry={entry} />
      <div className="card-words of-one-size">
        <h3 title={name}>{name}</h3>
        <p title={description}>{description}</p>
      </div>
      <div className="badges">
        {pills.map(({ labelKey, tone }) => (
          <Pill key={labelKey} tone={tone}>
            {t(labelKey)}
          </Pill>
        ))}
        {(installed ?? catalog)?.runtime === 'javascript' ? (
          <Pill tone="purple">{t('plugins.badge.js')}</Pill>
        ) : (
          <Pill tone="slate">{t('plugins.badge.declarative')}</Pill>
        )}
        <span className="plugin-version">v{(installed ?? catalog)?.version}</span>
      </div>
      {installed ? (
        <>
          <NewVersion entry={entry} name={name} plugins={plugins} />
          <InstalledActions plugin={installed} name={name} plugins={plugins} />
        </>
      ) : (
        <div className="card-actions quiet">
          <Button
            size="compact"
            icon={<InstallIcon />}
            ariaLabel={`${t('plugins.card.installPlugin')}: ${name}`}
            disabled={plugins.busyLabel !== '' || catalog?.deprecated === true}
            onClick={() => plugins.install(entry.id)}
          >
            {t('plugins.card.installPlugin')}
          </Button>
        </div>
      )}
    </li>
  );
}

/** One that waits for its user's word, or can be had. */
function NewVersion({ entry, name, plugins }: { entry: PluginEntry; name: string; plugins: Plugins }) {
  const { t } = useI18n();
  const { id, installed } = entry;
  // An installed plugin that neither waits for consent nor is outdated needs no button.
  if (!installed?.waitsFor && !isOutdated(entry)) return null;
  // Waiting for consent goes before being outdated: a plugin that is both shows only the button to
  // agree, and that one reads its folder again instead of calling `update`. The chosen function is
  // called on its own as `get(id)`, so neither may depend on `this`.
  const [label, get] = installed?.waitsFor
    ? [t('plugins.consent.agree'), plugins.refreshFromFolder]
    : [t('plugins.inspector.update'), plugins.update];
  return (
    <div className="card-actions">
      <Button
        size="compact"
        fullWidth
        icon={<InstallIcon />}
        ariaLabel={`${label}: ${name}`}
        disabled={plugins.busyLabel !== ''}
        onClick={() => get(id)}
      >
        {label}
      </Button>
    </div>
  );
}

/**
 * The switch shows what the record says, not what was clicked: it is a controlled input, so it
 * stays in its new position only once `enabled` has changed in the record. It is locked for
 * plugins that the catalog has disabled or that come from a team, while their other buttons still
 * work. Refreshing is offered only to a plugin with a source folder.
 */
function InstalledActions(props: { plugin: SafePluginRecord; name: string; plugins: Plugins }) {
  const { plugin, name, plugins } = props;
  const { id, enabled, catalogDisabled, source, sourcePath } = plugin;
  const { t } = useI18n();
  // An empty label means that nothing is running.
  const isBusy = plugins.busyLabel !== '';
  return (
    <div className="card-actions">
      <label>
        <input
          type="checkbox"
          role="switch"
          className="switch"
          aria-label={name}
          aria-checked={enabled}
          checked={enabled}
          disabled={isBusy || catalogDisabled === true || source === 'team'}
          onChange={event => plugins.setEnabled(id, event.target.checked)}
        />
        {t(enabled ? 'plugins.card.active' : 'plugins.card.off')}
      </label>
      {sourcePath && (
        <Button
          variant="secondary"
          size="compact"
          icon={<RefreshFolderIcon />}
          ariaLabel={`${t('plugins.card.refresh')}: ${name}`}
          title={t('plugins.card.refresh')}
          disabled={isBusy}
          onClick={() => plugins.refreshFromFolder(id)}
        >
          {t('plugins.card.refresh')}
        </Button>
      )}
      <Button
        variant="secondary"
        size="compact"
        icon={<SlidersIcon />}
        ariaLabel={`${t('plugins.card.configure')}: ${name}`}
        disabled={isBusy}
        onClick={() => plugins.open(id)}
      >
        {t('plugins.card.configure')}
      </Button>
    </div>
  );
}
