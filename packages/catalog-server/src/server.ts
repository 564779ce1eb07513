/** Serves folders of pets and plugins as the online catalog, for trials and tests. */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type Publications, publishCatalog } from './catalog';

export interface CatalogServerOptions {
  petsFolder: string;
  /** Without it there is no catalog of plugins. */
  pluginsFolder?: string;
  /** Any free one when left out. */
  port?: number;
  pageSize?: number;
}

export interface CatalogServer {
  /** What `BURROWLY_CATALOG_URL` shall hold. */
  origin: string;
  /** Paths in the order in which they were asked for. */
  requests: string[];
  /** Paths that aren't found as long as they stand here, to see what the program makes of it. */
  missing: Set<string>;
  close(): Promise<void>;
}

/** Reads the folders once, at the start. */
export async function startCatalogServer(options: CatalogServerOptions): Promise<CatalogServer> {
  const { petsFolder, pluginsFolder, port = 0, pageSize = 20 } = options;
  const missing = new Set<string>();
  const requests: string[] = [];
  let files: Publications = new Map();
  const server = createServer((request, response) => {
    const { pathname } = new URL(request.url ?? '/', 'http://catalog');
    requests.push(pathname);
    const file = missing.has(pathname) ? undefined : files.get(pathname);
    if (!file) return response.writeHead(404).end();
    response
      .writeHead(200, { 'content-type': file.type, 'content-length': file.bytes.length })
      .end(file.bytes);
  });
  await new Promise<void>((listening, failed) =>
    server.once('error', failed).listen(port, '127.0.0.1', listening),
  );
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const close = () => {
    server.closeAllConnections();
    return new Promise<void>(closed => server.close(() => closed()));
  };
  try {
    files = await publishCatalog({ petsFolder, pluginsFolder, origin, pageSize });
  } catch (error) {
    await close();
    throw error;
  }
  return { origin, requests, missing, close };
}
