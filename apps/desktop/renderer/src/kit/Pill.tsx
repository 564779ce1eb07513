/*
 * Puts its children in a small label whose tone selects a class.
 */
import type { ReactNode } from 'react';

export type PillTone = 'blue' | 'green' | 'orange' | 'purple' | 'yellow' | 'red' | 'slate';

export const Pill = ({ children, tone = 'blue' }: { children: ReactNode; tone?: PillTone }) => (
  <span className={`pill pill-${tone}`}>{children}</span>
);
