import assert from 'node:assert/strict';
import { once } from 'node:events';
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { type CatalogServer, startCatalogServer } from '@burrowly/catalog-server';
import { controlCenterScreens } from '../protocol/control-center-route';
import { installFakeClaude } from '../src/integrations/testing';
import { isOpen, until, xdotool } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome, type Program } from './program';

const home = createHome();
const session = join(home.path, 'session');
process.env.BURROWLY_CAPTURE_SESSION_DIR = session;
let catalog: CatalogServer | undefined;
after(async () => {
  await home.remove();
  await catalog?.close();
});

/** Whether the program did it. */
const ask = async (method: string, params: Record<string, string>) =>
  (await askCaptureSession(session, method, params)).ok;

/** As soon as the Control Center shows it. */
const click = (selector: string) => until(() => ask('ui.click', { window: 'control-center', selector }));
const type = (selector: string, text: string) =>
  until(() => ask('ui.type', { window: 'control-center', selector, text }));
const shows = (selector: string) => ask('ui.scroll', { window: 'control-center', selector });

async function launch(): Promise<Program> {
  const program = home.launch();
  await program.says('Burrowly desktop shell ready.');
  return program;
}

async function quit(program: Program): Promise<void> {
  await ask('quit', {});
  assert.equal(await program.ended, 0);
}

const stored = (file = 'burrowly-state.json') =>
  JSON.parse(readFileSync(join(session, 'profile', file), 'utf8'));

test('pets and settings are changed in the Control Center, and stay so', async () => {
  catalog = await startCatalogServer({
    petsFolder: join(import.meta.dirname, '../../../packages/sample-pets'),
  });
  process.env.BURROWLY_CATALOG_URL = catalog.origin;
  catalog.missing.add('/pets/muffin/thumbnail.webp');
  const program = await launch();

  await ask('control-center.open', { route: 'pets' });
  await click('[aria-label="Install Fern"]');
  await click('[aria-label="Set Fern as default"]');
  await until(() => stored().preferences.defaultPetId === 'fern');
  await click('[aria-label="Install Muffin"]:enabled');
  await until(() => stored().pets.installed.length === 3);
  // The catalog has no picture of it, but now the disk has.
  await until(() => shows('.pet-card:has([aria-label="Remove Muffin"]) .sprite-frame img'));

  const gravity = '[data-automation-id="setting-pet-gravity-toggle"]';
  await ask('control-center.open', { route: 'settings' });
  await click(`${gravity}:enabled`);
  await until(() => stored().preferences.petGravityEnabled);
  await click('[data-automation-id="pinned-pet-muffin"]:enabled');
  await until(() => isOpen('Burrowly — Muffin'));

  await quit(program);
  const again = await launch();
  await until(() => isOpen('Burrowly — Muffin'));
  await ask('control-center.open', { route: 'settings' });
  await click(`${gravity}:enabled:checked`);
  await until(() => !stored().preferences.petGravityEnabled);
  await ask('control-center.open', { route: 'pets' });
  await click('[aria-label="Remove Fern"]');
  await until(() => stored().preferences.defaultPetId === 'builtin');
  await quit(again);
});

test('one click connects a coding agent and lets it move the pet', async () => {
  installFakeClaude(home.path);
  const program = await launch();
  await ask('control-center.open', { route: 'integrations' });
  await click('[aria-label="Install: Claude Code"]');
  for (const file of ['entry', '.claude/settings.json']) await until(() => existsSync(join(home.path, file)));

  // Escape takes back what was typed, and the dialog stays.
  await click('[aria-label="Configure: Claude Code"]');
  const typed = '.saved-field:has(button:enabled) input:focus';
  await type('.saved-field input:enabled', '/opt/claude');
  await until(() => shows(typed));
  xdotool('key', 'Escape');
  await until(async () => !(await shows(typed)));
  assert.ok(await shows('.saved-field input:focus'));
  await quit(program);
});

test("what is typed into a plugin's settings outlives a refused save and a changed list, and takes back nothing of another computer", async () => {
  const folder = join(home.path, 'tea');
  const write = (name: string) =>
    writeFileSync(
      join(folder, 'burrowly.plugin.json'),
      JSON.stringify({
        manifestVersion: 1,
        id: 'tea.time',
        name,
        version: '1.0.0',
        runtime: 'declarative',
        permissions: ['timer'],
        configSchema: { line: { type: 'text' }, at: { type: 'time', default: '16:00' } },
        triggers: [],
      }),
    );
  mkdirSync(folder);
  write('Tea');
  process.env.BURROWLY_DEV_PLUGIN_PATHS = folder;
  const program = await launch();
  delete process.env.BURROWLY_DEV_PLUGIN_PATHS;

  await ask('control-center.open', { route: 'plugins' });
  await click('[aria-label="Configure: Tea"]');
  await type('[aria-label="line"]', 'Sip');
  await type('[aria-label="at"]', 'noon');
  // While the last save goes on, the button can be reached, and does nothing.
  const save = '.plugin-detail .btn-primary:enabled:not([aria-disabled])';
  await click(save);
  await until(() => shows('#notices .banner-error'));
  write('Green Tea');
  await until(() => shows('[aria-label="Green Tea configuration"]'));
  await type('[aria-label="at"]', '730');
  await click(save);
  const config = () => stored('burrowly-plugin-state.json').plugins['tea.time'].config;
  await until(() => config().at === '07:30');
  assert.equal(config().line, 'Sip');

  await type('[aria-label="at"]', '815');
  const state = stored('burrowly-plugin-state.json');
  state.plugins['tea.time'].config.line = 'Gulp';
  const written = join(home.path, 'state');
  writeFileSync(written, JSON.stringify(state));
  renameSync(written, join(session, 'profile/burrowly-plugin-state.json'));
  await click(save);
  await until(() => config().at === '08:15');
  assert.equal(config().line, 'Gulp');
  await quit(program);
});

test('a model is tried, becomes the pets’ brain and stays it, and quiet hours are typed in one go', async t => {
  const reply = { choices: [{ message: { content: 'connected' } }] };
  const model = createServer((request, response) =>
    request.resume().on('end', () => response.end(JSON.stringify(reply))),
  );
  await once(model.listen(0, '127.0.0.1'), 'listening');
  t.after(() => model.close());
  const program = await launch();
  await ask('control-center.open', { route: 'providers' });
  await click('.library-empty button');
  await click('.templates button:nth-of-type(4)');
  const { port } = model.address() as AddressInfo;
  await type('.editor-fields > :nth-child(4) input', `localhost:${port}/v1`);
  await click('.detail-actions button:enabled');
  await until(() => shows('.outcome.good'));
  await click('.detail-actions .btn-primary:enabled');
  await until(() => shows('.role-summary'));

  await click('.model-card [aria-label^="Edit"]');
  await type('.editor-fields > :nth-child(4) input', 'http://example.org');
  await click('.detail-actions .btn-primary:enabled');
  await until(() => shows('.outcome.bad'));
  await click('.detail-head button');
  await click('.library header button');
  await until(() => shows('.templates'));
  assert.equal(await shows('.outcome.bad'), false, 'the failure of another model');
  await click('.detail-head button');

  await ask('control-center.open', { route: 'settings' });
  await click('.side-nav div:nth-child(2) button');
  await type('.quiet-window:enabled input', '21h30');
  xdotool('key', 'Tab');
  xdotool('type', '0615');
  xdotool('key', 'Tab');
  const quietHours = () => stored('burrowly-plugin-platform.json').quietHours;
  await until(() => quietHours().end === '06:15');
  assert.equal(quietHours().start, '21:30');
  await quit(program);

  const again = await launch();
  await ask('control-center.open', { route: 'providers' });
  await until(() => shows('.role-summary'));
  await quit(again);
});

test('a new pet name waits while somebody looks elsewhere, and takes back nothing of another computer', async () => {
  const program = await launch();
  const window = 'control-center';
  /** A window that is just opening may still be led to the first tab. */
  const onPersonality = (method: string, params: Record<string, string>) =>
    until(
      async () =>
        (await ask('ui.click', { window, selector: '.side-nav button:nth-of-type(2)' })) &&
        (await ask(method, { window, ...params })),
    );
  await ask('control-center.open', { route: 'assistant' });
  await onPersonality('ui.type', { selector: '.personality [spellcheck="false"]:enabled', text: 'Pip' });
  await ask('control-center.open', { route: 'dashboard' });
  await until(async () => !(await shows('.side-nav')));
  await ask('control-center.open', { route: 'assistant' });
  await onPersonality('ui.scroll', { selector: '.personality-save button:enabled' });

  const state = stored();
  state.preferences.personality = { ...state.preferences.personality, tone: 'dreamy' };
  const written = join(home.path, 'state');
  writeFileSync(written, JSON.stringify(state));
  renameSync(written, join(session, 'profile/burrowly-state.json'));
  await click('.personality-save button:enabled');
  await until(() => stored().preferences.personality?.petName === 'Pip');
  assert.equal(stored().preferences.personality.tone, 'dreamy');
  await quit(program);
});

test('whoever works with keys alone keeps their place, and every field has a name', async () => {
  process.env.BURROWLY_CATALOG_URL = catalog?.origin;
  const messages = ['one', 'two', 'three'].map(id => ({
    id,
    turnId: id,
    conversationId: 'burrowly-control-center-current',
    role: 'user',
    text: id,
    createdAt: Date.now(),
  }));
  writeFileSync(
    join(session, 'profile/burrowly-conversation-history.json'),
    JSON.stringify({ version: 1, messages }),
  );
  const program = await launch();
  /** It needs the window's focus, which the desktop may still be giving. */
  async function press(selector: string, key: string): Promise<void> {
    await type(`${selector}:enabled`, '');
    await until(() => shows(`${selector}:focus`));
    xdotool('key', key);
  }

  await ask('control-center.open', { route: 'pets' });
  await press('[aria-label="Install Nori"]', 'space');
  await until(() => shows('[aria-label="Remove Nori"]:enabled'));
  await until(() => shows('#pet-nori :focus'));
  await press('[aria-label="Remove Nori"]', 'space');
  await until(() => shows('[aria-label="Install Nori"]:enabled'));
  await until(() => shows('#pet-nori :focus'));

  await ask('control-center.open', { route: 'settings' });
  const slider = '[data-automation-id="setting-pet-bounciness-slider"]';
  const before = stored().preferences.petBounciness;
  await press(slider, 'Right');
  await until(() => stored().preferences.petBounciness !== before);
  await until(() => shows(`${slider}:focus`));

  // While the program stands still, the switch can't be saved before Tab is pressed.
  const gravity = '[data-automation-id="setting-pet-gravity-toggle"]';
  for (const [key, next] of [
    ['Tab', slider],
    ['shift+Tab', '[data-automation-id="setting-pet-confinement-toggle"]'],
  ] as const) {
    await type(`${gravity}:enabled`, '');
    await until(() => shows(`${gravity}:focus`));
    program.process.kill('SIGSTOP');
    xdotool('key', 'space', key);
    program.process.kill('SIGCONT');
    await until(() => shows(`${next}:enabled:focus`));
  }

  await ask('control-center.open', { route: 'assistant' });
  // The screen may still be led to its first tab.
  const archiveTab = { window: 'control-center', selector: '.side-nav button:nth-of-type(3)' };
  await until(
    async () => (await ask('ui.click', archiveTab)) && (await shows('[data-archive-message-id="two"]')),
  );
  await press('[data-archive-message-id="two"] button', 'space');
  // What takes it back stands where the bin was.
  await until(() => shows('[data-archive-message-id="two"] .archive-deleted button:focus'));

  const nameless = ':is(input, select, textarea):not([aria-label], label *), .icon-button:not([aria-label])';
  const nextSection = '.side-nav [aria-current] + button, .side-nav div:has([aria-current]) + div button';
  for (const route of controlCenterScreens) {
    await ask('control-center.open', { route });
    await until(() => shows('main > *'));
    assert.equal(await shows(nameless), false, route);
    while (await ask('ui.click', { window: 'control-center', selector: nextSection }))
      assert.equal(await shows(nameless), false, route);
  }
  await quit(program);
});

test("Escape closes a pet's details, and leaves what's new below them", async () => {
  process.env.BURROWLY_WHATS_NEW_PREVIEW = '1';
  const program = await launch();
  await ask('control-center.open', { route: 'pets' });
  await until(() => shows('.whats-new-dialog'));
  await click('[aria-label="View Quillby"]');
  await until(() => shows('.pet-detail button:focus'));
  xdotool('key', 'Escape');
  await until(async () => !(await shows('.pet-detail')));
  assert.ok(await shows('.whats-new-dialog'));
  await quit(program);
});
