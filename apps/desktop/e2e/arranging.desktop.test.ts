/** What people arrange for their pets step by step: outfits and their times, animations, and who stands in for agents. */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { startCatalogServer } from '@burrowly/catalog-server';
import { until } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome } from './program';

const home = createHome();
const session = join(home.path, 'session');
const catalog = await startCatalogServer({
  petsFolder: join(import.meta.dirname, '../../../packages/sample-pets'),
});
after(async () => {
  await home.remove();
  await catalog.close();
});

const ask = async (method: string, params: Record<string, string>) =>
  (await askCaptureSession(session, method, params)).ok;
/**
 * Repeats until the click succeeds, so a step also waits for its element to appear. `:enabled` in
 * the selectors makes it wait for a control that is still disabled.
 */
const click = (selector: string) => until(() => ask('ui.click', { window: 'control-center', selector }));
const type = (selector: string, text: string) =>
  until(() => ask('ui.type', { window: 'control-center', selector, text }));
/**
 * Scrolling serves as a question whether the element is there. It asks only once, so callers that
 * have to wait repeat it themselves.
 */
const shows = (selector: string) => ask('ui.scroll', { window: 'control-center', selector });
/**
 * Read anew from the file at each call, so what the test sees has really been saved and not just
 * shown.
 */
const preferences = () =>
  JSON.parse(readFileSync(join(session, 'profile/burrowly-state.json'), 'utf8')).preferences;

test('each step of what people arrange for their pets is kept, and can be taken back', async () => {
  // Has to be set before the launch, for the program to find the session folder and the local
  // catalogue.
  Object.assign(process.env, {
    BURROWLY_CAPTURE_SESSION_DIR: session,
    BURROWLY_CATALOG_URL: catalog.origin,
  });
  const program = home.launch();
  await program.says('Burrowly desktop shell ready.');

  const wardrobe = () => preferences().petWardrobePreferences?.builtin ?? {};
  // A rule counts as on unless it says otherwise: one with `enabled: false` and one without the
  // field give false, true. Without a saved schedule the list is empty.
  const rules = (): boolean[] =>
    wardrobe().schedule?.map(({ enabled }: { enabled?: boolean }) => enabled !== false) ?? [];
  await ask('control-center.open', { route: 'pets' });
  for (const name of ['Fern', 'Muffin']) await click(`[aria-label="Install ${name}"]:enabled`);
  await until(() => shows('[aria-label="Remove Muffin"]:enabled'));
  await click('[aria-label="View Quillby"]');
  await click('.outfit:enabled[aria-checked="false"]');
  await until(() => wardrobe().outfit);
  // A click on the outfit that is worn takes it off again, and the saved choice disappears.
  await click('.outfit:enabled[aria-checked="true"]');
  await until(() => !wardrobe().outfit);

  // Switching the first rule off also marks it, so that its way through the list can be followed.
  await click('.rule:first-child input:enabled');
  await until(() => rules()[0] === false);
  // Counted only after the first change is saved, since before that there may be no schedule in
  // the file.
  const { length } = rules();
  await click('.rule:first-child [title="Move down"]:enabled');
  await until(() => rules()[0] === true && rules()[1] === false);
  await click('.schedule-end button:enabled');
  // The first editor is dismissed and has to vanish; only the second one, confirmed below, may add
  // a rule.
  await click('.rule-editor-end .btn-secondary:enabled');
  await until(async () => !(await shows('.rule-editor')));
  await click('.schedule-end button:enabled');
  await click('.rule-editor-end .btn-primary:enabled');
  await until(() => rules().length === length + 1);
  await click('.rule:nth-child(2) [title="Delete rule"]:enabled');
  // The second rule is the one switched off, so the right one has gone if the count is back and no
  // false is left.
  await until(() => rules().length === length && !rules().includes(false));
  await click('.schedule-head button:enabled');
  await until(() => !wardrobe().schedule);

  await ask('control-center.open', { route: 'settings' });
  // Counts only the `.setting` elements in the card that `card` picks. `general` begins with `+`,
  // so it picks the card directly before the one with the devices header.
  const rowOf = (card: string, row: number) => `.settings-card:has(${card}) :nth-child(${row} of .setting)`;
  const general = '+ .settings-card .devices-header';
  const behaviour = '[data-automation-id="setting-pet-gravity-toggle"]';
  // A row without a value is a switch, the others are lists to choose from. The language must
  // return to English, because later steps find their buttons by English labels.
  for (const [row, name, value] of [
    [rowOf(general, 1), 'openDefaultPetOnLaunch'],
    [rowOf(general, 3), 'locale', 'fr'],
    [rowOf(general, 3), 'locale', 'en'],
    [rowOf(general, 4), 'appearanceTheme', 'dark'],
    [rowOf(behaviour, 1), 'petScale', 1],
    [rowOf(behaviour, 2), 'hudScale', 1.4],
    [rowOf(behaviour, 3), 'idleCursorGazeEnabled'],
    [rowOf(behaviour, 4), 'petConfinementEnabled'],
  ] as const) {
    // A switch is judged by having changed, whatever it was before; a list must hold exactly the
    // value chosen, with numbers saved as numbers.
    const before = preferences()[name];
    if (value === undefined) await click(`${row} input:enabled`);
    else await type(`${row} select:enabled`, String(value));
    await until(() => (value === undefined ? preferences()[name] !== before : preferences()[name] === value));
  }
  const pool = () => preferences().petPoolOrder?.join();
  for (const id of ['fern', 'muffin']) {
    await type('[aria-label="Add to pool"]:enabled', id);
    await click('.pool-add button:enabled');
    // Each pet must be saved before the next is added, which settles the order checked below.
    await until(() => pool()?.includes(id));
  }
  assert.equal(pool(), 'fern,muffin');
  await click('[aria-label="Move up: Muffin"]:enabled');
  await until(() => pool() === 'muffin,fern');
  await click('[aria-label="Remove from pool: Muffin"]:enabled');
  await until(() => pool() === 'fern');

  const animations = () => preferences().reactionAnimationOverrides ?? {};
  await click('.side-nav div:first-of-type button:nth-of-type(2)');
  await type('.reactions li:first-child select:enabled', 'jumping');
  // Joining the values also shows that there is just one: two would read "jumping,jumping".
  await until(() => Object.values(animations()).join() === 'jumping');
  await click('.settings-head button:enabled');
  await until(() => Object.keys(animations()).length === 0);
  await ask('quit', {});
  assert.equal(await program.ended, 0);
});
