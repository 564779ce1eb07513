/** The whole domain, reached as agents on other machines do: over TCP, from addresses of the loopback range. */
import { readFileSync, rmSync } from 'node:fs';
import { connect, type Socket } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import type { TestContext } from 'node:test';
import type { RemoteStatusSnapshot } from '@burrowly/client/protocol';
import { newFolder } from '../files/testing';
import { createTestLog } from '../log/testing';
import { freePort } from '../network/testing';
import { createRemoteControl } from './remote-control';
import type { RemoteControlServiceOptions } from './service';

export const address = '127.0.0.1';
export const status: RemoteStatusSnapshot = {
  ok: true,
  appRunning: true,
  protocolVersion: 1,
  defaultPet: { id: 'builtin', builtIn: true, broken: false },
  paused: false,
  defaultPetVisible: true,
  openDefaultPetOnLaunch: true,
  speechBubblesEnabled: true,
};

type World = Partial<RemoteControlServiceOptions>;

export function createWorld(t: TestContext, options: World = {}) {
  const folder = newFolder('remote');
  const statePath = join(folder, 'burrowly-remote-control.json');
  const { log, lines } = createTestLog();
  // One row per call, such as `['react', reaction]` or `['say', message, reaction]`.
  const shown: unknown[][] = [];
  /** By whom each was asked for. */
  const speakers: unknown[] = [];
  const show =
    (what: string) =>
    (...given: unknown[]) => {
      // Both pet methods take the speaker last. `pop` removes it before the row is built, so a
      // message without a reaction is recorded as `['say', message, undefined]`.
      speakers.push(given.pop());
      shown.push([what, ...given]);
      return { shown: true };
    };
  // May be called more than once: each call creates a new service on the same state file, as a
  // restart of the program would.
  const start = () => {
    const remote = createRemoteControl({
      statePath,
      log,
      defaultPet: { applyExternalPetReaction: show('react'), applyExternalPetSay: show('say') },
      ...options,
    });
    remote.initializeRemoteControlService({ getStatusSnapshot: () => status });
    t.after(remote.stopRemoteControlService);
    // Both objects have a `start`; the service's is kept because it is spread last.
    return { ...remote, ...remote.getRemoteControlService() };
  };
  t.after(() => rmSync(folder, { recursive: true }));
  return { folder, statePath, shown, speakers, lines, start, read: () => readFileSync(statePath, 'utf8') };
}

/** Listens, with one client that may do everything. */
export async function startPaired(t: TestContext, options: World = {}, scopes = ['status', 'react', 'say']) {
  const world = createWorld(t, options);
  const service = world.start();
  const port = await freePort();
  // `world.start` only creates the service. This call is what opens the listener.
  await service.configure({ enabled: true, address, port });
  const { clientId, token } = service.pairClient('CI', scopes);
  // `ask` spreads its request over these fields. One set to `undefined` is dropped by
  // `JSON.stringify`, so a test can remove a field as well as change it.
  const envelope = { id: 'a', protocol: 'burrowly-remote', version: 1, token };
  // The line goes out as it is, so the caller has to add the newline, which `ask` does itself.
  const send = (line: string, from?: string) => exchange(port, line, from);
  return {
    ...world,
    service,
    port,
    clientId,
    token,
    send,
    /** `request` completes the envelope, or breaks it. */
    ask: async (request: object) =>
      JSON.parse(await send(`${JSON.stringify({ ...envelope, ...request })}\n`)),
  };
}

/**
 * Without a handler, an `error` event would be thrown and end the test run; here a refused
 * connection just closes the socket.
 */
export const open = (port: number, localAddress = address): Socket =>
  connect({ port, host: address, localAddress }).on('error', () => {});

export function exchange(port: number, line: string, from?: string): Promise<string> {
  const socket = open(port, from);
  // Node holds the data back until the connection is made, so there is no need to wait for it.
  socket.write(line);
  // Collects until the other side ends the connection. A connection that fails gives an empty
  // string, on which the `JSON.parse` in `ask` throws.
  return text(socket).catch(() => '');
}
