/** The licences of all that comes with the program, as their authors ask for. */
import { readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { root } from '../setup.mjs';
import { desktop } from './layout';

const fontFolders = ['assets', 'renderer/src/kit/fonts'].map(name => join(desktop, name));
const fontLicence = '-OFL.txt';
/** Where Debian keeps texts that many need. */
const commonLicences = '/usr/share/common-licenses';

type Part = [title: string, licence: string];

/** `packages` are those that lie beside the program. */
export function copyrightText(nodeLicence: string, packages: readonly string[]): string {
  const bundled = JSON.parse(read(join(desktop, 'dist', 'bundled-packages.json'))) as string[];
  const fonts = fontFolders
    .flatMap(folder => readdirSync(folder).map(name => join(folder, name)))
    .filter(path => path.endsWith(fontLicence));
  const parts: Part[] = [
    ['Node.js', nodeLicence],
    ...fonts.map((path): Part => [basename(path, fontLicence), read(path)]),
    ...[...packages, ...bundled].sort().map((name): Part => [name, licenceOf(name)]),
    // Its own package names a file for these that it doesn't have.
    ['WebRTC', read(join(import.meta.dirname, 'webrtc-notices.txt'))],
    ...['dav1d', 'aom'].map((name): Part => [name, licenceInSystem(name)]),
    // Much of the picture library is under the first two, and of WebRTC under the last.
    ...['LGPL-3', 'GPL-3', 'Apache-2.0'].map((name): Part => [name, read(join(commonLicences, name))]),
  ];
  const texts = parts.map(
    ([title, licence]) => `${title}\n${'-'.repeat(title.length)}\n\n${licence.trim()}\n`,
  );
  return ['Burrowly comes with the work of others. These are their licences.\n', ...texts].join('\n\n');
}

/** Packages without a file for it tell in their readme. */
function licenceOf(name: string): string {
  const folder = join(root, 'node_modules', name);
  const files = readdirSync(folder);
  const file = files.find(file => /^licen[cs]e/i.test(file)) ?? files.find(file => /^readme/i.test(file));
  if (!file) throw new Error(`${name} comes without a licence.`);
  return read(join(folder, file));
}

/** What the program needs of the system brings these libraries along, and Debian keeps the licence of each. */
function licenceInSystem(name: string): string {
  const texts = '/usr/share/doc';
  const folder = readdirSync(texts).find(entry => entry.replace(/^lib|[\d.]+$/g, '') === name);
  if (!folder) throw new Error(`The system has no licence of ${name}.`);
  return read(join(texts, folder, 'copyright'));
}

const read = (path: string): string => readFileSync(path, 'utf8');
