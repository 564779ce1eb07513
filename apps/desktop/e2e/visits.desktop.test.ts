import assert from 'node:assert/strict';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import type { VisitState } from '../protocol/visits';
import { freePort } from '../src/network/testing';
import { until, xdotool } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome } from './program';

const home = createHome();
after(() => home.remove());

async function startMachine(name: string, environment: Record<string, string>) {
  const session = join(home.path, name);
  const own = {
    BURROWLY_CAPTURE_SESSION_DIR: session,
    BURROWLY_LAN_HOSTNAME: name,
    BURROWLY_LAN_TOKEN: 'two desks',
    BURROWLY_LAN_HASTE: '5',
    ...environment,
  };
  Object.assign(process.env, own);
  const program = home.launch();
  for (const key of Object.keys(own)) delete process.env[key];
  await program.says('Burrowly desktop shell ready.');
  const ask = (method: string, params = {}) => askCaptureSession(session, method, params);
  const hasPet = async () => {
    const { result } = await ask('status');
    return (result as { petVisible: boolean }).petVisible;
  };
  return { ask, hasPet };
}

/** False where some window closed while the pet's was looked for. */
function movePet(x: number): boolean {
  try {
    xdotool('search', '--onlyvisible', '--name', '^Burrowly — Default Pet$', 'windowmove', `${x}`, '300');
    return true;
  } catch {
    return false;
  }
}

test('a pet that is taken to the edge of one screen runs over to the other program', async () => {
  const BURROWLY_LAN_PORT = `${await freePort()}`;
  const ann = await startMachine('ann', { BURROWLY_LAN_PORT, BURROWLY_LAN_MODE: 'server' });
  const bob = await startMachine('bob', { BURROWLY_LAN_PORT, BURROWLY_LAN_MODE: 'client' });
  await until(async () => (await ann.hasPet()) && !(await bob.hasPet()));

  // It leaves only after it has been seen away from the edge. While it still comes in, it can't be moved.
  let patienceMs = 500;
  await until(async () => {
    movePet(700);
    // The program tells the server of it once the pet has stood still. On a busy machine that takes longer.
    patienceMs *= 2;
    await sleep(patienceMs);
    const headers = { 'x-burrowly-lan-token': 'two desks' };
    const answer = await fetch(`http://127.0.0.1:${BURROWLY_LAN_PORT}/status`, { headers });
    const { clients } = (await answer.json()) as VisitState;
    return clients.find(({ host }) => host === 'ann')?.position?.x === 700;
  });
  await until(() => movePet(1580));
  await until(bob.hasPet);
  await until(async () => !(await ann.hasPet()));
  const { result } = await ann.ask('pet.react', { reaction: 'working' });
  assert.deepEqual(result, { shown: false });
});
