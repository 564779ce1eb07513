import assert from 'node:assert/strict';

/** A sign of two parts or a guillemet that may lose its word at the end of a line, or a typewriter's apostrophe. */
const looseSign = /'| [:;?!»]|« |«(?!\u00a0)|(?<!\u00a0)[;?!»]/;

/** Tells which spaces stand there, for they all look alike. */
export function assertFrenchSigns(text: string): void {
  const named = text.replace(/[^\S ]/g, space => `[U+${space.charCodeAt(0).toString(16).padStart(4, '0')}]`);
  assert.doesNotMatch(text, looseSign, `Needs U+00a0 before : ; ? ! » and after «, and ’ for ': ${named}`);
}
