/** The script of a pet's window. It shows what the host says, and tells the host what people do to the pet. */
import type { PageHost } from '../../protocol/bridge';
import { createLane } from '../../protocol/lane';
import {
  defaultPetPanelState,
  defaultPetScreen,
  petAtlasUnreadable,
  petBubbleGivesWay,
  petContentState,
  petGaze,
  petHasLeft,
  petLeaves,
  petLook,
  petMotion,
  petReactionState,
  petReady,
  petScaleOverride,
} from '../../protocol/pet-page';
import { listenToBubbles } from './bubbles';
import { type Chat, startChat } from './chat/chat';
import { type CheckIn, startCheckIn } from './check-in/check-in';
import { drawContextMenus } from './context-menu';
import { createFigures } from './figures';
import { createPointer } from './pointer';
import { installDefaultPetSession } from './practice';
import { createSeenReport } from './seen';
import { listenToSenses } from './senses';
import { createSheetCache } from './sheet-cache';
import { answerSoundRequests } from './sounds';
import { showSpriteStrips } from './sprite-strip';
import { createStage } from './stage';
import { createSurface } from './surface';
import { leadTabAround } from './tab-around';

/**
 * Wires a pet's window together: it makes the stage, the figures and the reports, then turns
 * messages of the host into calls on them. All but the scale and the screen go through one lane of
 * turns, whose first two entries wait for the document and run start(), so no queued message meets
 * a page that isn't set up. Changes of the picture come together in lookChanged(), which has the
 * bubbles, the seen report and the figures catch up. Chat and check-in exist only where the
 * window's role is default.
 */
export function startPetPage(host: PageHost): void {
  const sheetOf = createSheetCache(host, lookChanged);
  const tellWhatIsSeen = createSeenReport(host, sheetOf);
  const figures = createFigures(host);
  const stage = createStage(lookChanged);
  let chat: Chat | undefined;
  let checkIn: CheckIn | undefined;
  let closeMenu = () => {};
  let bubblesChanged = () => {};
  showSpriteStrips(host, lookChanged);
  leadTabAround();
  answerSoundRequests(host);
  installDefaultPetSession(host, lookChanged);

  // What arrives while the document loads, or a picture, waits for it.
  const turns = createLane();
  const inTurn =
    <P extends readonly unknown[]>(act: (...params: P) => void | Promise<void>) =>
    (...params: P) =>
      turns(() => {
        // Catches what act throws at once, so a bad message is reported and its turn still ends
        // normally. A promise goes back to the lane as it is.
        try {
          return act(...params);
        } catch (error) {
          reportError(error);
        }
      });

  // These two have to be queued before the handlers below can queue anything.
  turns(documentIsRead);
  inTurn(start)();
  host.on(petScaleOverride, stage.setScale);
  host.on(
    petMotion,
    inTurn(motion => stage.animate('motionState', motion)),
  );
  host.on(
    petReactionState,
    inTurn(state => stage.animate('reactionState', state)),
  );
  host.on(
    petGaze,
    inTurn(({ index }) => stage.look(index)),
  );
  host.on(
    defaultPetPanelState,
    inTurn(({ state }) => {
      stage.carry(state);
      chat?.carry(state);
      checkIn?.carry(state);
      if (state !== 'collapsed') host.takeKeys();
    }),
  );
  host.on(defaultPetScreen, stage.keepInside);
  host.on(petBubbleGivesWay, inTurn(stage.giveWay));
  host.on(
    petLook,
    inTurn(async look => {
      // The returned promise keeps the turn open until the look is prepared, so content sent after
      // it waits.
      if (!(await stage.prepare(look))) host.notify(petAtlasUnreadable);
    }),
  );
  host.on(
    petContentState,
    inTurn(content => {
      // Read before the replacement: once the focused element is taken out, the document no longer
      // names it.
      const focused = document.activeElement;
      stage.replace(content);
      // The button of a bubble that goes would take the keyboard along.
      if (focused && (!focused.isConnected || focused.closest('.is-leaving'))) chat?.focus();
    }),
  );
  host.on(
    petLeaves,
    inTurn(() => {
      closeMenu();
      stage.clear();
      host.notify(petHasLeft);
    }),
  );

  /** The one place that knows: the page looks different from now on. */
  function lookChanged(): void {
    // Does nothing until start() puts the real function in. The stage and the figures must exist
    // by now, so what is handed lookChanged while they are being made may only keep it for later.
    bubblesChanged();
    tellWhatIsSeen();
    figures.tell(stage.startedAt());
  }

  function start(): void {
    stage.settle();
    // Bubbles grow as they enter.
    document.addEventListener('animationend', lookChanged);
    // Or give way to others' words.
    document.addEventListener('transitionend', ({ propertyName }) => {
      // The event comes once for each property, and only these two count as a changed look here.
      if (['translate', 'padding-bottom'].includes(propertyName)) lookChanged();
    });
    addEventListener('resize', lookChanged);
    matchMedia('(prefers-reduced-motion: reduce)').addEventListener('change', lookChanged);
    const pointer = createPointer(host, createSurface(sheetOf, figures.cellsWalked));
    bubblesChanged = listenToBubbles(host, ({ clientX, clientY }) => {
      chat?.focus();
      lookChanged();
      pointer.reportPoint(clientX, clientY, 'bubble-dismiss');
    });
    listenToSenses(host, pointer);
    if (document.documentElement.dataset.nativePetDrag === 'wayland')
      closeMenu = drawContextMenus(host, isOpen => {
        if (isOpen) pointer.report(true, 'context-menu');
        lookChanged();
      });
    if (document.documentElement.dataset.petRole === 'default') {
      chat = startChat(host, lookChanged);
      checkIn = startCheckIn(host, lookChanged);
    }
    // Forced, so the host has a first answer before it hears that the pet is ready.
    pointer.report(false, 'ready', true);
    host.notify(petReady);
  }
}

function documentIsRead(): void | Promise<void> {
  // Past 'loading' the event may be over and would never come, so there is nothing to wait for.
  if (document.readyState === 'loading')
    return new Promise(resolve =>
      document.addEventListener('DOMContentLoaded', () => resolve(), { once: true }),
    );
}
