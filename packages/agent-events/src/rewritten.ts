/** Some agents write their settings anew for each change, without the comments and the order that their user gave them. */
import { isDeepStrictEqual } from 'node:util';
import { parseJson5 } from './json5';
import { readSettings, removeSetting, type SettingsPath, setSetting } from './settings-text';

/** The user's text with the agent's values, or nothing where they don't fit into it. */
export function restoreText(before: string, rewritten: string): string | undefined {
  try {
    const wanted = JSON.parse(rewritten);
    // Somebody has written there since.
    if (JSON.stringify(wanted, null, 2) !== rewritten.trim()) return undefined;
    const restored = change(before, [], readSettings(before, parseJson5), wanted);
    return isDeepStrictEqual(readSettings(restored, parseJson5), wanted) ? restored : undefined;
  } catch {
    return undefined;
  }
}

function change(text: string, path: SettingsPath, from: unknown, to: unknown): string {
  if (isDeepStrictEqual(from, to)) return text;
  if (Array.isArray(from) && Array.isArray(to)) return changeList(text, path, from, to);
  if (!isObject(from) || !isObject(to)) return set(text, path, to);
  const kept = Object.keys(from)
    .filter(key => !(key in to))
    .reduce((left, key) => remove(left, [...path, key]), text);
  return Object.entries(to).reduce(
    (left, [key, value]) =>
      key in from ? change(left, [...path, key], from[key], value) : set(left, [...path, key], value),
    kept,
  );
}

/** Entries come at the end, and go anywhere. */
function changeList(text: string, path: SettingsPath, from: unknown[], to: unknown[]): string {
  const isKept = (entry: unknown) => to.some(other => isDeepStrictEqual(entry, other));
  const kept = from.filter(isKept);
  if (!isDeepStrictEqual(kept, to.slice(0, kept.length))) return set(text, path, to);
  const left = from.reduceRight<string>(
    (rest, entry, at) => (isKept(entry) ? rest : remove(rest, [...path, at])),
    text,
  );
  return to
    .slice(kept.length)
    .reduce<string>((rest, entry, at) => set(rest, [...path, kept.length + at], entry), left);
}

const set = (text: string, path: SettingsPath, value: unknown) =>
  setSetting(text, path, value, undefined, parseJson5);
const remove = (text: string, path: SettingsPath) => removeSetting(text, path, undefined, parseJson5);

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
