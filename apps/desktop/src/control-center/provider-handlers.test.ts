/*
 * Checks that withdrawing a permission stops the plugins that are using it, and that other changes
 * stop nobody. Each row has a patch and what should end after it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createProviderHandlers } from './provider-handlers';

for (const [change, ended] of [
  [{ allowMicrophone: false }, ['plugins listen']],
  [{ allowPluginVoice: false }, ['plugins speak']],
  [{ allowMicrophone: true, allowPluginVoice: true }, []],
  [{ quietHours: { enabled: true } }, []],
  [undefined, []],
] as const)
  test(`after ${JSON.stringify(change)}, ${ended[0] ? `no ${ended[0]} on` : 'everybody goes on'}`, async () => {
    // The saved patch and the stops go into one list, so the comparison also proves their order:
    // first saved, then stopped.
    const heard: unknown[] = [];
    const { updateProviderGates } = createProviderHandlers(
      {
        profiles: {
          updateGates: async (patch: unknown) => void heard.push(patch),
          getSnapshot: async () => ({ profiles: [], presets: [] }),
        },
      } as never,
      {
        getPluginVoiceOperation: () => ({ cancel: () => heard.push('plugins listen') }),
        pluginVoiceStop: () => heard.push('plugins speak'),
      } as never,
    );
    await updateProviderGates(change);
    assert.deepEqual(heard, [change, ...ended]);
  });
