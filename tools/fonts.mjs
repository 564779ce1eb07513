/**
 * Emoji and Chinese, Japanese and Korean text are boxes where the system has no font for them. The fonts are large, and
 * many people never need them: so they are offered once, or come along with what the program can't do without.
 */
import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { agrees, askRoot, canBecomeRoot, hasCommand, installPackages, root, shownInstall } from './setup.mjs';

/** By the languages that fontconfig knows; emoji count as one. */
export const emojiFont = {
  name: 'emoji',
  languages: ['und-zsye'],
  debianPackage: 'fonts-noto-color-emoji',
  megabytes: 10,
};
export const cjkFont = {
  name: 'Chinese, Japanese and Korean',
  languages: ['zh-cn', 'zh-tw', 'ja', 'ko'],
  debianPackage: 'fonts-noto-cjk',
  megabytes: 57,
};
const fonts = [emojiFont, cjkFont];
const offered = join(root, '.setup', 'fonts-offered');

/** Those that the system lacks, unless somebody has declined them or can't be asked. */
export function fontsToOffer() {
  if (!process.stdin.isTTY || existsSync(offered) || !hasCommand('apt-get')) return [];
  return fonts.filter(({ languages }) => !languages.every(hasFont));
}

/** Where the system lacks nothing else. */
export async function offerFonts(missing) {
  if (missing.length === 0) return;

  const names = missing.map(({ name }) => name).join(', ');
  const megabytes = missing.reduce((sum, font) => sum + font.megabytes, 0);
  const packages = missing.map(({ debianPackage }) => debianPackage);
  const lack = `Your system has no fonts for ${names}: such text shows as boxes.`;
  mkdirSync(dirname(offered), { recursive: true });
  if (!canBecomeRoot) console.log(`${lack} ${askRoot(packages)}`);
  else if (!(await agrees(`${lack} Install them now (${megabytes} MB to load)?`)))
    console.log(`To install them later:\n  ${shownInstall(packages)}`);
  // The program runs without them too.
  else if (!installPackages(packages))
    console.error(`The fonts could not be installed. Burrowly starts without them. ${askRoot(packages)}`);
  writeFileSync(offered, '');
}

/** A system without `fc-list` has no fonts at all. */
const hasFont = language => spawnSync('fc-list', [`:lang=${language}`]).stdout?.length > 0;
