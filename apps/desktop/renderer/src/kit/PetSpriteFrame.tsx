/** One frame of a pet's atlas, or a few of them in turn. The drawing engine does the stepping, no script. */
import { type CSSProperties, useEffect, useRef } from 'react';
import type { PetSpriteLayout } from '../../../protocol/atlas';
import { type Box, drawStrip } from './atlas-strips';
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

/** A window of one frame's size, behind which the frames pass. Drawn when it comes near the visible part. */
export function AtlasFrames(props: {
  src: string;
  label: string;
  className?: string;
  box: Box;
  frames: SpriteFrameSelection;
  durationMs: number;
  onError?(): void;
}) {
  const { src, label, className = '', frames, durationMs } = props;
  const { width, height } = props.box;
  const strip = useRef<HTMLCanvasElement>(null);
  const latest = useRef(props);
  latest.current = props;

  // biome-ignore lint/correctness/useExhaustiveDependencies: equal frames are made anew at every rendering.
  useEffect(() => {
    const canvas = strip.current as HTMLCanvasElement;
    return whenNear(canvas, () => {
      const { frames, box, onError } = latest.current;
      drawStrip(canvas, src, frames, box).catch(() => onError?.());
    });
  }, [src, JSON.stringify(frames), width]);

  const count = frames.frameColumns.length;
  const stepping = {
    '--sprite-travel': `${-count * width}px`,
    animationDuration: `${durationMs}ms`,
    animationTimingFunction: `steps(${count})`,
  };
  return (
    <span className={`sprite-frame ${className}`} role="img" aria-label={label} style={{ width, height }}>
      <canvas
        ref={strip}
        className={frames.animated ? 'sprite-steps' : undefined}
        style={{ width: count * width, height, ...(frames.animated && stepping) } as CSSProperties}
      />
    </span>
  );
}

function whenNear(element: Element, act: () => void): () => void {
  const observer = new IntersectionObserver(
    ([entry]) => {
      if (!entry?.isIntersecting) return;
      observer.disconnect();
      act();
    },
    { rootMargin: '300px' },
  );
  observer.observe(element);
  return () => observer.disconnect();
}
