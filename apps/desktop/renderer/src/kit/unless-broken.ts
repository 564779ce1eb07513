import type { SyntheticEvent } from 'react';

type PictureEvent = SyntheticEvent<HTMLImageElement>;

/** For pictures that may not load: nothing looks better than the sign that the engine would draw. */
export const unlessBroken = (failed?: () => void, shown?: () => void) => ({
  onError({ currentTarget }: PictureEvent) {
    currentTarget.style.visibility = 'hidden';
    failed?.();
  },
  onLoad({ currentTarget }: PictureEvent) {
    currentTarget.style.visibility = '';
    shown?.();
  },
});
