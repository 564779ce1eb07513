/** What the sources and the build must be like before anybody packs them. */
import assert from 'node:assert/strict';
import { existsSync, readFileSync } from 'node:fs';
import { join, normalize } from 'node:path';
import { allowedReactions, type Reaction } from '../../apps/desktop/protocol/reactions';
import { reactionMessagePools } from '../../apps/desktop/src/i18n';
import { pickReactionMessage } from '../../apps/desktop/src/pets';
import { root } from '../setup.mjs';
import { desktop } from './layout';
import { assertNonEmptyFile, type PackageManifest } from './packaging-contract';
import { walkPackageOutput } from './packaging-output-contract';

/**
 * The optional fields are why the checks below fall back to `{}` or `''`: a missing entry then
 * fails an assertion instead of raising a TypeError.
 */
interface Manifest extends PackageManifest {
  version: string;
  description?: string;
  author?: string;
  scripts?: Record<string, string>;
}

/**
 * The parsed JSON takes on the type `Manifest` unchecked. A missing or malformed file throws here,
 * before any assertion is reached.
 */
export const readManifestIn = (folder: string): Manifest =>
  JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));

/** Those that agents run, or that the program needs to set them up. */
const carriedPackages = ['claude', 'cli', 'cursor', 'mcp', 'opencode', 'pi', 'zed', 'devin', 'agent-events'];

/**
 * Each step throws at its first failed assertion, so a wrong manifest hides whatever the later
 * steps would have found.
 */
export function assertSourceContract(): void {
  assertManifests(readManifestIn(desktop), readManifestIn(root));
  assertSources();
  assertReactionPools(reactionMessagePools);
  assertBuilt();
}

function assertManifests(manifest: Manifest, rootManifest: Manifest): void {
  const { description, author, main, scripts = {}, dependencies = {} } = manifest;
  assert.equal(description, 'Burrowly tray-first desktop companion app.');
  assert.equal(author, 'Burrowly');
  // `normalize` drops a leading `./` and uses the platform's separators, so
  // `./dist/host/bootstrap.js` passes. `String` turns a missing `main` into 'undefined', which
  // fails the comparison instead of throwing in `normalize`.
  assert(
    normalize(String(main)) === join('dist', 'host', 'bootstrap.js'),
    'The desktop program must enter through the early display-backend bootstrap.',
  );
  assert(
    scripts['dev:debug']?.startsWith('BURROWLY_LOG_LEVEL=debug BURROWLY_LOG_CONSOLE=1 npm start'),
    'desktop debug dev script must enable verbose log mirroring.',
  );
  // Cleaning has to come before packing, and the script has to end in `package.ts`, because
  // `package:dir` must be this very command with ` --dir` put after it.
  assert.match(scripts.package ?? '', /clean-package-output\.ts && .*\/package\.ts$/);
  assert.equal(scripts['package:dir'], `${scripts.package} --dir`);
  assert.equal(
    rootManifest.scripts?.['package:desktop:dir'],
    'npm run build && npm run package:dir -w @burrowly/desktop',
  );
  // A package whose own manifest says 4.2.0 must be asked for as `^4.2.0`. Raising one of the two
  // without the other fails here.
  for (const name of carriedPackages)
    assert.equal(
      dependencies[`@burrowly/${name}`],
      `^${readManifestIn(join(root, 'packages', name)).version}`,
    );
  // Looks at direct dependencies alone. A binary for one platform listed there would stop npm from
  // installing on the others.
  assert(
    !('@img/sharp-win32-x64' in dependencies),
    'sharp platform binaries must stay optional transitive deps, not direct host-breaking dependencies.',
  );
}

function assertSources(): void {
  for (const [page, purpose] of [
    ['control-center', "the Control Center's bridge messages"],
    ['pet', 'pet window motion state updates'],
    ['plugin', 'hosting the SDK of script plugins'],
    ['command-form', 'plugin command forms'],
  ] as const)
    assert(
      existsSync(join(desktop, 'pages', page, 'main.ts')),
      `${page} page bridge script must exist for ${purpose}.`,
    );

  const asset = (name: string) => join(desktop, 'assets', name);
  assert(existsSync(asset('tray-icon.png')), 'tray icon must exist for packaging.');
  assert(existsSync(asset('app-icon.icns')), 'app icon must exist for packaging.');
  assert(existsSync(asset('app-icon.ico')), 'Windows app icon must exist for packaging.');
  for (const [name, message] of [
    ['default-pet-spritesheet.webp', 'default pet spritesheet must exist for packaging.'],
    ['default-pet-thumbnail.png', 'default pet thumbnail must exist for Pet Manager preview.'],
    [
      'NotoColorEmoji.ttf',
      'pet windows must bundle an emoji font so fresh Linux installs render plugin emoji icons.',
    ],
  ] as const)
    assertNonEmptyFile(asset(name), message);
  // A list apart from `carriedPackages`: `vscode` has an icon without being carried, while `cli`,
  // `mcp` and `agent-events` are carried and have no icon checked here.
  for (const agent of ['claude', 'cursor', 'opencode', 'pi', 'vscode', 'devin', 'zed'])
    assertSafeBundledSvg(
      asset(`integrations/${agent}.svg`),
      `integration icon must be safe and packaged: ${agent}.svg`,
    );
  // Both a folder and a file are looked for, since an import of `./analytics` could resolve to
  // either.
  const analytics = ['analytics', 'analytics.ts'].map(name => join(desktop, 'src', name));
  assert(!analytics.some(existsSync), 'desktop PostHog analytics module must be removed.');
}

/**
 * This address only names the SVG format and isn't loaded, yet it would trip the search for remote
 * references. It is therefore cut out of the text first.
 */
const svgNamespace = /xmlns="http:\/\/www\.w3\.org\/2000\/svg"/gi;

/**
 * Searches the raw text without parsing it, so a match inside an XML comment fails as well. `<rect
 * onload="x">`, for instance, meets the second pattern: white space, `on` with letters, then an
 * equals sign.
 */
export function assertSafeBundledSvg(path: string, message: string): void {
  assertNonEmptyFile(path, message);
  const text = readFileSync(path, 'utf8');
  for (const [unsafe, reason] of [
    [/<script\b/i, 'script tags are not allowed.'],
    [/\son[a-z]+\s*=/i, 'event attributes are not allowed.'],
    [/\bhref\s*=\s*["'](?:https?|file|javascript):/i, 'external or script hrefs are not allowed.'],
  ] as const)
    assert(!unsafe.test(text), `${message}: ${reason}`);
  assert(
    !/https?:\/\//i.test(text.replace(svgNamespace, '')),
    `${message}: remote references are not allowed.`,
  );
}

/**
 * Goes by `allowedReactions`, so a pool under some other key would not be looked at.
 */
export function assertReactionPools(pools: Readonly<Record<Reaction, readonly string[]>>): void {
  for (const reaction of allowedReactions) {
    const lines = pools[reaction];
    assert(lines.length >= 8, `reaction message pool must include clear variants for: ${reaction}`);
    for (const line of lines) {
      // Only A to Z count: a line that begins with an emoji, a digit or an accented capital is
      // refused.
      assert(/^[A-Z]/.test(line), `reaction message must start uppercase: ${line}`);
      assert(!/[\r\n]/.test(line), `reaction message must be single-line: ${line}`);
      // `length` counts UTF-16 units, so most emoji take two of the 36.
      assert(line.length <= 36, `reaction message must stay bubble-friendly: ${line}`);
    }
  }
  // The picker isn't handed `pools`, so this also requires that the `success` lines passed in
  // begin with the one the picker itself knows.
  assert(
    pickReactionMessage('success', () => 0) === pools.success[0],
    'reaction message picking must be deterministic when random is injected.',
  );
}

/** How its engine and its tools would be told to do without. */
const withoutSandbox = /no-sandbox|WEBKIT_(?:DISABLE|FORCE)_SANDBOX|set_sandbox_enabled\(false\)/;

/**
 * Looks for the build's main files first, so that a forgotten build is reported in plain words
 * before the output folder is walked.
 */
function assertBuilt(): void {
  const assertExists = (path: string, message: string) => assert(existsSync(join(root, path)), message);
  assertExists('tools/packaging/clean-package-output.ts', 'package output cleanup helper must exist.');
  assertExists(
    'apps/desktop/dist/host/main.js',
    'desktop main build output must exist before packaging checks run.',
  );
  assertExists(
    'apps/desktop/dist/host/bootstrap.js',
    'desktop startup bootstrap build output must exist before packaging checks run.',
  );
  for (const name of ['claude', 'client', 'mcp', 'cli', 'opencode', 'agent-events'])
    assertExists(
      `packages/${name}/dist/index.js`,
      `@burrowly/${name}${name === 'opencode' ? ' public export' : ''} must be built before packaging.`,
    );
  const built = walkPackageOutput(join(desktop, 'dist')).filter(path => path.endsWith('.js'));
  // Covers the launcher script beside this file and all built `.js` files. The text is searched as
  // it stands, so even a comment or string that names such a switch fails.
  for (const path of [join(import.meta.dirname, 'burrowly.sh'), ...built])
    assert(
      !withoutSandbox.test(readFileSync(path, 'utf8')),
      `desktop packaging must not turn the web engine's sandbox off: ${path}`,
    );
}
