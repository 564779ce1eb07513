/** For focus that a key has moved: people who used the mouse before would see no ring otherwise. */
export const withRing = { focusVisible: true };
