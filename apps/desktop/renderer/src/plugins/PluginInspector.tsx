/** One plugin, close up: how it is doing, what it may do, and its settings. */
import type { PluginStatus, SafePluginRecord } from '../../../protocol/plugins';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { DetailDialog } from '../kit/DetailDialog';
import { RefreshArrowsIcon, RefreshFolderIcon, SaveIcon } from '../kit/icons';
import { Pill, type PillTone } from '../kit/Pill';
import { ToggleRow } from '../kit/rows';
import { CodeFact, Section } from '../kit/sections';
import { ownValue } from './config-values';
import { permissionLabel, permissionTone, pluginDisplayName, pluginProblem, pluginStatus } from './describe';
import { PluginConfigFieldInput } from './fields/ConfigField';
import { PluginCommands } from './PluginCommands';
import { PluginIcon } from './PluginIcon';
import type { Plugins } from './use-plugins';

const pluginStatusToneByLevel = {
  info: 'blue',
  success: 'green',
  warning: 'orange',
  error: 'red',
} as const satisfies Record<NonNullable<PluginStatus['tone']>, PillTone>;

export function PluginInspector({ plugin, plugins }: { plugin: SafePluginRecord; plugins: Plugins }) {
  const { t } = useI18n();
  const name = pluginDisplayName(plugin);
  const status = pluginStatus(plugin);
  const problem = pluginProblem(plugin, t);
  const { configSchema = {}, configErrors = [] } = plugin;
  const fields = Object.entries(configSchema);
  return (
    <DetailDialog
      className="plugin-detail"
      ariaLabel={t('plugins.inspector.configAria', { name })}
      closeLabel={t('plugins.inspector.closeAria')}
      closeText={t('plugins.inspector.close')}
      onClose={plugins.close}
      picture={<PluginIcon plugin={plugin} />}
      eyebrow={
        <>
          {t('plugins.inspector.details')}
          {plugins.hasUnsavedConfig && <span>{t('plugins.config.unsaved')}</span>}
        </>
      }
      title={name}
      actions={<InspectorActions plugin={plugin} plugins={plugins} hasSettings={fields.length > 0} />}
    >
      <div className="plugin-about">
        {plugin.description && <p>{plugin.description}</p>}
        <div className="badges">
          <Pill tone={status.tone}>{t(status.labelKey)}</Pill>
          <Pill tone="slate">v{plugin.version}</Pill>
          {plugin.source === 'local' && <Pill tone="orange">{t('plugins.badge.local')}</Pill>}
          {plugin.status && (
            <Pill tone={pluginStatusToneByLevel[plugin.status.tone ?? 'info']}>{plugin.status.text}</Pill>
          )}
        </div>
        {problem && <p className="note note-red">{problem}</p>}
      </div>
      <Section eyebrow="plugins.inspector.runtime" title="plugins.inspector.statePermissions">
        <StateAndPermissions plugin={plugin} plugins={plugins} />
      </Section>
      {configErrors.length > 0 && (
        <Section
          eyebrow="plugins.inspector.configuration"
          title="plugins.inspector.needsAttention"
          className="note note-red"
        >
          <ul>
            {configErrors.map(({ path, message }) => {
              const key = /^\$\.([\w-]+)/.exec(path)?.[1] ?? '';
              return (
                <li key={path + message}>{`${ownValue(configSchema, key)?.label || key}: ${message}`}</li>
              );
            })}
          </ul>
        </Section>
      )}
      {fields.length > 0 && (
        <Section eyebrow="plugins.inspector.settings" title="plugins.inspector.configuration">
          <div className="plugin-fields">
            {fields.map(([key, field]) => (
              <PluginConfigFieldInput
                key={key}
                fieldKey={key}
                field={field}
                value={ownValue(plugins.config, key)}
                onChange={value => plugins.changeConfig(key, value)}
                importSound={plugins.busyLabel ? undefined : () => plugins.importSound(key)}
                spritePreviews={plugin.spritePreviews}
              />
            ))}
          </div>
        </Section>
      )}
      <PluginCommands plugin={plugin} plugins={plugins} />
    </DetailDialog>
  );
}

function StateAndPermissions({ plugin, plugins }: { plugin: SafePluginRecord; plugins: Plugins }) {
  const { t } = useI18n();
  const { id, enabled, brokenReason, sourcePath, approvedPermissions } = plugin;
  return (
    <>
      <ToggleRow
        title={t(enabled ? 'plugins.inspector.enabled' : 'plugins.inspector.disabled')}
        description={brokenReason ? '' : t('plugins.inspector.toggleNote')}
        checked={enabled}
        disabled={plugins.busyLabel !== '' || Boolean(brokenReason)}
        onChange={isOn => plugins.setEnabled(id, isOn)}
      />
      <div className="badges">
        {approvedPermissions.map(permission => (
          <Pill key={permission} tone={permissionTone(permission)}>
            {permissionLabel(permission, t)}
          </Pill>
        ))}
        {approvedPermissions.length === 0 && <Pill tone="slate">{t('plugins.inspector.noPermissions')}</Pill>}
      </div>
      {sourcePath && <CodeFact caption={t('plugins.inspector.sourceFolder')} value={sourcePath} />}
    </>
  );
}

function InspectorActions(props: { plugin: SafePluginRecord; plugins: Plugins; hasSettings: boolean }) {
  const { plugin, plugins } = props;
  const { t } = useI18n();
  const isBusy = plugins.busyLabel !== '';
  async function save(): Promise<void> {
    await plugins.saveConfig();
    // If it was refused, this is why.
    document.querySelector<HTMLElement>('.plugin-fields [aria-invalid="true"]')?.focus();
  }
  return (
    <>
      {plugin.sourcePath && (
        <Button
          variant="secondary"
          icon={<RefreshFolderIcon />}
          disabled={isBusy}
          onClick={() => plugins.refreshFromFolder(plugin.id)}
        >
          {t('plugins.inspector.refreshFromFolder')}
        </Button>
      )}
      <Button
        variant="secondary"
        icon={<RefreshArrowsIcon />}
        disabled={isBusy}
        onClick={() => plugins.reload(plugin.id)}
      >
        {t('plugins.inspector.reload')}
      </Button>
      {props.hasSettings && (
        <Button icon={<SaveIcon />} disabled={isBusy} onClick={save}>
          {t('plugins.inspector.saveConfiguration')}
        </Button>
      )}
    </>
  );
}
