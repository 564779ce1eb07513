import type { SafePluginRecord } from '../../../protocol/plugins';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { RefreshFolderIcon, SlidersIcon } from '../kit/icons';
import { Pill } from '../kit/Pill';
import { pluginDescriptionText, pluginDisplayName, pluginStatus } from './describe';
import { PluginIcon } from './PluginIcon';
import type { Plugins } from './use-plugins';

export function PluginCard({ plugin, plugins }: { plugin: SafePluginRecord; plugins: Plugins }) {
  const { t } = useI18n();
  const { id, enabled, brokenReason, version, runtime } = plugin;
  const name = pluginDisplayName(plugin);
  const description = pluginDescriptionText(plugin, t);
  const status = pluginStatus(plugin);
  const isBusy = plugins.busyLabel !== '';
  return (
    <li className="glass card plugin-card" data-broken={Boolean(brokenReason)}>
      <PluginIcon plugin={plugin} />
      <div className="card-words of-one-size">
        <h3 title={name}>{name}</h3>
        <p title={description}>{description}</p>
      </div>
      <div className="badges">
        <Pill tone={status.tone}>{t(status.labelKey)}</Pill>
        {plugin.source === 'local' && <Pill tone="orange">{t('plugins.badge.local')}</Pill>}
        {runtime === 'javascript' ? (
          <Pill tone="purple">{t('plugins.badge.js')}</Pill>
        ) : (
          <Pill tone="slate">{t('plugins.badge.declarative')}</Pill>
        )}
        <span className="plugin-version">v{version}</span>
      </div>
      <div className="card-actions">
        <label>
          <input
            type="checkbox"
            role="switch"
            className="switch"
            aria-label={name}
            aria-checked={enabled}
            checked={enabled}
            disabled={isBusy || Boolean(brokenReason)}
            onChange={event => plugins.setEnabled(id, event.target.checked)}
          />
          {t(enabled ? 'plugins.card.active' : 'plugins.card.off')}
        </label>
        {plugin.sourcePath && (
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
    </li>
  );
}
