/** The pictures by which people find the program: its icons and its logo. */
import { portrait } from './portrait';
import { type Box, rasterize } from './render';
import { badge } from './species/badge';
import { quillby } from './species/quillby';

/**
 * As wide as it is high, because `mark` asks for as many pixels across as down.
 */
const head: Box = { left: 17, top: 23, width: 158, height: 158 };

/** The head alone, for the smallest places. */
export const mark = (size: number): Promise<Buffer> => rasterize(portrait(badge), head, size, size);

/** Quillby looks out of its burrow. Below 64 pixels its details would only blur. `margin` is a share of the size. */
export function appIcon(size: number, margin = 0): Promise<Buffer> {
  const pose = { headShift: [0, 4], look: [0, -0.1], smile: 0.9 } as const;
  // A size of 63 still gets the badge, 64 already the full figure.
  const drawn = size < 64 ? badge : quillby;
  // The spreads make new objects, so the rim disappears here without changing the species that
  // other pictures share.
  const body = portrait({ ...drawn, contour: { ...drawn.contour, rimWidth: 0 } }, { pose });
  const paw = (x: number): string =>
    `<ellipse cx="${x}" cy="154" rx="13" ry="10.5" fill="${quillby.face.skin}" stroke="${quillby.face.ink}" stroke-width="4.5"/>` +
    [-4.5, 4.5]
      .map(
        toe => `<path d="M${x + toe} 157V162" stroke="#cc957c" stroke-width="2.6" stroke-linecap="round"/>`,
      )
      .join('');
  // Later shapes cover earlier ones. The body is cut along a curve that lies 4 units below the
  // front grass at the sides and 2 in the middle, so no gap shows between them. The paws come
  // last, over the grass. Scaling by 1.15 and moving by -14.4 keeps the middle in place: 96 * 1.15
  // - 14.4 = 96.
  const markup = `<defs>
      <linearGradient id="grass" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#b9e58b"/><stop offset="1" stop-color="#56ad69"/></linearGradient>
      <radialGradient id="hole" cx=".5" cy=".42" r=".6"><stop offset="0" stop-color="#7a4f8c"/><stop offset="1" stop-color="#2f1b3d"/></radialGradient>
      <clipPath id="tile"><rect x="4" y="4" width="184" height="184" rx="44"/></clipPath>
      <clipPath id="below"><path d="M0 0H192V150Q96 186 0 150Z"/></clipPath>
    </defs>
    <g clip-path="url(#tile)">
      <rect width="192" height="192" fill="url(#grass)"/>
      <circle cx="96" cy="96" r="84" fill="#8a5a3f"/>
      <circle cx="96" cy="98" r="77" fill="url(#hole)"/>
      <g clip-path="url(#below)"><g transform="translate(-14.4 -22) scale(1.15)">${body}</g></g>
      <path d="M0 146Q96 186 192 146V192H0Z" fill="url(#grass)"/>
      <path d="M0 146Q96 186 192 146" fill="none" stroke="#d3f2a4" stroke-width="5"/>
    </g>${paw(58)}${paw(134)}`;
  // The tile is 184 units wide and has to fill what the margins leave. Without a margin the view
  // starts at 4, right at the tile's edge; with 0.1 it is 184 / 0.8 = 230 wide and starts at -19.
  // The margin must stay below 0.5, where the divisor reaches zero.
  const side = 184 / (1 - 2 * margin);
  const corner = 96 - side / 2;
  return rasterize(markup, { left: corner, top: corner, width: side, height: side }, size, size);
}
