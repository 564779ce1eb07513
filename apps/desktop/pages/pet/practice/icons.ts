/** The drawings on a practice's card, in the colour of the text around them. */

/** Session icons come from the host as the inner part of such a drawing. */
export function drawIcon(shapes: string, { size, stroke = 2, filled = false }: IconOptions = {}): string {
  const sides = size ? ` width="${size}" height="${size}"` : '';
  const fill = filled ? 'currentColor' : 'none';
  return `<svg${sides} viewBox="0 0 24 24" fill="${fill}" stroke="currentColor" stroke-width="${stroke}" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${shapes}</svg>`;
}

interface IconOptions {
  size?: number;
  stroke?: number;
  filled?: boolean;
}

const speaker = '<path d="M11 5 6.4 8.8H3.2v6.4h3.2L11 19Z"/>';

export const icons = {
  volumeOn: drawIcon(`${speaker}<path d="M15.2 9a4.4 4.4 0 0 1 0 6M18.2 6a8.6 8.6 0 0 1 0 12"/>`, {
    size: 12,
  }),
  volumeOff: drawIcon(`${speaker}<path d="m15.6 9.4 5.2 5.2M20.8 9.4l-5.2 5.2"/>`, { size: 12 }),
  close: drawIcon('<path d="m5.5 5.5 13 13M18.5 5.5l-13 13"/>', { size: 11, stroke: 2.5 }),
  timer: drawIcon('<circle cx="12" cy="13.6" r="7.6"/><path d="M9.6 2.6h4.8M12 13.6l2.8-3"/>'),
  lungs: drawIcon(
    '<path d="M12 3v7.4M12 10.4 8.9 13M12 10.4l3.1 2.6"/><path d="M8.9 7.6c-2.6 1.2-5.6 6.2-5.8 10.4-.1 2.3 1.4 3.2 3.3 2.4 1.8-.7 2.5-1.5 2.5-3.4Z"/><path d="M15.1 7.6c2.6 1.2 5.6 6.2 5.8 10.4.1 2.3-1.4 3.2-3.3 2.4-1.8-.7-2.5-1.5-2.5-3.4Z"/>',
    { stroke: 1.8 },
  ),
  waveform: drawIcon('<path d="M2.6 12.4h3.2l2.6-7.2 4.4 14 3.4-10.4 1.6 3.6h3.6"/>'),
  info: drawIcon('<circle cx="12" cy="12" r="9.2"/><path d="M12 11.4v5M12 7.7v.1"/>', {
    size: 14,
    stroke: 2.2,
  }),
  chevronDown: drawIcon('<path d="m6.4 9.4 5.6 5.6 5.6-5.6"/>', { stroke: 2.4 }),
  check: drawIcon('<path d="m5 12.8 4.6 4.6L19 7.4"/>', { stroke: 2.6 }),
  leaf: drawIcon(
    '<path d="M5.4 18.6C2.6 11.4 8 4.6 20 4.2c.8 10.6-6.4 17.4-14.6 14.4Z"/><path d="M3.4 21c1.8-4.6 5-8 9.4-10.2"/>',
  ),
  pause: drawIcon(
    '<rect x="6.6" y="5.6" width="3" height="12.8" rx="1"/><rect x="14.4" y="5.6" width="3" height="12.8" rx="1"/>',
    {
      filled: true,
    },
  ),
  play: drawIcon('<path d="M8 5.8v12.4L18 12Z"/>', { filled: true }),
  paw: drawIcon(
    '<ellipse cx="5.2" cy="11.4" rx="1.5" ry="2"/><ellipse cx="9.4" cy="6.8" rx="1.6" ry="2.2"/><ellipse cx="14.6" cy="6.8" rx="1.6" ry="2.2"/><ellipse cx="18.8" cy="11.4" rx="1.5" ry="2"/><path d="M12 12.4c-2.8 0-5.4 2.8-5.4 5 0 3 3.6 1.8 5.4 1.8s5.4 1.2 5.4-1.8c0-2.2-2.6-5-5.4-5Z"/>',
    { size: 12, stroke: 1, filled: true },
  ),
  done: drawIcon('<path d="m5 12.8 4.6 4.6L19 7.4"/>', { stroke: 2.6 }),
  restart: drawIcon('<path d="M4.4 9.8a8.2 8.2 0 1 1-.4 4.4"/><path d="M3.6 4.4v5.4H9"/>', { stroke: 2.2 }),
};
