/** A small window that asks for what a plugin's command needs, and runs it. */
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import {
  type CommandFormContent,
  commandFormCanceled,
  commandFormHeight,
  getCommandForm,
  submitCommandForm,
} from '../../../protocol/command-form';
import type { PluginCommandForm } from '../../../protocol/plugins';
import { type AppStateStore, paperColorOf } from '../../app';
import { getActiveLocale, getActiveMessages } from '../../i18n';
import { comesBackFromLostDisplays, placeInMiddle } from '../../motion';
import type { PetWindows } from '../../pet-window';
import type { DesktopWindow, Page, Platform } from '../../platform';
import { signTitle } from '../desktop/panels';

export interface CommandFormDeps {
  platform: Pick<Platform, 'app' | 'windows' | 'bridge' | 'displays' | 'session'>;
  state: Pick<AppStateStore, 'getAppStateSnapshot'>;
  petWindows: Pick<PetWindows, 'whatPetsNeed'>;
}

/** What is asked, and what is done with the answers. A failure is shown beside them. */
export interface AskedCommand {
  commandId: string;
  pluginName: string;
  title: string;
  form: PluginCommandForm;
  run(values: Record<string, unknown>): Promise<void>;
  /** Ends the plugin, and the form with it. */
  signal: AbortSignal;
}

/** As the Control Center, whose controls it has. */
const zoom = 0.9;
const usualWidth = 620;
/**
 * Its height is also that of a new window before its page has told how much it needs.
 */
const least = { width: 420, height: 260 };
const margin = 48;

export function createCommandForms({ platform, state, petWindows }: CommandFormDeps) {
  const { app, windows, bridge, displays, session } = platform;
  // Keyed by page, because that is what the bridge hands over as the sender. An entry lives from
  // the window's creation until it closes.
  const open = new Map<Page, AskedCommand & { window: DesktopWindow }>();

  // For requests, which must have an answer or a failure. The two events below look into the map
  // themselves and ignore a page whose form has gone.
  function find(page: Page) {
    const form = open.get(page);
    if (!form) throw new Error('Invalid command form sender.');
    return form;
  }

  bridge.handle(getCommandForm, (sender): CommandFormContent => {
    const { pluginName, title, form } = find(sender);
    const { appearanceTheme: theme } = state.getAppStateSnapshot().preferences;
    return {
      pluginName,
      title,
      form,
      theme,
      texts: { locale: getActiveLocale(), messages: getActiveMessages() },
    };
  });
  bridge.handle(submitCommandForm, async (sender, values) => {
    const { run, window } = find(sender);
    // If this fails, the failure goes back to the page and the window stays open with the answers
    // in it.
    await run(values);
    window.destroy();
  });
  bridge.on(commandFormCanceled, sender => open.get(sender)?.window.destroy());
  bridge.on(commandFormHeight, (sender, height) => {
    const form = open.get(sender);
    if (form) fit(form.window, Math.ceil(height));
  });

  /** Gives the form the room that it needs, and shows it once that is known. */
  function fit(window: DesktopWindow, wanted: number): void {
    const bounds = window.getBounds();
    const { workArea } = displays.nearestTo(bounds);
    // The margin is for both edges together, and the work area wins over the least height: on one
    // 800 high, 900 becomes 752 and 100 becomes 260, while on one 300 high the result is 252.
    const height = Math.min(Math.max(wanted, least.height), workArea.height - margin);
    if (window.isVisible()) {
      // A visible form stays where it is and moves up only as far as it must: at y 500 in an 800
      // high area that starts at 0, a height of 400 moves it to 400.
      const lowest = workArea.y + workArea.height - height;
      window.setBounds({ ...bounds, height, y: Math.max(Math.min(bounds.y, lowest), workArea.y) });
      return;
    }
    window.setBounds(placeInMiddle({ ...bounds, height }, workArea, petWindows.whatPetsNeed()));
    bringForward(window);
  }

  function bringForward(window: DesktopWindow): void {
    if (window.isMinimized()) window.restore();
    window.show();
    window.focus();
  }

  /** With other fields or defaults it asks for something else. */
  const asksTheSame = (one: AskedCommand, other: AskedCommand) =>
    one.signal === other.signal &&
    one.commandId === other.commandId &&
    isDeepStrictEqual(one.form, other.form);

  return async (command: AskedCommand): Promise<void> => {
    // The form that is already open keeps its own title and run; those of the new command are
    // dropped.
    const same = [...open.values()].find(other => asksTheSame(other, command));
    if (same) {
      // One that still loads comes by itself.
      if (same.window.isVisible()) bringForward(same.window);
      return;
    }
    const { workArea } = displays.nearestTo(displays.pointer());
    // Here the least width wins over the work area: one 500 wide gives 452, one 400 wide gives
    // 420.
    const width = Math.max(Math.min(usualWidth, workArea.width - margin), least.width);
    const x = workArea.x + Math.round((workArea.width - width) / 2);
    const window = windows.create({
      title: signTitle(command.title, command.pluginName, width),
      kind: 'ordinary',
      isQuestion: true,
      bounds: { x, y: workArea.y, width, height: least.height },
      minimumSize: least,
      backgroundColor: paperColorOf(state.getAppStateSnapshot().preferences, session),
      page: { script: 'command-form', zoom },
    });
    // Has to be there before the page loads, since the page asks for its content and find would
    // refuse it.
    open.set(window.page, { ...command, window });
    comesBackFromLostDisplays(window, displays);
    command.signal.addEventListener('abort', window.destroy);
    window.on('closed', () => {
      open.delete(window.page);
      command.signal.removeEventListener('abort', window.destroy);
    });
    const page = join(app.paths.application, 'dist/renderer/command-form.html');
    // Without being destroyed, a window that failed to load would stay in the map unseen, and the
    // same command would wait for it from then on.
    await window.page.loadFile(page).catch(error => {
      window.destroy();
      throw error;
    });
  };
}
