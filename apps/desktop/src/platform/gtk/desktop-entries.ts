/** Files by which the desktop knows when to start this program, and for which links. */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { hostname } from 'node:os';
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
  const { name } = program;
  const { entry, file, type, defaults } = linkFiles(name, scheme);
  try {
    if (isOpenedBySystem(program, type) && !isSharedWithOthers(program)) {
      // Ours would outlive the package.
      forgetLinks(program, scheme);
      return true;
    }
    const fields = [`MimeType=${type};`, 'NoDisplay=true'];
    replaceFile(file, desktopEntry(name, `${commandLine(linkCommand(program))} %u`, ...fields));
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
export function forgetLinksIfGone(program: Program, schemes: Iterable<string>, report: ReportFailure): void {
  if (program.command.every(path => existsSync(path))) return;
  try {
    for (const scheme of schemes) forgetLinks(program, scheme);
  } catch (error) {
    report('the desktop still names a program that has gone', error);
  }
}

function forgetLinks(program: Program, scheme: string): void {
  const { name, userData } = program;
  rmSync(join(commandsFolder(userData), hostname()), { force: true });
  if (isSharedWithOthers(program)) return;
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

/** One entry is for all computers with this home, and each has its program elsewhere. */
const findProgram = `# Opens a link with the Burrowly of this computer. Others with the same home have theirs elsewhere.
read -r computer </proc/sys/kernel/hostname
for place in "$0-on/$computer" "$0-on"/*; do
  [ -r "$place" ] && . "$place"
done
exit 1
`;

const linkScript = (userData: string) => join(userData, 'open-link');
const commandsFolder = (userData: string) => `${linkScript(userData)}-on`;

/** `xdg-open` understands no quotes, so the script also stands between where a folder's name has blanks. */
function linkCommand({ command, userData }: Program): readonly string[] {
  const words = command.map(word => `'${word.replaceAll("'", "'\\''")}'`);
  mkdirSync(commandsFolder(userData), { recursive: true, mode: 0o700 });
  replaceFile(
    join(commandsFolder(userData), hostname()),
    `[ -x ${words[0]} ] && exec ${words.join(' ')} "$@"\n`,
  );
  replaceFile(linkScript(userData), findProgram);
  return ['/bin/sh', linkScript(userData)];
}

function isSharedWithOthers({ userData }: Program): boolean {
  try {
    return readdirSync(commandsFolder(userData)).some(computer => computer !== hostname());
  } catch (error) {
    if (isMissing(error)) return false;
    throw error;
  }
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
