/** The pieces of which the descriptions of practice sessions are read. Each names what it refuses by its label. */
import { type SessionIconName, sessionIconNames } from '../../../../practice';
import type { PluginAssetKind } from '../../assets';
import { asNumber, check, checkSecretless, isRecord } from '../../reading';

type Given = Record<string, unknown>;
/**
 * The readers below are mostly built in two stages: a first call fixes label and limits, and the
 * function it returns takes the value. That lets them be handed to `ifGiven` and `listOf` as they
 * are.
 */
type Read<T> = (value: unknown) => T;

/** With these members and no others, which are told in the order of the value's own. */
export function recordOf(label: string, value: unknown, names: readonly string[]): Given {
  // Must come first, since `onlyKnown` lists the keys of the value.
  check(isRecord(value), `Invalid ${label}.`);
  onlyKnown(label, value, names);
  return value;
}

export function onlyKnown(label: string, value: Given, names: readonly string[]): void {
  // Stops at the first unknown name in the value's own order. Missing names are no concern here;
  // the reader of each member deals with those.
  const unknown = Object.keys(value).find(name => !names.includes(name));
  check(unknown === undefined, `Unknown ${label} field "${unknown}".`);
}

/** `what` is how messages call the list, and `count` how long it may be: `1–8`, or `at most 8`. */
export function listOf<T>(value: unknown, what: string, count: string, read: Read<T>, entries = what): T[] {
  check(Array.isArray(value), `${what} must be an array.`);
  // The limits are cut out of the words of the message, so the two can't disagree. '1–8' loses two
  // characters and gives 1 and 8; 'at most 8' loses eight and gives 0 and 8. Other forms don't
  // fit, and the dash has to be the long one.
  const [fewest, most] = count.startsWith('1–') ? [1, Number(count.slice(2))] : [0, Number(count.slice(8))];
  check(value.length >= fewest && value.length <= most, `${entries} must contain ${count} entries.`);
  // Hands over the entry alone. Passing `read` straight to `map` would also give it the index and
  // the array.
  return value.map(entry => read(entry));
}

const line = /^[^\u0000-\u001f\u007f]*$/;
/**
 * Differs from `line` in one character, the line feed, which it lets through. Tabs and carriage
 * returns are refused by both.
 */
const lines = /^[^\u0000-\u0009\u000b-\u001f\u007f]*$/;

const words =
  (allowed: RegExp) =>
  (label: string, longest: number): Read<string> =>
  value => {
    check(typeof value === 'string', `Invalid ${label}.`);
    // Trimmed before the other checks, so a text of spaces fails for its length, and a line break
    // at the end is cut off and not refused, even in a single line.
    const text = value.trim();
    check(text.length >= 1 && text.length <= longest, `Invalid ${label} length.`);
    check(allowed.test(text), `Invalid ${label} characters.`);
    // Comes last, so it sees text whose length and characters were already accepted.
    checkSecretless(text);
    return text;
  };

export const lineOf = words(line);
export const linesOf = words(lines);

export const httpsUrl =
  (label: string, longest = 300): Read<string> =>
  value => {
    // `canParse` keeps the constructor below from throwing an error of its own, which would lack
    // the label.
    check(typeof value === 'string' && value.length <= longest && URL.canParse(value), `Invalid ${label}.`);
    const url = new URL(value);
    check(url.protocol === 'https:', `Invalid ${label} protocol.`);
    return url.href;
  };

export const numberOf =
  (label: string, least: number, most: number, message = `Invalid ${label}.`): Read<number> =>
  value => {
    const number = asNumber(value);
    // Both bounds belong to the range. Text that isn't a number ends here as well, as it yields no
    // finite number.
    check(Number.isFinite(number) && number >= least && number <= most, message);
    return number;
  };

export const wholeNumber =
  (least: number, most: number, message: string): Read<number> =>
  value => {
    // The label can stay empty, because the message that is passed along replaces the one built
    // from it.
    const number = numberOf('', least, most, message)(value);
    check(Number.isInteger(number), message);
    return number;
  };

export const wordOf =
  <const Word extends string>(words: readonly Word[], message: string): Read<Word> =>
  value => {
    // The cast merely satisfies the type of `includes`; the comparison itself works for a value of
    // whatever type.
    check(words.includes(value as Word), message);
    return value as Word;
  };

/** In quarters of a second. */
export const secondsOf =
  (what: string, least: number, most: number): Read<number> =>
  value =>
    Math.round(numberOf('', least, most, `${what} must be ${least}–${most}.`)(value) * 4) / 4;

const idPattern = /^[A-Za-z0-9._:-]{1,48}$/;
export const itemId =
  (label: string): Read<string> =>
  value => {
    // Nothing is trimmed, so an id with a space in it or around it is refused, as 'a b' is.
    check(typeof value === 'string' && idPattern.test(value), `Invalid ${label} id.`);
    return value;
  };

/** Lets each id of a list pass once. */
export function onceEach(label: string): (id: string) => string {
  // Lives as long as the returned function. Each list needs its own call, or ids of one list would
  // clash with those of another.
  const earlier = new Set<string>();
  return id => {
    check(!earlier.has(id), `Duplicate ${label} id "${id}".`);
    earlier.add(id);
    return id;
  };
}

/** Answers the path of a file that the plugin has declared. */
export type FileOf = (asset: { kind: string; name: string }, ...accepted: PluginAssetKind[]) => string;

/**
 * Without slashes and without a dot at the start, so a name can't lead into another folder.
 */
const assetName = /^[a-z0-9][a-z0-9._-]{0,63}$/;
export const assetOf =
  (label: string, fileOf: FileOf, ...accepted: PluginAssetKind[]): Read<string> =>
  value => {
    const { kind, name } = recordOf(label, value, ['kind', 'name']);
    check(typeof kind === 'string' && kind.length <= 16, `Invalid ${label} kind.`);
    check(typeof name === 'string' && assetName.test(name), `Invalid ${label} name.`);
    // A fresh record with these two members is passed on. Which kinds are accepted isn't compared
    // here but left to `fileOf`.
    return fileOf({ kind, name }, ...accepted);
  };

export const iconOf =
  (label: string): Read<string> =>
  value => {
    // The name must match exactly. The message gives the label and not the name that was refused.
    check(sessionIconNames.includes(value as SessionIconName), `Unknown ${label}.`);
    return value as SessionIconName;
  };
