/** Whatever authors copy from here works. */
import assert from 'node:assert/strict';
import { readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { pluginPermissions } from '../../apps/desktop/protocol/plugins';
import { newFolder } from '../../apps/desktop/src/files/testing';
import { createStandInInternet, internet } from '../../apps/desktop/src/network';
import { runPlugins, writePlugin } from '../../apps/desktop/src/plugins/testing';

const samples = join(import.meta.dirname, 'samples');
const readme = readFileSync(join(import.meta.dirname, 'README.md'), 'utf8');

/** What a service on the internet would answer to everybody. */
async function answerRequests(t: TestContext): Promise<void> {
  // Gives every request the same JSON, whatever its address. Port 0 lets the system choose a free
  // one, which is known only once the server listens.
  const server = createServer((_, response) => {
    response.setHeader('content-type', 'application/json');
    response.end('{ "summary": "It is sunny" }');
  }).listen(0, '127.0.0.1');
  await new Promise(resolve => server.once('listening', resolve));
  t.after(() => server.close());
  const { resolve, send } = createStandInInternet(
    `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
  );
  // Mocked through the test's own context, so the real methods come back when it ends.
  t.mock.method(internet, 'resolve', resolve);
  t.mock.method(internet, 'send', send);
}

/**
 * What stands before the first heading is dropped, and each section then begins with its title.
 */
const [, ...sections] = readme.split(/^## /m);
for (const section of sections) {
  const [title = ''] = section.split('\n');
  // `m` lets the fences match at the start of any line, `s` lets the code span lines, and the lazy
  // group stops at the first closing fence.
  const blocksIn = (language: string) =>
    [...section.matchAll(new RegExp(`^\`\`\`${language}\n(.*?)^\`\`\``, 'gms'))].map(([, code = '']) => code);
  const scripts = blocksIn('js');
  // Sections without a script have nothing to run and get no test.
  if (scripts.length === 0) continue;

  test(`the README's "${title}" does what it says`, async t => {
    await answerRequests(t);
    const folder = newFolder('readme');
    t.after(() => rmSync(folder, { recursive: true }));
    // Each script becomes a plugin of its own, in folder `0`, `1` and so on. The section's JSON
    // blocks override the manifest's defaults, but not `id` and `permissions`, which come after
    // them. A script that doesn't begin with `export default` is taken for the body of `start` and
    // wrapped in one.
    const plugins = scripts.map((script, at) =>
      writePlugin(
        join(folder, `${at}`),
        {
          manifestVersion: 3,
          name: title,
          version: '1.0.0',
          runtime: 'javascript',
          sdkVersion: '3.0.0',
          entry: './main.js',
          ...Object.assign({}, ...blocksIn('json').map(text => JSON.parse(text))),
          id: `readme.${at}`,
          permissions: pluginPermissions.filter(name => name !== 'timer'),
        },
        {
          'main.js': script.startsWith('export default')
            ? script
            : `export default () => ({ async start(sdk) {\n${script}\n} });`,
          'notes.html': blocksIn('html')[0] ?? '',
        },
      ),
    );
    const program = await runPlugins(t, ...plugins);
    await program.pass(46, 60_000);
    const { plugins: running } = await program.plugins.getSnapshot();
    // A plugin missing from the snapshot would otherwise slip past the loop below unnoticed.
    assert.equal(running.length, scripts.length);
    for (const { id, brokenReason, commands = [] } of running) {
      assert.equal(brokenReason, undefined);
      for (const command of commands) {
        // Runs what the commands do, which starting the plugin alone would leave untested.
        const { ok, error } = await program.plugins.executeCommand(id, command.id);
        assert.ok(ok, error);
      }
    }
    // Nobody has Coral here.
    const refused = program.lines.filter(({ message }) => message === 'plugin sdk dispatch failed');
    // A refused call need not break its plugin, so the log is searched too. Comparing with an
    // empty list makes a failure show the entries.
    assert.deepEqual(
      refused.filter(({ fields }) => fields?.route !== 'pets.spawn'),
      [],
    );
  });
}

test('the sample says hello', async t => {
  const { plugins, said } = await runPlugins(t, join(samples, 'hello'));
  await plugins.executeCommand('my.hello', 'hello');
  assert.deepEqual(
    said.map(({ text }) => text),
    ['Hello, world!'],
  );
});

test('the sample counts water, and the pet asks for it once a day', async t => {
  const { plugins, said, pass, sayInPanel, shownInPanel } = await runPlugins(t, join(samples, 'water'));
  // With a goal of 2, the first glass leaves something to ask for and the second reaches the goal.
  await plugins.saveConfig('my.water', { goal: 2, time: '09:30' });
  await plugins.executeCommand('my.water', 'glasses');
  // The sample counts a glass for any message from its panel, whatever it says.
  await sayInPanel('drunk');
  assert.deepEqual(shownInPanel(), { glasses: 1, goal: 2 });
  // The daily question falls between the two glasses, hence `1 of 2` comes before the praise.
  await pass(31);
  await sayInPanel('drunk');
  assert.deepEqual(
    said.map(({ text }) => text),
    ['1 of 2 glasses today. Have one with me!', 'That was enough water for today!'],
  );
});
