/** Types, lint, formatting and import directions, side by side; prints only what is wrong. */
import { spawn } from 'node:child_process';
import { existsSync, readdirSync } from 'node:fs';
import { join, relative } from 'node:path';
import { brokenImports } from './import-rules';
import { root } from './setup.mjs';

/**
 * Paths are relative to the root, and those that don't exist are dropped, so a package without a
 * `tsconfig.json` is passed over.
 */
const projects = [
  'tsconfig.json',
  'apps/desktop/tsconfig.json',
  'apps/desktop/tsconfig.tests.json',
  'apps/desktop/protocol/tsconfig.json',
  'apps/desktop/windows/tsconfig.json',
  'apps/desktop/pages/tsconfig.json',
  'apps/desktop/renderer/tsconfig.json',
  'plugins/official/tsconfig.json',
  ...packageProjects(),
].filter(path => existsSync(join(root, path)));

/** A file belongs to several projects, and each would tell its mistakes again. */
const told = new Set<string>();
/**
 * A tool that finds mistakes resolves to false instead of rejecting, so the others still run to
 * their end and print theirs.
 */
const results = await Promise.all([
  ...projects.map(project => quietly('npx', ['tsc', '-p', project])),
  quietly('npx', ['biome', 'check', '--error-on-warnings', '--max-diagnostics=50', '.']),
]);

/**
 * Runs here in this process, after the tools, and is reported even if they failed.
 */
const broken = brokenImports();
for (const { from, to, rule } of broken) console.error(`${relative(root, from)} imports ${to}: ${rule}`);
process.exit(results.every(Boolean) && broken.length === 0 ? 0 : 1);

function packageProjects(): string[] {
  const packages = join(root, 'packages');
  if (!existsSync(packages)) return [];
  return readdirSync(packages).map(name => `packages/${name}/tsconfig.json`);
}

/**
 * Resolves to whether the tool is content. Its output is held back until it closes, so that
 * findings of tools running side by side don't mix, and a successful run prints nothing.
 */
function quietly(program: string, args: string[]): Promise<boolean> {
  return new Promise(resolve => {
    const child = spawn(program, args, { cwd: root, stdio: ['ignore', 'pipe', 'pipe'] });
    const lines: Buffer[] = [];
    child.stdout.on('data', chunk => lines.push(chunk));
    child.stderr.on('data', chunk => lines.push(chunk));
    child.on('close', code => {
      // A project without any file yet is no fault.
      const text = Buffer.concat(lines).toString().trimEnd();
      const empty = text.includes('TS18003');
      // Splits only before a line that isn't indented, so a finding keeps its indented details:
      // `a.ts: error` followed by `  Type …` is one entry, not two.
      if (code !== 0 && !empty) text.split(/\n(?=\S)/).forEach(tellOnce);
      resolve(code === 0 || empty);
    });
  });
}

/**
 * Compares the whole text, so the same mistake with different details is told again.
 */
function tellOnce(finding: string): void {
  if (!told.has(finding)) console.error(finding);
  told.add(finding);
}
