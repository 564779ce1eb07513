import { useLayoutEffect } from 'react';

/** Whoever comes back to a place of the screen finds it scrolled as they left it. A new one begins at its top. */
export function useScrollKept(place: string, kept: Map<string, number>): void {
  useLayoutEffect(() => {
    const screen = document.querySelector('.screen');
    if (!screen) return;
    screen.scrollTop = kept.get(place) ?? 0;
    const keep = () => kept.set(place, screen.scrollTop);
    screen.addEventListener('scroll', keep);
    return () => screen.removeEventListener('scroll', keep);
  }, [place, kept]);
}
