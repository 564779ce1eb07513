/**
 * The pieces of which the rules for a plugin's manifest and settings are made. A rule judges one value, reports whatever is
 * wrong with it, and answers whether all was well: a table of rules is read from top to bottom, as its errors come out. Each
 * also knows the type of what it lets pass, and what JSON Schema can say of it, for editors.
 */
import { isRecord as isPlainRecord } from './check';
import type { PluginManifestError } from './plugins';

export interface Rule<out T = unknown> {
  (value: unknown, place: Place): value is T;
  describe(): JsonSchema;
}

export type Passed<R> = R extends (value: unknown, place: Place) => value is infer T ? T : never;

export interface JsonSchema {
  properties?: Record<string, JsonSchema>;
  required?: readonly string[];
  allOf?: readonly JsonSchema[];
  [keyword: string]: unknown;
}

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

export const rule = <T>(
  judge: (value: unknown, place: Place) => boolean,
  describe: () => JsonSchema = () => ({}),
): Rule<T> => Object.assign(judge, { describe }) as Rule<T>;

// What values can be

/** A question that JSON Schema can ask, too. */
export interface Kind<out T> {
  (value: unknown): value is T;
  schema: JsonSchema;
}

export const kind = <T>(fits: (value: unknown) => boolean, schema: JsonSchema): Kind<T> =>
  Object.assign(fits, { schema }) as Kind<T>;

export const isRecord = kind<Record<string, unknown>>(value => isPlainRecord(value), { type: 'object' });
export const isList = kind<unknown[]>(value => Array.isArray(value), { type: 'array' });
export const isFilledList = kind<unknown[]>(value => isList(value) && value.length > 0, {
  type: 'array',
  minItems: 1,
});
export const isString = kind<string>(value => typeof value === 'string', { type: 'string' });
export const isText = kind<string>(value => isString(value) && value.trim() !== '', {
  type: 'string',
  pattern: '\\S',
});
export const isNumber = kind<number>(value => Number.isFinite(value), { type: 'number' });
export const isAbsent = kind<undefined>(value => value === undefined, { not: {} });
export const is = <const T>(...wanted: readonly T[]): Kind<T> =>
  kind(value => wanted.includes(value as T), { enum: wanted });
/** One of these words, each with what it stands for. */
export const isOneOf = <const Word extends string>(
  words: {
    readonly [W in Word]?: string;
  },
): Kind<Word> =>
  kind(value => isString(value) && Object.hasOwn(words, value), {
    enum: Object.keys(words),
    enumDescriptions: Object.values(words),
  });
export const matches = (pattern: RegExp): Kind<string> =>
  kind(value => isString(value) && pattern.test(value), { type: 'string', pattern: pattern.source });
export const isWholeBetween = (least: number, most = Number.POSITIVE_INFINITY): Kind<number> =>
  kind(value => Number.isInteger(value) && (value as number) >= least && (value as number) <= most, {
    type: 'integer',
    minimum: least,
    ...(Number.isFinite(most) && { maximum: most }),
  });
export const isClockTime = matches(/^(?:[01]\d|2[0-3]):[0-5]\d$/);
export const hasAtMost = (most: number): Kind<unknown> =>
  kind(value => Object.keys(value as object).length <= most, { maxProperties: most });
export const hasMember = (name: string, ...values: readonly unknown[]): Kind<unknown> =>
  kind(value => values.includes(ownMember(value, name)), {
    properties: { [name]: { enum: values } },
    required: [name],
  });

/** A member that the document itself has: a plugin may call its things `constructor`. */
export const ownMember = (value: unknown, name: string): unknown =>
  isRecord(value) && Object.hasOwn(value, name) ? value[name] : undefined;

// Of one value

export const anything = rule<unknown>(() => true);

/** What a question of its own asks, or compares with the rest of the document, no editor hears of. */
export function must<T>(fits: Kind<T>, code: string, message: string | ((value: T) => string)): Rule<T>;
export function must<T = unknown>(
  fits: (value: T, place: Place) => boolean,
  code: string,
  message: string | ((value: T) => string),
): Rule;
export function must(
  fits: Kind<unknown> | ((value: never, place: Place) => boolean),
  code: string,
  message: string | ((value: never) => string),
): Rule {
  return rule(
    (value, place) => {
      if ((fits as (value: unknown, place: Place) => boolean)(value, place)) return true;
      const { path, errors } = place;
      if (errors.length < mostErrors)
        errors.push({ path, code, message: typeof message === 'string' ? message : message(value as never) });
      return false;
    },
    () => {
      const schema = 'schema' in fits ? fits.schema : {};
      return schema.pattern && typeof message === 'string'
        ? { ...schema, patternErrorMessage: message }
        : schema;
    },
  );
}

export const text = (label: string, pattern?: RegExp): Rule<string> =>
  inOrder(
    must(isText, 'invalid_string', `${label} must be a non-empty string.`),
    pattern ? must(matches(pattern), 'invalid_format', `${label} has an invalid format.`) : anything,
  );

/** What an editor shows of the value. */
export const explained = <T>(description: string, inner: Rule<T>): Rule<T> =>
  rule(
    (value, place) => inner(value, place),
    () => ({ description, ...inner.describe() }),
  );

// Several rules for one value

/** That something is a list or a record at all says nothing beside what is in it. */
type Vague<T> = T extends readonly unknown[]
  ? unknown extends T[number]
    ? true
    : false
  : string extends keyof T
    ? unknown extends T[string & keyof T]
      ? true
      : false
    : false;
type Every<Rules extends readonly unknown[]> = Rules extends readonly [infer First, ...infer Others]
  ? (Vague<Passed<First>> extends true ? unknown : Passed<First>) & Every<Others>
  : unknown;

/** Each rule is tried only if those before it were kept. */
export const inOrder = <const Rules extends readonly Rule[]>(...rules: Rules): Rule<Every<Rules>> =>
  rule(
    (value, place) => rules.every(judge => judge(value, place)),
    () => together(rules.map(({ describe }) => describe())),
  );

/** Every rule is tried. */
export const all = <const Rules extends readonly Rule[]>(...rules: Rules): Rule<Every<Rules>> =>
  rule(
    (value, place) => rules.map(judge => judge(value, place)).every(Boolean),
    () => together(rules.map(({ describe }) => describe())),
  );

export const ifGiven = <T>(inner: Rule<T>): Rule<T | undefined> =>
  rule((value, place) => value === undefined || inner(value, place), inner.describe);

export const when = <A, B = unknown>(
  applies: Kind<unknown> | ((value: never) => boolean),
  inner: Rule<A>,
  otherwise: Rule<B> = anything as Rule<B>,
): Rule<A | B> =>
  rule(
    (value, place) => ((applies as (value: unknown) => boolean)(value) ? inner : otherwise)(value, place),
    () =>
      'schema' in applies
        ? // biome-ignore lint/suspicious/noThenProperty: it is a word of JSON Schema.
          { if: applies.schema, then: inner.describe(), else: otherwise.describe() }
        : {},
  );

/** One schema that says what all of them say. */
export function together(schemas: readonly JsonSchema[]): JsonSchema {
  const whole: JsonSchema = {};
  const apart: JsonSchema[] = [];
  for (const { allOf = [], ...schema } of schemas) {
    apart.push(...allOf);
    const { properties, required, ...others } = schema;
    if ('if' in others) {
      apart.push(schema);
      continue;
    }
    for (const [name, inner] of Object.entries(properties ?? {})) {
      whole.properties ??= {};
      whole.properties[name] = together([whole.properties[name] ?? {}, inner]);
    }
    if (required) whole.required = [...new Set([...(whole.required ?? []), ...required])];
    const isSaid = (keyword: string) => JSON.stringify(whole[keyword]) === JSON.stringify(others[keyword]);
    const names = Object.keys(others).filter(keyword => !isSaid(keyword));
    if (names.some(keyword => keyword in whole))
      apart.push(Object.fromEntries(names.map(keyword => [keyword, others[keyword]])));
    else for (const keyword of names) whole[keyword] = others[keyword];
  }
  return apart.length > 0 ? { ...whole, allOf: apart } : whole;
}

// Of what is inside a value

/** One that fails relies on an earlier rule, which says it. */
function refusesAbsence(inner: Rule): boolean {
  try {
    return !inner(undefined, { path: '', manifest: {}, permissions: new Set(), errors: [] });
  } catch {
    return false;
  }
}

export const member = <const Name extends string, T>(
  name: Name,
  inner: Rule<T>,
): Rule<Shape<{ [N in Name]: Rule<T> }>> =>
  rule(
    (value, place) => inner(ownMember(value, name), placeBelow(place, `.${name}`)),
    () => ({
      properties: { [name]: inner.describe() },
      ...(refusesAbsence(inner) && { type: 'object', required: [name] }),
    }),
  );

export const noMembersBut = (names: readonly string[]): Rule => {
  const known = new Set(names);
  return rule(
    (value, place) =>
      Object.keys(value as object)
        .filter(name => !known.has(name))
        .map(name => unknownField(name, placeBelow(place, `.${name}`)))
        .every(Boolean),
    () => ({
      properties: Object.fromEntries(names.map(name => [name, {}])),
      additionalProperties: false,
    }),
  );
};

const unknownField = must<string>(
  () => false,
  'unknown_field',
  name => `Unknown field ${name}.`,
);

type Table = Readonly<Record<string, Rule>>;
type OptionalNames<T extends Table> = { [N in keyof T]: undefined extends Passed<T[N]> ? N : never }[keyof T];
type Members<T extends Table> = { [N in Exclude<keyof T, OptionalNames<T>>]: Passed<T[N]> } & {
  [N in OptionalNames<T>]?: Passed<T[N]>;
};
type Shape<T extends Table> = { [N in keyof Members<T>]: Members<T>[N] };

/** Each member that the table names, in its order. */
export const eachMember = <const T extends Table>(table: T): Rule<Shape<T>> =>
  all(...Object.entries(table).map(([name, inner]) => member(name, inner))) as Rule<Shape<T>>;

/** An object with these members and no others, judged in this order. */
export const members = <const T extends Table>(table: T): Rule<Shape<T>> =>
  all(noMembersBut(Object.keys(table)), eachMember(table)) as Rule<Shape<T>>;

/** Takes a maker, since a rule such as `unlikeEarlier` remembers the entries of one list. */
export const entries = <T>(makeRule: () => Rule<T>): Rule<T[]> =>
  rule(
    (list, place) => {
      const inner = makeRule();
      return (list as unknown[])
        .map((entry, at) => inner(entry, placeBelow(place, `[${at}]`)))
        .every(Boolean);
    },
    () => ({ items: makeRule().describe() }),
  );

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
export const named = <T>(nameRule: Rule, inner: Rule<T>): Rule<Record<string, T>> =>
  rule(
    (value, place) =>
      Object.entries(value as object)
        .flatMap(([name, found]) => {
          const inside = placeBelow(place, `.${name}`);
          return [nameRule(name, inside), inner(found, inside)];
        })
        .every(Boolean),
    () => ({ propertyNames: nameRule.describe(), additionalProperties: inner.describe() }),
  );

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
