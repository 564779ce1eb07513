/*
 * Checks how a plugin's files are prepared for installing, how installed ones are mended, and how
 * pages get sprites, texts and sounds. Many tests write a small plugin with pluginFolder, changing
 * just the files they are about, and read it against the shared manifest or a variant of it.
 * Preparing only returns bytes while mending rewrites the folder, so tests can run both on one
 * folder and compare the results.
 */
import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { mkdir, mkdtemp, readFile, realpath, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { after, mock, test } from 'node:test';
import sharp from 'sharp';
import { createTestLog } from '../../log/testing';
import {
  createPluginSprites,
  createPluginTexts,
  createUserSounds,
  injectPanelCsp,
  mendInstalledPictures,
  type PluginManifest,
  panelCsp,
  pathForPets,
  pluginSpriteUrl,
  readDeclaredPluginFiles,
  resolveDeclaredAssetPath,
  tooHeavyEnding,
} from '.';

/**
 * Plugin files must be read from a folder's real path, and the system's temporary folder may
 * itself be reached through a link.
 */
const home = await realpath(await mkdtemp(join(tmpdir(), 'burrowly-plugin-files-')));
after(() => rm(home, { recursive: true }));

/**
 * The usual 64 by 32 pixels are exactly the two frames of 32 by 32 that the manifest declares for
 * the runner.
 */
const strip = (width: number, height = 32) =>
  sharp({ create: { width, height, channels: 4, background: 'red' } })
    .webp()
    .toBuffer();

/**
 * The awkward values are deliberate: every plain object inherits a property called constructor,
 * the icon's path has a double slash and an ending in capitals, and an unescaped plus sign in a
 * query would be read as a space.
 */
const manifest = {
  manifestVersion: 3,
  id: 'burrowly.focus',
  version: '1.0.0+build.5',
  runtime: 'javascript',
  assets: {
    icons: { constructor: 'art//icon.SVG' },
    sprites: { runner: { path: 'runner.webp', frameWidth: 32, frameHeight: 32, frames: 2, durationMs: 400 } },
  },
  panels: { info: 'info.html' },
} as unknown as PluginManifest;

let folders = 0;
/**
 * Writes a new folder on each call, so tests may spoil theirs. An entry in changes replaces the
 * usual file of that name or adds one.
 */
async function pluginFolder(changes: Record<string, string | Buffer> = {}): Promise<string> {
  const folder = join(home, `plugin-${folders++}`);
  const files = {
    'art/icon.SVG': '<svg viewBox="0 0 9 9"><path d="M0 0h9"/></svg>',
    'runner.webp': await strip(64),
    'info.html': '<p>Hello</p>',
    'locales/fr.json': '{"hello":"Bonjour {name}"}',
    'locales/en.json': '{"hello":"Hello {name}","bye":"Bye"}',
    'locales/de.json': '{}',
    'README.md': 'Not declared',
    ...changes,
  };
  for (const [name, content] of Object.entries(files)) {
    await mkdir(dirname(join(folder, name)), { recursive: true });
    await writeFile(join(folder, name), content);
  }
  return folder;
}

test('a plugin brings along what it declares, and its texts', async () => {
  const files = await readDeclaredPluginFiles(manifest, await pluginFolder());
  // Declared files come first, under their tidied paths, then the catalogs in the order of
  // pluginLocalePaths and not of the folder. The German catalog and the README are in the folder
  // but must not come along.
  assert.deepEqual(
    [...files.keys()],
    ['art/icon.SVG', 'runner.webp', 'info.html', 'locales/en.json', 'locales/fr.json'],
  );
  assert.match(String(files.get('art/icon.SVG')), /^<svg xmlns="http:\/\/www.w3.org\/2000\/svg"/);
  assert.ok(String(files.get('info.html')).includes(panelCsp));
  assert.equal(
    resolveDeclaredAssetPath(manifest, '/plugins/a', 'icons', 'constructor'),
    '/plugins/a/art/icon.SVG',
  );
  // A plain property lookup would find the inherited toString. The search by name among the
  // declared files does not.
  assert.throws(() => resolveDeclaredAssetPath(manifest, '/plugins/a', 'icons', 'toString'), {
    message: 'Plugin asset is not declared: icons/toString',
  });
});

// Each case spoils one file. Sprites have no longest side, so their bytes reach the strip check
// unchanged, and the SVG fails there. The last icon is short as text, but its filter has 80 steps
// and is used by 40 circles, which makes 3,200 steps to draw.
for (const [what, changes, message] of [
  [
    'a strip that is too wide',
    { 'runner.webp': await strip(65) },
    'Plugin sprite dimensions are invalid: runner.webp',
  ],
  [
    'a strip that is none',
    { 'runner.webp': '<svg width="64"/>' },
    'Plugin sprite dimensions are invalid: runner.webp',
  ],
  ['a large icon', { 'art/icon.SVG': ' '.repeat(262_145) }, 'Plugin icons file is too large: art/icon.SVG'],
  [
    'a broken icon',
    { 'art/icon.SVG': '<svg/onload=x()>' },
    'Plugin icons file is no SVG picture: art/icon.SVG',
  ],
  [
    'an icon that would take days to draw',
    {
      'art/icon.SVG': `<svg viewBox="0 0 64 64"><filter id="f">${'<feMorphology radius="50"/><feGaussianBlur stdDeviation="300"/>'.repeat(40)}</filter>${'<circle r="50" filter="url(#f)"/>'.repeat(40)}</svg>`,
    },
    'Plugin icons file is too heavy to draw: art/icon.SVG',
  ],
] as const)
  test(`a plugin with ${what} is refused`, async () => {
    await assert.rejects(readDeclaredPluginFiles(manifest, await pluginFolder(changes)), { message });
  });

/**
 * The circles lie around 0,0 with a radius of 20, so they cover 0,-16, the middle of the view box
 * used below. That is the point whose pixel is checked.
 */
const circles = (count: number, more: string) => `<circle r="20" ${more}/>`.repeat(count);
const shadow = '<filter id="f"><feDropShadow stdDeviation="3"/></filter>';

// The last value tells whether the drawing is too much for a page and has to be installed as one
// embedded picture. That would stop anything that moves, so the light animated drawing has to stay
// a drawing.
for (const [what, inner, isDrawnOnce] of [
  [
    'shapes that move',
    `<linearGradient id="g"/>${circles(9, 'stroke="url(#g)"')}<animate attributeName="r"/>`,
    false,
  ],
  ['soft shadows', shadow + circles(40, 'filter="url(#f)"'), true],
  ['a blur of a style sheet', `<style>circle { filter: blur(3px) }</style>${circles(10, '')}`, true],
  ['more shapes than a page draws at once', circles(4000, ''), true],
] as const)
  test(`a drawing with ${what} ${isDrawnOnce ? 'is drawn once' : 'stays as it is'}`, async () => {
    const icon = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-32 -32 64 32">${inner}</svg>`;
    const declares = { ...manifest, assets: { svgs: { icon: 'art/icon.SVG' } } } as PluginManifest;
    const folder = await pluginFolder({ 'art/icon.SVG': icon });
    const installed = String((await readDeclaredPluginFiles(declares, folder)).get('art/icon.SVG'));
    assert.equal(installed.includes('<image'), isDrawnOnce);
    // The same for a plugin that was installed before.
    await mendInstalledPictures(declares, folder);
    // The folder still held the icon as it was written, so mending had to arrive at the installed
    // bytes by itself.
    assert.equal(await readFile(join(folder, 'art/icon.SVG'), 'utf8'), installed);
    // A drawing that was drawn once is checked by its embedded WebP, any other by rendering the
    // SVG itself.
    const [, embedded] = /webp;base64,([^"]+)/.exec(installed) ?? [];
    const picture = embedded ? Buffer.from(embedded, 'base64') : Buffer.from(installed);
    const { data, info } = await sharp(picture).raw().toBuffer({ resolveWithObject: true });
    assert.equal(info.width, 2 * info.height);
    // The index is that of the pixel in the middle row and column, and the 3 picks its opacity. At
    // 64 by 32 pixels it is 32 * 33 = 1056, which is row 16, column 32.
    assert.ok(Number(data[4 * (info.width / 2) * (info.height + 1) + 3]) > 128, 'the middle is drawn');
  });

const scene = (red: number) =>
  sharp({ create: { width: 500, height: 500, channels: 3, background: { r: red, g: 0, b: 0 } } })
    .webp()
    .toBuffer();

// A single picture is bound by the side of 300. Twelve frames of that size would have 1,080,000
// pixels, above the 500,000 allowed, so they shrink to 204: 12 * 204 * 204 is 499,392, while 205
// would give 504,300.
for (const [what, frames, side] of [
  ['a large picture', 1, 300],
  ['a long animation', 12, 204],
] as const)
  test(`a pet shows ${what} from a small copy, and a panel the file itself`, async () => {
    const declares = { ...manifest, assets: { images: { sea: 'sea.webp' } } } as unknown as PluginManifest;
    // Every frame gets its own red, up to 220 for the twelfth, because an encoder may merge equal
    // frames and the number of frames is checked below.
    const scenes = await Promise.all(Array.from({ length: frames }, (_, at) => scene(20 * at)));
    const moving = () =>
      sharp(scenes, { join: { animated: true } })
        .webp()
        .toBuffer();
    const picture = frames > 1 ? await moving() : await scene(0);
    const folder = await pluginFolder({ 'sea.webp': picture });
    const path = resolveDeclaredAssetPath(declares, folder, 'images', 'sea');
    const files = await readDeclaredPluginFiles(declares, folder);
    // A side of 500 is within the 1600 that images may have, so panels get the very bytes that the
    // plugin shipped.
    assert.deepEqual(files.get('sea.webp'), picture);

    // One that was installed before gets the same.
    await mendInstalledPictures(declares, folder);
    // Without a copy, pathForPets would return the picture itself, and the width below would be
    // 500.
    const copy = await readFile(pathForPets(path));
    assert.deepEqual(files.get(basename(pathForPets(path))), copy);
    const { width, pages = 1 } = await sharp(copy, { animated: true }).metadata();
    assert.deepEqual([width, pages], [side, frames]);
  });

test('what was installed and is too heavy to draw is kept, and nobody shows it', async () => {
  const path = 'art/icon.SVG';
  // The first bytes of a picture of 65,535 pixels a side.
  const huge = Buffer.from('GIF89a\xff\xff\xff\xff\0\0\0', 'latin1').toString('base64');
  // The picture has a header and nothing to draw, so its claimed size of over four billion pixels
  // is what makes it too heavy.
  const bytes = `<svg><image href="data:image/gif;base64,${huge}"/></svg>`;
  const folder = await pluginFolder({ [path]: bytes });
  await mendInstalledPictures(manifest, folder);
  // Mending renames a file only when it is too heavy and swallows other errors, so the missing
  // path and the unchanged bytes under the new name belong together.
  await assert.rejects(readFile(join(folder, path)), { code: 'ENOENT' });
  assert.equal(await readFile(join(folder, path + tooHeavyEnding), 'utf8'), bytes);
});

test('no link brings a file into a plugin', async () => {
  const folder = await pluginFolder();
  await rm(join(folder, 'art'), { recursive: true });
  // The folder is the link here, not the icon, and it leads to a perfectly good one. Looking at
  // the last part of the path alone would not notice.
  await symlink(join(await pluginFolder(), 'art'), join(folder, 'art'));
  await assert.rejects(readDeclaredPluginFiles(manifest, folder), {
    message: 'Plugin declared file is invalid: art/icon.SVG',
  });
});

const policy = `<meta http-equiv="Content-Security-Policy" content="${panelCsp}">`;
// Only a real doctype may stand before the policy, not one inside a comment. A policy of the
// page's own is removed however it is spelled, while its other meta tags stay.
for (const [page, expected] of [
  ['<p>a</p>', `${policy}<p>a</p>`],
  ['<!DOCTYPE html>\n<html><head>', `<!DOCTYPE html>${policy}\n<html><head>`],
  ['<!-- <!doctype html><head> --><script>', `${policy}<!-- <!doctype html><head> --><script>`],
  [
    "<head><META content='*' http-equiv = content-security-policy><meta charset=utf-8>",
    `${policy}<head><meta charset=utf-8>`,
  ],
] as const)
  test(`a panel's policy comes first: ${JSON.stringify(page)}`, () =>
    assert.equal(injectPanelCsp(page), expected));

test('a page of a megabyte gets its policy at once', () => {
  // The parts are tags that never end, such as 65,536 times the first one. A search that starts
  // over at each of them would take a time that grows with the square of the length.
  for (const part of ['<meta http-equiv', '<meta ', '<!doctype ', 'http-equiv= '])
    assert.ok(injectPanelCsp(part.repeat(2 ** 20 / part.length)).includes(policy));
});

test('pages get the sprites of running plugins, and nothing else', async () => {
  const installPath = await pluginFolder();
  let isEnabled = true;
  const answer = createPluginSprites({
    // The answer depends on isEnabled at the time of asking, which the end of the test relies on.
    readPlugin: async id => (isEnabled && id === manifest.id ? { manifest, installPath } : undefined),
  });
  const asked = { pluginId: manifest.id, assetName: 'runner', version: manifest.version };
  const url = pluginSpriteUrl(asked);
  const get = (url: string, method = 'GET') => answer({ method, url, headers: {} });

  const { status, headers, body } = await get(url);
  assert.equal(status, 200);
  assert.equal(headers?.['Content-Type'], 'image/webp');
  assert.deepEqual(body, await strip(64));
  assert.deepEqual([(await get(url, 'HEAD')).status, (await get(url, 'HEAD')).body], [200, undefined]);
  assert.equal((await get(url, 'POST')).status, 405);
  // The address must match exactly, including version and query. The last one holds a broken
  // percent escape, which must lead to a plain 404 and not to an error.
  for (const wrong of [
    pluginSpriteUrl({ ...asked, version: '1.0.1' }),
    pluginSpriteUrl({ ...asked, assetName: 'constructor' }),
    pluginSpriteUrl({ ...asked, pluginId: 'other' }),
    url.replace('sprites', 'icons'),
    `${url}#x`,
    `${url}&w=1`,
    url.replace(/\?.*/, '?v='),
    url.replace(/\?.*/, '?v=%'),
  ])
    assert.deepEqual(await get(wrong), { status: 404 }, wrong);
  // The same address worked before, so an answer remembered from then would show here.
  isEnabled = false;
  assert.equal((await get(url)).status, 404);
});

test('a plugin speaks through its own texts', async () => {
  const { log, lines } = createTestLog();
  const texts = createPluginTexts({ log });
  const folder = await pluginFolder({
    'locales/fr.json': `{"a":"${'x'.repeat(262_144)}"}`,
    'locales/ja.json': '{"a":1}',
  });
  // Both calls start before either has finished, yet each faulty catalog is logged just once
  // below. The French one is too large, and the Japanese one holds a number instead of a text.
  await Promise.all([1, 2].map(() => texts.ensurePluginLocales('a', folder)));
  // Only texts that begin with $t: are looked up, and a key without a text comes back as the key.
  // Placeholders stay as they are here and are filled in by makePluginT.
  assert.equal(texts.resolvePluginText('a', '$t:hello'), 'Hello {name}');
  assert.equal(texts.resolvePluginText('a', 'hello'), 'hello');
  assert.equal(texts.resolvePluginText('a', '$t:constructor'), 'constructor');
  assert.equal(texts.resolvePluginText('a', undefined), undefined);
  assert.equal(texts.makePluginT('a')('hello', { name: 'Ada' }), 'Hello Ada');
  assert.deepEqual(
    lines.map(({ fields }) => fields?.locale),
    ['ja', 'fr'],
  );
});

// Line breaks and invisible or direction-changing characters do not survive in a name. If nothing
// readable or no text is left, the id is shown.
for (const [given, shown] of [
  ['Tea\n\u202eTimer', 'Tea Timer'],
  ['\u3164\u200b', 'tea.timer'],
  ['$t:unknown', 'tea.timer'],
  ['Burrowly', 'Plugin “Burrowly”'],
  ['Settings', 'Plugin “Settings”'],
] as const)
  test(`a plugin called ${JSON.stringify(given)} is known as ${shown}`, () => {
    const texts = createPluginTexts(createTestLog());
    assert.equal(texts.nameOf({ id: 'tea.timer', name: given }), shown);
  });

test('an update while its texts are read leaves none of the earlier ones', async () => {
  const folder = await pluginFolder({ 'locales/ja.json': '' });
  const { log } = createTestLog();
  // The faulty catalog is told of after the English one was read.
  const update = mock.fn(() => {
    writeFileSync(join(folder, 'locales/en.json'), '{"hello":"Hi"}');
    // A call is counted once it has ended, so the count is 0 during the first. Unregistering on
    // every warning would spoil the second reading too, since it meets the same faulty catalog.
    if (update.mock.callCount() === 0) texts.unregisterPluginLocales('a');
  });
  const texts = createPluginTexts({ log: { ...log, warn: update } });
  await texts.ensurePluginLocales('a', folder);
  assert.equal(texts.resolvePluginText('a', '$t:hello'), 'Hi');
});

test("a user's sound is each plugin's own", async () => {
  const root = join(home, 'sounds');
  const sounds = createUserSounds(root);
  const chosen = join(home, 'Chime.OGG');
  // Exactly 2 ** 20 bytes are still accepted. One byte more is refused further down.
  await writeFile(chosen, Buffer.alloc(1_048_576));
  const sound = await sounds.importFromPath('a.b', chosen);
  assert.equal(sound.name, 'Chime.OGG');
  // A second object over the same root finds the sound, so the reference outlives the object that
  // imported it.
  assert.equal(
    await createUserSounds(root).resolvePath('a.b', sound.id),
    join(root, 'a.b', `${sound.id}.ogg`),
  );
  const others = await sounds.importFromPath('other', chosen, { name: 'Ding' });
  assert.notEqual(others.id, sound.id);
  await sounds.forget('a.b', sound);
  await assert.rejects(sounds.resolvePath('a.b', sound.id), { message: 'User sound reference is invalid.' });
  // Joined to the root, this id would lead to the folder above, which holds the sounds of all
  // plugins. The other plugin's sound must still be there.
  await sounds.clearPlugin('..');
  assert.ok(await sounds.resolvePath('other', others.id));

  await writeFile(chosen, Buffer.alloc(1_048_577));
  await assert.rejects(sounds.importFromPath('a.b', chosen), {
    message: 'Plugin sound file is missing or too large.',
  });
  await writeFile(join(home, 'chime.flac'), '');
  await assert.rejects(sounds.importFromPath('a.b', join(home, 'chime.flac')), {
    message: 'Plugin sound format is not supported.',
  });
});
