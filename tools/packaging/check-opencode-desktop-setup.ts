/** Whether OpenCode gets a pet whose programs are there, and keeps its people's settings and comments. */
import assert from 'node:assert/strict';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { readSettings } from '@burrowly/agent-events/settings';
import { getGlobalOpenCodeConfigDir } from '@burrowly/opencode/setup';
import { type OpenCodeSetup, packagesArePublished } from '../../apps/desktop/protocol/integrations';
import type { SetupRequest } from '../../apps/desktop/src/integrations/integration';
import { opencode } from '../../apps/desktop/src/integrations/opencode';
import { runSelfCheck } from '../self-check';
import { change, trySetup } from './trial-setup';

/**
 * Makes two rounds of installing and removing: one from the state that the trial begins with, to
 * look at what is written, and one over a config with a comment, to see that it comes back
 * unchanged.
 */
async function checkOpenCodeSetup(request: SetupRequest): Promise<void> {
  const configDir = getGlobalOpenCodeConfigDir(request.environment, request.home);
  const [config, instructions] = [join(configDir, 'opencode.jsonc'), join(configDir, 'burrowly.md')];
  const status = async () => ((await opencode.getSetup(request)) as OpenCodeSetup).opencodeStatus.label;

  // Just the label after installing is fixed; before and after, any other will do.
  assert.notEqual(await status(), 'Installed');
  await change(opencode, 'opencode-install', request);
  assert.equal(await status(), 'Installed');
  assert(existsSync(instructions), 'OpenCode must get its instructions');
  const { mcp, plugin } = readSettings(readFileSync(config, 'utf8')) as {
    mcp: { burrowly: { command: string[] } };
    plugin: [string, object][];
  };
  // The path of the program differs from place to place, so it is taken out and checked by itself,
  // while the rest has to match word for word.
  const [node, cli = '', ...args] = mcp.burrowly.command;
  assert.deepEqual([node, ...args], ['node', 'mcp', '--pet', 'fixer']);
  assert(existsSync(cli), `OpenCode must start a command that is there: ${cli}`);
  assert.equal(plugin.length, 1);
  // A published plugin is named by package and version, where a digit has to follow the `@`.
  // Otherwise it is a file URL, and `new URL` throws if the entry is missing or no URL.
  if (packagesArePublished) assert.match(plugin[0]?.[0] ?? '', /^@burrowly\/opencode@\d/);
  else assert(existsSync(new URL(plugin[0]?.[0] ?? '')), 'OpenCode must get a plugin that is there');
  assert.deepEqual(plugin[0]?.[1], { pet: 'fixer' });
  await change(opencode, 'opencode-remove', request);
  assert.notEqual(await status(), 'Installed');

  // Replaces whatever the first round has left, so the second begins with exactly this text.
  const own = '{\n  // user comment\n  "theme": "dark"\n}\n';
  writeFileSync(config, own);
  await change(opencode, 'opencode-install', request);
  assert.match(readFileSync(config, 'utf8'), /\/\/ user comment/);
  await change(opencode, 'opencode-remove', request);
  // Compares the text and not the parsed settings, so that indentation, the comment and the last
  // line feed count too.
  assert.equal(readFileSync(config, 'utf8'), own);
}

await runSelfCheck('OpenCode desktop setup validation passed.', () =>
  trySetup('burrowly-desktop-opencode-', checkOpenCodeSetup),
);
