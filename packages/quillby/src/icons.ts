/** Small pictures of the character: thumbnail, tray and application icon. */
import sharp from 'sharp';
import { assemble, frame, posture, type Species, stand } from './figure';
import { drawing } from './paint';
import { atRest, type Pose } from './pose';

type Crop = { left: number; top: number; side: number };

const finer = 4;

/** The figure alone in a square, shown `size` pixels wide. */
export function portrait(
  species: Species,
  size: number,
  crop: Crop,
  pose: Partial<Pose> = {},
  behind = '',
): Promise<Buffer> {
  const held = { ...atRest, ...pose };
  const markup = drawing(
    assemble(Object.values(species.parts), stand(species, held)),
    species.contour,
    posture(species.build, held),
  );
  const box = `${crop.left} ${crop.top} ${crop.side} ${crop.side}`;
  return scaledDown(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${size * finer}" height="${size * finer}" viewBox="${box}">${behind}${markup}</svg>`,
    size,
    size,
  );
}

export function thumbnail(species: Species, scale: number): Promise<Buffer> {
  const markup = drawing(
    assemble(Object.values(species.parts), stand(species, atRest)),
    species.contour,
    posture(species.build, atRest),
  );
  const [width, height] = [frame.width * scale, frame.height * scale];
  return scaledDown(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width * finer}" height="${height * finer}" viewBox="0 0 ${frame.width} ${frame.height}">${markup}</svg>`,
    width,
    height,
  );
}

const scaledDown = async (svg: string, width: number, height: number): Promise<Buffer> =>
  sharp(await sharp(Buffer.from(svg)).png().toBuffer())
    .resize(width, height, { kernel: 'mitchell' })
    .png({ compressionLevel: 9, palette: false })
    .toBuffer();
