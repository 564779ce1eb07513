/**
 * Which frame of its atlas a pet shows. The root element's attributes choose a row, and one stepped animation walks
 * along it, so that frames cost neither a timer nor a script. The page reads the sprite's computed background to find
 * the pixel under the pointer: its position and size must stay plain pixels.
 */
import type { PetSpriteState } from '../../../protocol/reactions';
import {
  codexV1SpriteLayout,
  getCodexPetSpritePosition,
  getCodexV2GazeSpritePosition,
  mirrorDirectionalSpriteState,
  motionToSpriteState,
  type PetSpriteLayout,
  type PetSpriteStateRow,
  type PetSpriteStates,
} from '../../pets';
import { escapeCssUrl } from './addresses';

export const petFramesKeyframes = `@keyframes pet-frames {
  from { background-position: var(--sprite-offset-x) var(--sprite-row-y); }
  to { background-position: var(--sprite-end-offset-x) var(--sprite-row-y); }
}`;

const frameAnimation = (duration: string, frames: string | number, iterations: string | number) =>
  `pet-frames ${duration} steps(${frames}) ${iterations}`;

/** The sprite before any state applies, and what all states share. */
export function createSpriteBaseRule(
  selector: string,
  atlasUrl: string,
  layout: PetSpriteLayout,
  { frames, durationMs, iterations = 'infinite' }: PetSpriteStateRow,
): string {
  const { frameWidth, frameHeight, columns, rows } = layout;
  return `${selector} {
  width: ${frameWidth}px;
  height: ${frameHeight}px;
  background-image: url("${escapeCssUrl(atlasUrl)}");
  background-size: ${columns * frameWidth}px ${rows * frameHeight}px;
  background-repeat: no-repeat;
  --sprite-row-y: 0px;
  --sprite-offset-x: 0px;
  --sprite-end-offset-x: 0px;
  --sprite-frames: ${frames};
  --sprite-duration: ${durationMs}ms;
  --sprite-iterations: ${iterations};
  background-position: var(--sprite-offset-x) var(--sprite-row-y);
  animation: var(--sprite-animation, ${frameAnimation('var(--sprite-duration)', 'var(--sprite-frames)', 'var(--sprite-iterations)')});
  animation-play-state: var(--play-state);
  transform: scale(var(--pet-scale));
  transform-origin: 0 0;
}`;
}

export function createSpriteRule(
  selector: string,
  state: PetSpriteState,
  stateRows: PetSpriteStates,
  layout: PetSpriteLayout,
  useNeutralPose = false,
): string {
  const { row, frames, durationMs, iterations = 'infinite' } = stateRows[state];
  const cells = getCodexPetSpritePosition(layout, { row, frames }, useNeutralPose);
  const animation = cells.animated ? frameAnimation(`${durationMs}ms`, frames, iterations) : 'none';
  return `${selector} {
  --sprite-row-y: ${offset(row, layout.frameHeight)};
  --sprite-offset-x: ${offset(cells.startColumn, layout.frameWidth)};
  --sprite-end-offset-x: ${offset(cells.endColumn, layout.frameWidth)};
  --sprite-frames: ${frames};
  --sprite-duration: ${durationMs}ms;
  --sprite-iterations: ${iterations};
  --sprite-animation: ${animation};
}`;
}

const offset = (cell: number, size: number) => `${cell === 0 ? 0 : -cell * size}px`;

/**
 * Reactions first, then motion, which wins by standing later. A mirrored pet plays the opposite running row, so that it
 * still runs the way it moves.
 */
export function createSpriteStateCss(
  selector: string,
  stateRows: PetSpriteStates,
  layout: PetSpriteLayout = codexV1SpriteLayout,
): string {
  const group = (condition: string, state: PetSpriteState, useNeutralPose = false): string[] => {
    const rule = (root: string, shown: PetSpriteState) =>
      createSpriteRule(`html${root} ${selector}`, shown, stateRows, layout, useNeutralPose);
    const mirrored = mirrorDirectionalSpriteState(state);
    if (mirrored === state) return [rule(condition, state)];
    return [
      rule(`${condition}:not([data-flip-x="true"])`, state),
      rule(`${condition}[data-flip-x="true"]`, mirrored),
    ];
  };
  const reactions = (Object.keys(stateRows) as PetSpriteState[]).flatMap(state => {
    const condition = `[data-reaction-state="${state}"]`;
    const rules = group(condition, state);
    const rests = state === 'idle' && layout.neutralPose;
    return rests ? [...rules, ...group(`${condition}[data-paused="true"]`, state, true)] : rules;
  });
  const motions = Object.entries(motionToSpriteState)
    .filter(([motion]) => motion !== 'idle')
    .flatMap(([motion, state]) => group(`[data-motion-state="${motion}"]`, state));
  return [...reactions, ...motions].join('\n');
}

/** A resting pet's glances. The host has already chosen the mirrored one for a mirrored pet. */
export function createCodexV2GazeCss(selector: string, layout: PetSpriteLayout): string {
  if (layout.version !== 2) return '';
  const resting =
    '[data-codex-sprite-version="2"][data-paused="false"][data-reaction-state="idle"][data-motion-state="idle"]';
  return Array.from({ length: 16 }, (_, index) => {
    const { row, column } = getCodexV2GazeSpritePosition(index)!;
    const [x, y] = [offset(column, layout.frameWidth), offset(row, layout.frameHeight)];
    return `html${resting}[data-codex-gaze-index="${index}"] ${selector} {
  --sprite-row-y: ${y};
  --sprite-offset-x: ${x};
  --sprite-end-offset-x: ${x};
  --sprite-animation: none;
  animation: none;
  background-position: ${x} ${y};
}`;
  }).join('\n');
}
