/** A pet that a plugin has brought onto the desktop, in a window of its own. */
import type { Reaction } from '../../../../protocol/reactions';
import type { DisplayChangeReason } from '../../../app';
import {
  createPetBubbleArbiter,
  isArbiterToken,
  type PetContent,
  type PetEventName,
  type PluginBubbles,
} from '../../../pet-window';
import type { DesktopWindow, Point } from '../../../platform';
import { type AddressedPet, createPetControls, type PetControlDeps } from './controls';

/**
 * In pixels, for one `moveBy` or `wander`. `moveTo` isn't held to it.
 */
const farthestMove = 160;
const moveMs = 700;
const wanderDistance = 80;
const wayHomeMs = 1200;
const reactionMs = 4000;

/**
 * Adds to the common controls what the one who keeps these pets needs to run them.
 */
export interface SpawnedPet extends AddressedPet {
  readonly petId: string;
  /** Settles when it is there, or gone already. */
  appear(): Promise<void>;
  render(): void;
  /** Onto a screen. */
  comeBack(reason: DisplayChangeReason): void;
  close(): void;
}

/**
 * Fixed for the life of the pet, apart from the position, which is just where it starts.
 */
export interface SpawnedPetOptions {
  handle: string;
  petId: string;
  name: string;
  position: Point;
  /** It is seen now, or no longer. */
  changed(): void;
  felt(event: PetEventName, payload: Record<string, unknown>): void;
  /** By whomever. */
  closed(): void;
}

/**
 * The window, its bubbles, its status and its reaction live in this closure. Each change ends in
 * `render`, which sends the whole content anew.
 */
export function createSpawnedPet(deps: PetControlDeps, options: SpawnedPetOptions): SpawnedPet {
  const { petWindows, motion } = deps;
  const { screens, company, engine } = motion;
  const { handle, petId, name } = options;
  // The newest bubble for each place, as the arbiter last gave it. `content` copies it, so later
  // changes don't reach what was already sent.
  const shownByPlugins: PluginBubbles = {};
  // Stays until it is taken back, unlike a reaction, which passes after `reactionMs`.
  let status: Reaction | undefined;
  let reaction: Reaction | undefined;
  let reactionTimer: NodeJS.Timeout | undefined;

  // Both callbacks read `window`, which is declared further down, so they must not be called
  // before that line has run.
  const bubbles = createPetBubbleArbiter(
    (place, bubble) => {
      shownByPlugins[place] = bubble;
      render();
    },
    () => window?.isFocused() ?? false,
  );
  const opened = petWindows.createAgentPetWindow({
    petId,
    displayName: name,
    position: options.position,
    content: {},
    onCloseRequested: close,
    onBubbleDismissed: token => isArbiterToken(token) && bubbles.handleDismissed(token),
    onBubbleAction: bubbles.handleAction,
    onBubbleSubmit: bubbles.handleSubmit,
    onPetEvent: options.felt,
  });
  let window: DesktopWindow | undefined = opened;
  const getWindow = () => window;
  engine.registerPet(handle, getWindow);
  // Also covers a window that closes without `close` having been asked for.
  opened.on('closed', close);
  opened.on('show', options.changed);
  opened.on('hide', options.changed);

  const controls = createPetControls(deps, {
    handle,
    getWindow,
    // A reaction that has passed leaves undefined, which counts as idle.
    animation: () => reaction ?? 'idle',
    // No wish of the user applies to this pet, so its usual state is simply without gravity.
    fallAsUsual: () => engine.motionSetPhysics(handle, getWindow, { gravity: false }),
  });

  function content(): PetContent {
    return {
      // What it says about it is for its plugin to decide.
      display: reaction && { reaction, reactionMessage: '' },
      badge: status,
      pluginBubbles: { ...shownByPlugins },
    };
  }

  function render(): void {
    // Late timers and bubbles may still ask for this after closing. Without a window there is
    // nothing to draw.
    if (window) petWindows.loadExplicitPetContent(window, petId, content());
  }

  // The window is required first, so a closed pet refuses the order before anything has changed.
  function play(wanted: Reaction): void {
    controls.requireWindow();
    controls.endStrip();
    // Otherwise the timer of the previous reaction would cut this one short.
    clearTimeout(reactionTimer);
    // Idle is the absence of a reaction. The timer below still runs then, and merely draws the
    // same again.
    reaction = wanted === 'idle' ? undefined : wanted;
    reactionTimer = setTimeout(() => {
      reaction = undefined;
      render();
    }, reactionMs).unref();
    render();
  }

  function showStatus(wanted: Reaction | undefined): void {
    status = wanted;
    render();
  }

  const moveBy: SpawnedPet['moveBy'] = (plugin, { x, y, durationMs = moveMs }) => {
    const from = screens.readWindowPosition(controls.requireWindow());
    // Shortens the step but keeps its direction. A step of 500 gets 160 / 500 = 0.32, one of 50
    // stays whole. The 1 stands in for a length of zero, which would otherwise turn 0 * Infinity
    // into NaN.
    const share = Math.min(1, farthestMove / (Math.hypot(x, y) || 1));
    return controls.walkTo(plugin, { x: from.x + x * share, y: from.y + y * share }, { durationMs });
  };

  const show = () => petWindows.showPetWindowInactive(controls.requireWindow());

  function close(): void {
    // A second call ends here. `destroy` below can cause one through the closed event, and the
    // plugin's end may come at any time.
    if (!window) return;
    const last = window;
    // Cleared before the rest, so that ending the bubbles no longer draws and `getWindow` gives
    // none.
    window = undefined;
    clearTimeout(reactionTimer);
    engine.unregisterPet(handle);
    controls.forget();
    bubbles.endAll();
    last.destroy();
    // Last, when the window and all that belonged to it are gone.
    options.closed();
  }

  return {
    ...controls,
    kind: 'plugin',
    petId,
    getName: () => name,
    getWindow,
    bubbles,
    appear: () =>
      new Promise(resolve => {
        // Both listeners are set before `show`, so an event that comes during the call isn't
        // missed. A pet closed early settles it too.
        opened.on('show', resolve);
        opened.on('closed', resolve);
        show();
      }),
    show,
    hide: () => petWindows.hidePetWindow(controls.requireWindow()),

    // The plugin isn't needed, as a reaction ends by its own timer.
    react: (_plugin, wanted) => play(wanted),
    setAnimation(plugin, wanted) {
      if (wanted.kind === 'sprite') controls.playStrip(plugin, wanted);
      else play(wanted.reaction);
    },
    setStatusReaction(plugin, wanted) {
      showStatus(wanted ?? undefined);
      // Kept under one name, so a newer status from another plugin takes over, and the end of the
      // earlier plugin no longer clears it.
      controls.keep('status', plugin, () => showStatus(undefined));
    },

    moveBy,
    async wander(plugin, { distance = wanderDistance, durationMs }) {
      // Any direction is equally likely, from 0 to a full turn.
      const angle = Math.random() * 2 * Math.PI;
      // A negative distance becomes 0, and 1000 becomes 160.
      const length = Math.min(Math.max(distance, 0), farthestMove);
      const by = { x: length * Math.cos(angle), y: length * Math.sin(angle) };
      // Without a duration the key is left out, and `moveBy` uses its own 700 ms.
      await moveBy(plugin, { ...by, ...(durationMs !== undefined && { durationMs }) });
    },
    moveToHome: plugin =>
      controls.walkTo(
        plugin,
        company.findRoom(screens.getDefaultPetInitialPosition(), undefined, controls.requireWindow()),
        { durationMs: wayHomeMs },
      ),

    render,
    comeBack(reason) {
      if (!window) return;
      // Moved first, so that the drawing below already happens on the screen where the pet ends
      // up.
      company.putBack(window);
      // The shape for its clicks depends on the display's scale.
      if (reason === 'display-metrics-changed') render();
    },
    close,
  };
}
