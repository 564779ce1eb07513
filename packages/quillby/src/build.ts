/** Draws every picture of the product anew. */
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { packAtlas, renderAtlas } from './atlas';
import { portrait, thumbnail } from './icons';
import { outfits } from './outfits';
import { quillby } from './species/quillby';

const assets = join(import.meta.dirname, '../../../apps/desktop/assets');

async function save(path: string, bytes: Buffer): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, bytes);
  console.log(`${path} ${Math.ceil(bytes.length / 1024)} KiB`);
}

await save(join(assets, 'default-pet-spritesheet.webp'), await packAtlas(await renderAtlas(quillby)));
for (const [id, outfit] of Object.entries(outfits))
  await save(
    join(assets, 'default-pet-outfits', `${id}.webp`),
    await packAtlas(await renderAtlas(quillby, outfit)),
  );
const face = { left: 24, top: 34, side: 144 };
const burrow = `<defs><linearGradient id="sky" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#bfe6c8"/><stop offset="1" stop-color="#6fbf8f"/></linearGradient></defs><rect x="25" y="35" width="142" height="142" rx="34" fill="url(#sky)"/>`;
await save(join(assets, 'default-pet-thumbnail.png'), await thumbnail(quillby, 2));
await save(join(assets, 'tray-icon.png'), await portrait(quillby, 64, face));
await save(join(assets, 'app-icon.png'), await portrait(quillby, 512, face, {}, burrow));
