/*
 * Runs `cleanSvgFile` on small files and compares the whole output, so a lost harmless part fails
 * as surely as a kept forbidden one. The tables cover what is cleaned and what is refused by
 * throwing; separate tests cover still icons and very long styles.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cleanSvgFile } from './svg-cleaning';

const svg = (inside: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink">${inside}</svg>`;
/**
 * Follows each fragment, to show that cleaning one doesn't swallow what comes after it.
 */
const drawing = '<g class="a"><path d="M0 0h9"></path></g>';

for (const [what, file, expected] of [
  ['its own styles', '<style><![CDATA[g>.a{fill:url(#b)}]]></style>', '<style>g&gt;.a{fill:url(#b)}</style>'],
  [
    'styles from elsewhere',
    '<style>@import "//x/a.css";.a{fill:red;src:url(https://x/a.woff)}</style>',
    '<style>.a{fill:red;src:none}</style>',
  ],
  ['styles in disguise', '<style>.a{fill:u\\72l(//x)}</style>', '<style></style>'],
  ['links inside', '<use xlink:href="#a"/>', '<use xlink:href="#a"></use>'],
  ['links outside', '<image href="https://x/a.png" width="9"/>', '<image width="9"></image>'],
  ['code in code', '<script>a<script>b</script></script><g onclick="x()"/>', '<g></g>'],
  ['pages', '<foreignObject><p xmlns="http://www.w3.org/1999/xhtml">a</p></foreignObject>', ''],
  ['names of a drawing program', '<g xmlns:ink="urn:ink" ink:label="Layer 1"/>', '<g></g>'],
  ['movement', '<animate attributeName="x" to="9"/>', '<animate attributeName="x" to="9"></animate>'],
] as const)
  test(`an SVG file with ${what}`, () => {
    // The `onload` is absent from what `svg` builds, so each case also checks the root's
    // attributes.
    const root =
      '<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" onload="x()">';
    assert.equal(cleanSvgFile(`${root}${file}${drawing}</svg>`), svg(expected + drawing));
    // Cleaning a cleaned file must change nothing.
    assert.equal(cleanSvgFile(cleanSvgFile(`${root}${file}</svg>`)), svg(expected));
  });

test('an icon stands still', () => {
  const file =
    '<style>@keyframes a{50%{opacity:0}}@\\6b eyframes b{}.a{fill:red}</style><g><animate to="9"/></g><set to="9"/>';
  assert.equal(
    cleanSvgFile(`<svg>${file}</svg>`, { isStill: true }),
    svg('<style>@no-keyframes a{50%{opacity:0}}@no-\\6b eyframes b{}.a{fill:red}</style><g></g>'),
  );
});

/**
 * Each group uses the one before it twice, so drawing `a30` would ask for `a0` 2^30 times, over a
 * billion.
 */
const bomb = Array.from(
  { length: 30 },
  (_, at) => `<g id="a${at + 1}"><use href="#a${at}"/><use href="#a${at}"/></g>`,
);
for (const [what, file] of [
  ['malformed markup', '<svg/onload=x()>'],
  ['another document', '<html><svg/></html>'],
  ['a drawing without end', `<svg>${bomb.join('')}</svg>`],
] as const)
  test(`${what} is no SVG file`, () => assert.throws(() => cleanSvgFile(file)));

test('a long style sheet is cleaned at once', () => {
  // Unclosed openings fill about 262,144 characters; `repeat` drops the fraction where the length
  // doesn't divide evenly.
  for (const part of ['@import ', 'url(', 'url("', '@import url(//x'])
    assert.ok(
      cleanSvgFile(`<svg><style>${part.repeat(2 ** 18 / part.length)}</style></svg>`).length < 2 ** 20,
    );
});
