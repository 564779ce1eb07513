import { test } from 'node:test';
import { createTestAppState } from '../src/app/testing';
import type { DesktopWindow } from '../src/platform';
import { end, startPlatform, until, xdotool } from '../src/platform/gtk/test-rig';
import { createCommandForms } from '../src/plugins/service/command-form';

/** Of a larger field, the first lines. */
const isActiveFieldShown = `
  const field = document.activeElement.getBoundingClientRect();
  const footer = document.querySelector('footer').getBoundingClientRect();
  return field.top >= 0 && field.top + Math.min(field.height, 45) <= footer.top`;

test('whoever answers a long form by keyboard sees each field, and then the one at fault', async t => {
  const { platform, remove } = await startPlatform();
  t.after(() => {
    end(platform);
    remove();
  });
  let window: DesktopWindow | undefined;
  const windows = {
    ...platform.windows,
    create: (...options: Parameters<typeof platform.windows.create>) => {
      window = platform.windows.create(...options);
      return window;
    },
  };
  const ask = createCommandForms({
    platform: { ...platform, windows },
    state: createTestAppState().state,
    petWindows: { whatPetsNeed: () => [] },
  });
  const types = ['text', ...Array<'textarea'>(12).fill('textarea'), 'time', 'date'] as const;
  const fields = types.map((type, at) => ({ id: `${at}`, type, label: `${at}`, required: true as const }));
  await ask({
    commandId: 'log',
    pluginName: 'Log',
    title: 'Log',
    form: { fields },
    signal: new AbortController().signal,
    run: async () => {
      throw new Error('0 is required.');
    },
  });
  const has = (script: string) => until(async () => (await window?.page.runScript(script)) === true);
  const isActive = (at: number) => `return document.hasFocus()
    && document.activeElement === document.querySelectorAll('input, textarea')[${at}]`;

  await has(isActive(0));
  for (let at = 1; at < fields.length; at++) {
    xdotool('key', 'Tab');
    await has(isActive(at));
    await has(isActiveFieldShown);
  }
  xdotool('key', 'Return');
  await has(isActive(0));
  await has(isActiveFieldShown);
});
