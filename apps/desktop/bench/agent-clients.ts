/** The clients of `agents.bench.ts`. */
import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { connect } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { readDiscoveryFile, request } from '@burrowly/client';

/**
 * The parent passes the path of its echo socket as the only argument when it forks this process.
 */
const echo = String(process.argv[2]);
const { endpoint = '', token = '' } = readDiscoveryFile() ?? {};
/**
 * Built once, so that both sockets get the same bytes and the times differ only by what stands
 * behind them. The newline ends the message.
 */
const reaction = `${JSON.stringify({
  id: 'bench',
  version: 1,
  token,
  method: 'pet.react',
  params: { reaction: 'testing' },
})}\n`;

await compare('one request (aim: at most 3 times the echo)', 2000, {
  'bare echo': () => roundTrip(echo),
  'pet.react': () => roundTrip(endpoint),
});

// Asking also restarts the parent's count. This answer is thrown away, so that the next one covers
// just the three quiet seconds.
await lateSteps();
await sleep(3000);
const calm = await lateSteps();
const begin = performance.now();
const answered = await storm(10_000, 200);
const seconds = ((performance.now() - begin) / 1000).toFixed(1);
console.log(`10,000 requests from 200 clients at once: ${answered} answered in ${seconds} s`);
// This count began with the answer kept in `calm`, so it spans the storm.
console.log(`  steps of moving pets that came late: ${await lateSteps()}, before ${calm}`);

const cli = fileURLToPath(new URL('../../../packages/cli/dist/index.js', import.meta.url));
// `spawnSync` blocks this process until the command has ended. The desktop program lives in the
// parent and can answer meanwhile.
await compare('start of a command (aim: little over Node.js)', 60, {
  'node alone': async () => void spawnSync(process.execPath, ['-e', '0']),
  'burrowly react': async () => void spawnSync(process.execPath, [cli, 'react', 'testing']),
});
// No more counts can be asked for after this. The parent stops its server and its pets once this
// process has exited.
process.disconnect();

/** In turns, so that what else the machine does falls on all. */
async function compare(title: string, rounds: number, actions: Record<string, () => Promise<void>>) {
  const times = new Map(Object.keys(actions).map(name => [name, [] as number[]]));
  for (let round = 0; round < rounds; round++)
    for (const [name, action] of Object.entries(actions)) {
      const begin = performance.now();
      await action();
      times.get(name)?.push(performance.now() - begin);
    }
  console.log(`${title}, median of ${rounds}`);
  for (const [name, taken] of times) {
    // With an even number of rounds this is the upper of the two middle values: index 1000 of
    // 2000.
    const median = taken.sort((a, b) => a - b)[rounds >> 1] as number;
    console.log(`  ${name.padEnd(15)} ${median.toFixed(2).padStart(7)} ms`);
  }
}

async function roundTrip(path: string): Promise<void> {
  const socket = connect({ path });
  socket.write(reaction);
  // The reply is thrown away, but it has to be read: a socket with unread data doesn't get to its
  // end, and `close` would not come. The other side hangs up first; a failed connection makes
  // `once` reject.
  socket.resume();
  await once(socket, 'close');
}

async function storm(requests: number, clients: number): Promise<number> {
  let left = requests;
  let answered = 0;
  const client = async () => {
    // All clients draw from one counter. Nothing is awaited between the test and the decrement, so
    // exactly `requests` are sent, however the clients interleave.
    while (left-- > 0) {
      await request('pet.react', { reaction: 'testing' });
      answered++;
    }
  };
  await Promise.all(Array.from({ length: clients }, client));
  return answered;
}

/** What the program has measured since it was last asked. */
async function lateSteps(): Promise<string> {
  process.send?.('how late?');
  // The listener is in place before the event loop can deliver the answer, since nothing is
  // awaited after sending.
  return (await once(process, 'message'))[0];
}
