/** `npm run art`: draws every picture of the product anew. */
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { renderAtlas } from './atlas';
import { atlasFiles } from './atlas-files';
import { renderCourier } from './courier';
import { frame } from './figure';
import { type IconImage, icnsFile, icnsSizes, icoFile } from './icon-files';
import { appIcon, mark } from './icons';
import { orbPicture } from './orb';
import { portrait } from './portrait';
import { image, rasterize } from './render';
import { quillby } from './species/quillby';
import { teamPicture } from './team-picture';
import { wardrobePicture } from './wardrobe-picture';

/**
 * Three folders up from packages/quillby/src, so the script works from any current folder.
 */
const repository = join(import.meta.dirname, '../../..');
const assets = 'apps/desktop/assets';

/**
 * Makes missing folders and overwrites an existing file. The size in the log is rounded up, so
 * 1025 bytes show as 2 KiB.
 */
async function save(path: string, bytes: Buffer): Promise<void> {
  const file = join(repository, path);
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, bytes);
  console.log(`${path} ${Math.ceil(bytes.length / 1024)} KiB`);
}

/**
 * Square pictures need only one number. The sizes must be those that the pixels were drawn with.
 */
const png = (pixels: Buffer, width: number, height = width): Promise<Buffer> =>
  image(pixels, width, height).png({ compressionLevel: 9 }).toBuffer();

/**
 * The images come back in the order of `sizes`, whichever is finished first. The margin is a share
 * of the width, so 0.1 leaves a tenth free on each side.
 */
const iconImages = (sizes: readonly number[], margin: number): Promise<IconImage[]> =>
  Promise.all(sizes.map(async size => ({ size, png: await png(await appIcon(size, margin), size) })));

// One atlas after another, because each holds about 14 MB of raw pixels while its cells are drawn.
// An error ends the script here, and the files saved before it stay as they are.
for (const { path, species, outfit } of atlasFiles) await save(path, await renderAtlas(species, outfit));

const [width, height] = [frame.width * 2, frame.height * 2];
/**
 * The same box as a cell of the atlas, but drawn onto twice as many pixels each way, 384 by 416,
 * rather than enlarged afterwards.
 */
const still = await rasterize(portrait(quillby), { left: 0, top: 0, ...frame }, width, height);
await save(`${assets}/default-pet-thumbnail.png`, await png(still, width, height));

await save(`${assets}/tray-icon.png`, await png(await mark(44), 44));
await save(`${assets}/app-icon.png`, await png(await appIcon(512), 512));
await save(`${assets}/app-icon.ico`, icoFile(await iconImages([16, 24, 32, 48, 64, 128, 256], 0)));
// Icons in the macOS dock keep a tenth of their width free on each side.
await save(`${assets}/app-icon.icns`, icnsFile(await iconImages(icnsSizes, 0.1)));
await save(
  `${assets}/logo.webp`,
  await image(await mark(256), 256, 256)
    .webp({ lossless: true })
    .toBuffer(),
);
// The remaining pictures go straight to `save`, with no encoding step here.
await save(`${assets}/orb.webp`, await orbPicture());
await save(`${assets}/robin.webp`, await renderCourier());
await save('apps/desktop/renderer/whats-new/4.1.0-wardrobe.webp', await wardrobePicture());
await save('apps/desktop/renderer/src/teams/colleagues.webp', await teamPicture());
