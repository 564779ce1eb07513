import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import manifest from '../package.json';

test('who compiles for Node.js finds the types of the published package', t => {
  const project = mkdtempSync(join(tmpdir(), 'burrowly-types-'));
  t.after(() => rmSync(project, { recursive: true }));
  const published = join(project, 'node_modules/@burrowly/client');
  const tsc = (cwd: string, args: readonly string[]) => {
    const { stdout } = spawnSync('npx', ['tsc', ...args], { cwd, encoding: 'utf8', env: process.env });
    assert.equal(stdout, '');
  };
  mkdirSync(published, { recursive: true });
  writeFileSync(join(published, 'package.json'), JSON.stringify(manifest));
  const client = join(import.meta.dirname, '..');
  // The last of two counts.
  tsc(client, [...manifest.scripts.types.split(' ').slice(1), '--outDir', join(published, 'dist')]);

  writeFileSync(join(project, 'package.json'), '{"type": "module"}');
  writeFileSync(
    join(project, 'agent.ts'),
    `import { request } from '@burrowly/client';
    const { shown }: { shown: boolean } = await request('pet.react', { reaction: 'success' });
    // @ts-expect-error: no pet knows it
    await request('pet.react', { reaction: 'dance', shown });`,
  );
  const options = ['--module', 'nodenext', '--target', 'es2022', '--strict', '--noEmit', '--types', ''];
  tsc(client, [...options, '--ignoreConfig', join(project, 'agent.ts')]);
});
