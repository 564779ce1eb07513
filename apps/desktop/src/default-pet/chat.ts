/** The default pet's end of the conversation: opens composer and panel, and passes on what is said there. */
import {
  defaultPetChatCancelTurn,
  defaultPetChatCollapse,
  defaultPetChatCompactClose,
  defaultPetChatCompactOpen,
  defaultPetChatEvent,
  defaultPetChatExpand,
  defaultPetChatHasModel,
  defaultPetChatOpenProviders,
  defaultPetChatSendMessage,
  type PetAssistantConversationSnapshot,
} from '../../protocol/conversation';
import { defaultPetChatChange, defaultPetChatMissed, findChange } from '../../protocol/conversation-change';
import {
  defaultPetChatVoiceEvent,
  defaultPetChatVoiceRequests,
  type TalkOperation,
  type TalkSnapshot,
} from '../../protocol/talk';
import type { Bridge, Page, Stop } from '../platform';
import type { DefaultPet } from './default-pet';
import { listenToOwnPage } from './own-page';

export interface DefaultPetChat {
  /**
   * Meant to be called once, as nothing here takes the handlers back. Before it runs, no message
   * from the page is heard, and no change of conversation, talk or panel is passed on.
   */
  installDefaultPetChatIpcHandlers(): void;
  isDefaultPetChatExpanded(): boolean;
  isDefaultPetChatCompactOpen(): boolean;
  /** Not while something larger stands above the pet. */
  canOpenDefaultPetChat(): boolean;
  /** A hidden pet appears for it. What else is open above the pet stays, and gets the keyboard. */
  setDefaultPetChatCompactOpen(open: boolean): void;
}

export interface DefaultPetChatDeps {
  bridge: Pick<Bridge, 'on' | 'handle'>;
  defaultPet: Pick<
    DefaultPet,
    | 'getDefaultPetWindow'
    | 'getDefaultPetPage'
    | 'isDefaultPetVisible'
    | 'showDefaultPet'
    | 'canDefaultPetCarry'
    | 'getDefaultPetPanelState'
    | 'setDefaultPetPanelState'
    | 'focusDefaultPetPanel'
    | 'subscribeDefaultPetPanelState'
    | 'setDefaultPetTalk'
  >;
  conversation: {
    getSnapshot(): PetAssistantConversationSnapshot;
    /** Hears of every change. */
    subscribe(listener: () => void): Stop;
    /** Settles when the turn has ended, and fails at once where none begins. */
    sendTypedMessage(text: string): Promise<unknown>;
    cancelTypedTurn(): void;
  };
  /**
   * One function for each operation, named after it with "Talk" at the end. The handlers below
   * find them by that name, so a new operation needs its function here too.
   */
  talk: Record<`${TalkOperation}Talk`, () => Promise<void>> & {
    getTalkSnapshot(): TalkSnapshot;
    /** Hears of every change. */
    onTalkEvent(listener: () => void): Stop;
  };
  /** Whether the user has set up a model that could answer. */
  hasModel(): Promise<boolean>;
  /**
   * Called after the chat has closed.
   */
  openProviders(): void;
}

/**
 * Keeps no copy of conversation or panel state: both are asked for when needed, and the stop
 * function of the focus listener is all it remembers. Page messages come in through the handlers,
 * and the tell functions bring the page up to date on each change and whenever the chat opens.
 */
export function createDefaultPetChat(deps: DefaultPetChatDeps): DefaultPetChat {
  const { bridge, defaultPet, conversation, talk } = deps;
  const { getDefaultPetPanelState, setDefaultPetPanelState } = defaultPet;
  const isExpanded = () => getDefaultPetPanelState() === 'expanded-chat';
  const isCompactOpen = () => getDefaultPetPanelState() === 'compact-chat';
  let stopWatchingFocus: Stop | undefined;

  // Undefined while the pet carries nothing or something other than the chat, such as a session.
  // Each tell function goes through here, so a closed chat is told nothing and catches up in
  // surfaceChanged.
  function openPage(): Page | undefined {
    return isExpanded() || isCompactOpen() ? defaultPet.getDefaultPetPage() : undefined;
  }

  const wholeConversation = () => {
    const snapshot = conversation.getSnapshot();
    return { type: 'snapshot', sequence: snapshot.lastSequence, snapshot } as const;
  };

  // The page gets the whole conversation first and afterwards just the difference from what it was
  // last told. A page that loses track asks for the whole again with defaultPetChatMissed.
  function tellConversation(): void {
    const whole = wholeConversation();
    const page = openPage();
    page?.keepChanging(defaultPetChatEvent, [whole], last =>
      page.send(defaultPetChatChange, findChange(last.snapshot, whole.snapshot)),
    );
  }

  function tellTalk(): void {
    openPage()?.keep(defaultPetChatVoiceEvent, talk.getTalkSnapshot());
  }

  async function tellModel(): Promise<void> {
    // Where nobody can tell, an attempt will.
    const hasModel = await deps.hasModel().catch(() => true);
    // Looks for the open page after the wait, not before: the chat may have closed in the
    // meantime.
    openPage()?.keep(defaultPetChatHasModel, hasModel);
  }

  // Runs on every change of the panel state, also from composer to large panel. The old focus
  // listener goes first, or each change would add another and one return to the window would ask
  // for the model several times.
  function surfaceChanged(): void {
    stopWatchingFocus?.();
    if (!openPage()) return;
    tellConversation();
    tellTalk();
    void tellModel();
    // Whoever went to choose a model comes back this way.
    stopWatchingFocus = defaultPet.getDefaultPetWindow()?.on('focus', tellModel);
  }

  function setCompactOpen(open: boolean): void {
    // Has to come before the state is set, because without a window the pet ignores a new panel
    // state.
    if (open && !defaultPet.isDefaultPetVisible()) defaultPet.showDefaultPet();
    // Opening from collapsed gives the composer. Opening with anything else there, the composer
    // included, just moves the keyboard to it. Closing works on the composer alone: with
    // "expanded-chat" open, setCompactOpen(false) does nothing.
    if (open ? getDefaultPetPanelState() === 'collapsed' : isCompactOpen())
      setDefaultPetPanelState(open ? 'compact-chat' : 'collapsed');
    else if (open) defaultPet.focusDefaultPetPanel();
  }

  /** Settles once the turn has begun. */
  function send(text: string): Promise<void> {
    // The first of three events decides and later ones have no effect: any change of the
    // conversation or the end of the turn settles it, a failure before either refuses it. A turn
    // that fails after it has begun is therefore no error for this request.
    return new Promise((begun, refused) => {
      // Subscribed before sending, since the conversation may change while sendTypedMessage is
      // still running and that change would be missed.
      const stop = conversation.subscribe(begun);
      conversation
        .sendTypedMessage(text)
        .then(() => begun(), refused)
        .finally(stop);
    });
  }

  return {
    installDefaultPetChatIpcHandlers() {
      // Both let through just the default pet's own page, so no handler below has to check who is
      // asking.
      const { hear, answer } = listenToOwnPage(bridge, defaultPet);
      hear(defaultPetChatCompactOpen, () => setCompactOpen(true));
      hear(defaultPetChatCompactClose, () => setCompactOpen(false));
      hear(defaultPetChatExpand, () => setDefaultPetPanelState('expanded-chat'));
      hear(defaultPetChatCollapse, () => setDefaultPetPanelState('collapsed'));
      // Sends the whole conversation directly, as a difference is of no use to a page that lacks
      // what it builds on.
      hear(defaultPetChatMissed, () => openPage()?.keep(defaultPetChatEvent, wholeConversation()));
      hear(defaultPetChatCancelTurn, () => conversation.cancelTypedTurn());
      hear(defaultPetChatOpenProviders, () => {
        // It would stand before what people are to read.
        setDefaultPetPanelState('collapsed');
        deps.openProviders();
      });
      answer(defaultPetChatSendMessage, send);
      for (const [name, message] of Object.entries(defaultPetChatVoiceRequests))
        answer(message, talk[`${name as TalkOperation}Talk`]);
      // The pet itself hears of a talk whether or not the chat is open, which is how talking can
      // bring up a hidden pet. An ended talk is passed to it as no talk at all.
      talk.onTalkEvent(() => {
        const snapshot = talk.getTalkSnapshot();
        defaultPet.setDefaultPetTalk(snapshot.status === 'ended' ? undefined : snapshot);
        tellTalk();
      });
      conversation.subscribe(tellConversation);
      // Also catches surfaces opened elsewhere: when a session takes the place of the chat, the
      // focus listener is removed.
      defaultPet.subscribeDefaultPetPanelState(surfaceChanged);
    },
    isDefaultPetChatExpanded: isExpanded,
    isDefaultPetChatCompactOpen: isCompactOpen,
    // The large chat counts as something larger too, so this is false while it is open, but true
    // with the composer already there.
    canOpenDefaultPetChat: () =>
      defaultPet.canDefaultPetCarry() && ['collapsed', 'compact-chat'].includes(getDefaultPetPanelState()),
    setDefaultPetChatCompactOpen: setCompactOpen,
  };
}
