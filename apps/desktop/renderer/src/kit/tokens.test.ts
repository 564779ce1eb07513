/*
 * Reads the colours out of tokens.css as text and checks, for the light and the dark theme, that
 * named pairs of them differ enough in luminance. Pairs for words need a contrast of 4.5, pairs
 * for controls one of 2.6.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { test } from 'node:test';

const css = readFileSync(new URL('./tokens.css', import.meta.url), 'utf8');
/**
 * Looks only at the first block with this selector, up to its first closing brace, and takes only
 * colours written as six lowercase hex digits. An unknown selector gives an empty object.
 */
const coloursOf = (selector: string) =>
  Object.fromEntries(
    [...(css.split(`${selector} {`)[1]?.split('}')[0] ?? '').matchAll(/--([\w-]+): (#[0-9a-f]{6});/g)].map(
      ([, name, value]) => [name, value],
    ),
  );
/**
 * The line break keeps out selectors that merely end in `body`.
 */
const light = coloursOf('\nbody');
/**
 * What the dark theme doesn't set again keeps its light value, as it does on the page.
 */
const themes = { light, dark: { ...light, ...coloursOf('body.theme-dark') } };

function luminance(colour: string): number {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5]
    .map(at => Number.parseInt(colour.slice(at, at + 2), 16) / 255)
    .map(part => (part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4));
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/**
 * The order of the two doesn't matter. Equal colours give 1, black and white give 1.05 / 0.05 =
 * 21.
 */
function contrast(one: string, other: string): number {
  const [dark = 0, bright = 0] = [luminance(one), luminance(other)].sort((a, b) => a - b);
  return (bright + 0.05) / (dark + 0.05);
}

const grounds = ['paper', 'card', 'well'];
const tones = ['blue', 'green', 'red', 'orange', 'purple', 'yellow', 'slate'];
const fills = ['blue', 'green', 'red', 'amber', 'cyan'];
const readable = [
  ...['ink', 'ink-soft', 'ink-faint'].flatMap(ink => grounds.map(ground => [ink, ground])),
  ...tones.map(tone => [`${tone}-ink`, `${tone}-wash`]),
  ...['blue-ink', 'red-ink', 'orange-ink'].map(ink => [ink, 'card']),
  ...fills.flatMap(fill => [
    ['on-fill', fill],
    ['on-fill', `${fill}-hover`],
  ]),
  ...['sky-top', 'sky-low', 'hill-far'].map(sky => ['ink-soft', sky]),
];
/** What tells a control or its state from what lies around it. */
const visible = [...grounds.flatMap(ground => [['focus', ground]]), ['switch-off', 'card'], ['blue', 'card']];

for (const [theme, colours] of Object.entries(themes))
  for (const [pairs, least] of [
    [readable, 4.5],
    [visible, 2.6],
  ] as const)
    test(`${theme}: ${least === 4.5 ? 'words can be read' : 'controls can be seen'}`, () => {
      // A colour that isn't found becomes NaN, and NaN >= 4.5 is false, so the negated test
      // reports it. Written as `ratio < least`, it would pass unnoticed.
      const tooFaint = pairs
        .map(([front = '', back = '']) => [front, back, contrast(colours[front] ?? '', colours[back] ?? '')])
        .filter(([, , ratio]) => !(Number(ratio) >= least))
        .map(([front, back, ratio]) => `${front} on ${back}: ${Number(ratio).toFixed(2)}`);
      assert.deepEqual(tooFaint, []);
    });
