/*
 * Asks the questions of a plugin's command and hands the answers to the host, which also sizes and
 * cancels the window. The answers live in `values`, which only the fields change, so they outlast
 * a failed attempt. While one attempt runs, `isRunning` keeps a second from starting.
 */
import { type FormEvent, type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import type { CommandFormApi, CommandFormContent } from '../../../protocol/command-form';
import { messageOf } from '../app/api';
import { useI18n } from '../app/i18n';
import { Button } from '../kit/Button';
import { CommandFields, initialCommandFormValues, showFieldAtFault } from '../plugins/CommandFields';
import './command-form.css';

export function CommandForm(
  props: Pick<CommandFormContent, 'pluginName' | 'title' | 'form'> & { host: CommandFormApi },
) {
  const { pluginName, title, form, host } = props;
  const { t } = useI18n();
  const [values, setValues] = useState(() => initialCommandFormValues(form));
  const [error, setError] = useState('');
  const [isRunning, setRunning] = useState(false);
  const questions = useRef<HTMLDivElement>(null);
  const footer = useRef<HTMLElement>(null);

  useLayoutEffect(() => {
    // The questions are measured inside their scroller, so their full height counts even where
    // part of it is scrolled away.
    const parts = [questions.current, footer.current].filter(part => part !== null);
    const fit = () => {
      // Questions of 200 and a footer of 60 make 260. With an outer width of 500 and an inner one
      // of 400, the host is asked for 325.
      const height = parts.reduce((sum, part) => sum + part.offsetHeight, 0);
      // The desktop may enlarge its texts, and the page with them.
      void host.fit((height * outerWidth) / innerWidth);
    };
    fit();
    questions.current?.querySelector<HTMLElement>('input, select, textarea')?.focus();
    // An error message or a field that grows changes these heights later, and the window has to
    // follow.
    const observer = new ResizeObserver(fit);
    for (const part of parts) observer.observe(part);
    return () => observer.disconnect();
  }, [host]);

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (isRunning) return;
    setError('');
    setRunning(true);
    // The failure is handled in the `catch`, so the await doesn't throw and the button is freed
    // below either way.
    await host.submit(values).catch(failure => {
      setError(messageOf(failure));
      if (questions.current) showFieldAtFault(questions.current, form, values);
    });
    setRunning(false);
  }

  const cancelByKey = ({ key }: KeyboardEvent) => {
    if (key === 'Escape') void host.cancel();
  };

  return (
    <form className="command-form" noValidate onSubmit={submit} onKeyDown={cancelByKey}>
      <div className="command-form-scroller">
        <div ref={questions} className="command-form-questions">
          <p className="command-form-source">{pluginName}</p>
          <h1>{title}</h1>
          <CommandFields form={form} values={values} onChange={setValues} />
        </div>
      </div>
      <footer ref={footer}>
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
