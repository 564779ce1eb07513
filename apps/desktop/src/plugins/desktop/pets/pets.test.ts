import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { petScaleOverride, petSpriteOverride } from '../../../../protocol/pet-page';
import { createDefaultPet } from '../../../default-pet';
import { restingPositionOf } from '../../../motion';
import { createTestPetWindows } from '../../../pet-window/testing';
import type { DesktopWindow } from '../../../platform';
import { createPluginPetApi } from '../../runtime/pet-api';
import { createPluginPets } from './plugin-pets';

const workArea = { x: 0, y: 0, width: 1920, height: 1080 };
const corner = { x: 1556, y: 636 };

async function setUp(t: TestContext) {
  const test = createTestPetWindows(t, {
    displays: [{ id: '1', bounds: workArea, workArea, scale: 1 }],
  });
  const { state, addPetFiles, platform, motion } = test;
  for (const id of ['fern', 'moss']) {
    addPetFiles(id);
    state.installPetState({ id, displayName: id });
  }
  const defaultPet = createDefaultPet({ ...test, refreshTrayMenu() {}, async openExternalUrl() {} });
  t.after(defaultPet.close);
  defaultPet.showDefaultPet();
  const usersWindow = defaultPet.getDefaultPetWindow() as DesktopWindow;
  await loaded(usersWindow);
  const plugins = createPluginPets({
    ...test,
    defaultPet,
    petApi: createPluginPetApi({ ...test, defaultPet }),
  });
  t.after(motion.engine.motionStopAll);
  const start = (pluginId: string) => {
    const controller = new AbortController();
    return { pluginId, signal: controller.signal, stop: () => controller.abort() };
  };
  return {
    ...test,
    ...plugins,
    defaultPet,
    usersWindow,
    start,
    places: () => platform.windows.all().map(window => restingPositionOf(window.getBounds())),
  };
}

const loaded = ({ page }: DesktopWindow) => new Promise<void>(resolve => page.on('loaded', resolve));
const nothing = () => {};

test('what a plugin has changed of a pet goes with it, and what others have changed stays', async t => {
  const { pets, start, desktop, usersWindow } = await setUp(t);
  const { page } = usersWindow;
  const [one, two] = [start('one'), start('two')];
  const sprite = { kind: 'sprite', spritePath: '/hop.webp', fps: 8, loop: true } as const;
  await pets.setAnimation('default', one, sprite);
  await pets.setScale('default', one, 0.5);
  await pets.setScale('default', two, 1);
  assert.equal((await pets.getState('default')).currentAnimation, 'sprite');
  one.stop();
  assert.equal(desktop.sentTo(page, petSpriteOverride).at(-1)?.[0], null);
  assert.equal((await pets.getState('default')).currentAnimation, 'idle');
  assert.deepEqual(desktop.sentTo(page, petScaleOverride), [[0.5], [1]]);
  two.stop();
  assert.deepEqual(desktop.sentTo(page, petScaleOverride).at(-1), [null]);
});

test('a plugin’s pets stand beside the user’s, and go with their plugin', async t => {
  const { pets, start, places } = await setUp(t);
  const lists: string[][] = [];
  pets.onChange(list => lists.push(list.map(({ id, name }) => `${id} ${name}`)));
  const plugin = start('one');
  await assert.rejects(pets.spawn(plugin, { petId: 'builtin' }, nothing), {
    message: 'Pet is not installed or cannot be spawned: builtin',
  });
  const first = await pets.spawn(plugin, { petId: 'fern', name: 'Rex' }, nothing);
  await pets.spawn(plugin, { petId: 'fern' }, nothing);
  assert.equal(first, 'plugin-pet-1');
  const left = (by: number) => ({ ...corner, x: corner.x - by });
  assert.deepEqual(places(), [corner, left(60), left(120)]);
  await pets.close(first);
  await assert.rejects(pets.getState(first), { message: 'Pet is not available: plugin-pet-1' });
  // Its place is free again, the next one isn't.
  await pets.spawn(start('two'), { petId: 'moss' }, nothing);
  assert.notDeepEqual(places()[2], places()[1]);
  plugin.stop();
  assert.equal(places().length, 2);
  assert.deepEqual(lists.at(-1), ['default Quillby', 'plugin-pet-3 moss']);
});
