/** A plugin as its author writes it, in the program as people run it. */
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { writeFiles } from '../src/installs/testing';
import { until, xdotool } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome } from './program';

const home = createHome();
after(() => home.remove());

const manifest = {
  manifestVersion: 3,
  id: 'try.greeter',
  name: 'Greeter',
  version: '1.0.0',
  runtime: 'javascript',
  sdkVersion: '3.0.0',
  entry: './main.js',
  permissions: ['commands', 'pet:speak', 'pet:interact'],
};

/**
 * The name that is typed travels through everything: into the words, into the id of the button
 * and, after a click, into the id of a new command. With `Ada` the button is `Ada` and the command
 * `greeted.Ada`, so the test can see each step from outside.
 */
const code = `
export default () => ({
  async start(sdk) {
    const field = { id: 'who', type: 'text', label: 'Who', required: true };
    await sdk.commands.register({ id: 'greet', title: 'Greet', form: { fields: [field] } }, async ({ who }) => {
      const bubble = await sdk.pet.speak({ text: 'Hi ' + who, actions: [{ id: who, label: 'Hi' }] });
      bubble.onAction(id => sdk.commands.register({ id: 'greeted.' + id, title: id }, () => {}));
    });
  },
});`;

test('a command makes the pet speak, and the plugin hears of the button under its words', async () => {
  const folder = writeFiles(join(home.path, 'greeter'), {
    'burrowly.plugin.json': JSON.stringify(manifest),
    'main.js': code,
  });
  const session = join(home.path, 'session');
  Object.assign(process.env, {
    BURROWLY_CAPTURE_SESSION_DIR: session,
    BURROWLY_DEV_PLUGIN_PATHS: folder,
  });
  const program = home.launch();
  await program.says('Burrowly desktop shell ready.');
  const ask = (method: string, params?: Record<string, unknown>) =>
    askCaptureSession(session, method, params);
  // The ids of the first plugin's commands, joined by commas. While no plugin is listed it is
  // undefined, which equals none of the expected texts, so `until` goes on waiting.
  const commands = async () => {
    const { result } = await ask('status');
    return (result as { plugins: { commands: string[] }[] }).plugins[0]?.commands.join();
  };
  await until(async () => (await commands()) === 'greet');

  const greet = (args: object) =>
    ask('plugin.command', { pluginId: 'try.greeter', commandId: 'greet', args });
  // The missing answer is refused with the label of the field, `Who`, and not with its id.
  assert.deepEqual(await greet({}), { ok: false, error: 'Who is required.' });
  assert.ok((await greet({ who: 'Ada' })).ok);
  await until(async () => (await ask('ui.click', { selector: '[data-bubble-action="Ada"]' })).ok);
  // The new command is the proof that the click came back to the plugin's `onAction`.
  await until(async () => (await commands()) === 'greet,greeted.Ada');

  // In the Control Center the last answers stand in the form again, and give way to what is typed.
  const center = async (method: string, selector: string) =>
    (await ask(method, { window: 'control-center', selector })).ok;
  await ask('control-center.open', { route: 'plugins' });
  await until(() => center('ui.click', '[aria-label="Configure: Greeter"]'));
  // The dialog takes the focus when it opens, and would take it from the field.
  await until(() => center('ui.scroll', '[role="dialog"]:is(:focus, :has(:focus))'));
  // The second round is the one that matters: if `Cy` were added to the `Bo` still in the form,
  // the button would be `BoCy` and the selector below would not find it.
  for (const who of ['Bo', 'Cy']) {
    await until(() => center('ui.click', '.plugin-command button:enabled'));
    // Scrolling serves as a question here: it is ok once something in the panel has the focus.
    // Keys typed earlier would go elsewhere.
    await until(() => center('ui.scroll', '.command-panel :focus'));
    xdotool('type', who);
    xdotool('key', 'Return');
    await until(async () => (await ask('ui.click', { selector: `[data-bubble-action="${who}"]` })).ok);
    // The panel has to be gone before the next round, or its wait for the focus could be met by
    // the old one.
    await until(async () => !(await center('ui.scroll', '.command-panel')));
  }
});
