/*
 * Runs the sprite reader against a real temporary folder with links, odd sizes and neighbours
 * outside the root. Each case checks both the bytes that come back and whether a warning was
 * logged. The files and the warnings list are shared, so the list is emptied before each request.
 */
import assert from 'node:assert/strict';
import { mkdir, mkdtemp, rm, symlink, truncate, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { pathToFileURL } from 'node:url';
import { createSpriteReader } from './index';

const home = await mkdtemp(join(tmpdir(), 'sprites-'));
after(() => rm(home, { recursive: true }));

const assets = join(home, 'assets');
await mkdir(join(assets, 'folder.png'), { recursive: true });
// The reader gets this link as its root while pages ask through the real folder, so both sides
// must be resolved before they are compared.
await symlink(assets, join(home, 'linked'));
// Each file holds its own name, so the answer tells which file was really read.
for (const name of ['atlas.webp', 'SPRITE.PNG', 'state.json', 'empty.png', 'large.png'])
  await writeFile(join(assets, name), name === 'empty.png' ? '' : name);
// One byte more than 100 MiB; truncate extends the file without writing that much.
await truncate(join(assets, 'large.png'), 100 * 1024 * 1024 + 1);
await writeFile(join(home, 'secret.png'), 'secret');
// Its path begins with that of the root, so a comparison without the separator would let it in.
await mkdir(join(home, 'assets-of-others'));
await writeFile(join(home, 'assets-of-others/atlas.webp'), 'secret');
await symlink(join(home, 'secret.png'), join(assets, 'out.png'));
await symlink(join(assets, 'atlas.webp'), join(assets, 'in.png'));

const warnings: unknown[] = [];
const silent = () => {};
const readSpriteBytes = createSpriteReader({
  log: {
    debug: silent,
    info: silent,
    error: silent,
    warn: (_scope, _message, fields) => warnings.push(fields?.filePath),
  },
  roots: [join(home, 'linked'), join(home, 'not-yet')],
});

// Paths that are missing or lead outside are warned about. Those inside with a wrong ending, size
// or kind are refused silently.
for (const [name, answer, warned] of [
  ['assets/atlas.webp', 'atlas.webp', false],
  ['assets/SPRITE.PNG', 'SPRITE.PNG', false],
  ['assets/in.png', 'atlas.webp', false],
  ['assets/out.png', null, true],
  ['assets/missing.png', null, true],
  ['secret.png', null, true],
  ['assets-of-others/atlas.webp', null, true],
  ['assets/state.json', null, false],
  ['assets/empty.png', null, false],
  ['assets/large.png', null, false],
  ['assets/folder.png', null, false],
] as const)
  test(`a pet page asks for ${name}: ${answer ?? 'refused'}`, async () => {
    warnings.length = 0;
    const bytes = await readSpriteBytes(pathToFileURL(join(home, name)).href);
    assert.equal(bytes && String(bytes), answer);
    assert.deepEqual(warnings, warned ? [join(home, name)] : []);
  });

test('other addresses get nothing, silently', async () => {
  warnings.length = 0;
  assert.equal(await readSpriteBytes('https://example.org/atlas.webp'), null);
  // Outside Windows, fileURLToPath throws for a foreign host, so the request ends before any path
  // is looked up.
  assert.equal(await readSpriteBytes('file://elsewhere/atlas.webp'), null);
  assert.deepEqual(warnings, []);
});
