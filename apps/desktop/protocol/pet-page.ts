/** Every message between the host and the page of a pet's window. */
import { notice, push, request } from './bridge';
import {
  anything,
  boolean,
  bytes,
  type Check,
  type Checked,
  either,
  integer,
  isRecord,
  list,
  mapOf,
  nullable,
  number,
  oneOf,
  optional,
  params,
  record,
  text,
} from './check';
import { petMotionStates, petSpriteStates } from './reactions';

// What the pet shows

/** The longest stage that a page takes in place. */
export const longestStage = 64 * 1024;

/** What an already loaded page shows from now on. */
const content = record({
  /** The new `.stage` element. */
  bodyHtml: text(longestStage),
  displayName: text(),
  assetName: text(),
  reactionState: oneOf(...petSpriteStates),
});
export type PetContent = Checked<typeof content>;

/** What styles the page and names its pet. It comes into force with the stage that follows it. */
const look = record({
  styles: text(),
  /** Of the root element. */
  attributes: mapOf(text()),
  /** The picture that the styles name, which has to be there before they are. */
  atlasUrl: text(),
});
export type PetLook = Checked<typeof look>;
export const petLook = push('burrowly:pet-look', params(look));
/** The picture of the latest look can't be shown. */
export const petAtlasUnreadable = notice('burrowly:pet-atlas-unreadable', params());

export const petContentState = push('burrowly:pet-content-state', params(content));
export const petReactionState = push('burrowly:pet-reaction-state', params(oneOf(...petSpriteStates)));
export const petMotion = push('burrowly:pet-motion', params(oneOf(...petMotionStates)));

const within =
  (lowest: number, highest: number): Check<number> =>
  (value): value is number =>
    number(value) && value >= lowest && value <= highest;

/** Where the eyes look: 0 straight up, clockwise in sixteen steps; `null` for the pet's own animation. */
const gaze = (value: unknown): value is { index: number | null } =>
  isRecord(value) &&
  Object.keys(value).join() === 'index' &&
  (value.index === null || (integer(value.index) && value.index >= 0 && value.index < 16));

export const petGaze = push('burrowly:pet-gaze', params(gaze));

/** The sprite's size in this window, instead of the size that its page was built with; `null` for that one. */
export const petScaleOverride = push('burrowly:pet-scale-override', params(nullable(within(0.25, 3))));

/** The pet goes for good. The next one that is shown finds the page as if it were new. */
export const petLeaves = push('burrowly:pet-leaves', params());
/** What the page tells from now on is of the next one. */
export const petHasLeft = notice('burrowly:pet-has-left', params());

const spriteStrip = record({
  fileUrl: text(),
  /** Of one frame. Where they are missing, it is a square as high as the strip. */
  frameWidth: optional(number),
  frameHeight: optional(number),
  fps: optional(number),
  loop: optional(boolean),
});
export type SpriteStrip = Checked<typeof spriteStrip>;

/** A plugin's strip of frames in place of the pet; `null` brings the pet back. */
export const petSpriteOverride = push('burrowly:pet-sprite-override', params(nullable(spriteStrip)));

/** Asks whether the pet is under a point, to be answered even when nothing has changed. */
export const petProbeHitTest = push(
  'burrowly:pet-probe-hit-test',
  params(record({ clientX: number, clientY: number, reason: optional(text()) })),
);

// What the default pet carries

export const defaultPetPanelStates = [
  'collapsed',
  'compact-chat',
  'expanded-chat',
  'expanded-check-in',
  'expanded-session',
] as const;
export type DefaultPetPanelState = (typeof defaultPetPanelStates)[number];

/** The page goes by the latest. */
export const defaultPetPanelState = push(
  'burrowly:default-pet-panel-state',
  params(record({ type: oneOf('panel-state'), sequence: integer, state: oneOf(...defaultPetPanelStates) })),
);

/**
 * How far the window can be seen from its middle to both sides, and from its bottom edge up, while it carries something, and how much
 * of it is below the screen.
 */
const screen = record({ left: number, right: number, above: number, below: number });
export type DefaultPetScreen = Checked<typeof screen>;
export const defaultPetScreen = push('burrowly:default-pet-screen', params(screen));

// The pet beside its page

/** What the styles would show: cells of the atlas from one on, and where in the window. */
const figure = record({
  atlas: text(),
  columns: integer,
  rows: integer,
  column: integer,
  row: integer,
  count: integer,
  frameMs: number,
  rounds: optional(integer),
  startsAt: number,
  middle: number,
  bottom: number,
  width: number,
  height: number,
  mirrored: boolean,
  opacity: number,
  /** By how much it stands above its usual place. The window lets it glide there. */
  lift: optional(number),
});
export type PetFigure = Checked<typeof figure>;

const figures = record({
  pet: optional(figure),
  /** The middle of the dot in the badge of a busy pet. */
  busyDot: optional(record({ middle: number, bottom: number, size: number })),
});
export type PetFigures = Checked<typeof figures>;

/** What the window shall show in the page's place from now on. */
export const petFigures = notice('burrowly:pet-figures', params(figures));
/** The window can't. */
export const petStaysInPage = push('burrowly:pet-stays-in-page', params());

// Sound

export const namedSounds = ['chime', 'pop', 'nom', 'alert', 'level-up', 'tick', 'success', 'error'] as const;
export type NamedSound = (typeof namedSounds)[number];

const petAudio = either(
  record({ kind: oneOf('named'), name: text(), volume: optional(number) }),
  record({ kind: oneOf('data'), dataUrl: text(), volume: optional(number) }),
);
export type PetAudioPayload = Checked<typeof petAudio>;

export const playAudio = push('burrowly:play-audio', params(petAudio));
export const stopAudio = push('burrowly:stop-audio', params());

// The pointer

/** The page listens from now on. */
export const petReady = notice('burrowly:pet-ready', params());

/** Whether the pointer is over something that takes clicks; the second value says why it is told. */
export const petHitTest = notice('burrowly:pet-hit-test', params(boolean, optional(text())));

const box = record({ x: number, y: number, width: number, height: number });

/**
 * What people see of the page, in pixels of its stage, told whenever that changes: the pet's outline, `null` while that can't be
 * told, and the boxes of its bubbles and buttons. What there is to read needs room on the screen: `bubble` is where the pet's
 * bubble would stand by itself, `buttons` those beside the pet, `fixed` what can't give way.
 */
const seen = record({
  pet: nullable(list(box)),
  others: list(box),
  bubble: nullable(box),
  buttons: nullable(box),
  fixed: list(box),
});
export type PetSeen = Checked<typeof seen>;
export const petSeen = notice('burrowly:pet-seen', params(seen));

/**
 * The bubble gives way to others' words, and the pet's buttons to an edge of the screen: by so much to the right, and upwards.
 * Without room above the pet, the bubble stands beside it, whatever size it has: so far from the stage's middle, its top so far
 * below where its lower edge would be.
 */
const way = record({ aside: integer, up: integer });
const beside = record({ side: oneOf('left', 'right'), distance: integer, below: integer });
const givenWay = record({ bubble: either(way, beside), buttons: way });
export type GivenWay = Checked<typeof givenWay>;
export const petBubbleGivesWay = push('burrowly:pet-bubble-gives-way', params(givenWay));

const dragPoint = record({ screenX: number, screenY: number });

export const petDragStart = notice('burrowly:pet-drag-start', params(dragPoint));
export const petDragMove = notice('burrowly:pet-drag-move', params(dragPoint));
export const petDragEnd = notice('burrowly:pet-drag-end', params());

/** A large one, or one that can't be read, comes without its bytes. */
const droppedFiles = list(record({ name: text(200), sizeBytes: number, bytes: optional(bytes) }), 4);

const petDrop = either(
  record({ kind: oneOf('files'), droppedFiles }),
  record({ kind: oneOf('text'), text: text(256 * 1024) }),
);
export type PetDropPayload = Checked<typeof petDrop>;

/** What happens to the pet itself. A drop carries a `PetDropPayload`, the others an empty record. */
export const petEvent = notice(
  'burrowly:pet-event',
  params(oneOf('pet:clicked', 'pet:doubleClicked', 'pet:hover', 'pet:drop'), mapOf(anything)),
);

// The pet's menu, where the desktop can't show it and the page draws it

export interface PetMenuItem {
  type?: 'normal' | 'checkbox' | 'separator';
  /** Every item has one but separators. A checkbox begins with its mark, or two spaces. */
  label?: string;
  checked?: boolean;
  submenu?: PetMenuItem[];
  /** Names the choice. None: it can't be chosen. */
  clickIndex?: number;
}

const menuItem: Check<PetMenuItem> = record({
  type: optional(oneOf('normal', 'checkbox', 'separator')),
  label: optional(text()),
  checked: optional(boolean),
  submenu: optional((value): value is PetMenuItem[] => menuItems(value)),
  clickIndex: optional(integer),
});
const menuItems: Check<PetMenuItem[]> = list(menuItem);

/** Opens in place of the one before, at a point of the page. */
const menu = record({ x: number, y: number, items: menuItems });
export type PetMenuData = Checked<typeof menu>;
export const petMenuData = push('burrowly:pet-menu-data', params(menu));
export const petMenuClose = push('burrowly:pet-menu-close', params());
export const petMenuSelect = notice('burrowly:pet-menu-select', params(integer));

// Bubbles, each known by its token

export const bubbleDismissed = notice('burrowly:bubble-dismissed', params(text()));
export const bubbleAction = notice('burrowly:bubble-action', params(text(), text(64)));
export const bubbleSubmit = notice('burrowly:bubble-submit', params(text(), mapOf(anything)));

// The atlas

/** Cells of equal size, in which a picture holds the frames of its animations. */
const sheet = record({ atlas: text(), columns: integer, rows: integer });
export type PetSheet = Checked<typeof sheet>;

/** Which pixels of a picture can be seen: a bit for each, from the top left one on. */
export type DrawnPixels = { width: number; height: number; bits: Uint8Array };
/** `null` for a picture that can't be read, or may not be. */
export const petDrawnPixels = request<DrawnPixels | null>()('burrowly:pet-drawn-pixels', params(sheet));
