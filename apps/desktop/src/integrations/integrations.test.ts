import assert from 'node:assert/strict';
import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { createTestAppState } from '../app/testing';
import { createTestLog } from '../log/testing';
import { createSanitizer } from './commands/sanitize';
import { createIntegrations } from './integrations';

function setUp(environment: NodeJS.ProcessEnv = {}) {
  const app = createTestAppState();
  const home = join(app.userDataPath, 'home');
  mkdirSync(home);
  const integrations = createIntegrations({ ...app, ...createTestLog(), home, environment });
  return { ...app, home, integrations };
}

test('a program of the user’s choice is taken only when it can be run', () => {
  const { integrations, home } = setUp();
  const { updateAgentSetupCommandPaths: update } = integrations;
  const [script, node] = [join(home, 'script'), join(home, 'my-node')];
  writeFileSync(script, '');
  symlinkSync(process.execPath, node);
  const none = { claude: '', node: '', opencode: '', openclaw: '' };

  assert.deepEqual(update({}), none);
  // A link that leads to Node.js stays a link: version managers move it.
  assert.deepEqual(update({ claude: ` ${home}/../home/my-node `, node }), { ...none, claude: node, node });
  for (const [patch, message] of [
    [[], 'Invalid command path settings.'],
    [{ cursor: '' }, 'Invalid command path setting.'],
    [{ claude: '', node: 7 }, 'Node.js command path must be text.'],
    [{ claude: 'claude' }, 'Claude command path must be a full absolute path.'],
    [{ opencode: '/a\nb' }, 'OpenCode command path is invalid.'],
    [{ openclaw: script }, 'OpenClaw command path must point to an existing executable file.'],
    [{ node: '/no/such/node' }, 'Node.js command path must point to an existing executable file.'],
    [{ node: script }, 'Node.js command path is invalid.'],
  ] as const)
    assert.throws(() => update(patch), { message });
  assert.deepEqual(update({ claude: ' ' }), { ...none, node });
});

test('what programs print is shown without secrets and folders', () => {
  const sanitize = createSanitizer('/home/ana');
  for (const [printed, shown] of [
    ['OPENAI_API_KEY=sk-1 rest', 'OPENAI_API_KEY=<redacted> rest'],
    ['{"token": "a b", "n": 1}', '{"token=<redacted>, "n": 1}'],
    ["access_token='x'", 'access_token=<redacted>'],
    ['password: hunter2 stays', 'password=<redacted> stays'],
    ['AWS_SECRET_ACCESS_KEY=abc', 'AWS_SECRET_ACCESS_KEY=<redacted>'],
    ['Authorization: Bearer a.b-c== next', 'Authorization: Bearer <redacted> next'],
    ['-----BEGIN RSA PRIVATE KEY-----\nx\n-----END RSA PRIVATE KEY-----', '<redacted-private-key>'],
    ['no /etc/passwd in C:\\Users\\ana', 'no <path> in <path>'],
    ['/home/ana/.claude failed', '~<path> failed'],
    ['x'.repeat(600), 'x'.repeat(500)],
  ] as const)
    assert.equal(sanitize(printed), shown);
});
