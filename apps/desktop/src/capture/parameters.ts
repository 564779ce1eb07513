/** Rules for the parameters of all methods. A failure names the parameter. */
export type Parameters = Record<string, unknown>;

/**
 * Blank text is refused, but accepted text comes back untrimmed, with its outer spaces.
 */
export function requireText(parameters: Parameters, key: string): string {
  const value = parameters[key];
  if (typeof value !== 'string' || !value.trim()) throw new Error(`"${key}" must be a non-empty string.`);
  return value;
}

/**
 * Takes real booleans only, with no conversion: "yes" or 1 is refused.
 */
export function requireFlag(parameters: Parameters, key: string): boolean {
  const value = parameters[key];
  if (typeof value !== 'boolean') throw new Error(`"${key}" must be true or false.`);
  return value;
}

export function requireRecord(parameters: Parameters, key: string): Parameters {
  const value = parameters[key];
  // Null needs its own test, since `typeof null` is "object".
  if (typeof value !== 'object' || value === null) throw new Error(`"${key}" must be an object.`);
  return value as Parameters;
}

export function optionalNumber(
  parameters: Parameters,
  key: string,
  { usual, min, max }: { usual: number; min: number; max: number },
): number {
  // The usual value stands in for a missing key alone; null isn't replaced and fails the type
  // check.
  const value = parameters[key] === undefined ? usual : parameters[key];
  // The range test is negated as a whole, so NaN, which fails every comparison, is refused too.
  // Both limits are allowed.
  if (typeof value !== 'number' || !(value >= min && value <= max))
    throw new Error(`"${key}" must be a number from ${min} to ${max}.`);
  return value;
}
