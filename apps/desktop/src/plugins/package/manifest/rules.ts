/**
 * The pieces of which the rules for manifests and settings are made. A rule judges one value, reports whatever is wrong
 * with it, and answers whether all was well. So a table of rules is read from top to bottom, as its errors come out.
 */
import { isRecord } from '../../../../protocol/check';
import type { PluginManifestError } from '../../../../protocol/plugins';

export type Rule = (value: unknown, place: Place) => boolean;

export interface Place {
  path: string;
  /** The whole document, for rules that compare one part of it with another. */
  manifest: Readonly<Record<string, unknown>>;
  /** What the document asks for, right or wrong. */
  permissions: ReadonlySet<unknown>;
  errors: PluginManifestError[];
}

/** A few kilobytes can hold a million faults, each made of two parts that don't fit. Nobody reads so many. */
const mostErrors = 1000;

export const placeBelow = (place: Place, step: string): Place => ({ ...place, path: place.path + step });

// Of one value

export const anything: Rule = () => true;

export const must =
  <T = unknown>(
    fits: (value: T, place: Place) => boolean,
    code: string,
    message: string | ((value: T) => string),
  ): Rule =>
  (value, place) => {
    if (fits(value as T, place)) return true;
    const { path, errors } = place;
    if (errors.length < mostErrors)
      errors.push({ path, code, message: typeof message === 'string' ? message : message(value as T) });
    return false;
  };

export const text = (label: string, pattern?: RegExp): Rule =>
  inOrder(
    must(isText, 'invalid_string', `${label} must be a non-empty string.`),
    pattern ? must(matches(pattern), 'invalid_format', `${label} has an invalid format.`) : anything,
  );

// Several rules for one value

/** Each rule is tried only if those before it were kept. */
export const inOrder =
  (...rules: Rule[]): Rule =>
  (value, place) =>
    rules.every(rule => rule(value, place));

/** Every rule is tried. */
export const all =
  (...rules: Rule[]): Rule =>
  (value, place) =>
    rules.map(rule => rule(value, place)).every(Boolean);

export const ifGiven =
  (rule: Rule): Rule =>
  (value, place) =>
    value === undefined || rule(value, place);

export const when =
  <T>(applies: (value: T) => boolean, rule: Rule, otherwise = anything): Rule =>
  (value, place) =>
    (applies(value as T) ? rule : otherwise)(value, place);

// Of what is inside a value

export const member =
  (name: string, rule: Rule): Rule =>
  (value, place) =>
    rule(ownMember(value, name), placeBelow(place, `.${name}`));

export const noMembersBut = (names: readonly string[]): Rule => {
  const known = new Set(names);
  return (value, place) =>
    Object.keys(value as object)
      .filter(name => !known.has(name))
      .map(name => unknownField(name, placeBelow(place, `.${name}`)))
      .every(Boolean);
};

const unknownField = must<string>(
  () => false,
  'unknown_field',
  name => `Unknown field ${name}.`,
);

/** An object with these members and no others, judged in this order. */
export const members = (table: Record<string, Rule>): Rule =>
  all(noMembersBut(Object.keys(table)), ...Object.entries(table).map(([name, rule]) => member(name, rule)));

/** Takes a maker, since a rule such as `unlikeEarlier` remembers the entries of one list. */
export const entries =
  (makeRule: () => Rule): Rule =>
  (list, place) => {
    const rule = makeRule();
    return (list as unknown[]).map((entry, at) => rule(entry, placeBelow(place, `[${at}]`))).every(Boolean);
  };

export const unlikeEarlier = (code: string, message: string | ((value: string) => string)): Rule => {
  const earlier = new Set<unknown>();
  return must<string>(
    value => {
      const isNew = !earlier.has(value);
      earlier.add(value);
      return isNew;
    },
    code,
    message,
  );
};

/** An object whose members are named by the document. */
export const named =
  (nameRule: Rule, rule: Rule): Rule =>
  (value, place) =>
    Object.entries(value as object)
      .flatMap(([name, inner]) => {
        const inside = placeBelow(place, `.${name}`);
        return [nameRule(name, inside), rule(inner, inside)];
      })
      .every(Boolean);

// Of a whole document

export function judge(
  rule: Rule,
  value: unknown,
  path = '$',
  manifest = isRecord(value) ? value : {},
): PluginManifestError[] {
  const asked = ownMember(manifest, 'permissions');
  const errors: PluginManifestError[] = [];
  rule(value, { path, manifest, permissions: new Set(isList(asked) ? asked : []), errors });
  return errors;
}

// What values can be

export { isRecord };
export const isList = (value: unknown): value is unknown[] => Array.isArray(value);
export const isString = (value: unknown): value is string => typeof value === 'string';
export const isText = (value: unknown): value is string => isString(value) && value.trim() !== '';
export const isAbsent = (value: unknown): value is undefined => value === undefined;
export const is =
  (...wanted: readonly unknown[]) =>
  (value: unknown): boolean =>
    wanted.includes(value);
export const matches =
  (pattern: RegExp) =>
  (value: unknown): value is string =>
    isString(value) && pattern.test(value);
export const isWholeBetween =
  (least: number, most = Number.POSITIVE_INFINITY) =>
  (value: unknown): value is number =>
    Number.isInteger(value) && (value as number) >= least && (value as number) <= most;
export const isClockTime = matches(/^(?:[01]\d|2[0-3]):[0-5]\d$/);

/** A member that the document itself has: a plugin may call its things `constructor`. */
export const ownMember = (value: unknown, name: string): unknown =>
  isRecord(value) && Object.hasOwn(value, name) ? value[name] : undefined;

/**
 * Whatever stands inside each other, each before what is in it. Documents can be nested deeper than functions may call
 * themselves.
 */
export function* eachWithin<T>(outermost: readonly T[], within: (item: T) => readonly T[]): Generator<T> {
  const waiting = outermost.toReversed();
  for (let item = waiting.pop(); item !== undefined; item = waiting.pop()) {
    yield item;
    for (const inner of within(item).toReversed()) waiting.push(inner);
  }
}
