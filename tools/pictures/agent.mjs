/**
 * Plays the sessions of two coding agents: one in a terminal, and one elsewhere, with a pet of its own. Their pets hear of them
 * as of any others, by hooks and an MCP server.
 */
import { spawn } from 'node:child_process';
import { setTimeout as sleep } from 'node:timers/promises';

/**
 * Without a pet's id it plays the terminal session, with one the session elsewhere.
 */
const [command, petId] = process.argv.slice(2);
await (petId ? workElsewhere() : workInTerminal());

async function workInTerminal() {
  const paint = color => text => `\x1b[38;5;${color}m${text}\x1b[0m`;
  const [grey, green, yellow, blue] = [245, 114, 222, 110].map(paint);
  const write = text => process.stdout.write(text);
  async function type(text) {
    for (const letter of text) {
      write(letter);
      await sleep(40);
    }
    await sleep(300);
    write('\n');
  }
  // Used for the request and again for the run, so that what is allowed is what then happens.
  const test = { tool_name: 'Bash', tool_input: { command: 'npm test' } };

  write(`${grey('~/lighthouse')}\n\n${yellow('›')} `);
  await sleep(1200);
  await type('Give the settings page a dark mode');
  hook('UserPromptSubmit');
  await sleep(2200);
  write(`\n${blue('●')} Edits settings.css\n`);
  hook('PreToolUse', { tool_name: 'Edit', tool_input: { file_path: 'settings.css' } });
  await sleep(2600);
  write(`\n${yellow('?')} May I run ${yellow('npm test')}? ${grey('(y/n)')} `);
  hook('PermissionRequest', test);
  await sleep(3200);
  await type('y');
  hook('PreToolUse', test);
  await sleep(2200);
  write(`  ${green('✓ 48 tests pass')}\n`);
  await sleep(400);
  write(`\n${green('●')} Done. It follows your system.\n\n${yellow('›')} `);
  hook('Stop');
  // The script is through after about 14 s. Staying keeps the terminal open until the film of 19 s
  // is over.
  await sleep(60_000);
}

async function workElsewhere() {
  // Its input stays a pipe held by this process, so the server keeps its client for the whole
  // session.
  spawn(process.execPath, [command, 'mcp', '--pet', petId], { stdio: ['pipe', 'ignore', 'ignore'] });
  // The film begins.
  await sleep(19_000);
  // The events fall 19, 22 and 29.5 s after the start; the caller lets 15 s pass and moves the pet
  // before it films.
  hook('UserPromptSubmit');
  await sleep(3000);
  hook('PreToolUse', { tool_name: 'Write', tool_input: { file_path: 'guide.md' } });
  await sleep(7500);
  hook('Stop');
  await sleep(60_000);
}

/**
 * Starts one process per event, which reads it as JSON until its input closes. Nobody waits for
 * it, so the typing keeps its pace.
 */
function hook(name, event = {}) {
  const child = spawn(process.execPath, [command, 'hook'], { stdio: ['pipe', 'ignore', 'ignore'] });
  child.stdin.end(JSON.stringify({ hook_event_name: name, ...event }));
}
