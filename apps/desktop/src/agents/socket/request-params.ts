/** What clients may pass to the methods. Each check answers a clean value or refuses with a message for the agent. */
import { extname, isAbsolute } from 'node:path';
import {
  allowedMediaExtensions,
  IpcProtocolError,
  maxMediaDurationMs,
  minMediaDurationMs,
  type Speaker,
} from '@burrowly/client';
import { isRecord } from '../../../protocol/check';
import { isSafePetId } from '../../pets';

/**
 * Tab, newline and escape are in the range, and DEL stands apart. Without a g flag, test() keeps
 * no position between calls, so the checks can share this one pattern.
 */
const controlCharacter = /[\x00-\x1f\x7f]/;

/** Links that would reach into this machine, or travel unencrypted. */
const blockedClickUrlProtocols = [
  'http:',
  'file:',
  'javascript:',
  'data:',
  'vbscript:',
  'blob:',
  'about:',
  'chrome:',
  'ms-appx:',
  'ms-appx-web:',
  'shell:',
  'search-ms:',
  'search:',
  'res:',
];

export function validateInstallPetId(value: unknown): string {
  if (!isSafePetId(value)) throw refused('Invalid pet id.');
  return value;
}

export function validateLeaseId(value: unknown): string {
  if (value === undefined) throw refused('Lease id is required.');
  // The cast holds because undefined, the one input for which the optional check answers
  // undefined, has just been refused.
  return validateOptionalLeaseId(value) as string;
}

export function validateOptionalLeaseId(value: unknown): string | undefined {
  if (value === undefined) return undefined;
  // Nothing is trimmed here, unlike the pet id and the nonce, so ' a ' and 'a' stay two different
  // leases.
  if (typeof value !== 'string' || value === '' || value.length > 120 || /[\0\r\n]/.test(value))
    throw refused('Invalid lease id.');
  return value;
}

export function validateRequestedPetId(value: unknown): string | undefined {
  if (value === undefined) return undefined;
  if (typeof value !== 'string') throw refused('Requested pet id must be a string.');
  const petId = value.trim();
  // The limit counts UTF-8 bytes after trimming: 64 'é' of two bytes each make 128 and pass, 65
  // make 130 and don't.
  if (Buffer.byteLength(petId) > 128 || controlCharacter.test(petId) || /[/\\]/.test(petId))
    throw refused('Requested pet id is outside CLI bounds.');
  // Blank input trims to the empty string and counts as no request, not as an error.
  return petId || undefined;
}

/** A nonce only helps to recognise a returning client, so a useless one is dropped in silence. */
export function validateSessionNonce(value: unknown): string | undefined {
  const nonce = typeof value === 'string' ? value.trim() : '';
  return nonce === '' || nonce.length > 128 || controlCharacter.test(nonce) ? undefined : nonce;
}

/** A useless one is dropped in silence: it only keeps those apart who speak at the same time. */
export function validateSpeaker(value: unknown): Speaker | undefined {
  if (!isRecord(value)) return undefined;
  const { terminal } = value;
  const pid = validateClientPid(value.pid);
  // A new object with the two known keys, so whatever else the client sent goes no further.
  // Terminal 0 passes because its type is tested, not its truth.
  return pid === undefined || typeof terminal !== 'number' ? undefined : { pid, terminal };
}

/**
 * Without the typeof test the comparison would turn '7' into a number and let it pass. NaN fails
 * the comparison by itself.
 */
export const validateClientPid = (value: unknown): number | undefined =>
  typeof value === 'number' && value > 0 ? value : undefined;

export function validateInstallLocalPath(value: unknown): string {
  if (typeof value !== 'string') throw refused('Path must be a string.');
  const path = value.trim();
  if (path === '') throw refused('Path cannot be empty.');
  // Bytes again: '/' and 1024 'é' are 1025 characters but 2049 bytes, one too many.
  if (Buffer.byteLength(path) > 2048) throw refused('Path is too long.');
  if (controlCharacter.test(path)) throw refused('Path contains invalid control characters.');
  // What counts as absolute depends on the system: 'C:\a' is on Windows, but not on Linux or
  // macOS.
  if (!isAbsolute(path)) throw refused('Path must be absolute.');
  return path;
}

export function validateInstallLocalKind(value: unknown): 'zip' | 'folder' {
  if (value !== 'zip' && value !== 'folder') throw refused('Local install kind must be zip or folder.');
  return value;
}

export function validateMediaPath(value: unknown): string {
  const path = validateInstallLocalPath(value);
  // Lower case serves the comparison alone: '/a/B.PNG' is looked up as '.png' and returned with
  // its capitals.
  if (!(allowedMediaExtensions as readonly string[]).includes(extname(path).toLowerCase()))
    throw refused(`Media path extension must be one of: ${allowedMediaExtensions.join(', ')}.`);
  return path;
}

export function validateMediaClickUrl(value: unknown): string | undefined {
  if (value === undefined) return undefined;
  if (typeof value !== 'string') throw refused('Click URL must be a string.');
  const url = value.trim();
  // This has to come before parsing, because the URL parser drops tabs and newlines in silence and
  // would accept a text that differs from the one returned.
  if (url === '' || url.length > 2048 || controlCharacter.test(url) || /\s/.test(url))
    throw refused('Click URL is invalid.');
  if (!URL.canParse(url)) throw refused('Click URL must be an absolute URL.');
  // The parser puts the scheme in lower case and keeps the colon, so 'JavaScript:alert(1)' is
  // found in the list as 'javascript:'. The canParse test above keeps `new URL` from throwing an
  // error of its own.
  if (blockedClickUrlProtocols.includes(new URL(url).protocol))
    throw refused('Click URL scheme is not allowed.');
  return url;
}

export function validateMediaDurationMs(value: unknown): number | undefined {
  if (value === undefined) return undefined;
  // Negated as a whole so that NaN is refused: both comparisons are false for it, and `value < min
  // || value > max` would let it through.
  if (typeof value !== 'number' || !(value >= minMediaDurationMs && value <= maxMediaDurationMs))
    throw refused(
      `Media duration must be a number between ${minMediaDurationMs} and ${maxMediaDurationMs} milliseconds.`,
    );
  return Math.round(value);
}

/**
 * Hands the error back instead of throwing it, so that `throw` stands in each check and TypeScript
 * narrows the type after it.
 */
const refused = (message: string) => new IpcProtocolError('invalid_params', message);
