import assert from 'node:assert/strict';
import { execFile } from 'node:child_process';
import { test } from 'node:test';
import { promisify } from 'node:util';
import { assertPetPackageFiles, getPetSpritesheetSpec, validateSvgSpritesheet } from './index';

const webp = { spritesheetPath: 'spritesheet.webp' };

test('a pet.json selects its atlas and, by the mere key, its version', () => {
  assert.deepEqual(getPetSpritesheetSpec(webp), { ...webp, version: 1, width: 1536, height: 1872 });
  assert.equal(getPetSpritesheetSpec({ ...webp, spriteVersionNumber: 2 }).height, 2288);
  for (const refused of [
    { ...webp, spriteVersionNumber: null },
    { ...webp, spriteVersionNumber: 1 },
    { spritesheetPath: '../spritesheet.webp' },
    {},
    null,
  ])
    assert.throws(() => getPetSpritesheetSpec(refused), /must be/, JSON.stringify(refused));
});

for (const [names, fits] of [
  [['spritesheet.webp', 'pet.json'], true],
  [['spritesheet.webp'], false],
  [['pet.json'], false],
  [['pet.json', 'spritesheet.svg'], false],
  [['pet.json', 'spritesheet.webp', 'spritesheet.svg'], false],
  [['pet.json', 'spritesheet.webp', 'notes.txt'], false],
] as const)
  test(`package of ${names.join(', ')}: ${fits ? 'accepted' : 'refused'}`, () => {
    const check = () => assertPetPackageFiles(names, 'spritesheet.webp');
    if (fits) check();
    else assert.throws(check);
  });

const picture = (inner: string, { before = '', attributes = '' } = {}) =>
  `${before}<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="1536" height="1872px" ${attributes}>${inner}</svg>`;

/** Two to the power of `doublings` shapes, in as many lines. */
const repetitions = (doublings: number) =>
  Array.from({ length: doublings }, (_, at) => {
    const twice = `<use href="#g${at}"/>`.repeat(2);
    return `<g id="g${at + 1}">${twice}</g>`;
  }).join('');

for (const [what, text] of [
  ['plain shapes', picture('<g id="a"><path d="M0 0h9"/></g>')],
  ['references within', picture('<use xlink:href="#a"/><path fill="url(#g)" style="mask:url( \'#m\' )"/>')],
  ['an embedded picture', picture('<image href="data:image/png;base64,iVBORw0KGgo="/>')],
  ['a public document type', picture('', { before: '<?xml version="1.0"?><!DOCTYPE svg PUBLIC "a" "b">' })],
  ['a style element', picture('<style>.a{fill:url(#g)}</style>')],
  ['shapes that are shown again', picture(`<path id="g0"/>${repetitions(12)}`)],
] as const)
  test(`SVG atlas with ${what}: accepted`, () => validateSvgSpritesheet(Buffer.from(text), 1536, 1872));

for (const [what, text] of [
  ['a script', picture('<script>alert(1)</script>')],
  ['a script under a prefix', picture('<s:script xmlns:s="http://www.w3.org/2000/svg"/>')],
  ['a foreign document', picture('<foreignObject/>')],
  ['an event attribute', picture('', { attributes: 'onload="x()"' })],
  ['an outside link', picture('<image xlink:href="https://example.org/a.png"/>')],
  ['a file link', picture('<image href="file:///etc/passwd"/>')],
  ['an outside paint', picture('<path fill="url(//example.org/a)"/>')],
  ['an escaped outside paint', picture('<path style="fill:u\\72l(//example.org/a)"/>')],
  ['a style import', picture('<style>@im<!-- -->port "//example.org/a.css";</style>')],
  ['a rebased link', picture('<use href="#a"/>', { attributes: 'xml:base="//example.org/a"' })],
  ['an animated link', picture('<set attributeName="xlink:href" to="//example.org/a"/>')],
  ['a style sheet instruction', picture('', { before: '<?xml-stylesheet href="a.css"?>' })],
  ['entities', picture('&a;', { before: '<!DOCTYPE svg [<!ENTITY a "<script/>">]>' })],
  ['an unknown entity', picture('&a;')],
  ['a hiding encoding', picture('', { before: '<?xml version="1.0" encoding="iso-2022-jp"?>' })],
  ['a missing end', picture('').slice(0, -6)],
  ['shapes that are shown again without end', picture(`<path id="g0"/>${repetitions(30)}`)],
  ['shapes that show themselves', picture('<g id="a"><use href="#b"/></g><g id="b"><use href="#a"/></g>')],
  ['more shapes than a page can hold', picture('<g/>'.repeat(100_000))],
  ['shapes nested without end', picture('<g>'.repeat(1_000_000))],
  [
    'attributes without end',
    picture(`<g ${Array.from({ length: 1001 }, (_, at) => `a${at}=""`).join(' ')}/>`),
  ],
  ['noise without end', picture('<feTurbulence numOctaves="1e9"/>')],
  ['another size', picture('').replace('1872', '1871')],
  ['another root', '<html width="1536" height="1872"/>'],
  ['nothing in it', ''],
] as const)
  test(`SVG atlas with ${what}: refused`, () =>
    assert.rejects(validateSvgSpritesheet(Buffer.from(text), 1536, 1872), /^Error: SVG spritesheet must/));

test('a character cut by a slice of the file is read whole', () => {
  const text = picture(`<text>${'é'.repeat(300_000)}</text>`);
  return validateSvgSpritesheet(Buffer.from(text), 1536, 1872);
});

test('millions of paints are read without running out of memory', async () => {
  const read = `
    import { cssReachesOutside } from './svg-safety.ts';
    for (const paint of ['url(#a)', 'url(']) cssReachesOutside(paint.repeat(3_000_000));`;
  const node = ['--max-old-space-size=200', '--import', 'tsx', '--input-type=module', '--eval', read];
  await promisify(execFile)(process.execPath, node, { cwd: import.meta.dirname });
});
