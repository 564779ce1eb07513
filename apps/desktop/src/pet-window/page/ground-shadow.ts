/**
 * The pet's shadow. It lies still under a moving pet: one of its outline would be drawn anew for each frame, at the price of
 * the frame. Page and window each draw it in their own way, by the same figures.
 */

/** Shares of the pet's width and height. */
const box = { left: 0.08, right: 0.08, bottom: -0.035, height: 0.13 };

/** The upper one first. Each lies in the box's middle and fades towards its edge. */
const ellipses = [
  { width: 0.76, height: 0.7, core: 0.24, edge: 0.12, edgeAt: 0.55 },
  { width: 1, height: 1, core: 0.22, edge: 0.08, edgeAt: 0.6 },
];
const ink = '16 18 30';

const percent = (share: number) => `${+(share * 100).toFixed(2)}%`;

const gradients = ellipses.map(
  ({ width, height, core, edge, edgeAt }) =>
    `radial-gradient(closest-side, rgb(${ink} / ${core}), rgb(${ink} / ${edge}) ${percent(edgeAt)}, transparent) center / ${percent(width)} ${percent(height)} no-repeat`,
);

export const groundShadowStyles = `
.pet-shell::before {
  content: "";
  position: absolute;
  left: ${percent(box.left)};
  right: ${percent(box.right)};
  bottom: calc(var(--pet-height) * ${box.bottom});
  height: calc(var(--pet-height) * ${box.height});
  background: ${gradients.join(', ')};
}`;

/** What it needs below the pet's feet, as a share of the pet's height: whole pixels of a cell. */
export const groundShadowDepth = 8 / 208;

/** The same as a picture for a pet of that size, which goes on below its feet. */
export function drawGroundShadow(pet: { width: number; height: number }): string {
  const shadow = { width: pet.width * (1 - box.left - box.right), height: pet.height * box.height };
  const middle = {
    x: pet.width * box.left + shadow.width / 2,
    y: pet.height * (1 - box.bottom) - shadow.height / 2,
  };
  const drawn = ellipses.map(({ width, height, core, edge, edgeAt }, at) => {
    const stop = (offset: number, alpha: number) =>
      `<stop offset="${offset}" stop-color="rgb(${ink.replaceAll(' ', ',')})" stop-opacity="${alpha}"/>`;
    return `<radialGradient id="e${at}">${stop(0, core)}${stop(edgeAt, edge)}${stop(1, 0)}</radialGradient>
<ellipse cx="${middle.x}" cy="${middle.y}" rx="${(shadow.width * width) / 2}" ry="${(shadow.height * height) / 2}" fill="url(#e${at})"/>`;
  });
  const height = Math.round(pet.height * (1 + groundShadowDepth));
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${pet.width}" height="${height}">${drawn.reverse().join('')}</svg>`;
}
