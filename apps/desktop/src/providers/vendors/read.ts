/** Reads answers of which nobody knows what they hold. */
import { isRecord } from '../../../protocol/check';

export const memberOf = (value: unknown, name: string): unknown =>
  isRecord(value) ? value[name] : undefined;

export const listIn = (value: unknown, name: string): unknown[] => {
  const list = memberOf(value, name);
  return Array.isArray(list) ? list : [];
};

export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/** Lines that keep a connection open aren't JSON, and neither is the last one of a stream. */
export function parsed(text: unknown): unknown {
  try {
    return typeof text === 'string' ? JSON.parse(text) : undefined;
  } catch {
    return undefined;
  }
}
