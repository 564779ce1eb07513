/**
 * What it costs an agent to reach its pet, and what it costs the pets. This process is the desktop program with a real
 * pet; its clients run in another one, as they do in life.
 */
import { fork } from 'node:child_process';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createAgents } from '../src/agents';
import { createDefaultPet } from '../src/default-pet';
import { createPets } from './pets';

const stepMs = 16;

const pets = await createPets();
const openExternalUrl = async () => {};
const defaultPet = createDefaultPet({ ...pets, openExternalUrl, refreshTrayMenu() {} });
const refuse = () => Promise.reject(new Error('nothing is installed here'));
const agents = createAgents({
  ...pets,
  defaultPet,
  openExternalUrl,
  installs: {
    installPet: refuse,
    installPetFromFolderWithResult: refuse,
    installPetFromZipFileWithResult: refuse,
  },
});
defaultPet.showDefaultPet();
await agents.startLocalIpcServer();
/** The baseline: the same kind of socket in the same process, with nothing behind it. */
const echo = join(process.env.XDG_RUNTIME_DIR ?? tmpdir(), 'echo.sock');
createServer(socket => socket.on('data', data => socket.end(data))).listen(echo);

/** How many steps of a moving pet would come so late that a frame shows its old place, in per cent. */
function watchSteps(): () => string {
  let steps = 0;
  let late = 0;
  let due = performance.now() + stepMs;
  const timer = setInterval(() => {
    const now = performance.now();
    steps++;
    if (now - due > stepMs) late++;
    due = now + stepMs;
  }, stepMs);
  return () => {
    clearInterval(timer);
    return `${((late / steps) * 100).toFixed(0)} %`;
  };
}

const clients = fork(new URL('agent-clients.ts', import.meta.url), [echo], { execArgv: ['--import', 'tsx'] });
let endWatch = watchSteps();
clients.on('message', () => {
  clients.send(endWatch());
  endWatch = watchSteps();
});
clients.on('exit', () => {
  agents.stopLocalIpcServer();
  pets.end();
});
