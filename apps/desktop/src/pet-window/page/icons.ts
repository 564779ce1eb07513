/** The few drawings of the page, in the colour of the text around them. */
import { strokeIcon } from '../../../protocol/stroke-icon';

const drawing = (size: number, width: number, shapes: string) => strokeIcon(shapes, { size, width });

export const chatIcon = drawing(
  12,
  2.4,
  '<path d="M20.5 11.5c0 4.2-3.8 7.6-8.5 7.6-1.2 0-2.4-.2-3.5-.6L3.6 20l1.5-4.2a7 7 0 0 1-1.6-4.3c0-4.2 3.8-7.6 8.5-7.6s8.5 3.4 8.5 7.6Z"/>',
);

export const microphoneIcon = drawing(
  12,
  2.4,
  '<rect x="9" y="3" width="6" height="11" rx="3"/><path d="M5.5 11.5a6.5 6.5 0 0 0 13 0M12 18v3"/>',
);

export const checkInIcon = drawing(
  12,
  2.4,
  '<circle cx="12" cy="12" r="9.5"/><path d="m8 12.4 2.8 2.8 5.4-5.8"/>',
);

export const checkIcon = drawing(14, 3.4, '<path d="m6.2 12.6 4 4 7.8-8.8"/>');

export const warningIcon = drawing(
  14,
  2.6,
  '<path d="M12 4.6 3.7 18.8h16.6L12 4.6Z"/><path d="M12 10.2v3.4M12 16.3v.1"/>',
);

/** Four fingers, a thumb and a palm. */
export const wavingHandIcon = drawing(
  14,
  3,
  '<path d="M8 13V7.5M11 11V5.5M14 11V6M17 12.5V8M17 12.5c0 4.5-1.8 7-5 7-2.6 0-4-1.2-5.3-3.5L5 13"/>',
);
