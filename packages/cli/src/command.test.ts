import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { test } from 'node:test';
import { startDesktop } from '@burrowly/agent-events/testing';
import { buildSync } from 'esbuild';

const program = join(mkdtempSync(join(tmpdir(), 'burrowly-command-')), 'burrowly.cjs');
// `./mcp.mjs` stays an import at run time, which only the `mcp` command reaches. No test here runs
// that one, so the file needn't exist beside the bundle.
buildSync({
  entryPoints: [join(import.meta.dirname, 'index.ts')],
  outfile: program,
  bundle: true,
  platform: 'node',
  external: ['./mcp.mjs'],
});

/** As a script or a hook does: nobody watches. */
async function burrowly(args: readonly string[], input = ''): Promise<[status: number, said: string]> {
  const child = spawn(process.execPath, [program, ...args]);
  // Ends the input at once, or `hook` would wait for more until its patience runs out.
  child.stdin.end(input);
  // Listens before the output is awaited: the process may close while that is still being read,
  // and the event comes only once.
  const ended = new Promise<number>(resolve => child.on('close', resolve));
  const said = await Promise.all([text(child.stdout), text(child.stderr)]);
  return [await ended, said.join('')];
}

/**
 * The command's parent is this test process, so its own pid is what the requests must carry.
 */
const speaker = { pid: process.pid, terminal: 0 };

test('the command shows what it was told, and refuses what no pet can do', async t => {
  const { askedSince } = await startDesktop(t);
  const say = (message: string, reaction?: string) => [
    ['pet.say', { message, ...(reaction && { reaction }), speaker }],
  ];
  // Each row holds the arguments, the requests expected at the desktop, the exit status and the
  // output. `--react` is cut out wherever it stands, in both spellings, while a bare `--` remains
  // part of the text. A wrong word or option ends with 1, but 141 characters end with 0 and a
  // complaint: the length of a message shall not fail a script.
  for (const [args, asked, status, said] of [
    [['react', 'success'], [['pet.react', { reaction: 'success', speaker }]], 0, /^$/],
    [['say', 'All', 'done'], say('All done'), 0, /^$/],
    [['say', 'All', 'done', '--react=celebrating'], say('All done', 'celebrating'), 0, /^$/],
    [['say', '--react', 'error', 'Oh', '--', 'no'], say('Oh -- no', 'error'), 0, /^$/],
    [['react'], [], 1, /^Which reaction\? Choose one of: idle/],
    [['react', 'dance'], [], 1, /^No pet knows the reaction "dance"/],
    [['say', 'Hi', '--react', 'dance'], [], 1, /^No pet knows the reaction "dance"/],
    [['say'], [], 1, /^What shall the pet say\?/],
    [['say', 'x'.repeat(141)], [], 0, /140 characters at most, and these are 141/],
    [['say', 'Hi', '--loudly'], [], 1, /knows no "--loudly"/],
    [['sing'], [], 1, /^burrowly knows no "sing"/],
    [['react', '--help'], [], 0, /burrowly say/],
    [['--version'], [], 0, /^\d+\.\d+\.\d+\n$/],
  ] as const) {
    const [code, words] = await burrowly(args);
    // Output comes first, since its words tell more about a failure than a bare status does.
    assert.match(words, said, args.join(' '));
    assert.deepEqual([code, askedSince()], [status, asked], args.join(' '));
  }
});

test('a hook tells of its agent, and neither prints nor fails, whatever happens', async t => {
  // This desktop answers each request with an error, so the first call shows that a refusal is
  // swallowed as well.
  const { asked, stop } = await startDesktop(t, () => 'internal_error');
  const event = JSON.stringify({ hook_event_name: 'UserPromptSubmit' });
  assert.deepEqual(await burrowly(['hook', '--burrowly-managed'], event), [0, '']);
  assert.deepEqual(asked, [{ method: 'pet.react', params: { reaction: 'thinking', agentPid: process.pid } }]);
  // Fails in `JSON.parse`, before anything could be asked.
  assert.deepEqual(await burrowly(['hook'], 'nonsense'), [0, '']);
  // From here on nobody listens. `react` stays silent too, because an unwatched command reports a
  // missing desktop to no one.
  stop();
  assert.deepEqual(await burrowly(['hook'], event), [0, '']);
  assert.deepEqual(await burrowly(['react', 'success']), [0, ''], 'no script fails for a pet');
});

test('people read how their pets are', async t => {
  const pet = { id: 'fern', displayName: 'Fern', broken: false };
  // Reassigned for each row below; the desktop's answer reads the variable anew at every request.
  let status: object = { appVersion: '4.1.0', defaultPet: pet, defaultPetVisible: true };
  const pets = [pet, { id: 'otto', displayName: 'Otto', broken: true }];
  const { stop } = await startDesktop(t, ({ method }) =>
    method === 'status' ? status : { pets, defaultPetId: 'fern' },
  );
  for (const [more, words] of [
    [{}, 'Fern is on your desktop.'],
    [{ defaultPetVisible: false, paused: true }, 'Fern is hidden. All pets are paused.'],
    [{ defaultPetVisible: false, defaultPetElsewhere: true }, 'Fern is on a visit to another computer.'],
    [{ defaultPet: { ...pet, broken: true } }, "Fern can't be shown now, so Quillby stands in."],
  ] as const) {
    // Resets two flags only, so `defaultPetElsewhere` is still true in the last row. The broken
    // pet is described all the same, as that is looked at first.
    status = { ...status, defaultPetVisible: true, paused: false, ...more };
    assert.deepEqual(await burrowly(['status']), [0, `Burrowly 4.1.0 is running. ${words}\n`]);
  }
  assert.deepEqual(await burrowly(['pets']), [0, "fern  Fern (your pet)\notto  Otto (can't be shown now)\n"]);
  stop();
  // Unlike `react`, a question that can't be answered fails with 1.
  const [code, said] = await burrowly(['status']);
  assert.equal(code, 1);
  assert.match(said, /^Burrowly isn't running/);
});
