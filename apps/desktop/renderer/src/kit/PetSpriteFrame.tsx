/** One frame of a pet's atlas, or a few of them in turn. The drawing engine moves them, no script. */
import type { PetSpriteLayout } from '../../../protocol/atlas';
import { petClipUrl } from '../../../protocol/pet-clip';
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
import { unlessBroken } from './unless-broken';

/**
 * Picks the frames for a state and a size and leaves the drawing to `AtlasFrames`. Only `idle`
 * passes true as the last argument of `selectSpriteFrames`. A failure is logged with its state and
 * size before `onBroken` hears of it.
 */
export function PetSpriteFrame(props: {
  src: string | undefined;
  label: string;
  spriteLayout?: PetSpriteLayout | undefined;
  state?: SpritePreviewState;
  size?: SpriteFrameSize;
  onBroken?: (() => void) | undefined;
}) {
  const { label, spriteLayout, state = 'idle', size = 'detail' } = props;
  const src = safeSpriteImageUrl(props.src);
  const box = spriteFrameSizes[size];
  // Without a usable address the default picture stands in a box of the same size, so the layout
  // around it doesn't jump.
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
      edition={spriteLayout?.edition}
      onError={() => {
        logPetsError('sprite-failed', { label, state, size, src: redactImageUrl(src) });
        props.onBroken?.();
      }}
    />
  );
}

/** A small moving picture, made of the atlas's frames by the host. */
export function AtlasFrames(props: {
  src: string;
  label: string;
  className?: string;
  box: { width: number; height: number };
  frames: SpriteFrameSelection;
  durationMs: number;
  edition?: number | undefined;
  onError?(): void;
  onShown?(): void;
}) {
  const { src, label, className = '', box, frames, durationMs, edition, onError, onShown } = props;
  // The clip is told only the first column and a count, so the chosen columns have to follow one
  // another: 2, 3, 4 become first 2 and count 3, and a gap would be lost. A box of 96 by 104 asks
  // for 192 by 208 pixels.
  const clip = {
    atlas: src,
    columns: frames.atlasColumns,
    rows: frames.atlasRows,
    row: frames.row,
    first: frames.frameColumns[0] ?? 0,
    count: frames.frameColumns.length,
    // Dense displays get every pixel, and on others the shrunk frame is smooth.
    width: 2 * box.width,
    height: 2 * box.height,
    durationMs,
  };
  // For people who want less motion, the source with a count of 1 wins over the moving clip and
  // shows its first frame alone. Frames that don't move need no such source.
  return (
    <picture className={`sprite-frame ${className}`} style={box}>
      {frames.animated && (
        <source
          media="(prefers-reduced-motion: reduce)"
          srcSet={petClipUrl({ ...clip, count: 1 }, edition)}
        />
      )}
      <img
        src={petClipUrl(clip, edition)}
        alt={label}
        loading="lazy"
        draggable={false}
        {...unlessBroken(onError, onShown)}
      />
    </picture>
  );
}
