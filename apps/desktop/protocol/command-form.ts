/** Every message between the host and the small window that asks for what a plugin's command needs. */
import { notice, request } from './bridge';
import { anything, mapOf, number, params } from './check';
import type { I18nSnapshot } from './control-center';
import type { PluginCommandForm } from './plugins';
import type { AppearanceTheme } from './preferences';

export interface CommandFormContent {
  pluginName: string;
  title: string;
  form: PluginCommandForm;
  theme: AppearanceTheme;
  texts: Pick<I18nSnapshot, 'locale' | 'messages'>;
}

export const getCommandForm = request<CommandFormContent>()('burrowly:command-form', params());
/** Runs the command with these values, and fails as it does. The window closes when it has run. */
export const submitCommandForm = request<void>()('burrowly:command-form-submit', params(mapOf(anything)));
export const commandFormCanceled = notice('burrowly:command-form-canceled', params());
/** How much room the form takes, in pixels of its window. */
export const commandFormHeight = notice('burrowly:command-form-height', params(number));

/** What the page sees of it. */
export interface CommandFormApi {
  getContent(): Promise<CommandFormContent>;
  submit(values: Record<string, unknown>): Promise<void>;
  cancel(): Promise<void>;
  fit(height: number): Promise<void>;
}
