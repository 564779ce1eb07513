/** A choice among moving pictures: the chosen one moves, and whichever somebody points at. */
import { type CSSProperties, type KeyboardEvent, useId, useRef } from 'react';
import type { PluginSpritePreview } from '../../../../protocol/plugins';
import { rovingFocusIndex } from '../../kit/roving-focus';
import { unlessBroken } from '../../kit/unless-broken';
import { ownValue } from '../config-values';
import type { ConfigFieldProps } from './ConfigField';

export function SpriteGridSelect(props: ConfigFieldProps & { label: string }) {
  const { label, field, value, onChange, spritePreviews = {} } = props;
  const { options = [] } = field;
  const group = useRef<HTMLDivElement>(null);
  const name = useId();
  const chosen = options.findIndex(option => option.value === value);

  function move(event: KeyboardEvent, from: number): void {
    const to = event.key === 'Enter' ? from : rovingFocusIndex(event.key, from, options.length);
    if (!/^(Arrow.+|Home|End|Enter)$/.test(event.key)) return;
    event.preventDefault();
    onChange(options[to]?.value);
    group.current?.querySelectorAll('input')[to]?.focus();
  }

  return (
    <div ref={group} className="sprite-grid" role="radiogroup" aria-label={label}>
      {options.map((option, at) => (
        <label key={option.value} className="sprite-choice">
          <input
            type="radio"
            className="visually-hidden"
            name={name}
            checked={at === chosen}
            tabIndex={at === Math.max(chosen, 0) ? 0 : -1}
            onChange={() => onChange(option.value)}
            onKeyDown={event => move(event, at)}
          />
          <span className="sprite-strip">
            <Strip preview={ownValue(spritePreviews, option.previewSprite ?? '')} />
          </span>
          <span className="sprite-name">{option.label || option.value}</span>
        </label>
      ))}
    </div>
  );
}

const previewWidthPx = 80;

/** All frames side by side in one picture, which steps to the left. */
function Strip({ preview }: { preview: PluginSpritePreview | undefined }) {
  if (!preview) return null;
  const { url, frameWidth, frameHeight, frames, durationMs } = preview;
  const style = {
    width: previewWidthPx * frames,
    height: (frameHeight * previewWidthPx) / frameWidth,
    '--steps': `steps(${frames})`,
    '--pass': `${durationMs}ms`,
  } as CSSProperties;
  return <img src={url} alt="" draggable={false} style={style} {...unlessBroken()} />;
}
