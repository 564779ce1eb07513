/** Serves a folder as the teams service does, for trials and tests. */
import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { createCheckIns } from './check-ins';
import { createContent } from './content';
import { createEnrollment, type Enrollment } from './enrollment';
import { type Answer, type Asked, type Routes, refuse } from './http';
import { readOrganization, readOrganizationFile, readPack } from './pack';
import { openRecords } from './records';

export type { Answer, Asked } from './http';
export { refuse } from './http';

export interface TeamsServerOptions {
  /** `organization.json`, and a folder for each pet and plugin. All is read at each request. */
  folder: string;
  /** Any free one when left out. */
  port?: number;
  /** Where the next start finds revision, invitations and devices. */
  recordsPath?: string;
  onJoined?(displayName: string): void;
}

export interface TeamsServer extends Pick<Enrollment, 'invite' | 'withdraw'> {
  /** What `BURROWLY_TEAMS_API_URL` shall hold. */
  origin: string;
  /** In the order in which they came. */
  requests: Asked[];
  /**
   * For tests, stands between a question and its answer: whoever never asks for the answer refuses the question, and
   * whoever has it may delay it, cut it off or spoil it.
   */
  interfere?: ((asked: Asked, answer: () => Promise<Answer>) => Answer | Promise<Answer>) | undefined;
  close(): Promise<void>;
}

export async function startTeamsServer(options: TeamsServerOptions): Promise<TeamsServer> {
  const { folder, port = 0, recordsPath, onJoined } = options;
  const store = openRecords(recordsPath);
  const enrollment = createEnrollment({ store, readOrganization: () => readOrganization(folder), onJoined });
  const routes: Routes = {
    ...enrollment.routes,
    ...createContent(store, () => readPack(folder)),
    ...createCheckIns(store, () => readOrganizationFile(folder)),
  };

  async function answer(asked: Asked): Promise<Answer> {
    const { route, credential } = asked;
    const mayAsk =
      !route.includes(' /v1/device') ||
      store.records.devices.some(device => device.credential === credential);
    if (!mayAsk) return refuse(401, 'unknown_device');
    return routes[route]?.(asked) ?? readElsewhere(folder, route);
  }

  const server = createServer(async (request, response) => {
    try {
      const asked = await read(request);
      teams.requests.push(asked);
      const reply = () => answer(asked);
      send(response, await (teams.interfere?.(asked, reply) ?? reply()));
    } catch (error) {
      // Somebody is editing the folder.
      console.error(String(error));
      send(response, refuse(500, 'unreadable'));
    }
  });
  await new Promise<void>((listening, failed) =>
    server.once('error', failed).listen(port, '127.0.0.1', listening),
  );
  const teams: TeamsServer = {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    requests: [],
    invite: enrollment.invite,
    withdraw: enrollment.withdraw,
    close() {
      server.closeAllConnections();
      return new Promise<void>(closed => server.close(() => closed()));
    },
  };
  return teams;
}

async function read(request: IncomingMessage): Promise<Asked> {
  const { method, url = '/', headers } = request;
  const { pathname, searchParams } = new URL(url, 'http://teams');
  const [, id = ''] = /^\/v1\/.*(?:intents|artifacts)\/([^/]+)/.exec(pathname) ?? [];
  const sent = await text(request);
  return {
    route: `${method} ${id ? pathname.replace(`/${id}`, '/ID') : pathname}`,
    id,
    query: searchParams,
    headers,
    credential: headers.authorization?.replace('Bearer ', ''),
    body: sent && JSON.parse(sent),
  };
}

function send(response: ServerResponse, { status, headers, content, breaksAfter }: Answer): void {
  const bytes = Buffer.isBuffer(content) ? content : Buffer.from(content ? JSON.stringify(content) : '');
  response.writeHead(status, {
    'content-type': Buffer.isBuffer(content) ? 'application/octet-stream' : 'application/json',
    // Tests may have set the clock, by which a connection that is kept would end, too.
    date: new Date().toUTCString(),
    connection: 'close',
    ...(status !== 304 && { 'content-length': bytes.length }),
    ...headers,
  });
  if (breaksAfter === undefined) response.end(bytes);
  else response.write(bytes.subarray(0, breaksAfter), () => response.destroy());
}

/**
 * What the organization's plugins find on the network, for whom `BURROWLY_INTERNET_URL` leads here: the path begins with
 * the host.
 */
async function readElsewhere(folder: string, route: string): Promise<Answer> {
  const [, host, path] = /^GET \/([^/]+\.example)\/([\w./-]+)$/.exec(route) ?? [];
  if (!host || !path) return refuse(404, 'not_found');
  return { status: 200, content: JSON.parse(await readFile(join(folder, 'internet', host, path), 'utf8')) };
}
