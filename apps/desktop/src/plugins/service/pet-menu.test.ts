/*
 * Takes one plugin from loading to switching off and checks what the default pet's menu makes of
 * it. The plugin's side is played through its own window's page: it registers commands and menu
 * items there, and answerErrands decides how a run of its code ends. The test then acts as the
 * menu, with the entries petMenu has handed out, and as the command's form. The steps share the
 * list of open windows, so each has to close what it opened before the next one looks for a form
 * or counts windows.
 */
import assert from 'node:assert/strict';
import { rmSync } from 'node:fs';
import { test } from 'node:test';
import {
  commandFormCanceled,
  commandFormHeight,
  getCommandForm,
  submitCommandForm,
} from '../../../protocol/command-form';
import { type PluginSdkRoute, pluginSdkCall } from '../../../protocol/plugin-sdk';
import type { ToastContent } from '../../../protocol/toast';
import { newFolder } from '../../installs/testing';
import { answerErrands, createTestPlugins, drinkByScript, writePlugin } from '../testing';

test('what a plugin offers stands in the pet’s menu, and asks first what it needs', async t => {
  const program = createTestPlugins(t);
  const { plugins, platform, desktop } = program;
  const folder = newFolder('menu');
  t.after(() => rmSync(folder, { recursive: true }));
  const manifest = { ...drinkByScript, permissions: ['commands'] };
  const locales = { 'en.json': '{"tea":"Tea","tooHot":"Still too hot"}' };
  await plugins.startPluginService();
  await program.pick(writePlugin(folder, manifest, { 'main.js': '', locales }), 'Load plugin');

  // The plugin's code.
  const [window] = platform.windows.all();
  assert.ok(window);
  // The calls below go out under the token that the plugin's window got as its page argument, so
  // they count as the plugin's own.
  const line = pluginSdkCall(String(desktop.optionsOf(window).page.argument));
  const call = (route: PluginSdkRoute, ...args: unknown[]) =>
    desktop.request(window.page, line, route, args, false);
  const kind = {
    id: 'kind',
    type: 'select',
    label: 'Kind',
    options: [{ value: 'green', label: '$t:tea' }],
    default: 'green',
  };
  // Both a field's label and an option's are keys of the catalog, and the limit of 9 is what a
  // later submit of 10 runs into.
  const form = { fields: [{ id: 'minutes', type: 'number', label: '$t:tea', max: 9 }, kind] };
  await call('commands.register', { id: 'tea', title: '$t:tea', placement: 'top', form }, 'cb-1');
  // With tea that makes ten commands, two more than the menu takes of one plugin. So seven are
  // left beside tea below.
  for (let id = 0; id < 9; id++) await call('commands.register', { id: `c${id}`, title: 'C' }, 'cb-2');
  await call('ui.menuSetItems', [
    { id: 'hot', title: '$t:tea', checked: true },
    { id: 'wide', title: 'W'.repeat(80) },
    { id: 'ours', title: 'Quit Burrowly' },
  ]);

  const { petMenu } = plugins;
  const [tea, ...others] = await petMenu.getDefaultPetPluginCommands();
  assert.deepEqual([tea?.pluginName, tea?.commandTitle, others.length], ['Drink Water', 'Tea', 7]);
  const [item, wide, ours] = await petMenu.getDefaultPetPluginMenuItems();
  assert.deepEqual([item?.title, item?.checked], ['Tea', true]);
  // Cut to 48 characters, and the ellipsis is one of them.
  assert.equal(wide?.title, `${'W'.repeat(47)}…`);
  assert.equal(ours?.title, 'Drink Water: Quit Burrowly');

  // Neither a form nor anything else would tell.
  const shown = () => platform.windows.all().map(other => desktop.optionsOf(other).page.argument);
  // A command without a form has no window in which to show its failure: the call rejects, and a
  // toast says why.
  answerErrands(desktop, () => ({ failure: 'ENOSPC: no space left on device, write' }));
  const [formless] = others;
  assert.ok(formless);
  await assert.rejects(petMenu.executeDefaultPetPluginCommand(formless));
  const toast = shown().find(argument => (argument as ToastContent)?.tone === 'error') as ToastContent;
  assert.match(toast.text, /^The disk is full\./);
  platform.windows.all().at(-1)?.destroy();

  const ran: string[] = [];
  // The failure is a key of the catalog, so the form passes only if the text is translated on its
  // way back.
  answerErrands(desktop, (_, args) => {
    ran.push(args);
    return { failure: '$t:tooHot' };
  });
  assert.ok(tea);
  await petMenu.executeDefaultPetPluginCommand(tea);
  const asking = platform.windows.all().find(other => other !== window);
  assert.ok(asking);
  // The window stays hidden until its page has told how high it is.
  assert.equal(asking.isVisible(), false);
  // Fractions are rounded up, so that 400.5 becomes 401, and no form gets higher than the work
  // area less 48.
  for (const [wanted, height] of [
    [400.5, 401],
    [9000, platform.displays.primary().workArea.height - 48],
  ] as const) {
    desktop.notify(asking.page, commandFormHeight, wanted);
    assert.deepEqual([asking.isVisible(), asking.getBounds().height], [true, height]);
  }
  const content = await desktop.request(asking.page, getCommandForm);
  const [minutes, kinds] = content.form.fields;
  assert.deepEqual([content.title, minutes?.label, kinds?.options?.[0]?.label], ['Tea', 'Tea', 'Tea']);
  const submit = (minutes: number) => desktop.request(asking.page, submitCommandForm, { minutes });
  // Ten is refused before the plugin's code is asked. Four reaches it and fails there, so the code
  // ran once for both, and the form stays open for another try.
  await assert.rejects(submit(10), /Tea is too large\.$/);
  await assert.rejects(submit(4), /Still too hot$/);
  assert.equal(ran.length, 1);
  answerErrands(desktop);
  await submit(4);
  assert.ok(asking.isDestroyed());
  // As from the plugin's card.
  assert.ok((await plugins.executeCommand('drink.water', 'c1')).ok);
  assert.match((await plugins.executeCommand('drink.water', 'gone')).error ?? '', /not registered/);

  await petMenu.executeDefaultPetPluginCommand(tea);
  const again = platform.windows.all().find(other => other !== window);
  assert.ok(again);
  // The plugin's own page can't read the form, only the window that was opened for it.
  await assert.rejects(desktop.request(window.page, getCommandForm), /Invalid command form sender\.$/);
  desktop.notify(again.page, commandFormCanceled);
  assert.ok(again.isDestroyed());

  // Twice, as a list that is made anew has it.
  for (const [chosen] of [[tea], await petMenu.getDefaultPetPluginCommands()]) {
    assert.ok(chosen);
    await petMenu.executeDefaultPetPluginCommand(chosen);
    // The plugin's window and one form: asking for the same command again adds no second form.
    assert.equal(platform.windows.all().length, 2);
  }
  await plugins.setEnabled('drink.water', false);
  assert.deepEqual(await petMenu.getDefaultPetPluginCommands(), []);
  // The open form goes along with the plugin that it belongs to.
  assert.deepEqual(platform.windows.all(), []);
});
