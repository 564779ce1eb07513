/*
 * Wraps its children in a glass section, with extra classes if given.
 */
import type { ReactNode } from 'react';

export const GlassCard = ({ children, className = '' }: { children: ReactNode; className?: string }) => (
  <section className={`glass ${className}`.trim()}>{children}</section>
);
