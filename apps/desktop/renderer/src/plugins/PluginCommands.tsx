/** What a plugin can be told to do. */
import { useState } from 'react';
import type { PluginCommandMeta, PluginConfig, SafePluginRecord } from '../../../protocol/plugins';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { Section } from '../kit/sections';
import { CommandFields, initialCommandFormValues, showFieldAtFault } from './CommandFields';
import type { Plugins } from './use-plugins';

/** It opens below the button, and that may be the last thing in view. What was sent last gives way to what is typed. */
function enter(form: HTMLFormElement | null): void {
  const field = form?.querySelector<HTMLInputElement>('input, select, textarea');
  field?.focus({ preventScroll: true });
  field?.select?.();
  form?.scrollIntoView({ block: 'nearest' });
}

export function PluginCommands({ plugin, plugins }: { plugin: SafePluginRecord; plugins: Plugins }) {
  const { t } = useI18n();
  const { id, commands = [] } = plugin;
  const [openedId, setOpenedId] = useState('');
  /** By command: what was entered is there again when its form is opened anew. */
  const [entered, setEntered] = useState<Record<string, PluginConfig>>({});
  const isBusy = plugins.busyLabel !== '';
  if (commands.length === 0) return null;

  function press({ id: commandId, form }: PluginCommandMeta): void {
    if (form) setOpenedId(openedId === commandId ? '' : commandId);
    else void plugins.runCommand(id, commandId);
  }

  return (
    <Section eyebrow="plugins.inspector.commands" title="plugins.inspector.quickActions">
      <ul className="plugin-commands">
        {commands.map(command => {
          const { id: commandId, title, description, form } = command;
          const isOpen = form !== undefined && openedId === commandId;
          const values = form && initialCommandFormValues(form, entered[commandId]);
          return (
            <li key={commandId}>
              <div className="plugin-command">
                {description && <p className="hint">{description}</p>}
                <Button
                  variant="secondary"
                  size="compact"
                  disabled={isBusy}
                  isExpanded={form && isOpen}
                  onClick={() => press(command)}
                >
                  {title}
                </Button>
              </div>
              {isOpen && values && (
                <form
                  ref={enter}
                  className="well command-panel"
                  noValidate
                  onSubmit={async event => {
                    event.preventDefault();
                    const { currentTarget } = event;
                    setEntered({ ...entered, [commandId]: values });
                    if (await plugins.runCommand(id, commandId, values)) setOpenedId('');
                    else showFieldAtFault(currentTarget, form, values);
                  }}
                >
                  <CommandFields
                    form={form}
                    values={values}
                    onChange={changed => setEntered({ ...entered, [commandId]: changed })}
                  />
                  <footer>
                    <Button
                      variant="secondary"
                      size="compact"
                      ariaLabel={`${t('plugins.inspector.close')}: ${title}`}
                      disabled={isBusy}
                      onClick={() => setOpenedId('')}
                    >
                      {t('plugins.inspector.close')}
                    </Button>
                    <Button type="submit" size="compact" disabled={isBusy}>
                      {form.submitLabel ?? title}
                    </Button>
                  </footer>
                </form>
              )}
            </li>
          );
        })}
      </ul>
    </Section>
  );
}
