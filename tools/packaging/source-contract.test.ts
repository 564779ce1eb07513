/*
 * Runs the source contract on the real sources, then tries its icon and message checks on made-up
 * input. The icon cases share one temporary folder and write to the same file in turn. The message
 * cases put one bad line, or too few lines, into a copy of the real pools and expect the exact
 * complaint.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { reactionMessagePools } from '../../apps/desktop/src/i18n';
import { assertReactionPools, assertSafeBundledSvg, assertSourceContract } from './source-contract';

test('the program can be packed', assertSourceContract);

const folder = mkdtempSync(join(tmpdir(), 'burrowly-icons-'));
after(() => rmSync(folder, { recursive: true }));

const namespace = 'xmlns="http://www.w3.org/2000/svg"';
for (const [svg, reason] of [
  [`<svg ${namespace}><use href="#a"/></svg>`, undefined],
  [`<svg ${namespace} xmlns:xlink="http://www.w3.org/1999/xlink"/>`, 'remote references are not allowed.'],
  [`<svg><SCRIPT>`, 'script tags are not allowed.'],
  [`<svg onload="x()"/>`, 'event attributes are not allowed.'],
  [`<svg ONCLICK ="x()"/>`, 'event attributes are not allowed.'],
  [`<use xlink:href='https://x.example/a'/>`, 'external or script hrefs are not allowed.'],
] as const)
  test(`an icon ${reason ? 'is refused' : 'is fine'}: ${svg}`, () => {
    const path = join(folder, 'icon.svg');
    writeFileSync(path, svg);
    const check = () => assertSafeBundledSvg(path, 'icon');
    if (reason) assert.throws(check, { message: `icon: ${reason}` });
    else check();
  });

test('an icon that lies elsewhere is refused', () => {
  const path = join(folder, 'link.svg');
  // The target is the file that the icon cases wrote, in the same folder. It is refused for being
  // a link, wherever it leads.
  symlinkSync('icon.svg', path);
  assert.throws(() => assertSafeBundledSvg(path, 'icon'), { message: 'icon' });
});

test('lines that wouldn’t look well in a bubble are named', () => {
  // Builds new objects, so the shared pools stay as they are for the next case.
  const withLine = (line: string) => ({
    ...reactionMessagePools,
    idle: [...reactionMessagePools.idle, line],
  });
  // One character too many: 37 are refused below, while the next line shows that 36 pass. That
  // also proves the real pools sound, so later complaints can only come from the added line.
  const long = 'A'.repeat(37);
  assertReactionPools(withLine(long.slice(1)));
  for (const [line, message] of [
    [long, `reaction message must stay bubble-friendly: ${long}`],
    ['2 tests', 'reaction message must start uppercase: 2 tests'],
    ['Two\nlines', 'reaction message must be single-line: Two\nlines'],
  ] as const)
    assert.throws(() => assertReactionPools(withLine(line)), { message });
  // Seven lines are too few for a pool, however good each of them is.
  assert.throws(
    () => assertReactionPools({ ...reactionMessagePools, idle: reactionMessagePools.idle.slice(0, 7) }),
    { message: 'reaction message pool must include clear variants for: idle' },
  );
});
