/** The shortcuts that work in every program: for talking, for the chat, and for showing and hiding the pet. */
import type { ShortcutName } from '../../protocol/control-center';
import type { Preferences } from '../../protocol/state';
import type { Log } from '../log';
import type { Shortcuts } from '../platform';
import type { Services } from './services';
import { createGlobalShortcut, type GlobalShortcut } from './shortcut';

export interface AppShortcuts {
  readonly talk: GlobalShortcut;
  readonly chat: GlobalShortcut;
  readonly petToggle: GlobalShortcut;
  /** Takes no keys for a service that isn't there. */
  start(preferences: Preferences): void;
  /** While somebody chooses new keys, these do nothing but tell whose they are. */
  rest(pressed: ((shortcut: ShortcutName) => void) | undefined): void;
}

export interface AppShortcutsDeps {
  registry: Shortcuts;
  services: Services;
  log: Log;
  refreshTrayMenu(): void;
}

export function createAppShortcuts({
  registry,
  services,
  log,
  refreshTrayMenu,
}: AppShortcutsDeps): AppShortcuts {
  // Shared by all three shortcuts. While it is set, a press reports the name of its shortcut
  // instead of running the action.
  let tell: ((shortcut: ShortcutName) => void) | undefined;
  const createShortcut = (
    name: ShortcutName,
    disabledReason: string,
    failure: string,
    action: () => unknown,
    isOfUse?: () => boolean,
  ) =>
    createGlobalShortcut({
      registry,
      ...(isOfUse && { isOfUse }),
      disabledReason,
      // The caller gets no result from a press, so failures have to end here. `await` catches an
      // action that throws at once as well as one whose promise fails later.
      async pressed() {
        try {
          // `tell` is looked up at each press, so `rest` takes effect without registering any keys
          // anew.
          await (tell ? tell(name) : action());
        } catch (error) {
          log.error('app', failure, error);
        }
      },
    });

  // The only shortcut with a condition: while `canTalk` answers false, its keys stay with other
  // programs. After that answer changes, `talk.reconsider()` has to be called, because nothing
  // here watches it.
  const talk = createShortcut(
    'voiceAssistantShortcut',
    'Talk shortcut is disabled.',
    'voice shortcut toggle failed',
    () => services.talk?.toggleTalk(),
    () => services.talk?.canTalk() ?? true,
  );
  const chat = createShortcut(
    'chatShortcut',
    'Chat shortcut is disabled.',
    'chat shortcut toggle failed',
    () => {
      const { defaultPetChat } = services;
      // An expanded chat is left as it is; the keys only open and close the compact one.
      if (!defaultPetChat || defaultPetChat.isDefaultPetChatExpanded()) return;
      defaultPetChat.setDefaultPetChatCompactOpen(!defaultPetChat.isDefaultPetChatCompactOpen());
    },
  );
  const petToggle = createShortcut(
    'petToggleShortcut',
    'Pet visibility shortcut is disabled.',
    'pet toggle shortcut failed',
    () => {
      // With no pet service, the first test is undefined and the second branch does nothing
      // either, so a press only refreshes the menu.
      if (services.defaultPet?.isDefaultPetVisible()) services.defaultPet.hideDefaultPet();
      else services.defaultPet?.showDefaultPet();
      refreshTrayMenu();
    },
  );

  return {
    talk,
    chat,
    petToggle,
    start(preferences) {
      // Nobody waits for the registration, so `start` returns before the keys work. A refusal ends
      // up in the snapshot. A shortcut that is skipped keeps reporting its disabled reason.
      if (services.talk) void talk.configure(preferences.voiceAssistantShortcut);
      if (services.defaultPetChat) void chat.configure(preferences.chatShortcut);
      if (services.defaultPet) void petToggle.configure(preferences.petToggleShortcut);
    },
    // Passing `undefined` gives the keys their actions back. They stay registered in the meantime,
    // otherwise a press couldn't be told.
    rest(pressed) {
      tell = pressed;
    },
  };
}
