/*
 * Renders the integrations screen against a fake host and works it as a user would, by button
 * labels. `open` sets up the answers, `press`, `choose` and `type` act, and `nextAsked` and
 * `askedSince` tell which calls reached the host. The tests mostly compare those calls, arguments
 * included, since they are what changes an agent's setup.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { until } from '../../../src/testing';
import {
  type Answers,
  askedSince,
  choose,
  host,
  nextAsked,
  offers,
  press,
  show,
  shows,
  type,
} from '../testing';

/**
 * Loaded by a dynamic import, so the screen's modules run only after the static imports above,
 * `../testing` among them, have been evaluated.
 */
const { IntegrationsScreen } = await import('./IntegrationsScreen');

/**
 * The part that all answers share. The answer to an action holds no agent's status, only this and
 * `lastAction`.
 */
const common = {
  commandMode: 'bundled',
  localDevAvailable: false,
  petOptions: [{ id: 'fern', displayName: 'Fern' }],
  commandPaths: { claude: '', node: '', opencode: '', openclaw: '' },
  busy: false,
};
/**
 * Nothing is allowed by default; each agent below switches on what its tests need.
 */
const status = { label: 'Label', details: 'Details', canInstall: false, canReplace: false, canRemove: false };
/**
 * Keyed by agent, because the host is asked for one agent at a time. The states differ on purpose:
 * Claude Code can be installed, Cursor is configured and needs nothing, Zed is outdated, and
 * OpenClaw counts as outdated because it is enabled and can be updated.
 */
const agents: Record<string, object> = {
  claude: {
    status: { ...status, state: 'needs_setup', canConfigure: true, burrowlyEntry: { present: false } },
    hookStatus: { status: 'needs_setup' },
  },
  cursor: { cursorStatus: { ...status, state: 'configured', canReplace: true, canRemove: true } },
  zed: { zedStatus: { ...status, state: 'needs_update', canReplace: true, canRemove: true } },
  opencode: { opencodeStatus: { ...status, state: 'needs_setup', canInstall: true, canRemove: true } },
  devin: {
    devinStatus: {
      ...{ ...status, state: 'configured', canRemove: true, configPath: '/c' },
      hooks: {
        canInstall: true,
        canRemove: true,
        cli: { state: 'needs_setup' },
        desktop: { state: 'error', details: 'Locked.' },
      },
    },
  },
  openclaw: {
    openclawStatus: { ...status, state: 'installed-enabled', canRemove: true, canUpdate: true },
    openclawPreview: { install: [], enable: [], update: [], remove: [] },
  },
};

/**
 * The test's own answers are spread last, so they replace the defaults of the same name.
 */
function open(t: TestContext, answers: Answers = {}) {
  show(t, <IntegrationsScreen api={host} />, {
    getIntegrationsState: (_pet: string, _mode: string, agent: string) => ({ ...common, ...agents[agent] }),
    runIntegrationAction: (action: string) => ({
      ...common,
      lastAction: { ok: true, action, message: 'Done.' },
    }),
    updateIntegrationCommandPaths: () => common.commandPaths,
    ...answers,
  });
}

test('one click connects an agent, with all that this takes', async t => {
  open(t);
  await press('Install: Claude Code');
  // The two actions must come in this order, as the hooks follow only once the entry is
  // configured. `undefined` stands where a chosen pet would be.
  assert.deepEqual(await nextAsked(), ['runIntegrationAction', 'configure', undefined, 'bundled']);
  assert.deepEqual(await nextAsked(), ['runIntegrationAction', 'install-hooks', undefined, 'bundled']);
  // One message for the whole step, in place of the "Done." that each action answers.
  await shows('Claude Code is connected.');
  await press('Update: Zed');
  assert.deepEqual(await nextAsked(), ['runIntegrationAction', 'zed-replace', undefined, 'bundled']);
  // Cursor is configured and no pet has been chosen on its card, so `findNextStep` gives it no
  // step and the card no such button.
  assert.ok(!offers('Install: Cursor') && !offers('Update: Cursor'));
});

test('after a step that failed nothing follows, and its reason is told', async t => {
  // The first action already gets this refusal, so 'install-hooks' must never be asked for.
  const lastAction = { ok: false, message: 'The settings are damaged.' };
  open(t, { runIntegrationAction: () => ({ ...common, lastAction }) });
  await press('Install: Claude Code');
  await shows('The settings are damaged.');
  assert.deepEqual(
    askedSince().map(([, action]) => action),
    ['configure'],
  );
});

test('an agent gets the pet that was chosen for it, and can be disconnected', async t => {
  open(t);
  await press('Configure: Cursor');
  // The fixture's Cursor has no `petId`, which counts as ''. Choosing 'fern' differs from that,
  // and this is what makes the update button appear.
  await choose('Pet Routing', 'Fern');
  await press('Update');
  assert.deepEqual(await nextAsked(), ['runIntegrationAction', 'cursor-replace', 'fern', 'bundled']);
  await press('Remove MCP');
  // The chosen pet is sent along with the removal too.
  assert.deepEqual(await nextAsked(), ['runIntegrationAction', 'cursor-remove', 'fern', 'bundled']);
  await shows('Cursor gets no pet any more');
  await type('Node.js Command', '/opt/node');
  await press('Save: Node.js Command');
  // Only the path that was edited is sent, not all four.
  assert.deepEqual(await nextAsked(), ['updateIntegrationCommandPaths', { node: '/opt/node' }]);
});

test('what is taken from OpenClaw wants a second click', async t => {
  open(t);
  await press('Configure: OpenClaw');
  await press('Remove plugin');
  // The first click only asks for confirmation. Cancelling has to lead back to the start, so that
  // the next click on the button asks again instead of removing.
  assert.deepEqual(askedSince(), []);
  await press('Cancel');
  await press('Remove plugin');
  await press('Confirm removal');
  assert.deepEqual(await nextAsked(), ['runIntegrationAction', 'openclaw-remove', undefined, 'bundled']);
});

test('while somebody else changes an agent, nothing can be begun here', async t => {
  // Read anew at every call of the fake host, so changing it later changes the next answer. While
  // it is false, the spread below adds nothing and the `busy: false` of `common` stands.
  let busy = true;
  t.mock.timers.enable({ apis: ['setTimeout'] });
  open(t, {
    getIntegrationsState: (_pet: string, _mode: string, agent: string) => ({
      ...{ ...common, ...agents[agent] },
      ...(busy && { busy, runningAction: 'zed-remove' }),
    }),
  });
  // The text comes from the running action: `busyKeyOf` sorts 'zed-remove' under removing.
  await shows('Removing');
  assert.ok(!offers('Install: Claude Code'));
  busy = false;
  // Time stands still under the mocked `setTimeout`, so each attempt moves it on by a second until
  // the screen has asked again and offers the button.
  await until(() => {
    t.mock.timers.tick(1000);
    return offers('Install: Claude Code');
  });
});

// Each row opens one agent's panel and presses one button. `undefined` marks a button that must
// not start any action.
for (const [agent, button, action] of [
  ['Claude Code', 'Install Hooks', 'install-hooks'],
  ['Claude Code', 'Update Instructions', 'install-memory'],
  ['OpenCode', 'Install Global', 'opencode-install'],
  ['OpenCode', 'Remove Global', 'opencode-remove'],
  ['Cursor', 'Replace MCP', 'cursor-replace'],
  ['Zed', 'Remove MCP', 'zed-remove'],
  ['Devin', 'Remove MCP', 'devin-remove'],
  ['Devin', 'Install Hooks', 'devin-install-hooks'],
  ['Devin', 'Remove Hooks', 'devin-remove-hooks'],
  ['OpenClaw', 'Refresh Status', undefined],
] as const)
  test(`${agent}: “${button}” does that and nothing else`, async t => {
    open(t);
    await press(`Configure: ${agent}`);
    await press(button);
    if (action) assert.deepEqual(await nextAsked(), ['runIntegrationAction', action, undefined, 'bundled']);
    // Nothing may be left after the expected call, which rules out a second action behind the same
    // button.
    assert.deepEqual(askedSince(), []);
  });

test('hooks that aren’t there can’t be removed', async t => {
  open(t);
  await press('Configure: Claude Code');
  // Waiting for the text first proves that the panel is drawn; otherwise the check below would
  // also pass on a panel that isn't there yet. The fixture's hooks are in `needs_setup`, so there
  // is nothing to remove.
  await shows('Remove Hooks');
  assert.ok(!offers('Remove Hooks'));
});
