/** One frame of a pet's atlas, or a few of them in turn. The drawing engine does the stepping, no script. */
import type { CSSProperties } from 'react';
import type { PetSpriteLayout } from '../../../protocol/atlas';
import { petStripUrl } from '../../../protocol/pet-strip';
import { PetImage } from './PetImage';
import { logPetsError, redactImageUrl, safeSpriteImageUrl } from './pet-images';
import {
  type SpriteFrameSelection,
  type SpriteFrameSize,
  type SpritePreviewState,
  selectSpriteFrames,
  spriteFrameSizes,
  spriteStateAnimations,
} from './sprites';

export function PetSpriteFrame(props: {
  src: string | undefined;
  label: string;
  spriteLayout?: PetSpriteLayout | undefined;
  state?: SpritePreviewState;
  size?: SpriteFrameSize;
}) {
  const { label, spriteLayout, state = 'idle', size = 'detail' } = props;
  const src = safeSpriteImageUrl(props.src);
  const box = spriteFrameSizes[size];
  if (!src)
    return (
      <span className={`sprite-frame sprite-${size}`} style={box}>
        <PetImage src={undefined} debugLabel={label} />
      </span>
    );
  const animation = spriteStateAnimations[state];
  return (
    <AtlasFrames
      src={src}
      label={label}
      className={`sprite-${state} sprite-${size}`}
      box={box}
      frames={selectSpriteFrames(spriteLayout, animation, state === 'idle')}
      durationMs={animation.durationMs}
      onError={() => logPetsError('sprite-failed', { label, state, size, src: redactImageUrl(src) })}
    />
  );
}

/** A window of one frame's size, behind which the frames pass. */
export function AtlasFrames(props: {
  src: string;
  label: string;
  className?: string;
  box: { width: number; height: number };
  frames: SpriteFrameSelection;
  durationMs: number;
  onError?(): void;
}) {
  const { src, label, className = '', frames, durationMs, onError } = props;
  const { width, height } = props.box;
  const { atlasColumns, atlasRows, row, frameColumns } = frames;
  const count = frameColumns.length;
  const strip = petStripUrl({
    atlas: src,
    columns: atlasColumns,
    rows: atlasRows,
    row,
    first: frameColumns[0] ?? 0,
    count,
    // Dense displays get every pixel, and on others the shrunk frame is smooth.
    width: 2 * width,
    height: 2 * height,
  });
  const stepping = {
    '--sprite-travel': `${-count * width}px`,
    animationDuration: `${durationMs}ms`,
    animationTimingFunction: `steps(${count})`,
  };
  return (
    <span className={`sprite-frame ${className}`} role="img" aria-label={label} style={{ width, height }}>
      <img
        src={strip}
        alt=""
        loading="lazy"
        draggable={false}
        onError={onError}
        className={frames.animated ? 'sprite-steps' : undefined}
        style={{ width: count * width, height, ...(frames.animated && stepping) } as CSSProperties}
      />
    </span>
  );
}
