/**
 * Keeps other people's code out of the bridge script's world. The engine tells every world of a page of each failure that
 * nobody caught, and hands over the error itself. From there it's three steps to the world's global object.
 */
export function lockWorld(): void {
  const functions = [() => {}, async () => {}, function* () {}, async function* () {}];
  for (const one of functions)
    Object.defineProperty(Object.getPrototypeOf(one), 'constructor', { value: undefined });

  const locked = new Set<unknown>();
  function lock(value: unknown): void {
    if ((typeof value !== 'object' && typeof value !== 'function') || value === null || locked.has(value))
      return;
    locked.add(Object.freeze(value));
    lock(Object.getPrototypeOf(value));
    for (const { value: member, get, set } of Object.values(Object.getOwnPropertyDescriptors(value)))
      for (const next of [member, get, set]) lock(next);
  }
  const failures = [Error, EvalError, RangeError, ReferenceError, SyntaxError, TypeError, URIError];
  lock([...failures, AggregateError, DOMException, Promise, Array, [].values()]);
}
