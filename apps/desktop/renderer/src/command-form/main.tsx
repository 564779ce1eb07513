/** The page of the small window that asks for what a plugin's command needs. */
import '../kit/styles';
import { createRoot } from 'react-dom/client';
import type { CommandFormApi } from '../../../protocol/command-form';
import { I18nProvider } from '../app/i18n';
import { applyAppearanceTheme } from '../app/theme';
import { keepFocusInSight } from '../kit/focus-in-sight';
import { keepFocus } from '../kit/focus-kept';
import { CommandForm } from './CommandForm';

const host = (globalThis as unknown as { burrowlyCommandForm: CommandFormApi }).burrowlyCommandForm;

async function show(): Promise<void> {
  const { theme, texts, ...command } = await host.getContent();
  // The window's size follows from the text's.
  await Promise.all([...document.fonts].map(font => font.load()));
  applyAppearanceTheme(theme);
  document.documentElement.lang = texts.locale;
  createRoot(document.getElementById('root') as HTMLElement).render(
    <I18nProvider snapshot={texts} onReload={() => {}}>
      <CommandForm {...command} host={host} />
    </I18nProvider>,
  );
}

keepFocus();
keepFocusInSight();
void show();
