/**
 * Who may import whom. Host domains meet only at their doors (`<domain>/index.ts`, for tests also `testing.ts`) and
 * import only downwards, pages and windows know only the protocol, the protocol knows nobody, and nobody imports the
 * start-up file.
 */
import { readFileSync } from 'node:fs';
import { dirname, join, relative, sep } from 'node:path';
import { filesBelow } from './find-tests';
import { root } from './setup.mjs';

/** Host domains from the ground up. A domain imports only those before it and gets the rest handed in. */
const floors = [
  'log',
  'files',
  'network',
  'platform',
  'wayland',
  'secrets',
  'i18n',
  'pets',
  'app',
  'motion',
  'pet-window',
  'default-pet',
  'practice',
  'agents',
  'installs',
  'integrations',
  'providers',
  'voice',
  'plugins',
  'teams',
  'check-ins',
  'assistant',
  'talk',
  'visits',
  'remote-control',
  'control-center',
  'capture',
];

/** The words that the desktop program shares with the programs that talk to it. */
const clientVocabulary = '@burrowly/client/protocol';

export type BrokenImport = { from: string; to: string; rule: string };

const desktop = join(root, 'apps/desktop');
const importPattern =
  /(?:^|\n)\s*(?:import|export)\b(\s+type\b)?[^'";]*?from\s*'([^']+)'|\bimport\(\s*'([^']+)'\s*\)|(?:^|\n)import\s+'([^']+)'/g;

export function brokenImports(): BrokenImport[] {
  return filesBelow(desktop)
    .filter(path => /\.tsx?$/.test(path) && !path.endsWith('.d.ts'))
    .flatMap(from =>
      importsOf(from).flatMap(({ to, onlyTypes }) => {
        const rule = brokenRule(from, to, onlyTypes);
        return rule ? [{ from, to, rule }] : [];
      }),
    );
}

function importsOf(path: string): { to: string; onlyTypes: boolean }[] {
  return [...readFileSync(path, 'utf8').matchAll(importPattern)].map(match => ({
    to: (match[2] ?? match[3] ?? match[4]) as string,
    onlyTypes: match[1] !== undefined,
  }));
}

function brokenRule(from: string, to: string, onlyTypes: boolean): string | undefined {
  const [room, domain] = relative(desktop, from).split(sep) as [string, string | undefined];
  const isTest = /(\.test\.tsx?|[\\/]testing\.ts|[\\/]test-[\w-]+\.ts)$/.test(from);
  if (!to.startsWith('.')) {
    if (room === 'protocol' && to !== clientVocabulary && !isTest)
      return 'the protocol imports nothing from outside';
    if (to.startsWith('node:') && ['pages', 'renderer', 'windows'].includes(room) && !isTest)
      return 'only the host runs on Node';
    return undefined;
  }
  const [targetRoom, targetDomain, ...inner] = relative(desktop, join(dirname(from), to)).split(sep) as [
    string,
    ...string[],
  ];
  // Pictures and fonts are everybody's.
  if (targetRoom === 'assets') return undefined;
  if (room === 'protocol' && targetRoom !== 'protocol') return 'the protocol imports neither side';
  if (['pages', 'windows'].includes(room) && targetRoom !== room && targetRoom !== 'protocol' && !isTest)
    return `${room} import only the protocol`;
  // The message keys: a text that no catalog has shall fail the renderer's build too.
  if (room === 'renderer' && onlyTypes && targetRoom === 'src' && targetDomain === 'i18n' && !inner.length)
    return undefined;
  if (room === 'renderer' && targetRoom !== 'renderer' && targetRoom !== 'protocol' && !isTest)
    return 'the renderer imports only the protocol';
  if (room !== 'src' || targetRoom !== 'src') return undefined;
  if (targetDomain === 'main' && domain !== 'bootstrap.ts') return 'nobody imports the start-up file';
  const isDoor =
    inner.length === 0 ||
    (inner.length === 1 && (inner[0] === 'index' || (isTest && inner[0] === 'testing')));
  if (domain && !domain.endsWith('.ts') && !floors.includes(domain))
    return `${domain} has no place among the floors yet`;
  if (domain && floors.includes(domain) && floors.indexOf(targetDomain ?? '') > floors.indexOf(domain))
    return `${domain} stands below ${targetDomain}; take the operation as a dependency`;
  if (targetDomain !== domain && !isDoor) return `import ${targetDomain} through its door`;
  return undefined;
}
