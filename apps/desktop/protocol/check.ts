/** Small checks for what arrives from another process. A message's type follows from its check. */

export type Check<T> = (value: unknown) => value is T;
export type Checked<C> = C extends Check<infer T> ? T : never;

const check = <T>(fits: (value: unknown) => boolean) => fits as Check<T>;

export const anything: Check<unknown> = check(() => true);
export const boolean = check<boolean>(value => typeof value === 'boolean');
export const number = check<number>(value => typeof value === 'number' && Number.isFinite(value));
export const integer = check<number>(value => Number.isSafeInteger(value));
export const bytes = check<Uint8Array>(value => value instanceof Uint8Array);
export const nothing = check<undefined>(value => value === undefined);

/** A text of at most so many UTF-16 code units. */
export const text = (longest = Number.POSITIVE_INFINITY): Check<string> =>
  check(value => typeof value === 'string' && value.length <= longest);

/** The same, with something in it. */
export const filled = (longest: number): Check<string> =>
  check(value => text(longest)(value) && value !== '');

export const oneOf = <const T extends string | number | boolean | null>(...values: readonly T[]): Check<T> =>
  check(value => values.includes(value as T));

export const optional = <T>(inner: Check<T>): Check<T | undefined> =>
  check(value => value === undefined || inner(value));

export const nullable = <T>(inner: Check<T>): Check<T | null> =>
  check(value => value === null || inner(value));

export const either = <A, B>(first: Check<A>, second: Check<B>): Check<A | B> =>
  check(value => first(value) || second(value));

export const list = <T>(inner: Check<T>, longest = Number.POSITIVE_INFINITY): Check<T[]> =>
  check(value => Array.isArray(value) && value.length <= longest && value.every(inner));

export const mapOf = <T>(inner: Check<T>): Check<Record<string, T>> =>
  check(value => isRecord(value) && Object.values(value).every(inner));

type Fields = Record<string, Check<unknown>>;
type OptionalKeys<F extends Fields> = {
  [K in keyof F]: undefined extends Checked<F[K]> ? K : never;
}[keyof F];
type Shape<F extends Fields> = {
  [K in Exclude<keyof F, OptionalKeys<F>>]: Checked<F[K]>;
} & { [K in OptionalKeys<F>]?: Checked<F[K]> };

/** A record whose named fields fit; further fields pass unseen. */
export const record = <F extends Fields>(fields: F): Check<{ [K in keyof Shape<F>]: Shape<F>[K] }> => {
  const entries = Object.entries(fields);
  return check(value => isRecord(value) && entries.every(([name, inner]) => inner(value[name])));
};

type Tuple<C extends readonly Check<unknown>[]> = { -readonly [K in keyof C]: Checked<C[K]> };

/** The parameters of one message, in order. Missing ones arrive as undefined; surplus ones are refused. */
export const params = <const C extends readonly Check<unknown>[]>(...checks: C): Check<Tuple<C>> =>
  check(
    value =>
      Array.isArray(value) && value.length <= checks.length && checks.every((fits, at) => fits(value[at])),
  );

/** Parameters that the receiver judges itself, with messages of its own. */
export const ownCheck = <P extends readonly unknown[]>(): Check<P> => check(value => Array.isArray(value));

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
