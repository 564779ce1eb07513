/**
 * Whether the pets tell the truth about their agents. Real sessions of Claude Code and OpenCode, whose model is played here, go
 * through an hour that takes some seven minutes. What goes on is read off their terminals four times a second, and what the pets
 * show off the program's log.
 *
 * `TRIALS="two rare" npm run bench -- truth` runs only these. It needs tmux, and the agents from the npm registry.
 */
import { spawn, spawnSync } from 'node:child_process';
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { isReaction } from '../protocol/reactions';
import { type CodingAgent, codingAgents } from './truth/agents';
import { everyday, liveThrough, type Part, rare, sitDown } from './truth/hour';
import { judge, printTable, type TrialRecord } from './truth/judge';
import { playAgentsModel } from './truth/model';
import { openTerminal, type Terminal } from './truth/terminal';

/**
 * One run of the program with its own home, in which `sessions` terminals of the same agent go
 * through the same parts. With `hasOwnPets` there are as many installed pets as sessions.
 */
interface Trial {
  agent: CodingAgent;
  sessions: number;
  parts: Record<string, Part>;
  hasOwnPets?: boolean;
}

const { claude, openCode } = codingAgents;
const trials: Record<string, Trial> = {
  one: { agent: claude, sessions: 1, parts: everyday },
  two: { agent: claude, sessions: 2, parts: everyday },
  four: { agent: claude, sessions: 4, parts: everyday },
  own: { agent: claude, sessions: 2, parts: everyday, hasOwnPets: true },
  rare: { agent: claude, sessions: 1, parts: rare },
  openCode: { agent: openCode, sessions: 2, parts: everyday },
};

const lookEveryMs = 250;
/** Pets keep what somebody has yet to see, and take who touches nothing for two minutes to be away. */
const touchEveryMs = 30_000;
const root = fileURLToPath(new URL('../../..', import.meta.url));
const agentsFolder = join(root, '.setup', 'agents');

const wanted = process.env.TRIALS?.split(' ') ?? Object.keys(trials);
/**
 * Keeps the order of the table above, whatever the order in TRIALS. A name that isn't in it
 * chooses nothing.
 */
const chosen = Object.entries(trials).filter(([name]) => wanted.includes(name));
const whyNot = findObstacle();
if (whyNot) console.log(`  not measured: ${whyNot}`);
else await measure();

function findObstacle(): string | undefined {
  // `error` is set when the program couldn't be started at all, which is how a missing tmux shows.
  if (spawnSync('tmux', ['-V']).error) return 'tmux is missing.';
  // Several trials share an agent, and the set has its package looked for and installed only once.
  for (const name of new Set(chosen.map(([, { agent }]) => agent.package))) {
    if (existsSync(join(agentsFolder, 'node_modules', name))) continue;
    const { status } = spawnSync('npm', ['install', '--prefix', agentsFolder, name], { stdio: 'ignore' });
    if (status !== 0) return `npm can't install ${name}.`;
  }
  return undefined;
}

async function measure(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-truth-'));
  const model = await playAgentsModel();
  let aside = 1;
  const somebody = setInterval(() => {
    // The sign changes each time, so the pointer goes one pixel back and forth and stays where it
    // was. The `--` below keeps -1 from being read as an option.
    aside = -aside;
    spawn('xdotool', ['mousemove_relative', '--', `${aside}`, '0']);
  }, touchEveryMs);
  // All trials run at the same time and share one model. They stay apart by their homes, each with
  // its own runtime folder, profile and tmux sockets.
  const records = await Promise.all(
    chosen.map(([name, trial]) => run(name, trial, { home: join(folder, name), modelPort: model.port })),
  );
  clearInterval(somebody);
  model.close();
  printTable(records.map(judge));
  rmSync(folder, { recursive: true, force: true, maxRetries: 9 });
}

async function run(
  name: string,
  { agent, sessions, parts, hasOwnPets = false }: Trial,
  { home, modelPort }: { home: string; modelPort: number },
): Promise<TrialRecord> {
  const runtime = join(home, 'run');
  const capture = join(home, 'capture');
  const profile = join(capture, 'profile');
  // This also creates the home itself, which has to be there before agent.prepare: that makes
  // folders in it, for Claude without creating parents.
  for (const folder of [runtime, capture]) mkdirSync(folder, { recursive: true, mode: 0o700 });
  const projects = Array.from({ length: sessions }, (_, at) => makeProject(join(home, `project-${at + 1}`)));
  agent.prepare(home, { projects, modelPort, packages: join(root, 'packages') });
  // Has to come before the program starts, since the pets and the state file are meant to be found
  // at its start.
  if (hasOwnPets) givePets(profile, sessions);

  const env: NodeJS.ProcessEnv = {
    ...process.env,
    HOME: home,
    XDG_RUNTIME_DIR: runtime,
    PATH: `${join(agentsFolder, 'node_modules/.bin')}:${process.env.PATH}`,
    TERM: 'xterm-256color',
    ANTHROPIC_BASE_URL: `http://127.0.0.1:${modelPort}`,
    ANTHROPIC_API_KEY: 'none',
    CLAUDE_CODE_DISABLE_NONESSENTIAL_TRAFFIC: '1',
    CLAUDE_CODE_MAX_RETRIES: '0',
  };
  // Inherited when the benchmark itself runs within tmux, where it would make the new terminals
  // look nested.
  delete env.TMUX;
  // It ends with this process, whatever becomes of that.
  const program = spawn('setpriv', ['--pdeathsig', 'TERM', join(root, 'tools', 'run.sh')], {
    env: {
      ...env,
      BURROWLY_CAPTURE_SESSION_DIR: capture,
      BURROWLY_DISCOVERY_FILE: join(runtime, 'burrowly', 'ipc.json'),
      BURROWLY_LOG_LEVEL: 'debug',
    },
    stdio: 'ignore',
  });
  // Listens from the beginning: were it asked for only after the kill, an earlier exit would be
  // missed and the wait would never end.
  const ended = new Promise(resolve => program.once('exit', resolve));
  const logPath = join(profile, 'logs', 'burrowly.log');
  // The program is told above to write its discovery file there. The agents start only once it
  // exists, so that their first events find somebody.
  while (!existsSync(join(runtime, 'burrowly', 'ipc.json'))) await sleep(100);

  const terminals = projects.map((project, at) =>
    openTerminal(agent, { socket: join(home, `tmux-${at + 1}`), project, env }),
  );
  const watch = watchTerminals(terminals, logPath);
  // Spreads the sessions over the parts: of four, they begin at 0, 0.25, 0.5 and 0.75 of the list.
  await Promise.all(
    terminals.map((terminal, at) => liveThrough(sitDown(terminal, agent), parts, at / sessions)),
  );
  // Ends before the terminals are closed, so that the closing isn't recorded as something the
  // agents did.
  const record = await watch.end();
  for (const terminal of terminals) terminal.close();
  program.kill('SIGTERM');
  await ended;
  return { name, hasOwnPets, ...record };
}

// What has to be there before

function makeProject(folder: string): string {
  mkdirSync(folder, { recursive: true });
  // `./work 8` is a command that takes eight seconds and does nothing else. `npm test` takes four
  // and then fails, as its script ends with `exit 1`.
  writeFileSync(join(folder, 'work'), '#!/bin/sh\nsleep "$1"\n', { mode: 0o755 });
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ scripts: { test: './work 4; exit 1' } }));
  return folder;
}

/** Copies of the built-in one, from which each session gets its own. */
function givePets(profile: string, count: number): void {
  const ids = Array.from({ length: count }, (_, at) => `pet-${at + 1}`);
  for (const id of ids) {
    const folder = join(profile, 'pets', id);
    mkdirSync(folder, { recursive: true });
    const pet = {
      id,
      displayName: id,
      description: id,
      spritesheetPath: 'spritesheet.webp',
      spriteVersionNumber: 2,
    };
    writeFileSync(join(folder, 'pet.json'), JSON.stringify(pet));
    copyFileSync(
      join(root, 'apps/desktop/assets/default-pet-spritesheet.webp'),
      join(folder, 'spritesheet.webp'),
    );
  }
  const installed = ids.map(id => ({
    id,
    displayName: id,
    description: id,
    builtIn: false,
    installed: true,
  }));
  const preferences = { petPoolEnabled: true, petPoolOrder: ids };
  // Nothing creates the profile folder for this file: it exists because the pets were put below it
  // first.
  writeFileSync(
    join(profile, 'burrowly-state.json'),
    JSON.stringify({ version: 1, preferences, pets: { installed } }),
  );
}

// What is seen

function watchTerminals(terminals: readonly Terminal[], logPath: string) {
  const looks: TrialRecord['looks'] = [];
  const leases: TrialRecord['leases'] = [];
  // Counts characters of the decoded text, not bytes, and stands behind the last whole line that
  // has been read.
  let readTo = 0;
  let isOver = false;

  /** Whose pet it is, only the process tells that has asked for it, as long as it lives. */
  function noteLeases(): void {
    const log = readFileSync(logPath, 'utf8');
    // A line still being written has no line break yet and is left for the next time. Without any
    // break this is 0, and nothing is read.
    const end = log.lastIndexOf('\n') + 1;
    for (const { at, text } of readLines(log.slice(readTo, end))) {
      const [, petId, pid] = /lease +acquired .*actualPetId="(.*?)" clientPid=(\d+)/.exec(text) ?? [];
      // The number is the session's place among the terminals, or -1 when the process runs below
      // none of their shells or has already ended.
      const session = petId ? terminals.findIndex(({ shellPid }) => isBelow(Number(pid), shellPid)) : -1;
      if (petId) leases.push({ at, petId, session });
    }
    readTo = end;
  }

  const watching = (async () => {
    while (!isOver) {
      // Taken before the look, so that the look's own time counts: after one of 90 ms, 160 ms of
      // sleep remain. When a look takes longer than that, the next follows almost at once.
      const next = Date.now() + lookEveryMs;
      const seen = await Promise.all(terminals.map(terminal => terminal.look()));
      // The part is the one the session is in now, which liveThrough writes on the terminal.
      looks.push({
        at: Date.now(),
        sessions: seen.map((look, at) => Object.assign(look, { part: terminals[at]?.part ?? '' })),
      });
      // Done with each look rather than at the end, because a process can be traced to its shell
      // only while it lives.
      noteLeases();
      await sleep(next - Date.now());
    }
  })();
  return {
    async end() {
      isOver = true;
      // Lets the look under way finish, so that the lists no longer change when they are handed
      // over.
      await watching;
      return { looks, leases, shown: readShown(readFileSync(logPath, 'utf8')) };
    },
  };
}

/**
 * The first 24 characters are the time, as in 2000-01-01T00:00:00.000Z. A line that begins
 * otherwise gets NaN, as does the empty one behind the last break.
 */
function readLines(log: string): { at: number; text: string }[] {
  return log.split('\n').map(text => ({ at: Date.parse(text.slice(0, 24)), text }));
}

function readShown(log: string): TrialRecord['shown'] {
  return readLines(log).flatMap(({ at, text }) => {
    // Reads one field of a line, with or without quotes: ` petId="pet-1"` and ` petId=pet-1` both
    // give pet-1. The blank before the name keeps it from matching the end of a longer one, such
    // as actualPetId.
    const read = (name: string) => new RegExp(` ${name}="?(.*?)"?(?: |$)`).exec(text)?.[1];
    const petId = read('petId') ?? '';
    if (/content render begin/.test(text)) {
      // A badge goes before the reaction. Whatever isn't a known reaction, or is missing, counts
      // as idle.
      const reaction = read('badge') ?? read('reaction');
      return [
        {
          at,
          petId,
          reaction: isReaction(reaction) ? reaction : 'idle',
          hasWords: read('hasMessage') === 'true',
        },
      ];
    }
    // A pet that is gone or going shows nothing, so it is recorded as idle without words. Other
    // lines add no entry.
    return /pet\.agent +(?:closed|close requested)/.test(text)
      ? [{ at, petId, reaction: 'idle', hasWords: false }]
      : [];
  });
}

/** Others would wait for a process that tells it. */
function isBelow(pid: number, ancestor: number): boolean {
  try {
    const parent = Number(/^PPid:\s+(\d+)/m.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))?.[1]);
    // Climbs from parent to parent until it meets the ancestor. It stops at process 1, and also
    // where no parent could be read, since NaN is not above 1.
    return pid === ancestor || (parent > 1 && isBelow(parent, ancestor));
  } catch {
    // The process, or one above it, ended in the meantime and its folder in /proc is gone.
    return false;
  }
}
