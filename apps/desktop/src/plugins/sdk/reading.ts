/** How the SDK reads what plugins hand over: loosely, into records of its own, and with words for what it refuses. */
import { isRecord } from '../../../protocol/check';
import { mentionsPassword } from '../../i18n';

export { isRecord };

/** The explanation is for the plugin's author, who finds it in the log. */
export function check(ok: unknown, message: string, explanation?: string): asserts ok {
  if (!ok) throw new Error(message, explanation === undefined ? undefined : { cause: explanation });
}

/** The pet asks nobody for a password, whatever a plugin has it say. */
export const checkSecretless = (text = ''): void =>
  check(!mentionsPassword(text), 'Message looks secret-like.');

export const asText = (value: unknown): string => String(value);

/** Texts count as the number that they spell. */
export const asNumber = (value: unknown): number => (isPlain(value) ? Number(value) : Number.NaN);
const isPlain = (value: unknown) => typeof value !== 'object' || value === null;

export function readNumber(value: unknown, message: string, min = -Infinity, max = Infinity): number {
  const number = asNumber(value);
  const bounds = [min > -Infinity && `at least ${min}`, max < Infinity && `at most ${max}`].filter(Boolean);
  check(
    Number.isFinite(number) && number >= min && number <= max,
    message,
    `It takes a number${bounds.length > 0 ? ` of ${bounds.join(' and ')}` : ''}.`,
  );
  return number;
}

/** What is no number counts as the least. */
export function clampNumber(value: unknown, min: number, max: number): number {
  const number = asNumber(value);
  return Number.isFinite(number) ? Math.min(Math.max(number, min), max) : min;
}

/** A word of a list, whose letters may come as any value. */
export function readWord<const T extends string>(value: unknown, words: readonly T[], message: string): T {
  const word = words.find(known => known === asText(value));
  check(word !== undefined, message);
  return word;
}

/** Nothing but a text will do, and it stays as it is. */
export function readLine(value: unknown, longest: number, message: string): string {
  check(typeof value === 'string' && value.length <= longest, message);
  return value;
}

/** One that people can read. */
export function readLabel(value: unknown, longest: number, message: string): string {
  check(isLabel(value, longest), message);
  return value;
}

export const isLabel = (value: unknown, longest: number): value is string =>
  typeof value === 'string' && value.trim() !== '' && value.length <= longest;

export function readList(value: unknown, fewest: number, most: number, message: string): unknown[] {
  check(Array.isArray(value) && value.length >= fewest && value.length <= most, message);
  return value;
}

const idPattern = /^[\w.:-]{1,64}$/;
/** Of commands, and of what is in a menu or in a bubble. */
export const isPluginCommandId = (value: unknown): value is string =>
  typeof value === 'string' && idPattern.test(value);

export function readId(value: unknown, message: string): string {
  check(isPluginCommandId(value), message);
  return value;
}

/** Lets each name of a list pass once. */
export function unlikeEarlier(message: string): (name: string) => string {
  const earlier = new Set<string>();
  return name => {
    check(!earlier.has(name), message);
    earlier.add(name);
    return name;
  };
}

/** Leaves out the members that have no value. */
export function given<T extends object>(members: T): T {
  return Object.fromEntries(Object.entries(members).filter(([, value]) => value !== undefined)) as T;
}

export const asRecord = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});

export const ifGiven = <T>(value: unknown, read: (value: unknown) => T): T | undefined =>
  value === undefined ? undefined : read(value);

/** A copy with nothing but what JSON carries, in so many bytes. */
export function normalizeJson(value: unknown, maxBytes: number, label: string): unknown {
  const json = asJson(value ?? null);
  check(json !== undefined, `Plugin ${label} must be JSON-compatible.`);
  check(Buffer.byteLength(json) <= maxBytes, `Plugin ${label} is too large.`);
  return JSON.parse(json);
}

function asJson(value: unknown): string | undefined {
  try {
    return JSON.stringify(value);
  } catch {
    return undefined;
  }
}

const keyPattern = /^[\w.:-]{1,128}$/;

export function validateStorageKey(value: unknown): string {
  check(keyPattern.test(asText(value)), 'Invalid plugin storage key.');
  return asText(value);
}

export function validatePetHandleId(value: unknown): string {
  check(keyPattern.test(asText(value)), 'Invalid pet handle id.');
  return asText(value);
}

let ids = 0;
/** Says nothing to the plugin that gets it. */
export const opaqueId = (prefix: string): string =>
  `${prefix}-${++ids}-${Math.random().toString(36).slice(2, 8)}`;
