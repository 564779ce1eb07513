/** `npm run model -- [port]`: repeats what it hears, tells a story, and sets reminders. It hears with pocketsphinx, and speaks with flite. */
import { execFileSync, spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Model, startModelServer } from './server';

const [port = '4860'] = process.argv.slice(2);
const folder = mkdtempSync(join(tmpdir(), 'burrowly-model-'));
process.once('exit', () => rmSync(folder, { recursive: true, force: true }));
// Left to itself, Ctrl+C ends the process without an exit event, and the folder would stay behind.
process.once('SIGINT', () => process.exit());

/**
 * Only a program that could not be started sets an error. Which status it ends with does not
 * matter.
 */
const isInstalled = (program: string) => !spawnSync(program, ['--version']).error;
const canHear = isInstalled('pocketsphinx_continuous');
const canSpeak = isInstalled('flite');

const story = `Once upon a time there was a hedgehog who collected buttons. She had red ones, blue ones, and one that was made
of wood. One night the wind took them all, and laid them down in front of every door in the village. In the morning the
neighbours brought them back, one after the other, and each stayed for tea. Since then her window is open whenever the
wind blows.`;

const model: Model = {
  understand(samples) {
    if (!canHear) return 'something';
    // One file is enough, because the recognizer runs synchronously and no second call can get in
    // between. Keeping samples 0, 3, 6 and so on makes 16000 of 48000, and filter puts them in an
    // array of their own, whose buffer holds nothing else.
    const file = join(folder, 'heard.raw');
    // It wants 16000 a second.
    writeFileSync(file, new Uint8Array(samples.filter((_, at) => at % 3 === 0).buffer));
    const options = ['-infile', file, '-logfn', '/dev/null'];
    return execFileSync('pocketsphinx_continuous', options, { encoding: 'utf8' }).trim();
  },
  // Without flite a hum takes the place of the voice, 3000 samples for each character: "Done"
  // lasts 12000 samples, a quarter of a second.
  speak(text) {
    if (!canSpeak)
      return Int16Array.from({ length: text.length * 3000 }, (_, at) => 6000 * Math.sin(at / 30));
    const file = join(folder, 'said.wav');
    execFileSync('flite', ['-voice', 'slt', '-t', text, '-o', file]);
    // The samples follow a WAV header of 44 bytes, as 16-bit numbers with the low byte first.
    const wave = readFileSync(file).subarray(44);
    const samples = new Int16Array(wave.length / 2).map((_, at) => wave.readInt16LE(at * 2));
    return threeTimesAsMany(samples);
  },
  // The order decides. A tool's result comes first, then a reminder, which needs a tool with a
  // fitting name such as "reminders_add", then the story. A wish for a reminder without such a
  // tool is not lost, but just repeated.
  answer({ heard = '', found, tools }) {
    if (found) return { say: 'Done. I will remind you.' };
    const name = tools.find(tool => /remind.*add/.test(tool));
    if (/remind/.test(heard) && name) return { use: [{ name, arguments: { text: 'Stretch', minutes: 10 } }] };
    if (/story/.test(heard)) return { say: story.replaceAll('\n', ' ') };
    return { say: `You said: ${heard}.` };
  },
};

/** Without the whistling that repeated samples make. */
function threeTimesAsMany(samples: Int16Array): Int16Array {
  // Eight neighbours on either side have a share in each new sample. The share sinks to zero at
  // that distance, so none of them drops out with a jump.
  const reach = 8;
  return Int16Array.from({ length: samples.length * 3 }, (_, at) => {
    // For at = 3 the place is exactly sample 1, whose share is 1 while the others come to
    // practically 0, so it is kept. For at = 4 the place is 1.33, and the neighbours are blended.
    const place = at / 3;
    let sum = 0;
    for (let near = Math.ceil(place - reach); near < place + reach; near++) {
      const away = Math.PI * (place - near);
      const share = away === 0 ? 1 : (Math.sin(away) / away) * Math.cos(away / reach / 2) ** 2;
      sum += (samples[near] ?? 0) * share;
    }
    // The blend can overshoot its loudest neighbours, and a number too large for 16 bits would
    // wrap round to the other sign.
    return Math.max(-32_767, Math.min(32_767, sum));
  });
}

const { baseUrl } = await startModelServer(model, Number(port));
console.log(
  `A model is there to talk with. In the Control Center, add "OpenAI" under "Providers", with any key and this address:\n  ${baseUrl}`,
);
