/** Files by which the desktop knows when to start this program, and for which links. */
import { readFileSync, rmSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { isMissing, replaceFile } from '../../files';
import type { ReportFailure } from '../emitter';
import { configFolder, dataFolder } from './folders';

export function getsLaunchedAtLogin(name: string): boolean {
  const entry = readIfThere(autostartFile(name));
  return entry !== '' && !/^(Hidden=true|X-GNOME-Autostart-enabled=false)$/m.test(entry);
}

export function launchAtLogin(name: string, enabled: boolean): void {
  const file = autostartFile(name);
  if (enabled) replaceFile(file, desktopEntry(name, startCommand()));
  else rmSync(file, { force: true });
}

/** False where the desktop's files can't be written. */
export function openLinksWith(name: string, scheme: string, report: ReportFailure): boolean {
  const entry = `${name.toLowerCase()}-links.desktop`;
  const type = `x-scheme-handler/${scheme}`;
  const fields = [`MimeType=${type};`, 'NoDisplay=true'];
  try {
    replaceFile(
      join(dataFolder(), 'applications', entry),
      desktopEntry(name, `${startCommand()} %u`, ...fields),
    );
    const defaults = join(configFolder(), 'mimeapps.list');
    const before = readIfThere(defaults);
    const after = withDefault(before, type, entry);
    if (after !== before) replaceFile(defaults, after);
    return true;
  } catch (error) {
    report(`${scheme}: links are not opened`, error);
    return false;
  }
}

/** The list of default programs with one of them set, and everything else as it was. */
export function withDefault(list: string, type: string, entry: string): string {
  const header = '[Default Applications]';
  const lines = list === '' ? [] : list.replace(/\n$/, '').split('\n');
  if (!lines.includes(header)) lines.push(header);
  const start = lines.indexOf(header) + 1;
  const next = lines.findIndex((line, at) => at >= start && line.startsWith('['));
  const section = lines.slice(start, next < 0 ? lines.length : next);
  const others = section.filter(line => !line.startsWith(`${type}=`));
  lines.splice(start, section.length, `${type}=${entry}`, ...others);
  return `${lines.join('\n')}\n`;
}

const autostartFile = (name: string) => join(configFolder(), 'autostart', `${name.toLowerCase()}.desktop`);

const desktopEntry = (name: string, command: string, ...fields: string[]) =>
  ['[Desktop Entry]', 'Type=Application', `Name=${name}`, `Exec=${command}`, ...fields, ''].join('\n');

/** Starts this program again as it runs now. */
function startCommand(): string {
  const image = process.env.APPIMAGE;
  const words = image ? [image] : [process.execPath, resolve(process.argv[1] ?? '')];
  return words.map(quoted).join(' ');
}

/**
 * Plain words stay plain, since `xdg-open` can't run a quoted program. Others are quoted for the command, and their
 * backslashes once more for the file.
 */
const quoted = (word: string) =>
  /^[^\s"'`\\<>~|&;$*?#()%]+$/.test(word)
    ? word
    : `"${word
        .replace(/["`$\\]/g, '\\$&')
        .replaceAll('\\', '\\\\')
        .replaceAll('%', '%%')}"`;

function readIfThere(path: string): string {
  try {
    return readFileSync(path, 'utf8');
  } catch (error) {
    if (isMissing(error)) return '';
    throw error;
  }
}
