/** What a plugin hands over, as plain data that can travel. */
import { pluginSdkCallLimits, pluginSdkCallTooLarge } from '../../protocol/plugin-sdk';

const deepest = 20;
export const mostEntries = 100;

/** Functions are left out, what lies too deep is null, and lists and records lose what is too much: then `cut` is told. */
export function normalizeForIpc(value: unknown, cut: () => void = () => {}): unknown {
  const left = { ...pluginSdkCallLimits };

  // The same value may hang in many places, and each of them is a copy.
  function spend(size = 0): void {
    left.values--;
    left.size -= size;
    if (left.values < 0 || left.size < 0) throw new Error(pluginSdkCallTooLarge);
  }

  function first<T>(entries: T[]): T[] {
    if (entries.length > mostEntries) cut();
    return entries.slice(0, mostEntries);
  }

  function normalize(value: unknown, depth: number): unknown {
    spend(typeof value === 'string' || value instanceof Uint8Array ? value.length : 0);
    if (depth > deepest) return null;
    const plain = asPlain(value);
    if (typeof plain !== 'object' || plain === null || plain instanceof Uint8Array) return plain;
    if (Array.isArray(plain)) return Array.from(first(plain), entry => normalize(entry, depth + 1));
    const entries = first(Object.keys(plain))
      // As a member it would become the copy's prototype.
      .filter(key => key !== '__proto__')
      .map(key => [key, normalize((plain as Record<string, unknown>)[key], depth + 1)] as const);
    return Object.fromEntries(entries.filter(([, entry]) => entry !== undefined));
  }

  return normalize(value, 0);
}

/** What a plugin stores travels as one text, in which nothing is counted and nothing cut. None for what JSON can't say. */
export const toStoredText = (value: unknown): string | undefined =>
  JSON.stringify(value, (_, inner) => asPlain(inner));

function asPlain(value: unknown): unknown {
  if (typeof value === 'function' || typeof value === 'symbol') return undefined;
  if (typeof value === 'bigint') return Number.isSafeInteger(Number(value)) ? Number(value) : String(value);
  return value instanceof Error ? { name: value.name, message: value.message } : value;
}
