import assert from 'node:assert/strict';
import { test } from 'node:test';
import { startDesktop } from '@burrowly/agent-events/testing';
import { until } from '../../../apps/desktop/src/testing';
import plugin from '.';
import {
  buildOpenClawCommand,
  classifyOpenClawStatus,
  type OpenClawAnswers,
  parseOpenClawVersion,
  planOpenClawMutation,
} from './management';

test('the pet follows OpenClaw’s work to its end, however that comes', async t => {
  const { asked, askedSince } = await startDesktop(t);
  const handlers = new Map<string, () => void>();
  let handle: (event: { data: { phase?: string; aborted?: boolean } }) => void = () => assert.fail();
  plugin.register({
    on: (name, handler) => void handlers.set(name, handler),
    agent: {
      events: {
        registerAgentEventSubscription(subscription) {
          handle = subscription.handle;
        },
      },
    },
  });
  for (const [phase, aborted, reaction] of [
    ['end', false, 'success'],
    ['error', false, 'error'],
    ['end', true, 'idle'],
  ] as const) {
    handlers.get('model_call_started')?.();
    await until(() => asked.length === 1);
    handle({ data: { phase: 'start' } });
    handlers.get('before_tool_call')?.();
    await until(() => asked.length === 2);
    handle({ data: { phase, aborted } });
    await until(() => asked.length === 3);
    assert.deepEqual(
      askedSince().map(([, params]) => params.reaction),
      ['thinking', 'working', reaction],
    );
  }
});

const answers: OpenClawAnswers = { version: '2.0.0', hostSupported: true, targetVersion: '4.1.0' };
const installed = (plugin: object, install: object | null = { resolvedName: '@burrowly/openclaw' }) => ({
  inspect: { plugin: { enabled: true, version: '4.1.0', ...plugin }, ...(install && { install }) },
});

for (const [what, told, state, configure, update, remove] of [
  ['another system', { hostSupported: false }, 'unsupported-host', [], [], []],
  ['no OpenClaw', { version: undefined }, 'unavailable', [], [], []],
  [
    'no plugin',
    { inspectMissing: true, list: { plugins: [] } },
    'not-installed',
    ['install', 'enable'],
    [],
    [],
  ],
  [
    'one that says nothing',
    { inspectMissing: true, list: { plugins: [{ id: 'burrowly' }] } },
    'invalid',
    [],
    [],
    [],
  ],
  ['no list', { inspectMissing: true }, 'invalid', [], [], []],
  ['this version', installed({}), 'installed-enabled', [], [], ['remove']],
  [
    'an older one',
    installed({ version: '4.0.0' }),
    'installed-enabled',
    ['update', 'enable'],
    ['update', 'enable'],
    ['remove'],
  ],
  [
    'one switched off',
    installed({ enabled: false }),
    'installed-disabled',
    ['enable'],
    ['enable'],
    ['remove'],
  ],
  ['a broken one', installed({ status: 'error' }), 'invalid', [], [], ['remove']],
  ['somebody else’s', installed({}, { resolvedName: 'burrowly-fans' }), 'conflict', [], [], []],
  ['one of unknown source', installed({}, null), 'conflict', [], [], []],
  [
    'one from our folder',
    installed({ packageName: '@burrowly/openclaw' }, {}),
    'installed-enabled',
    [],
    [],
    ['remove'],
  ],
] as const)
  test(`OpenClaw with ${what} is changed only as far as that is ours`, () => {
    const status = classifyOpenClawStatus({ ...answers, ...told });
    assert.equal(status.state, state);
    assert.deepEqual(
      (['configure', 'update', 'remove'] as const).map(wish => planOpenClawMutation(status, wish)),
      [configure, update, remove],
    );
  });

test('people read which version OpenClaw has, and that there is another', () => {
  const status = classifyOpenClawStatus({ ...answers, ...installed({ version: '4.0.0' }) });
  const { label, version, installedVersion, trackedSource } = status;
  assert.deepEqual([label, version, installedVersion], ['Needs update', '2.0.0', '4.0.0']);
  assert.equal(trackedSource, 'official-package');
});

test('OpenClaw is asked without a question that nobody could answer', () => {
  const argsOf = (action: 'install' | 'remove' | 'enable', folder?: string) =>
    buildOpenClawCommand(action, '4.1.0', { openclaw: '/bin/openclaw', folder }).args.join(' ');
  assert.equal(
    argsOf('install'),
    'plugins install npm:@burrowly/openclaw@4.1.0 --pin --force --accept-capabilities',
  );
  assert.equal(argsOf('install', '/app'), 'plugins install /app --force --accept-capabilities');
  assert.equal(argsOf('remove'), 'plugins uninstall burrowly --force');
  assert.equal(argsOf('enable'), 'plugins enable burrowly --accept-capabilities');
  assert.equal(parseOpenClawVersion('OpenClaw 2026.1.5-beta.2 (abc)'), '2026.1.5-beta.2');
});
