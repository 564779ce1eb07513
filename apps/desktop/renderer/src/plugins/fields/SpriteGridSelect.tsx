/** A choice among moving pictures: the chosen one moves, and whichever somebody points at. */
import { type KeyboardEvent, useId, useRef, useState } from 'react';
import type { PluginSpritePreview } from '../../../../protocol/plugins';
import { AtlasFrames } from '../../kit/PetSpriteFrame';
import { rovingFocusIndex } from '../../kit/roving-focus';
import { ownValue } from '../config-values';
import type { ControlProps } from './field-props';

/**
 * `value` comes from the parent and is not kept here, so a choice shows only once the parent hands
 * it back.
 */
export function SpriteGridSelect(props: ControlProps) {
  const { label, field, value, onChange, spritePreviews = {} } = props;
  const { options = [] } = field;
  const group = useRef<HTMLDivElement>(null);
  const name = useId();
  // -1 while the pointer is over no tile. No option has that index, so only the chosen sprite
  // moves then.
  const [pointedAt, pointAt] = useState(-1);
  // -1 when no option has the saved value. Nothing is checked then, and `Math.max(chosen, 0)`
  // gives the first radio the tab stop, so the keyboard can still reach the group.
  const chosen = options.findIndex(option => option.value === value);

  function move(event: KeyboardEvent, from: number): void {
    // Other keys, such as Tab and Space, keep what the browser does with them.
    if (!/^(Arrow.+|Home|End|Enter)$/.test(event.key)) return;
    // Otherwise the browser would also move the choice within the radio group on an arrow key.
    event.preventDefault();
    // Enter stays and chooses.
    const to = rovingFocusIndex(event.key, from, options.length);
    onChange(options[to]?.value);
    // The inputs stand in the order of the options, so an option's index finds its input.
    group.current?.querySelectorAll('input')[to]?.focus();
  }

  return (
    <div ref={group} className="sprite-grid" role="radiogroup" aria-label={label}>
      {options.map((option, at) => (
        <label
          key={option.value}
          className="sprite-choice"
          onPointerEnter={() => pointAt(at)}
          onPointerLeave={() => pointAt(-1)}
        >
          <input
            type="radio"
            className="visually-hidden"
            name={name}
            checked={at === chosen}
            tabIndex={at === Math.max(chosen, 0) ? 0 : -1}
            onChange={() => onChange(option.value)}
            onKeyDown={event => move(event, at)}
          />
          <span className="sprite-tile">
            <Sprite
              preview={ownValue(spritePreviews, option.previewSprite ?? '')}
              isMoving={at === chosen || at === pointedAt}
            />
          </span>
          <span className="sprite-name">{option.label || option.value}</span>
        </label>
      ))}
    </div>
  );
}

const largestSidePx = 80;

function Sprite({ preview, isMoving }: { preview: PluginSpritePreview | undefined; isMoving: boolean }) {
  if (!preview) return null;
  const { url, frameWidth, frameHeight, frames, durationMs } = preview;
  // The longer side becomes 80 and the other keeps its proportion: 40 by 20 becomes 80 by 40.
  const scale = largestSidePx / Math.max(frameWidth, frameHeight);
  // A very narrow frame would round to nothing: 1 by 400 has a scale of 0.2, and its width stays
  // 1.
  const sideOf = (frameSide: number) => Math.max(1, Math.round(frameSide * scale));
  // The atlas is a single row. At rest only column 0 is listed; 4 moving frames give columns 0 to
  // 3.
  return (
    <AtlasFrames
      src={url}
      label=""
      box={{ width: sideOf(frameWidth), height: sideOf(frameHeight) }}
      frames={{
        atlasColumns: frames,
        atlasRows: 1,
        row: 0,
        frameColumns: Array.from({ length: isMoving ? frames : 1 }, (_, column) => column),
        animated: isMoving && frames > 1,
      }}
      durationMs={durationMs}
    />
  );
}
