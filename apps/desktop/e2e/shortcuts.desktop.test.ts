import assert from 'node:assert/strict';
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { childOf, until } from '../src/platform/gtk/test-rig';
import { createHome, type Program } from './program';

/**
 * Control+Alt+K and Control+Alt+L as test-kde.js prints them, in hex: 4b and 4c are the letters,
 * and the digits above them the modifiers.
 */
const controlAltK = 'c00004b';
const controlAltL = 'c00004c';

function startKde(t: TestContext) {
  const kde = spawn('gjs', ['-m', join(import.meta.dirname, 'test-kde.js')], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  let output = '';
  kde.stdout.setEncoding('utf8').on('data', text => {
    output += text;
  });
  // The test calls this itself and t.after calls it again. A process that died of a signal keeps
  // exitCode null, but kill() is then false, so the second call doesn't wait for an exit that is
  // over.
  const end = async () => {
    if (kde.exitCode === null && kde.kill()) await once(kde, 'exit');
  };
  t.after(end);
  // Compares the end of the output, so these have to be the only keys held: with K left over, the
  // line would list both and the wait for L would go on.
  return { end, holds: (keys: string) => until(() => output.endsWith(`held: ${keys}\n`)) };
}

function press(): void {
  const service = ['--dest', 'org.kde.kglobalaccel', '--object-path', '/kglobalaccel'];
  execFileSync('gdbus', ['call', '--session', ...service, '--method', 'org.kde.KGlobalAccel.Press']);
}

async function pidOf(program: Program): Promise<number> {
  const output = await program.says('Burrowly desktop shell ready.');
  return Number(/startup begin .* pid=(\d+)/.exec(output)?.[1]);
}

test('KDE gets every key back, whatever ends first', async t => {
  const home = createHome();
  t.after(() => home.remove());
  const choose = (petToggleShortcut: string) =>
    writeFileSync(
      join(home.userData, 'burrowly-state.json'),
      JSON.stringify({
        version: 1,
        preferences: { openDefaultPetOnLaunch: true, petToggleShortcut, voiceAssistantShortcut: '' },
      }),
    );
  mkdirSync(home.userData, { recursive: true });
  choose('Control+Alt+K');

  const first = startKde(t);
  await first.holds('');
  const killed = home.launch();
  await first.holds(controlAltK);
  // SIGKILL leaves the program no chance to give its key back itself.
  process.kill(await pidOf(killed), 'SIGKILL');
  await killed.ended;
  choose('Control+Alt+L');
  const program = home.launch();
  await first.holds(controlAltL);
  const pid = await pidOf(program);
  // By then it has heard that the keys are its own.
  press();
  await program.says('hide requested');

  process.kill(childOf(pid, 'gjs'), 'SIGKILL');
  await first.end();
  const second = startKde(t);
  await second.holds(controlAltL);

  press();
  // The s flag lets the dot cross line breaks. The first press hid the pet, so the second has to
  // show it, somewhere after that older line.
  await until(async () => /hide requested.*show requested/s.test(await program.says('hide requested')));
  program.process.kill('SIGTERM');
  assert.equal(await program.ended, 0);
  await second.holds('');
});
