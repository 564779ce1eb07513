/** Pets, and how they move. */
import type { PluginAssetRef, PluginBubbleHandle, PluginBubbleSpec } from './ui.js';

export type PluginReaction =
  | 'idle'
  | 'thinking'
  | 'working'
  | 'editing'
  | 'running'
  | 'testing'
  | 'waiting'
  | 'waving'
  | 'success'
  | 'error'
  | 'celebrating';

/** Ends what it was returned for. */
export type Stop = () => void;

/** Pixels of the whole desktop. */
export interface Point {
  x: number;
  y: number;
}

export interface Pets {
  /** The user's own pet. */
  readonly default: PluginPetHandle;
  /**
   * The pets that stand on the desktop: the default one first, then those that plugins have spawned. Their ids are for `get`.
   * Needs `pets:read`.
   */
  list(): Promise<PluginPetListing[]>;
  get(petId: string): PluginPetHandle;
  /**
   * Shows an installed pet in a window of its own; at most four at a time. Needs `pets:manage`. People can close it, and
   * whatever it is asked for then fails: `onChange` tells.
   *
   * `petId` is the name that people know, such as `Coral`, or the pet's id. Quillby, who comes with the program, can't be spawned.
   * Nobody has every pet, so expect that it fails: the log then names those that are there.
   */
  spawn(spec: { petId: string; name?: string; position?: Point }): Promise<PluginPetHandle>;
  /** Needs `pets:read`. */
  onChange(listener: (pets: PluginPetListing[]) => void): Stop;
}

export interface PluginPetListing {
  id: string;
  name: string;
  kind: 'default' | 'plugin';
  visible: boolean;
}

export interface PluginPetHandle {
  readonly id: string;
  /**
   * A text alone is a bubble with that text: one line of up to 140 characters. What looks like code, an address, a path or a
   * password is refused, and so is "let's", which begins like code. Needs `pet:speak`.
   */
  speak(bubble: string | PluginBubbleSpec): Promise<PluginBubbleHandle>;
  /** For some seconds. Needs `pet:reaction`. */
  react(reaction: PluginReaction, options?: PluginReactOptions): Promise<void>;
  /**
   * Needs `pet:reaction` for a reaction, `pet:animate` for a strip of the plugin's own pictures. These take the pet's place, as
   * large as they are drawn, until the next animation.
   */
  setAnimation(
    animation: PluginReaction | { sprite: PluginAssetRef; loop?: boolean; fps?: number },
  ): Promise<void>;
  /** From 0.5 to 2. Needs `pet:animate`. */
  setScale(scale: number): Promise<void>;
  /** Shown beside the pet until it is changed; `idle` and null end it. Needs `pet:reaction`. */
  setStatusReaction(reaction: PluginReaction | null): Promise<void>;

  // All of these need `pet:move`. The first three settle at once on the user's own pet, which stays where it is while it is
  // hidden, paused or in somebody's hand, and while it shows a reaction or words: up to 16 seconds after a `react`.
  /** A short way, from where the pet is: 160 pixels at most. */
  moveBy(options: PluginMoveByOptions): Promise<void>;
  wander(options?: PluginWanderOptions): Promise<void>;
  moveToHome(): Promise<void>;
  /** Ends at the edge of the screen at the latest. */
  moveTo(point: Point, options?: PluginMoveToOptions): Promise<void>;
  followCursor(options: { enabled: boolean; lag?: number }): Promise<void>;
  physics(options: { gravity?: boolean; bounce?: number; climbEdges?: boolean }): Promise<void>;

  /** Ten times a second while the pet is seen and in nobody's hand. Needs `events`. */
  onTick(listener: (elapsedMs: number) => void): Stop;
  /** Needs `pets:read`. */
  getState(): Promise<PluginPetState>;
  /** Needs `pets:manage`, as `hide` and `close` do. */
  show(): Promise<void>;
  hide(): Promise<void>;
  /** Only for pets that this plugin has spawned. */
  close(): Promise<void>;
}

export interface PluginReactOptions {
  /** Whether the pet says something about it; true when left out. */
  showMessage?: boolean;
}

export interface PluginMoveByOptions extends Point {
  durationMs?: number;
}

export interface PluginWanderOptions {
  distance?: number;
  durationMs?: number;
}

export interface PluginMoveToOptions {
  /** From 100 to 10,000. */
  durationMs?: number;
  easing?: 'linear' | 'ease-in' | 'ease-out' | 'ease-in-out';
}

export interface PluginPetState {
  position: Point;
  bounds: Point & { width: number; height: number };
  /** `idle`, a reaction, or `sprite`. */
  currentAnimation: string;
  visible: boolean;
  dragging: boolean;
}
