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
  // React calls this with the form when it appears and with null when it goes, hence the optional
  // chaining. It must stay outside the component: a function made anew on each render would be
  // called again each time, and would take the focus and select the text while somebody types.
  const field = form?.querySelector<HTMLInputElement>('input, select, textarea');
  // The browser would scroll to the field alone; the last line brings the whole form into view
  // instead.
  field?.focus({ preventScroll: true });
  // A drop-down has no `select` method.
  field?.select?.();
  form?.scrollIntoView({ block: 'nearest' });
}

export interface CommandForms {
  /** The command whose form is open, or ''. */
  openedId: string;
  /** By command: what was entered is there again when its form is opened anew. */
  entered: Record<string, PluginConfig>;
  /** Commands whose forms somebody has filled in, and neither sent nor closed. */
  unsent: readonly string[];
  open(commandId: string): void;
  enter(commandId: string, values: PluginConfig): void;
  close(commandId: string): void;
}

/**
 * The caller holds this state, not `PluginCommands`, because the inspector has to know about
 * unsent forms before it closes. One form is open at a time, and opening another leaves the first
 * among the unsent.
 */
export function useCommandForms(): CommandForms {
  const [openedId, open] = useState('');
  const [entered, setEntered] = useState<CommandForms['entered']>({});
  const [unsent, setUnsent] = useState<CommandForms['unsent']>([]);
  const others = (commandId: string) => unsent.filter(other => other !== commandId);
  return {
    ...{ openedId, entered, unsent, open },
    // The command moves to the end of `unsent`, so the last one is the one touched most recently:
    // with a, b unsent, typing in a gives b, a.
    enter(commandId, values) {
      setEntered({ ...entered, [commandId]: values });
      setUnsent([...others(commandId), commandId]);
    },
    // What was entered stays for the next opening; only the mark as unsent goes.
    close(commandId) {
      open('');
      setUnsent(others(commandId));
    },
  };
}

export function PluginCommands(props: { plugin: SafePluginRecord; plugins: Plugins; forms: CommandForms }) {
  const { plugin, plugins, forms } = props;
  const { t } = useI18n();
  const { id, commands = [] } = plugin;
  const isBusy = plugins.busyLabel !== '';
  if (commands.length === 0) return null;

  // A command without a form runs at once. With one, the button opens it, or closes it if it is
  // already open.
  function press({ id: commandId, form }: PluginCommandMeta): void {
    if (!form) void plugins.runCommand(id, commandId);
    else if (forms.openedId === commandId) forms.close(commandId);
    else forms.open(commandId);
  }

  return (
    <Section eyebrow="plugins.inspector.commands" title="plugins.inspector.quickActions">
      <ul className="plugin-commands">
        {commands.map(command => {
          const { id: commandId, title, description, form } = command;
          const isOpen = form !== undefined && forms.openedId === commandId;
          // Worked out on each render from what was entered, with start values for fields that
          // have no entry yet.
          const values = form && initialCommandFormValues(form, forms.entered[commandId]);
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
                    // Otherwise the browser would submit the form itself and load a page.
                    event.preventDefault();
                    // Taken before the wait, as the event's `currentTarget` is null once its
                    // handlers are done.
                    const { currentTarget } = event;
                    // Start values that nobody touched are recorded too. The form counts as unsent
                    // until the command has worked.
                    forms.enter(commandId, values);
                    // After a failure the form stays open with its values, and the focus goes to
                    // the field to correct.
                    if (await plugins.runCommand(id, commandId, values)) forms.close(commandId);
                    else showFieldAtFault(currentTarget, form, values);
                  }}
                >
                  <CommandFields
                    form={form}
                    values={values}
                    onChange={changed => forms.enter(commandId, changed)}
                  />
                  <footer>
                    <Button
                      variant="secondary"
                      ariaLabel={`${t('plugins.inspector.close')}: ${title}`}
                      disabled={isBusy}
                      onClick={() => forms.close(commandId)}
                    >
                      {t('plugins.inspector.close')}
                    </Button>
                    <Button type="submit" disabled={isBusy}>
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
