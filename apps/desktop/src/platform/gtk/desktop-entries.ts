/** Files by which the desktop knows when to start this program, and for which links. */
import { chmodSync, existsSync, readFileSync, rmSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { isMissing, replaceFile } from '../../files';
import type { ReportFailure } from '../emitter';
import { configFolder, dataFolder } from './folders';

export interface Program {
  name: string;
  /** Starts it as it runs now. */
  command: readonly string[];
  /** Where it keeps what it needs. */
  userData: string;
}

export function getsLaunchedAtLogin(name: string): boolean {
  const entry = readIfThere(autostartFile(name));
  return entry !== '' && !/^(Hidden=true|X-GNOME-Autostart-enabled=false)$/m.test(entry);
}

export function launchAtLogin({ name, command }: Program, enabled: boolean): void {
  const file = autostartFile(name);
  if (enabled) replaceFile(file, desktopEntry(name, commandLine(command)));
  else rmSync(file, { force: true });
}

/** False where the desktop's files can't be written. */
export function openLinksWith(program: Program, scheme: string, report: ReportFailure): boolean {
  const { name, command } = program;
  const { entry, file, type, defaults } = linkFiles(name, scheme);
  try {
    if (isOpenedBySystem(program, type)) {
      // Ours would outlive the package.
      forgetLinks(name, scheme);
      return true;
    }
    const fields = [`TryExec=${command[0]}`, `MimeType=${type};`, 'NoDisplay=true'];
    replaceFile(file, desktopEntry(name, `${commandLine(plainCommand(program))} %u`, ...fields));
    const before = readIfThere(defaults);
    const after = withDefault(before, type, entry);
    if (after !== before) replaceFile(defaults, after);
    return true;
  } catch (error) {
    report(`${scheme}: links are not opened`, error);
    return false;
  }
}

/** For a program whose folder was thrown away while it ran. Afterwards, nobody could tidy up. */
export function forgetLinksIfGone(
  { name, command }: Program,
  schemes: Iterable<string>,
  report: ReportFailure,
): void {
  if (command.every(path => existsSync(path))) return;
  try {
    for (const scheme of schemes) forgetLinks(name, scheme);
  } catch (error) {
    report('the desktop still names a program that has gone', error);
  }
}

function forgetLinks(name: string, scheme: string): void {
  const { entry, file, type, defaults } = linkFiles(name, scheme);
  rmSync(file, { force: true });
  const before = readIfThere(defaults);
  const after = before.replace(`${type}=${entry}\n`, '');
  if (after !== before) replaceFile(defaults, after);
}

function linkFiles(name: string, scheme: string) {
  const entry = `${name.toLowerCase()}-links.desktop`;
  return {
    entry,
    file: join(dataFolder(), 'applications', entry),
    type: `x-scheme-handler/${scheme}`,
    defaults: join(configFolder(), 'mimeapps.list'),
  };
}

/** `xdg-open` understands no quotes. So where a folder's name has blanks, a script stands between. */
function plainCommand({ command, userData }: Program): readonly string[] {
  if (command.every(isPlain)) return command;
  const script = join(userData, 'open-link');
  const words = command.map(word => `'${word.replaceAll("'", "'\\''")}'`);
  replaceFile(script, `#!/bin/sh\nexec ${words.join(' ')} "$@"\n`);
  chmodSync(script, 0o700);
  return [script];
}

/** The package that this program came with has told the whole system already. */
function isOpenedBySystem({ name, command }: Program, type: string): boolean {
  const folders = (process.env.XDG_DATA_DIRS || '/usr/local/share:/usr/share').split(delimiter);
  return folders.some(folder => {
    const entry = readIfThere(join(folder, 'applications', `${name.toLowerCase()}.desktop`));
    return entry.includes(`\nExec=${commandLine(command)} %u\n`) && entry.includes(`\nMimeType=${type};\n`);
  });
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

const commandLine = (words: readonly string[]) => words.map(quoted).join(' ');

const isPlain = (word: string) => /^[^\s"'`\\<>~|&;$*?#()%]+$/.test(word);

/** Quoted for the command, and the backslashes once more for the file. */
const quoted = (word: string) =>
  isPlain(word)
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
