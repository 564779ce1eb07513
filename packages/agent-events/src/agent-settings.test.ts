/*
 * Checks that our entries can be put into somebody's settings and notes and taken out again
 * without touching the rest. Each test builds a text, adds our part, and compares what is found in
 * it and what is left after removal. Where a `MadeParts` set is used, the same one goes to the
 * adding and to the removing call, which must then give back the very text from the start.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  classifyMcpEntry,
  createBurrowlyMemoryBlock,
  findHooks,
  hookArguments,
  type MadeParts,
  removeBurrowlyMemoryBlock,
  upsertBurrowlyMemoryBlock,
  withHooks,
  withMcpEntry,
  withoutHooks,
  withoutMcpEntry,
} from './settings';

const agent = {
  name: 'Zed',
  servers: 'servers',
  // Adds a field of its own, so the tests also cover entries that hold more than a command and
  // arguments.
  buildEntry: (server: { command: string; args: string[] }) => ({ ...server, enabled: true }),
};
/**
 * Also handed to `classifyMcpEntry` as a function, so an entry can be compared with the one
 * expected for its pet.
 */
const server = (petId?: string) => ({
  command: 'node',
  args: ['/app/cli/dist/index.js', 'mcp', ...(petId ? ['--pet', petId] : [])],
});

test('an agent’s entry is ours, an older one of ours, or the user’s own', () => {
  // The blank after the colon matters: parsing and writing the JSON anew would lose it, and the
  // last comparison would fail.
  const own = '{"theme": "dark"}';
  const made: MadeParts = new Set();
  const connected = withMcpEntry(agent, own, server('fern'), made);
  // Written without blanks, which the replacement of `"enabled":false` further down relies on.
  const off = JSON.stringify({ servers: { burrowly: { ...server(), enabled: false } } });
  for (const [text, status, petId] of [
    [own, 'missing', undefined],
    [connected, 'installed', 'fern'],
    [connected.replace('/app/', '/old/'), 'needs-update', 'fern'],
    [connected.replace(/"\/app.*?"/, '"mine"'), 'conflict', undefined],
    [off, 'disabled', undefined],
    [off.replace('"enabled":false', '"disabled":true'), 'disabled', undefined],
    ['{"servers": {"burrowly": {"command": "npx", "args": ["@burrowly/mcp@1"]}}}', 'needs-update', undefined],
    ['{"servers": {"burrowly": {"command": "npx", "args": ["@burrowly-fans/mcp"]}}}', 'conflict', undefined],
  ] as const) {
    // The row's text is the message, so a failure shows which settings were misjudged.
    const found = classifyMcpEntry(agent, text, server);
    assert.deepEqual([found.status, found.petId], [status, petId], text);
  }
  assert.equal(withoutMcpEntry(agent, connected, made), own);
});

test('our hooks are told from others by how they end, also in a group', () => {
  const ours = { command: `node x ${hookArguments.join(' ')}` };
  // `mixed` holds our hook beside a foreign one in a single group, and `Odd` is no list at all.
  // Both must come through installing and removing unchanged.
  const [mine, mixed] = [{ command: 'echo hook' }, { hooks: [ours, { command: 'echo' }] }];
  const settings = JSON.stringify({ hooks: { Stop: [mine, mixed], Odd: 'text' } });
  const made: MadeParts = new Set();
  const installed = withHooks(settings, { Stop: [ours], Start: [ours] }, made);
  assert.deepEqual(findHooks(installed), { Stop: [ours], Start: [ours] });
  assert.deepEqual(JSON.parse(installed).hooks.Stop, [mine, mixed, ours]);
  // `Start` did not exist before, so its whole list has to vanish, not just the hook in it.
  assert.equal(withoutHooks(installed, made), settings);
  // Earlier versions may have left several.
  const several = JSON.stringify({ hooks: { Stop: [ours, mine, ours, ours] } });
  // Works without a `MadeParts` set too: all three of ours go, and the foreign one between them
  // stays.
  assert.deepEqual(JSON.parse(withoutHooks(several)).hooks.Stop, [mine]);
});

test('instructions stand once among somebody’s notes, and leave them whole', () => {
  const block = createBurrowlyMemoryBlock();
  const notes = '# Mine\n\nBe kind.\n';
  const told = upsertBurrowlyMemoryBlock(notes, block);
  assert.equal(told, `${notes}\n${block}`);
  // Adding the same block a second time changes nothing.
  assert.equal(upsertBurrowlyMemoryBlock(told, block), told);
  assert.equal(removeBurrowlyMemoryBlock(told), notes);
  assert.equal(removeBurrowlyMemoryBlock(upsertBurrowlyMemoryBlock('', block)), '');
  // Somebody has deleted the end of an earlier block.
  const [start = ''] = block.split('\n');
  // The first start line has no end of its own. Pairing it with the later block's end would delete
  // the notes between them, so only the complete block may go.
  assert.equal(removeBurrowlyMemoryBlock(`${start}\n${notes}\n${block}`), `${start}\n${notes}`);
});
