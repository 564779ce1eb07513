/** Packs the program's folder for Debian and what descends from it, with all by which a desktop knows a program. */
import { execFileSync } from 'node:child_process';
import { cpSync, mkdirSync, renameSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import sharp from 'sharp';
import manifest from '../../apps/desktop/package.json';
import { websiteUrl } from '../../apps/desktop/src/app/addresses';
import { description } from '../../package.json';
import { cjkFont, emojiFont } from '../fonts.mjs';
import { run, runtimePackages } from '../setup.mjs';
import { debianPackage, desktop, packageOutput, programFolder } from './layout';

const sources = join(import.meta.dirname, 'debian');
/** Beside what the program needs wherever it runs from. */
const systemPackages = [
  // For the carried Node.js.
  'libc6 (>= 2.28)',
  'libstdc++6',
  'default-dbus-session-bus | dbus-session-bus',
  'xdg-utils',
  // Tells browsers who opens our links.
  'desktop-file-utils',
];

const iconSizes = [32, 48, 64, 128, 256, 512];

export async function makeDebianPackage(): Promise<void> {
  const tree = join(packageOutput, 'debian');
  // Makes the folder above a path, but not the path itself. So `cp` creates `usr/lib/burrowly`
  // anew instead of copying into a folder that exists.
  const place = (...names: string[]): string => {
    const path = join(tree, ...names);
    mkdirSync(join(path, '..'), { recursive: true });
    return path;
  };

  // Links to the same files: they are large.
  run(['cp', '-al', programFolder, place('usr', 'lib', 'burrowly')]);
  // Moves only the name in this tree; the program's folder keeps its own link to the file.
  renameSync(
    place('usr', 'lib', 'burrowly', 'copyright'),
    place('usr', 'share', 'doc', 'burrowly', 'copyright'),
  );
  cpSync(join(sources, 'apparmor'), place('usr', 'lib', 'burrowly', 'apparmor'));
  // The target counts from `usr/bin`, so the link holds wherever the tree lies and once it is
  // installed.
  symlinkSync('../lib/burrowly/burrowly', place('usr', 'bin', 'burrowly'));
  cpSync(join(sources, 'burrowly.desktop'), place('usr', 'share', 'applications', 'burrowly.desktop'));
  for (const size of iconSizes)
    await sharp(join(desktop, 'assets', 'app-icon.png'))
      .resize(size)
      .toFile(place('usr', 'share', 'icons', 'hicolor', `${size}x${size}`, 'apps', 'burrowly.png'));

  for (const script of ['postinst', 'prerm']) cpSync(join(sources, script), place('DEBIAN', script));
  // Comes after everything under `usr`, because `control` measures that folder.
  writeFileSync(place('DEBIAN', 'control'), control(tree));
  // The capital X lets only folders and files be started that somebody could start before: 0700
  // becomes 0755, 0600 becomes 0644. Linked files share their mode with the program's folder, so
  // it changes there too.
  run(['chmod', '-R', 'u=rwX,go=rX', tree]);
  run(['dpkg-deb', '--root-owner-group', '-Zxz', '--build', tree, debianPackage]);
  rmSync(tree, { recursive: true });
}

function control(tree: string): string {
  // `du` prints the size, a tab and the path; only the size is kept, in the kilobytes that the
  // field counts in.
  const kilobytes = execFileSync('du', ['-sk', join(tree, 'usr')], { encoding: 'utf8' }).split('\t')[0];
  const fields = {
    Package: 'burrowly',
    Version: manifest.version,
    Architecture: 'amd64',
    Maintainer: `Burrowly <packages@${new URL(websiteUrl).host}>`,
    'Installed-Size': kilobytes,
    Depends: [...systemPackages, ...runtimePackages].join(', '),
    Recommends: emojiFont.debianPackage,
    Suggests: cjkFont.debianPackage,
    Section: 'utils',
    Priority: 'optional',
    Homepage: websiteUrl,
    Description: `${description}
 They talk, remind you and keep you company, and plugins teach them more.`,
  };
  // Fields keep the order above. The description's second line begins with a space, which marks it
  // as a continuation; without it, it would be read as a new field.
  return Object.entries(fields)
    .map(([name, value]) => `${name}: ${value}\n`)
    .join('');
}
