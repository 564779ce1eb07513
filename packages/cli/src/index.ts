#!/usr/bin/env node
/**
 * The `burrowly` command. Hooks run it at every step of an agent: it starts hardly slower than Node.js itself, and what
 * goes wrong with a pet never troubles the agent.
 */
import { writeSync } from 'node:fs';
import { isatty } from 'node:tty';
import {
  allowedReactions,
  BurrowlyUnavailableError,
  isReaction,
  type PetShown,
  type Reaction,
  request,
} from '@burrowly/client';
import { version } from '../package.json';
import { describePets, describeStatus } from './descriptions';
import { help } from './help';
import { tellOfHook } from './hook';

const print = (text: string) => writeSync(1, `${text}\n`);

const [command = '--help', ...args] = process.argv.slice(2);
void run().then(status => {
  process.exitCode = status;
});

/** Answers the exit status. Never 2, which agents take for a hook's veto. */
async function run(): Promise<0 | 1> {
  switch (command) {
    case 'react':
      return react(args[0]);
    case 'say':
      return say(args);
    case 'status':
      return report(async () => describeStatus(await request('status', {})));
    case 'pets':
      return report(async () => describePets(await request('pets.list', {})));
    case 'hook':
      await tellOfHook(process.stdin);
      return 0;
    case 'mcp':
      // It reads the rest of the command line itself.
      process.argv.splice(2, 1);
      await import('@burrowly/mcp');
      return 0;
    case '--version':
      print(version);
      return 0;
    case 'help':
    case '--help':
    case '-h':
      print(help);
      return 0;
    default:
      return complain(`burrowly knows no "${command}". burrowly --help shows what it can do.`);
  }
}

async function react(reaction: string | undefined): Promise<0 | 1> {
  if (!isReaction(reaction)) return complainAboutReaction(reaction);
  return show(() => request('pet.react', { reaction }));
}

async function say(words: string[]): Promise<0 | 1> {
  const at = words.indexOf('--react');
  const reaction = at === -1 ? undefined : words.splice(at, 2)[1];
  if (at !== -1 && !isReaction(reaction)) return complainAboutReaction(reaction);
  if (words.length === 0) return complain('What shall the pet say? Like this: burrowly say "All tests pass"');
  return show(() => request('pet.say', { message: words.join(' '), reaction: reaction as Reaction }));
}

/** A person at a terminal hears what became of it. A hook goes on in peace. */
async function show(ask: () => Promise<PetShown>): Promise<0 | 1> {
  try {
    const { reason } = await ask();
    if (reason === 'paused' && isatty(2)) complain('Your pets are paused. Resume them from the tray.');
    return 0;
  } catch (error) {
    return isatty(2) ? complain(wordsFor(error)) : 0;
  }
}

async function report(describe: () => Promise<string>): Promise<0 | 1> {
  try {
    print(await describe());
    return 0;
  } catch (error) {
    return complain(wordsFor(error));
  }
}

function wordsFor(error: unknown): string {
  if (!(error instanceof BurrowlyUnavailableError))
    return `Your pet won't do that. ${(error as Error).message}`;
  return error.reason === 'not_running'
    ? "Burrowly isn't running. Start it, and your pet will hear you."
    : "Burrowly is running but doesn't answer. Starting it again should help.";
}

function complainAboutReaction(given: string | undefined): 1 {
  const choice = `Choose one of: ${allowedReactions.join(', ')}.`;
  return complain(given ? `No pet knows the reaction "${given}". ${choice}` : `Which reaction? ${choice}`);
}

function complain(text: string): 1 {
  writeSync(2, `${text}\n`);
  return 1;
}
