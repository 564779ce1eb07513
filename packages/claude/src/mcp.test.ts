/*
 * Checks how the printed answers of `claude mcp list` and `claude mcp get` are read, and which
 * command lines add and remove the server. `server` builds the expected start command, `listed`
 * and `details` imitate the two answers, and each row of the table becomes a test of its own.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { buildClaudeMcpAddCommand, buildClaudeMcpRemoveCommand, classifyClaudeMcpStatus } from '.';

const server = (petId?: string) => ({
  command: 'node',
  args: ['/app/cli/dist/index.js', 'mcp', ...(petId ? ['--pet', petId] : [])],
});
/**
 * The status looks for a line that begins with `burrowly: `, so the heading above it does no harm,
 * and `my-burrowly: x` in the first row doesn't count.
 */
const listed = 'Checking health…\n\nburrowly: node /app - ✓ Connected\n';
const details = (args: string, command = 'node') =>
  `burrowly:\n  Scope: User config\n  Type: stdio\n  Command: ${command}\n  Args: ${args}\n`;

// Without details only the presence is known. An old path of ours still counts as ours but not as
// expected, while `bun server.js` is neither.
for (const [what, list, told, present, matchesExpected, isOurs, petId] of [
  ['no server', 'my-burrowly: x\n', undefined, false, false, false, undefined],
  ['a server of which it tells nothing', listed, undefined, true, false, false, undefined],
  ['ours', listed, details('/app/cli/dist/index.js mcp --pet fern'), true, true, true, 'fern'],
  ['an older one of ours', listed, details('/old/mcp/dist/index.js'), true, false, true, undefined],
  ['somebody’s own', listed, details('server.js', 'bun'), true, false, false, undefined],
] as const)
  test(`Claude Code has ${what}`, () => {
    const found = classifyClaudeMcpStatus(list, told, server);
    assert.deepEqual(
      [found.present, found.matchesExpected, found.isOurs, found.petId],
      [present, matchesExpected, isOurs, petId],
    );
  });

test('the pet comes and goes for all of somebody’s projects', () => {
  const lineOf = ({ command, args }: { command: string; args: string[] }) => [command, ...args].join(' ');
  const add = lineOf(buildClaudeMcpAddCommand(server()));
  assert.equal(add, 'claude mcp add --scope user burrowly -- node /app/cli/dist/index.js mcp');
  assert.equal(lineOf(buildClaudeMcpRemoveCommand()), 'claude mcp remove --scope user burrowly');
});
