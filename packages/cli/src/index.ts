#!/usr/bin/env node
/**
 * The `burrowly` command. Hooks run it at every step of an agent: it starts hardly slower than Node.js itself, and what
 * goes wrong with a pet never troubles the agent.
 */
import { writeSync } from 'node:fs';
import { isatty } from 'node:tty';
import { askRemotePet, getSpeaker, localPatienceMs, tellOfHook, tellRemotePet } from '@burrowly/agent-events';
import {
  allowedReactions,
  BurrowlyUnavailableError,
  findOtherComputer,
  findRemoteDesktop,
  IpcProtocolError,
  isReaction,
  maxSayMessageLength,
  type PetShown,
  type Reaction,
  request,
} from '@burrowly/client';
import { version } from '../package.json';
import { describePets, describeStatus } from './descriptions';
import { help } from './help';

const [command = '--help', ...args] = process.argv.slice(2);
/** By a person at a terminal, and not by a script or a hook. */
const isWatched = isatty(2);
/** On another machine, whose user has paired this one. */
const farPet = findRemoteDesktop();
/** Hooks of many agents may share few connections to it. */
const isHurried = farPet !== undefined && !isWatched;
const patience = isWatched ? {} : { timeoutMs: localPatienceMs };
void run().then(status => {
  process.exitCode = status;
});

/** Answers the exit status. Never 2, which agents take for a hook's veto. */
async function run(): Promise<0 | 1> {
  const option = args.find(isOption);
  if (option === '--help' || option === '-h') return print(help);
  if (option)
    return complain(`burrowly ${command} knows no "${option}". burrowly --help shows what it can do.`);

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
      if (isatty(0) && isatty(2))
        complain("burrowly hook takes what a coding agent pipes to its hooks. It's not for typing.");
      else await tellOfHook(process.stdin);
      return 0;
    case 'mcp':
      // It reads the rest of the command line itself.
      process.argv.splice(2, 1);
      await import('./mcp.mjs');
      return 0;
    case '--version':
    case '-v':
      return print(version);
    case 'help':
    case '--help':
    case '-h':
      return print(help);
    default:
      return complain(`burrowly knows no "${command}". burrowly --help shows what it can do.`);
  }
}

/** Not what a pet shall say, like "-- done", nor what others read: agents add options to their hooks. */
function isOption(arg: string): boolean {
  if (command === 'mcp' || command === 'hook') return false;
  return /^(?:-h|--[a-z-]+(?:=.*)?)$/.test(arg) && !(command === 'say' && /^--react\b/.test(arg));
}

async function react(reaction: string | undefined): Promise<0 | 1> {
  if (!isReaction(reaction)) return complainAboutReaction(reaction);
  return show(() =>
    isHurried ? tellRemotePet(reaction) : request('pet.react', { reaction, speaker: getSpeaker() }, patience),
  );
}

async function say(given: string[]): Promise<0 | 1> {
  const words = given.flatMap(word => (word.startsWith('--react=') ? word.split('=') : word));
  const at = words.indexOf('--react');
  const reaction = at === -1 ? undefined : words.splice(at, 2)[1];
  if (at !== -1 && !isReaction(reaction)) return complainAboutReaction(reaction);
  if (words.length === 0) return complain('What shall the pet say? Like this: burrowly say "All tests pass"');
  const line = { message: words.join(' '), reaction: reaction as Reaction };
  const { length } = line.message.trim();
  if (length > maxSayMessageLength) {
    complain(`Your pet says ${maxSayMessageLength} characters at most, and these are ${length}.`);
    return 0;
  }
  return show(() =>
    isHurried
      ? askRemotePet('pet.say', line)
      : request('pet.say', { ...line, speaker: getSpeaker() }, patience),
  );
}

/** A person hears what became of it, and a hook may read what was wrong. No script fails for a pet. */
async function show(ask: () => Promise<PetShown | undefined>): Promise<0> {
  try {
    const answer = await ask();
    if (isWatched && answer?.shown === false) complain(whyUnseen(answer));
  } catch (error) {
    if (isWatched || !(error instanceof BurrowlyUnavailableError)) complain(wordsFor(error));
  }
  return 0;
}

async function report(describe: () => Promise<string>): Promise<0 | 1> {
  try {
    return print(await describe());
  } catch (error) {
    return complain(wordsFor(error));
  }
}

const whyUnseen = ({ reason }: PetShown): string =>
  reason === 'paused'
    ? 'Your pets are paused. Resume them from the tray.'
    : "Your pet can't be seen now: it's paused, or away on another machine.";

function wordsFor(error: unknown): string {
  if (error instanceof IpcProtocolError) return `Your pet won't do that. ${error.message}`;
  if (!(error instanceof BurrowlyUnavailableError)) return (error as Error).message;
  if (farPet)
    return `Burrowly doesn't answer at ${farPet.endpoint}. Is that machine awake, with remote control switched on in Burrowly's settings, and does its firewall let you in?`;
  if (error.reason === 'no_answer')
    return "Burrowly is running but doesn't answer. Starting it again should help.";
  const otherComputer = findOtherComputer();
  if (otherComputer)
    return `Burrowly isn't running here. It was last started on the computer ${otherComputer}, which shares your home folder. If it still runs there, end it first; then start it here.`;
  const { SSH_CONNECTION, BURROWLY_REMOTE_ENDPOINT, BURROWLY_REMOTE_TOKEN } = process.env;
  return SSH_CONNECTION || BURROWLY_REMOTE_ENDPOINT || BURROWLY_REMOTE_TOKEN
    ? "Burrowly isn't running here. If your pet lives on another machine, set all variables that Burrowly showed there when it paired this one, and log in anew."
    : "Burrowly isn't running. Start it, and your pet will hear you.";
}

function complainAboutReaction(given: string | undefined): 1 {
  const choice = `Choose one of: ${allowedReactions.join(', ')}.`;
  return complain(given ? `No pet knows the reaction "${given}". ${choice}` : `Which reaction? ${choice}`);
}

function complain(text: string): 1 {
  writeSync(2, `${text}\n`);
  return 1;
}

function print(text: string): 0 {
  try {
    writeSync(1, `${text}\n`);
  } catch (error) {
    // Whoever reads has seen enough.
    if ((error as NodeJS.ErrnoException).code !== 'EPIPE') throw error;
  }
  return 0;
}
