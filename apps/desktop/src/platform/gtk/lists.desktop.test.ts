/*
 * Opens a real window with a list in mixed scripts, and reads the screen to see whether the popup
 * has room for its last entry. The same block of full characters stands second and last among the
 * entries, so a last entry that is cut off shows as a shorter dark piece than the second one. The
 * rig has to run before the window is created, and the list is opened by a click on the screen.
 */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { clickSlowly, rest, startRig, until } from './test-rig';

const rig = await startRig({ warn: () => {} });
const folder = mkdtempSync(join(tmpdir(), 'burrowly-lists-'));
after(async () => {
  await rig.stop();
  rmSync(folder, { recursive: true });
});

test('a list whose entries are in several scripts shows the last one whole', async () => {
  const block = '█'.repeat(9);
  const entries = ['Start', block, '日本語', '한국어', '简体中文', '繁體中文', block];
  const options = entries.map(entry => `<option>${entry}</option>`).join('');
  const path = join(folder, 'list.html');
  writeFileSync(path, `<!doctype html><select style="width: 200px">${options}</select>`);
  const window = rig.platform.windows.create({
    title: 'List',
    kind: 'companion',
    bounds: { x: 300, y: 200, width: 240, height: 60 },
    page: { script: 'contract', processGroup: 'pets' },
  });
  window.showInactive();
  await window.page.loadFile(path);
  await rest(window);
  await clickSlowly(350, 218, 1);

  /** How high the dark pieces are that lie on one line down the list. */
  function darkPieces(): number[] {
    // One column of pixels, 260 high from y 232, as raw grey: one byte for each pixel.
    const line = ['-window', 'root', '-crop', '1x260+330+232', '-depth', '8', 'gray:-'];
    const shades = [...execFileSync('import', line)].map(shade => (shade < 60 ? 'x' : ' ')).join('');
    const heights = shades.split(/ +/).map(({ length }) => length);
    return heights.sort((one, other) => other - one);
  }
  const isWhole = () => {
    // Sorted from the highest down, so these are the two highest pieces. Heights 14, 14, 3 pass;
    // 14, 8, 3 mean that the last block is cut.
    const [first = 0, last] = darkPieces();
    return first > 9 && last === first;
  };
  await until(isWhole);
  await sleep(200);
  assert.ok(isWhole(), 'it stays so');
});
