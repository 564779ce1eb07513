/** Whether Cursor is given what it needs, and whether people are told and allowed the right thing in each state. */
import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { cursorMcpSettings, getCursorGlobalMcpPath } from '@burrowly/cursor';
import {
  type CommandMode,
  type CursorSetup,
  packagesArePublished,
} from '../../apps/desktop/protocol/integrations';
import { cursor } from '../../apps/desktop/src/integrations/cursor';
import type { SetupRequest } from '../../apps/desktop/src/integrations/integration';
import { startMcpServer } from '../../apps/desktop/src/integrations/programs';
import { runSelfCheck } from '../self-check';
import { change, trySetup } from './trial-setup';

/**
 * Goes through the states one after another on the same config file, so the order matters: what
 * one step leaves there is what the next one finds.
 */
async function checkCursorDesktop(request: SetupRequest): Promise<void> {
  const path = getCursorGlobalMcpPath(request.home);
  assert(path.endsWith('.cursor/mcp.json'), 'Cursor global config path must end with .cursor/mcp.json');
  assert(!path.includes('..'), 'Cursor config path must not contain traversal');

  // Builds the entry from the same parts as the desktop program, with the command mode set here
  // instead of taken from the request.
  const entryFor = (petId: string, commandMode: CommandMode) =>
    cursorMcpSettings.buildEntry(startMcpServer({ ...request, commandMode }, petId)) as {
      type: string;
      command: string;
      args: string[];
    };
  const [published, local] = [entryFor('fixer', 'published'), entryFor('fixer', 'local')];
  assert.deepEqual([published.type, published.command, local.command], ['stdio', 'npx', 'node']);
  // The digit right behind the second `@` rules out a tag such as `latest`.
  assert.match(published.args[1] ?? '', /^@burrowly\/mcp@\d/, 'Published mode must use pinned version');
  assert(local.args[0]?.startsWith('/'), 'Local mode must use absolute path');
  for (const { args } of [published, local]) assert.deepEqual(args.slice(-2), ['--pet', 'fixer']);

  // Which entry counts as up to date depends on whether the packages are published. The other one
  // then serves as the entry that needs an update.
  const [own, outdated] = packagesArePublished ? [published, local] : [local, published];
  // Asks anew each time, so that it sees the file as it is at that moment.
  const look = async () => (await cursor.getSetup(request)) as CursorSetup;
  const { cursorStatus, cursorPreview } = await look();
  assert.equal(cursorStatus.configPath, '~/.cursor/mcp.json');
  assert.deepEqual(cursorPreview.mcpEntry, { burrowly: own });

  const configOf = (burrowly: object) => JSON.stringify({ mcpServers: { burrowly } });
  // Not recursive, so this also fails if the looks before it have already created the folder.
  mkdirSync(dirname(path));
  // Each row has a name for the message, the content of the config file, and what `summarize`
  // should answer: state, label, then the permitted actions. The row without content has to come
  // first, since it writes nothing and relies on there being no file yet. A foreign entry may be
  // replaced but not removed, and a broken file permits nothing.
  for (const [status, config, ...expected] of [
    ['missing', undefined, 'needs_setup', 'Not configured', 'install'],
    ['installed', configOf(own), 'configured', 'Configured', 'remove'],
    [
      ...['needs-update', configOf(outdated)],
      ...['needs_update', 'Needs update', 'install', 'replace', 'remove'],
    ],
    ['conflict', configOf({ command: 'mine' }), 'conflict', 'Conflict', 'replace'],
    ['invalid', '{', 'error', 'Config error'],
  ]) {
    if (config) writeFileSync(path, config);
    assert.deepEqual(summarize((await look()).cursorStatus), expected, `Status ${status}`);
  }
  rmSync(path);
  // A folder in the file's place can't be read at all, unlike the broken JSON above, but has to
  // end in the same state.
  mkdirSync(path);
  assert.deepEqual(summarize((await look()).cursorStatus), ['error', 'Config error'], 'Status error');
  rmSync(path, { recursive: true });

  // Another server and an unknown field stand for what people have set themselves; installing has
  // to keep both.
  const other = { type: 'stdio', command: 'test', args: [] };
  writeFileSync(path, JSON.stringify({ mcpServers: { other }, topLevelField: 'preserve' }));
  await change(cursor, 'cursor-install', request);
  assert.deepEqual(JSON.parse(readFileSync(path, 'utf8')), {
    mcpServers: { other, burrowly: own },
    topLevelField: 'preserve',
  });

  // Rules are there to be copied: nobody's project is touched.
  const { rulesPath, rulesContent } = cursorPreview;
  assert.equal(rulesPath, '.cursor/rules/burrowly.mdc');
  // The `s` flag lets the dot cross line ends. Without the `m` flag the anchors mean the whole
  // text, so nothing may stand outside the two marks.
  assert.match(
    rulesContent,
    /^<!-- BURROWLY:CURSOR_RULES:START -->\n.+\n<!-- BURROWLY:CURSOR_RULES:END -->\n$/s,
  );
  assert.doesNotMatch(rulesContent, /alwaysApply:\s*true/);
  // Looked at after the install above, which is what could have written them.
  assert(!existsSync(join(request.home, rulesPath)), 'Rules must not be written');
}

/** What people are told, then what they may do. */
const summarize = ({ state, label, canInstall, canReplace, canRemove }: CursorSetup['cursorStatus']) => [
  state,
  label,
  ...(canInstall ? ['install'] : []),
  ...(canReplace ? ['replace'] : []),
  ...(canRemove ? ['remove'] : []),
];

await runSelfCheck('Cursor desktop validation passed.', () =>
  trySetup('burrowly-cursor-desktop-', checkCursorDesktop),
);
