/** Where package managers and version managers put the agents' programs. */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { delimiter, dirname, isAbsolute, join } from 'node:path';

/**
 * The session's own search path, then every folder below that exists now. Before them the one in which the command lies: many
 * are scripts for the Node.js that was installed beside them, and fail with an older one.
 */
export function buildSearchPath(command: string, home: string, environment: NodeJS.ProcessEnv): string {
  const session = (environment.PATH ?? '').split(delimiter).filter(Boolean);
  const folders = [...session, ...buildExtraCommandPaths(home, environment)];
  const own = isAbsolute(command)
    ? dirname(command)
    : folders.find(folder => existsSync(join(folder, command)));
  return [...new Set([...(own ? [own] : []), ...folders])].join(delimiter);
}

export function buildExtraCommandPaths(
  home: string,
  environment: NodeJS.ProcessEnv,
  platform = process.platform,
): string[] {
  const inHome = (...names: string[]) => join(home, ...names);
  /** Without a fallback, an unset variable names no folder. */
  const below = (variable: string, fallback: string | undefined, ...names: string[]): string[] => {
    const folder = environment[variable] || fallback;
    return folder ? [join(folder, ...names)] : [];
  };
  const fnmRoots = [
    ...below('FNM_DIR', undefined),
    inHome('.local', 'share', 'fnm'),
    inHome('.fnm'),
    ...(platform === 'darwin' ? [inHome('Library', 'Application Support', 'fnm')] : []),
  ];
  const folders =
    platform === 'win32'
      ? [
          ...[...fnmRoots, ...below('APPDATA', undefined, 'fnm'), inHome('AppData', 'Roaming', 'fnm')].map(
            root => join(root, 'aliases', 'default'),
          ),
          ...below('APPDATA', undefined, 'npm'),
          inHome('AppData', 'Roaming', 'npm'),
        ]
      : [
          ...['/opt/homebrew/bin', '/opt/homebrew/sbin', '/usr/local/bin', '/usr/local/sbin'],
          ...['/usr/bin', '/bin', '/usr/sbin', '/sbin'],
          ...[inHome('bin'), inHome('.local', 'bin'), inHome('.opencode', 'bin')],
          ...below('VOLTA_HOME', inHome('.volta'), 'bin'),
          ...below('BUN_INSTALL', inHome('.bun'), 'bin'),
          ...below('MISE_DATA_DIR', inHome('.local', 'share', 'mise'), 'shims'),
          ...below('ASDF_DATA_DIR', inHome('.asdf'), 'shims'),
          ...below('PNPM_HOME', undefined),
          ...[inHome('.local', 'share', 'pnpm'), inHome('Library', 'pnpm')],
          ...below('NVM_DIR', inHome('.nvm'), 'current', 'bin'),
          ...below('NVM_DIR', inHome('.nvm'), 'versions', 'node').flatMap(findVersions),
          ...fnmRoots.map(root => join(root, 'aliases', 'default', 'bin')),
          ...findNpmPrefix(home, environment).map(prefix => join(prefix, 'bin')),
        ];
  return folders.filter(existsSync);
}

/** Of Node.js, the newest first. "current" is a link that few have. */
function findVersions(folder: string): string[] {
  if (!existsSync(folder)) return [];
  const byNumber = new Intl.Collator('en', { numeric: true });
  return readdirSync(folder)
    .sort((one, other) => byNumber.compare(other, one))
    .map(version => join(folder, version, 'bin'));
}

/** Where `npm install --global` puts programs for people who have told it so. */
function findNpmPrefix(home: string, environment: NodeJS.ProcessEnv): string[] {
  const told = environment.NPM_CONFIG_PREFIX || environment.npm_config_prefix || readNpmPrefix(home);
  return told ? [told.replace(/^~(?=\/|$)|\$\{HOME\}/, () => home)] : [];
}

function readNpmPrefix(home: string): string | undefined {
  try {
    return /^\s*prefix\s*=\s*["']?(.*?)["']?\s*$/m.exec(readFileSync(join(home, '.npmrc'), 'utf8'))?.[1];
  } catch {
    return undefined;
  }
}
