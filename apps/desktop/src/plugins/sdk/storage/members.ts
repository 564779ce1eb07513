/**
 * Values by their keys, in the order that an object's keys have: whole numbers rising, then the others as they came. Unlike
 * an object, it takes any key and is quick to walk through.
 */
export interface Members<T> {
  get(key: string): T | undefined;
  set(key: string, value: T): void;
  delete(key: string): void;
  entries(): Iterable<[string, T]>;
}

const isIndex = (key: string) => /^(?:0|[1-9]\d{0,9})$/.test(key) && Number(key) < 2 ** 32 - 1;

export function createMembers<T>(): Members<T> {
  let numbered = new Map<string, T>();
  const named = new Map<string, T>();
  let highest = -1;
  const groupOf = (key: string) => (isIndex(key) ? numbered : named);

  return {
    get: key => groupOf(key).get(key),
    set(key, value) {
      const isNew = isIndex(key) && !numbered.has(key);
      groupOf(key).set(key, value);
      if (!isNew) return;
      if (Number(key) < highest) numbered = new Map([...numbered].sort(([a], [b]) => Number(a) - Number(b)));
      highest = Math.max(highest, Number(key));
    },
    delete: key => void groupOf(key).delete(key),
    *entries() {
      yield* numbered;
      yield* named;
    },
  };
}
