/** Links with which a web page hands over a pet: `burrowly://install?url=…&name=…`. */
import type { PetInstallLinkParseResult } from '../../app';
import { inOneLine } from '../../i18n';

const petInstallLinkScheme = 'burrowly:';
const petInstallLinkHost = 'install';
const petInstallLinkMaxNameLength = 60;
const maxLinkLength = 4096;
const loopbackHosts = ['localhost', '127.0.0.1', '[::1]'];

/** None for whatever is no install link at all. */
export function parsePetInstallLink(value: unknown): PetInstallLinkParseResult | undefined {
  if (typeof value !== 'string' || !URL.canParse(value)) return undefined;
  const url = new URL(value);
  if (url.protocol !== petInstallLinkScheme || url.hostname !== petInstallLinkHost) return undefined;
  try {
    return { ok: true, link: readLink(value, url) };
  } catch (error) {
    return { ok: false, reason: (error as Error).message };
  }
}

export function findPetInstallLink(args: readonly string[]): PetInstallLinkParseResult | undefined {
  return args.map(parsePetInstallLink).find(result => result !== undefined);
}

/** Throws a sentence for the user. */
export function assertPetInstallZipUrl(text: string): void {
  readZipUrl(text);
}

function readLink(text: string, url: URL) {
  if (text.length > maxLinkLength) throw new Error('The install link is too long.');
  if (!['', '/'].includes(url.pathname) || url.username || url.password || url.port)
    throw new Error('The install link is not in a supported format.');
  const zipUrl = url.searchParams.get('url');
  if (!zipUrl) throw new Error('The install link does not include a pet download URL.');
  const { href, host } = readZipUrl(zipUrl);
  const name = normalizeName(url.searchParams.get('name') ?? '');
  return { zipUrl: href, zipHost: host, ...(name && { name }) };
}

function readZipUrl(text: string): URL {
  if (!URL.canParse(text)) throw new Error('The pet download URL is not valid.');
  const url = new URL(text);
  if (url.username || url.password) throw new Error('The pet download URL cannot include credentials.');
  const isLocal = url.protocol === 'http:' && loopbackHosts.includes(url.hostname);
  if (url.protocol !== 'https:' && !isLocal) throw new Error('The pet download URL must use https.');
  return url;
}

/** One short line that stays inside its quotation marks and can't turn the question round, whatever the page wrote. */
function normalizeName(name: string): string {
  const line = inOneLine(
    name.replace(/["\u00ab\u00bb\u201c-\u201f\u2033\u2036\u275d\u275e\u301d-\u301f\uff02]/g, ''),
  );
  return [...line].slice(0, petInstallLinkMaxNameLength).join('').trimEnd();
}
