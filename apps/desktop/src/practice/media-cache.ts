/**
 * Sounds that sessions name by their address. Each is fetched once, kept on the disk, and handed to the pet's page from there,
 * since no page reaches the network.
 */
import { createHash } from 'node:crypto';
import { readdir, readFile, rm, stat, utimes } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { readRegularFile, replaceFileInBackground } from '../files';
import { type Log, messageOf } from '../log';
import type { Platform, SchemeRequest, SchemeResponse } from '../platform';

export interface SessionMedia {
  /** From then on pages get what lies here, and our own sounds do. */
  start(): Promise<void>;
  /** Where the page finds what lies at the address. Nothing is downloaded that is here already. */
  resolveSessionMedia(url: string, pluginId: string, download: DownloadMedia): Promise<string>;
}

/** Goes only where the plugin may go. */
export type DownloadMedia = (url: string, maxBytes: number) => Promise<MediaDownload>;

export interface MediaDownload {
  status: number;
  ok: boolean;
  contentType?: string | undefined;
  body: Uint8Array;
}

export interface SessionMediaDeps {
  log: Log;
  schemes: Platform['schemes'];
  userDataPath: string;
  /** Sounds that come with the program, and the address that each of them has by its name. */
  own: { folder: string; address: string };
  maxCacheBytes?: number;
}

const scheme = 'burrowly-session-media';
const maxFileBytes = 48 * 1024 * 1024;
const contentTypes: Record<string, string> = {
  '.mp3': 'audio/mpeg',
  '.m4a': 'audio/mp4',
  '.ogg': 'audio/ogg',
  '.wav': 'audio/wav',
};
const cacheId = /^[a-f0-9]{64}\.(mp3|m4a|ogg|wav)$/;
const pageAddress = new RegExp(`^${scheme}://media/(${cacheId.source.slice(1, -1)})$`);

export function createSessionMedia(deps: SessionMediaDeps): SessionMedia {
  const { log, own, maxCacheBytes = 1024 * 1024 * 1024 } = deps;
  const folder = join(deps.userDataPath, 'session-media');
  const downloads = new Map<string, Promise<void>>();

  async function fetchSound(
    id: string,
    url: string,
    pluginId: string,
    download: DownloadMedia,
  ): Promise<void> {
    const begun = performance.now();
    const { status, ok, contentType, body } = await download(url, maxFileBytes);
    if (!ok || body.length === 0) throw new Error(`Session media download failed (HTTP ${status}).`);
    if (isWebPage(contentType, body)) throw new Error('Session media must be a sound, not a web page.');
    await replaceFileInBackground(join(folder, id), body);
    log.info('pet.session', 'session media cached', {
      pluginId,
      host: new URL(url).hostname,
      sizeBytes: body.length,
      durationMs: Math.round(performance.now() - begun),
    });
    evict().catch(error =>
      log.warn('pet.session', 'session media eviction failed', { error: messageOf(error) }),
    );
  }

  /** What nobody has heard for the longest time goes first. */
  async function evict(): Promise<void> {
    const files = await Promise.all(
      (await readdir(folder))
        .filter(name => cacheId.test(name))
        .map(async name => ({ name, found: await stat(join(folder, name)).catch(() => undefined) })),
    );
    const kept = files.flatMap(({ name, found }) =>
      found?.isFile() ? [{ name, sizeBytes: found.size, usedAt: found.mtimeMs }] : [],
    );
    kept.sort((a, b) => a.usedAt - b.usedAt);
    let remainingBytes = kept.reduce((sum, { sizeBytes }) => sum + sizeBytes, 0);
    let evicted = 0;
    for (const { name, sizeBytes } of kept) {
      if (remainingBytes <= maxCacheBytes) break;
      await rm(join(folder, name), { force: true }).catch(() => {});
      remainingBytes -= sizeBytes;
      evicted++;
    }
    if (evicted) log.debug('pet.session', 'session media evicted', { evicted, remainingBytes });
  }

  async function answer({ method, url }: SchemeRequest): Promise<SchemeResponse> {
    if (method !== 'GET' && method !== 'HEAD') return { status: 405 };
    const id = pageAddress.exec(url)?.[1];
    const body = id && (await readRegularFile(join(folder, id), () => true).catch(() => undefined));
    if (!body) return { status: 404 };
    return {
      status: 200,
      headers: {
        'Content-Type': contentTypes[extname(id)] as string,
        'Content-Length': String(body.length),
        'Cache-Control': 'private, max-age=3600',
      },
      body,
    };
  }

  async function putOwn(name: string): Promise<void> {
    const path = join(folder, cacheIdFor(own.address + name));
    const sound = await readFile(join(own.folder, name));
    if ((await sizeOf(path)) === sound.length) await touch(path);
    else await replaceFileInBackground(path, sound);
  }

  return {
    async start() {
      deps.schemes.serve(scheme, answer);
      try {
        await Promise.all((await readdir(own.folder)).map(putOwn));
      } catch (error) {
        log.warn('pet.session', 'own sounds are missing', { error: messageOf(error) });
      }
    },

    async resolveSessionMedia(url, pluginId, download) {
      const id = cacheIdFor(url);
      const path = join(folder, id);
      if (await sizeOf(path)) await touch(path);
      else {
        const running =
          downloads.get(id) ??
          fetchSound(id, url, pluginId, download).finally(() => void downloads.delete(id));
        downloads.set(id, running);
        await running;
      }
      return `${scheme}://media/${id}`;
    },
  };
}

/** One address always names one file, and its query counts. */
function cacheIdFor(url: string): string {
  const ending = extname(new URL(url).pathname).toLowerCase();
  if (!Object.hasOwn(contentTypes, ending))
    throw new Error('Session media must be an mp3, m4a, ogg, or wav file.');
  return createHash('sha256').update(url).digest('hex') + ending;
}

/** Some servers say "not found" with a page and status 200. What they call a sound tells nothing: many don't know its type. */
const isWebPage = (contentType: string | undefined, body: Uint8Array) =>
  /html/i.test(contentType ?? '') || /^\s*</.test(Buffer.from(body.subarray(0, 64)).toString());

/** 0 where no file lies. */
const sizeOf = (path: string) =>
  stat(path).then(
    found => (found.isFile() ? found.size : 0),
    () => 0,
  );

/** It was used last now. */
const touch = (path: string) => utimes(path, new Date(), new Date()).catch(() => {});
