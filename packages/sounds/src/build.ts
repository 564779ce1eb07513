/** `npm run sounds`: makes every sound of the product anew, the same to the last byte. */
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { createOggEncoder } from 'wasm-media-encoders';
import { exhale, inhale } from './breath';
import { rain } from './rain';
import { shore } from './shore';
import { type Signal, sampleRate } from './signal';

const repository = join(import.meta.dirname, '../../..');
const loops = 'apps/desktop/assets/sounds';
const cues = 'plugins/official/calm-corner/sounds';

await save(`${loops}/rain.ogg`, rain());
await save(`${loops}/shore.ogg`, shore());
await save(`${cues}/inhale.ogg`, [inhale()]);
await save(`${cues}/exhale.ogg`, [exhale()]);

async function save(path: string, sides: Signal[]): Promise<void> {
  const encoder = await createOggEncoder();
  encoder.configure({ sampleRate, channels: sides.length as 1 | 2, vbrQuality: 3, oggSerialNo: 1 });
  // The encoder writes its next piece over the last one.
  const bytes = Buffer.concat([Buffer.from(encoder.encode(sides)), Buffer.from(encoder.finalize())]);
  const file = join(repository, path);
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, bytes);
  console.log(`${path} ${Math.ceil(bytes.length / 1024)} KiB`);
}
