import assert from 'node:assert/strict';
import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { join } from 'node:path';
import { after, test } from 'node:test';
import type { LanState } from '../protocol/lan';
import { until, xdotool } from '../src/platform/gtk/test-rig';
import { askCaptureSession, createHome } from './program';

const home = createHome();
after(() => home.remove());

async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  server.close();
  return port;
}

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

test('a pet that is taken to the edge of one screen runs over to the other program', async () => {
  const BURROWLY_LAN_PORT = `${await freePort()}`;
  const ann = await startMachine('ann', { BURROWLY_LAN_PORT, BURROWLY_LAN_MODE: 'server' });
  const bob = await startMachine('bob', { BURROWLY_LAN_PORT, BURROWLY_LAN_MODE: 'client' });
  await until(async () => (await ann.hasPet()) && !(await bob.hasPet()));

  // It leaves only after it has been seen away from the edge.
  const move = ['search', '--onlyvisible', '--name', '^Burrowly — Default Pet$', 'windowmove'];
  xdotool(...move, '700', '300');
  await until(async () => {
    const headers = { 'x-burrowly-lan-token': 'two desks' };
    const answer = await fetch(`http://127.0.0.1:${BURROWLY_LAN_PORT}/status`, { headers });
    const { clients } = (await answer.json()) as LanState;
    return clients.find(({ host }) => host === 'ann')?.position?.x === 700;
  });
  xdotool(...move, '1580', '300');
  await until(bob.hasPet);
  await until(async () => !(await ann.hasPet()));
  const { result } = await ann.ask('pet.react', { reaction: 'working' });
  assert.deepEqual(result, { shown: false });
});
