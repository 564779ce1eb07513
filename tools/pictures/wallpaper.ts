/** A quiet evening for pets to stand in, with a frame around the place where the terminal is put. */
import sharp from 'sharp';

/**
 * Unscaled, and without the frame, which is drawn outside it.
 */
export interface Place {
  left: number;
  top: number;
  width: number;
  height: number;
}

const titleHeight = 30;

/**
 * At 72 dpi one SVG unit becomes one pixel. With a scale of 2 the density is 144, and 880 by 480
 * units become 1760 by 960 pixels, drawn sharply instead of enlarged.
 */
export const drawWallpaper = (width: number, height: number, terminal: Place, scale: number) =>
  sharp(Buffer.from(evening(width, height, terminal)), { density: 72 * scale })
    .png()
    .toBuffer();

/**
 * `lines` is the height of the place, a length like the others and not a count.
 */
function evening(width: number, height: number, { left, top, width: inner, height: lines }: Place): string {
  // y grows downwards, so a smaller `from` is a hill further up. Each shape is closed along the
  // bottom edge, and the later hills cover the feet of the earlier ones.
  const hill = (from: number, rise: number, color: string) =>
    `<path fill="${color}" d="M0 ${height} V${from} C${width * 0.25} ${from - rise} ${width * 0.45} ${from + rise} ${width * 0.65} ${from}
      S${width * 0.9} ${from - rise} ${width} ${from - rise / 2} V${height} Z"/>`;
  // For a place at 40, 56 of 468 by 262 the frame starts at 30, 26 and measures 488 by 302. The
  // shadow uses the same numbers.
  const frame = `x="${left - 10}" y="${top - titleHeight}" width="${inner + 20}" height="${lines + titleHeight + 10}" rx="12"`;
  const dots = ['#f2a39b', '#f5d08a', '#a9d6a5'].map(
    (color, at) => `<circle cx="${left + 8 + at * 18}" cy="${top - titleHeight / 2}" r="5" fill="${color}"/>`,
  );
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <defs>
      <linearGradient id="sky" x2="0" y2="1">
        <stop stop-color="#8fb8c9"/><stop offset=".55" stop-color="#f3d9bf"/><stop offset="1" stop-color="#f6c9a8"/>
      </linearGradient>
      <filter id="soft" x="-10%" y="-10%" width="120%" height="130%"><feGaussianBlur stdDeviation="12"/></filter>
    </defs>
    <rect width="100%" height="100%" fill="url(#sky)"/>
    <circle cx="${width * 0.8}" cy="${height * 0.42}" r="46" fill="#fff3dc"/>
    ${hill(height * 0.66, 40, '#a9c3b0')}
    ${hill(height * 0.78, 30, '#86ab98')}
    ${hill(height * 0.9, 18, '#5f8c7b')}
    <rect ${frame} transform="translate(0 10)" fill="#1d2b30" opacity=".35" filter="url(#soft)"/>
    <rect ${frame} fill="${terminalColor}"/>
    ${dots.join('')}
  </svg>`;
}

/**
 * Also xterm's background, so that window and frame look like one.
 */
export const terminalColor = '#22303a';
