/** What a plugin hands over, as plain data that can travel. */
import { pluginSdkCallLimits, pluginSdkCallTooLarge } from '../../protocol/plugin-sdk';

const deepest = 20;
const mostEntries = 100;

/** Functions are left out, what lies too deep is null, and lists and records lose what is too much. */
export function normalizeForIpc(value: unknown): unknown {
  const left = { ...pluginSdkCallLimits };

  // The same value may hang in many places, and each of them is a copy.
  function spend(size = 0): void {
    left.values--;
    left.size -= size;
    if (left.values < 0 || left.size < 0) throw new Error(pluginSdkCallTooLarge);
  }

  function normalize(value: unknown, depth: number): unknown {
    spend(typeof value === 'string' || value instanceof Uint8Array ? value.length : 0);
    if (depth > deepest) return null;
    if (typeof value === 'function' || typeof value === 'symbol') return undefined;
    if (typeof value === 'bigint') return Number.isSafeInteger(Number(value)) ? Number(value) : String(value);
    if (typeof value !== 'object' || value === null || value instanceof Uint8Array) return value;
    if (value instanceof Error) return { name: value.name, message: value.message };
    if (Array.isArray(value))
      return Array.from(value.slice(0, mostEntries), entry => normalize(entry, depth + 1));
    const entries = Object.keys(value)
      .slice(0, mostEntries)
      // As a member it would become the copy's prototype.
      .filter(key => key !== '__proto__')
      .map(key => [key, normalize((value as Record<string, unknown>)[key], depth + 1)] as const);
    return Object.fromEntries(entries.filter(([, entry]) => entry !== undefined));
  }

  return normalize(value, 0);
}
