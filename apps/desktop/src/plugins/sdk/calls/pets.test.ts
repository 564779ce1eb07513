/*
 * Tests the pet calls against a host whose every pet operation is replaced by one that notes its
 * name and arguments. The table gives a call and either the error it must end in or the order that
 * the host must get, so checks, defaults and clamping are tested in one go. The last test follows
 * the quota of spawned pets, where the host's report of a closed pet matters as much as the
 * plugin's own call.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PluginSdkRoute } from '../../../../protocol/plugin-sdk';
import { createDefaultPluginHostCapabilities } from '../../capabilities';
import { startTestPlugin } from '../testing';
import { createPetCalls } from './pets';

/** A program that notes what pets are asked to do. */
function createPlugin() {
  // Each entry is the name of an operation followed by its arguments, in the order of the calls.
  const asked: unknown[][] = [];
  // The pets still open, each with the callback that reports its closing.
  const standing = new Map<string, () => void>();
  // Serves the plugin's `pet.close` and also a test that closes a pet from outside. A second call
  // for the same handle reports nothing, as the callback is gone by then.
  function closePet(handle: string): void {
    standing.get(handle)?.();
    standing.delete(handle);
  }
  // Taken for the names of its operations alone, so that every one of them gets a noting
  // replacement.
  const { pets } = createDefaultPluginHostCapabilities({} as never);
  const noted = Object.fromEntries(
    Object.keys(pets).map(name => [
      name,
      async (...args: unknown[]) => {
        asked.push([name, ...args]);
        if (name === 'close') closePet(args[0] as string);
        if (name !== 'spawn') return undefined;
        // The call has just been noted, so the number differs for each spawn, even for several at
        // once.
        const handle = `plugin-pet-${asked.length}`;
        // The callback for the closing is the last argument of `spawn`.
        standing.set(handle, args.at(-1) as () => void);
        return handle;
      },
    ]),
  );
  const { context } = startTestPlugin({
    permissions: ['pet:reaction', 'pet:animate', 'pet:move', 'pets:manage'],
    manifest: {
      assets: { icons: { dot: 'dot.svg' }, sprites: { hop: { path: 'hop.webp', ...frame } as never } },
    },
    host: { pets: noted as never },
  });
  return { context, calls: createPetCalls(context), asked, closePet };
}

const sprite = { kind: 'sprite', name: 'hop' };
/**
 * Stands below `createPlugin`, which uses it, but is set by the time a test calls that function.
 */
const frame = { frameWidth: 208, frameHeight: 176 };

for (const [route, args, wanted] of [
  ['pet.react', ['dancing'], 'Invalid pet reaction.'],
  ['pet.react', ['waving', { showMessage: 'no' }], 'Invalid pet reaction showMessage option.'],
  ['pet.react', ['waving', { loud: true }], 'Invalid pet reaction option.'],
  ['pet.react', ['waving', { showMessage: false }], ['react', 'waving', { showMessage: false }]],
  ['pet.setAnimation', [{}], 'Invalid pet animation state.'],
  ['pet.setAnimation', [{ sprite, fps: 31 }], 'Invalid sprite animation fps.'],
  ['pet.setAnimation', [{ sprite: { kind: 'icon', name: 'dot' } }], 'Invalid plugin asset reference kind.'],
  [
    'pet.setAnimation',
    [{ sprite: { kind: 'sprite', name: 'run' } }],
    'Plugin asset is not declared: sprites/run',
  ],
  [
    'pet.setAnimation',
    [{ sprite }],
    ['setAnimation', { kind: 'sprite', spritePath: '/plugin/hop.webp', ...frame, fps: 8, loop: true }],
  ],
  ['pet.setScale', [2], ['setScale', 2]],
  ['pet.setScale', [2.01], 'Pet scale must be between 0.5 and 2.'],
  ['pet.setStatusReaction', ['idle'], ['setStatusReaction', null]],
  ['pet.moveBy', [{ x: '12', y: 3 }], ['moveBy', { x: 12, y: 3 }]],
  ['pet.moveBy', [{ x: 1 }], 'Invalid pet movement distance.'],
  ['pet.moveTo', [{ x: 1, y: 2 }, { durationMs: 50 }], ['moveTo', { x: 1, y: 2 }, { durationMs: 100 }]],
  ['pet.moveTo', [{ x: 1, y: 2 }, { easing: 'bounce' }], 'Invalid easing.'],
  ['pet.followCursor', [false], ['followCursor', { enabled: true }]],
  ['pet.physics', [{ bounce: 2 }], 'physics bounce must be 0..1.'],
  ['pet.close', [], 'Plugins may only close pets they spawned.'],
  ['pet.show', [], ['show']],
] as [PluginSdkRoute, unknown[], string | [string, ...unknown[]]][])
  test(`${route} ${JSON.stringify(args)}`, async () => {
    const { context, calls, asked } = createPlugin();
    // Being `async`, it turns an error thrown at once into a rejection, which `assert.rejects`
    // needs. The handle `default` goes in front of the arguments in the table.
    const call = async () => calls[route as keyof typeof calls]('default', ...args);
    if (typeof wanted === 'string') return assert.rejects(call, { message: wanted });
    await call();
    const [operation, ...rest] = wanted;
    assert.deepEqual(
      asked.map(order => order.filter(argument => argument !== undefined && argument !== context)),
      [[operation, 'default', ...rest]],
    );
  });

test('a plugin may have four pets of its own at a time, whoever closes them', async () => {
  const { calls, closePet } = createPlugin();
  const spawn = async () => (await calls['pets.spawn']({ petId: 'fern' })) as { petHandleId: string };
  // All four start before any has finished, so the quota must count pets that are still on their
  // way.
  const [first, second] = await Promise.all([spawn(), spawn(), spawn(), spawn()]);
  const isRefused = () => assert.rejects(spawn, /^Error: Plugin spawned pet quota exceeded\.$/);
  await isRefused();
  await calls['pet.close'](first.petHandleId);
  // Closed without the plugin's doing. With the one before, two places are free, and the next two
  // spawns fill them again.
  closePet(second.petHandleId);
  await Promise.all([spawn(), spawn()]);
  await isRefused();
  // The plugin may still close this handle, but the pet is gone and reports nothing more. The
  // count stays at four, so the next spawn is refused.
  await calls['pet.close'](second.petHandleId);
  await isRefused();
});
