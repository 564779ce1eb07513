/** Where package managers and version managers put the agents' programs. */
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The session's own search path first, then every folder below that exists now. */
export function buildSearchPath(home: string, environment: NodeJS.ProcessEnv): string {
  const own = (environment.PATH ?? '').split(delimiter).filter(Boolean);
  return [...new Set([...own, ...buildExtraCommandPaths(home, environment)])].join(delimiter);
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
          ...fnmRoots.map(root => join(root, 'aliases', 'default', 'bin')),
        ];
  return folders.filter(existsSync);
}
