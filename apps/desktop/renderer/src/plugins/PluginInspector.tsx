/** One plugin, close up: how it is doing, what it may do, and its settings. */
import { useState } from 'react';
import type { PluginPermission, PluginStatus, SafePluginRecord } from '../../../protocol/plugins';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { ConfirmDialog } from '../kit/ConfirmDialog';
import { DetailDialog } from '../kit/DetailDialog';
import { InstallIcon, RefreshArrowsIcon, RefreshFolderIcon, RemoveIcon, SaveIcon } from '../kit/icons';
import { Pill, type PillTone } from '../kit/Pill';
import { ToggleRow } from '../kit/rows';
import { CodeFact, Section } from '../kit/sections';
import { ownValue, unfitFields } from './config-values';
import {
  isOutdated,
  permissionLabel,
  permissionTone,
  pluginOrigin,
  pluginProblem,
  pluginStatus,
  pluginWaits,
} from './describe';
import { type PluginEntry, pluginDisplayName } from './entries';
import { PluginConfigFieldInput } from './fields/ConfigField';
import { type CommandForms, PluginCommands, useCommandForms } from './PluginCommands';
import { PluginIcon } from './PluginIcon';
import type { Plugins } from './use-plugins';

/**
 * `satisfies` demands a pill tone for each status tone and still keeps the exact values. A status
 * without a tone is shown as info, in blue.
 */
const pluginStatusToneByLevel = {
  info: 'blue',
  success: 'green',
  warning: 'orange',
  error: 'red',
} as const satisfies Record<NonNullable<PluginStatus['tone']>, PillTone>;

/**
 * Takes a plugin from the catalog as well as an installed one. Without an installed record there
 * are no settings or commands, just the permissions that the catalog names and a button to
 * install. The state of the command forms lives here because three places need it: the forms
 * themselves, the question on closing, and the actions, which change while a form is open.
 */
export function PluginInspector({ entry, plugins }: { entry: PluginEntry; plugins: Plugins }) {
  const { t } = useI18n();
  const { installed, catalog } = entry;
  const forms = useCommandForms();
  const [isLosing, setLosing] = useState(false);
  // The form touched last, looked up among the commands the plugin has now. If that command is
  // gone, or nothing is unsent, this is undefined and the dialog closes without a question.
  const unsent = installed?.commands?.find(({ id }) => id === forms.unsent.at(-1));
  const name = pluginDisplayName(entry);
  // With `||`, an empty description gives way to the catalog's, too.
  const description = installed?.description || catalog?.description;
  const problem = installed && pluginProblem(installed, t);
  const waits = installed && pluginWaits(installed, t);
  const status = installed?.status;
  const statusReason = installed?.catalogStatusReason ?? catalog?.statusReason;
  return (
    <DetailDialog
      className="plugin-detail"
      ariaLabel={t('plugins.inspector.configAria', { name })}
      closeLabel={t('plugins.inspector.closeAria')}
      closeText={t('plugins.inspector.close')}
      onClose={() => (unsent ? setLosing(true) : plugins.close())}
      picture={<PluginIcon entry={entry} />}
      eyebrow={
        <>
          {t('plugins.inspector.details')}
          {plugins.hasUnsavedConfig && <span>{t('plugins.config.unsaved')}</span>}
        </>
      }
      title={name}
      actions={
        installed ? (
          <InspectorActions
            plugin={installed}
            name={name}
            isOutdated={isOutdated(entry)}
            plugins={plugins}
            hasOpenForm={forms.openedId !== ''}
          />
        ) : (
          <Button
            fullWidth
            icon={<InstallIcon />}
            disabled={plugins.busyLabel !== '' || catalog?.deprecated === true}
            onClick={() => plugins.install(entry.id)}
          >
            {t('plugins.inspector.installPlugin')}
          </Button>
        )
      }
    >
      <div className="plugin-about">
        {description && <p>{description}</p>}
        <div className="badges">
          {[pluginStatus(entry), ...pluginOrigin(entry)].map(({ labelKey, tone }) => (
            <Pill key={labelKey} tone={tone}>
              {t(labelKey)}
            </Pill>
          ))}
          <Pill tone="slate">v{(installed ?? catalog)?.version}</Pill>
          {status && <Pill tone={pluginStatusToneByLevel[status.tone ?? 'info']}>{status.text}</Pill>}
        </div>
        {statusReason && <p className="note">{statusReason}</p>}
        {problem && <p className="note note-red">{problem}</p>}
        {waits && <p className="note note-orange">{waits}</p>}
      </div>
      {installed ? (
        <InstalledPlugin plugin={installed} plugins={plugins} forms={forms} />
      ) : (
        <Section eyebrow="plugins.inspector.catalog" title="plugins.inspector.readyToInstall">
          <p>{t('plugins.inspector.catalogDescription')}</p>
          <Permissions permissions={catalog?.permissions ?? []} />
        </Section>
      )}
      {isLosing && unsent && (
        <ConfirmDialog
          question={t('plugins.command.unsent', { title: unsent.title })}
          text={t('plugins.command.unsentGoes')}
          action={t('plugins.command.discard')}
          onClose={() => {
            // Whoever stays is taken to the form in question, which may have been hidden when
            // another was opened. Its values are still in `forms.entered`, so it opens as it was
            // left. Confirming closes the inspector, and the entries go with its state.
            setLosing(false);
            forms.open(unsent.id);
          }}
          onConfirm={plugins.close}
        />
      )}
    </DetailDialog>
  );
}

/** Its organization decides about it, and what is left to its user stands on the Teams screen. */
const isOfTeam = ({ source }: SafePluginRecord): boolean => source === 'team';

/**
 * The settings must stay above the commands: both use the class `plugin-fields`, and `save` in
 * `InspectorActions` focuses the first invalid field in the document. With the order reversed, a
 * faulty command field would win over the setting that was refused.
 */
function InstalledPlugin(props: { plugin: SafePluginRecord; plugins: Plugins; forms: CommandForms }) {
  const { plugin, plugins, forms } = props;
  const { t } = useI18n();
  const { configSchema = {} } = plugin;
  // Names the fields by their labels, or by their keys where a label is missing or empty.
  const unfit = unfitFields(plugin).map(key => ownValue(configSchema, key)?.label || key);
  // A team's plugin shows no settings here, but the note about unfit fields and the commands still
  // appear for it.
  const fields = isOfTeam(plugin) ? [] : Object.entries(configSchema);
  return (
    <>
      <Section eyebrow="plugins.inspector.runtime" title="plugins.inspector.statePermissions">
        <StateAndPermissions plugin={plugin} plugins={plugins} />
      </Section>
      {unfit.length > 0 && (
        <Section
          eyebrow="plugins.inspector.configuration"
          title="plugins.inspector.needsAttention"
          className="note note-orange"
        >
          <p>{t('plugins.config.unfit', { fields: unfit.join(', ') })}</p>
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
      <PluginCommands plugin={plugin} plugins={plugins} forms={forms} />
    </>
  );
}

/**
 * For a team's plugin a sentence takes the place of the switch. Permissions and the source folder
 * are shown either way. The permissions are the approved ones from the installed record, while a
 * plugin not yet installed shows those of its catalog entry.
 */
function StateAndPermissions({ plugin, plugins }: { plugin: SafePluginRecord; plugins: Plugins }) {
  const { t } = useI18n();
  const { id, enabled, brokenReason, catalogDisabled, sourcePath, approvedPermissions } = plugin;
  // Used only while the plugin isn't broken; otherwise the switch has no description. A plugin
  // disabled by the catalog gets the note on that, and its switch is locked.
  const note = catalogDisabled ? 'plugins.inspector.catalogDisabledNote' : 'plugins.inspector.toggleNote';
  return (
    <>
      {isOfTeam(plugin) ? (
        <p>{t('teams.managedNote')}</p>
      ) : (
        <ToggleRow
          title={t(enabled ? 'plugins.inspector.enabled' : 'plugins.inspector.disabled')}
          description={brokenReason ? '' : t(note)}
          checked={enabled}
          disabled={plugins.busyLabel !== '' || catalogDisabled === true}
          onChange={isOn => plugins.setEnabled(id, isOn)}
        />
      )}
      <Permissions permissions={approvedPermissions} />
      {sourcePath && <CodeFact caption={t('plugins.inspector.sourceFolder')} value={sourcePath} />}
    </>
  );
}

/**
 * Each permission is its own React key, so the list must not name one twice. An empty list gets a
 * pill that says so, rather than an empty row.
 */
function Permissions({ permissions }: { permissions: PluginPermission[] }) {
  const { t } = useI18n();
  return (
    <div className="badges">
      {permissions.map(permission => (
        <Pill key={permission} tone={permissionTone(permission)}>
          {permissionLabel(permission, t)}
        </Pill>
      ))}
      {permissions.length === 0 && <Pill tone="slate">{t('plugins.inspector.noPermissions')}</Pill>}
    </div>
  );
}

/**
 * Which buttons appear depends on the plugin: uninstalling is left out for bundled and team
 * plugins, refreshing needs a source folder, and updating needs a newer version. Reloading is
 * there for each installed plugin. All of them wait while something else is running.
 */
function InspectorActions(props: {
  plugin: SafePluginRecord;
  name: string;
  /**
   * Read as `props.isOutdated` below, since taking it out by name would hide the imported function
   * of the same name.
   */
  isOutdated: boolean;
  plugins: Plugins;
  /** It has a button of its own, for which people would take the one that saves the settings. */
  hasOpenForm: boolean;
}) {
  const { plugin, name, plugins, hasOpenForm } = props;
  const { t } = useI18n();
  const [isLeaving, setLeaving] = useState(false);
  const isBusy = plugins.busyLabel !== '';
  // Has to agree with the fields that `InstalledPlugin` shows, or there would be a save button
  // without settings, or settings without a way to save them.
  const hasSettings = !isOfTeam(plugin) && Object.keys(plugin.configSchema ?? {}).length > 0;
  // The focus moves only after `saveConfig` is done, as fields may be marked invalid by then. If
  // none is marked, the focus stays where it is.
  async function save(): Promise<void> {
    await plugins.saveConfig();
    // If it was refused, this is why.
    document.querySelector<HTMLElement>('.plugin-fields [aria-invalid="true"]')?.focus();
  }
  // The save button depends on the open form. Without one it is the primary button, even when
  // nothing has changed. With one open it disappears, unless settings are unsaved; then it comes
  // back as a secondary button, so that the form's own submit button stands out and the changes
  // can still be saved.
  return (
    <>
      {!plugin.bundled && !isOfTeam(plugin) && (
        <div className="quiet">
          <Button variant="danger" icon={<RemoveIcon />} disabled={isBusy} onClick={() => setLeaving(true)}>
            {t('plugins.inspector.uninstall')}
          </Button>
        </div>
      )}
      {isLeaving && (
        <ConfirmDialog
          question={t('plugins.inspector.uninstallConfirm', { name })}
          text={t('plugins.uninstall.goes')}
          action={t('plugins.inspector.uninstall')}
          icon={<RemoveIcon />}
          onClose={() => setLeaving(false)}
          onConfirm={() => {
            // The question goes away first, and the removal then runs without being waited for.
            // While it runs, `busyLabel` is what holds back the other buttons.
            setLeaving(false);
            void plugins.uninstall(plugin.id);
          }}
        />
      )}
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
      {props.isOutdated && (
        <Button icon={<InstallIcon />} disabled={isBusy} onClick={() => plugins.update(plugin.id)}>
          {t('plugins.inspector.update')}
        </Button>
      )}
      {hasSettings && (!hasOpenForm || plugins.hasUnsavedConfig) && (
        <Button
          variant={hasOpenForm ? 'secondary' : 'primary'}
          icon={<SaveIcon />}
          disabled={isBusy}
          onClick={save}
        >
          {t('plugins.inspector.saveConfiguration')}
        </Button>
      )}
    </>
  );
}
