/** Plays the desktop program for what talks to it. */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TestContext } from 'node:test';

export interface Asked {
  method: string;
  params: Record<string, unknown>;
}

/** A text is the code with which it refuses. */
type Answer = (asked: Asked) => object | string;

const settings = ['BURROWLY_DISCOVERY_FILE', 'BURROWLY_REMOTE_ENDPOINT', 'BURROWLY_REMOTE_TOKEN'];

/** Until the test is over. With `isFar` it is on another machine, which has paired this one. */
export async function startDesktop(
  t: TestContext,
  answer: Answer = () => ({ shown: true }),
  { isFar = false } = {},
) {
  const folder = mkdtempSync(join(tmpdir(), 'burrowly-desktop-'));
  const asked: Asked[] = [];
  const endpoint = join(folder, 'socket');
  const server = createServer(socket => {
    socket.setEncoding('utf8').on('data', line => {
      const { id, method, params } = JSON.parse(String(line));
      asked.push({ method, params });
      const told = answer({ method, params });
      const reply =
        typeof told === 'string'
          ? { ok: false, error: { code: told, message: 'No.' } }
          : { ok: true, result: told };
      socket.end(`${JSON.stringify({ id, ...reply })}\n`);
    });
    socket.on('error', () => {});
  });
  await new Promise<void>(resolve => server.listen(endpoint, resolve));
  const before = { ...process.env };
  for (const name of settings) delete process.env[name];
  process.env.BURROWLY_DISCOVERY_FILE = join(folder, 'ipc.json');
  if (isFar)
    Object.assign(process.env, { BURROWLY_REMOTE_ENDPOINT: endpoint, BURROWLY_REMOTE_TOKEN: 'secret' });
  else
    writeFileSync(join(folder, 'ipc.json'), JSON.stringify({ endpoint, token: 'secret', pid: process.pid }));
  const stop = () => server.close();
  t.after(() => {
    process.env = before;
    stop();
    rmSync(folder, { recursive: true });
  });
  return {
    folder,
    stop,
    asked,
    /** What it was asked since the last look. */
    askedSince: () =>
      asked.splice(0).map(({ method, params }): [string, Asked['params']] => [method, params]),
  };
}
