import { type FormEvent, type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import type { CommandFormApi, CommandFormContent } from '../../../protocol/command-form';
import type { PluginCommandFormField } from '../../../protocol/plugins';
import { messageOf } from '../app/api';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { CommandFields, initialCommandFormValues } from '../plugins/CommandFields';
import './command-form.css';

export function CommandForm(
  props: Pick<CommandFormContent, 'pluginName' | 'title' | 'form'> & { host: CommandFormApi },
) {
  const { pluginName, title, form, host } = props;
  const { t } = useI18n();
  const [values, setValues] = useState(() => initialCommandFormValues(form));
  const [error, setError] = useState('');
  const [isRunning, setRunning] = useState(false);
  const box = useRef<HTMLFormElement>(null);

  useLayoutEffect(() => {
    const { current } = box;
    if (!current) return;
    // The desktop may enlarge its texts, and the page with them.
    const fit = () => void host.fit((current.offsetHeight * outerWidth) / innerWidth);
    fit();
    current.querySelector<HTMLElement>('input, select, textarea')?.focus();
    const observer = new ResizeObserver(fit);
    observer.observe(current);
    return () => observer.disconnect();
  }, [host]);

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (isRunning) return;
    setError('');
    setRunning(true);
    await host.submit(values).catch(failure => {
      setError(messageOf(failure));
      showFieldAtFault();
    });
    setRunning(false);
  }

  /** It may be far above the words that name it. */
  function showFieldAtFault(): void {
    const shown = [...(box.current?.querySelectorAll('.plugin-fields > *') ?? [])];
    const isMissing = ({ id, required }: PluginCommandFormField) =>
      required && ['', undefined].includes(values[id]?.toString());
    const atFault = shown.find(
      (field, at) =>
        field.querySelector('[aria-invalid="true"]') || isMissing(form.fields[at] as PluginCommandFormField),
    );
    atFault?.querySelector<HTMLElement>('input, select, textarea')?.focus();
  }

  const cancelByKey = ({ key }: KeyboardEvent) => {
    if (key === 'Escape') void host.cancel();
  };

  return (
    <form ref={box} className="command-form" noValidate onSubmit={submit} onKeyDown={cancelByKey}>
      <p className="command-form-source">{pluginName}</p>
      <h1>{title}</h1>
      <CommandFields form={form} values={values} onChange={setValues} />
      <footer>
        <p role="alert">{error}</p>
        <Button variant="secondary" onClick={() => void host.cancel()}>
          {t('common.cancel')}
        </Button>
        <Button type="submit" disabled={isRunning}>
          {form.submitLabel ?? t('plugins.command.set')}
        </Button>
      </footer>
    </form>
  );
}
