/** Carries a change from one document to another that somebody else has changed meanwhile. */
import { isDeepStrictEqual } from 'node:util';
import { isRecord } from '../../protocol/check';

/** `there` with what leads from `before` to `after`. Whatever that leaves alone stays as it is there. */
export function changeThere(there: unknown, before: unknown, after: unknown): unknown {
  if (isDeepStrictEqual(before, after)) return there;
  if (isRecord(there) && isRecord(after)) {
    const names = new Set([...Object.keys(there), ...Object.keys(after)]);
    const members = Array.from(names, name => [
      name,
      changeThere(own(there, name), own(before, name), own(after, name)),
    ]);
    return Object.fromEntries(members.filter(([, value]) => value !== undefined));
  }
  if (Array.isArray(there) && Array.isArray(after))
    return changeList(there, Array.isArray(before) ? before : [], after);
  return after;
}

function changeList(there: unknown[], before: unknown[], after: unknown[]): unknown[] {
  const [theirs, earlier, ours] = [there, before, after].map(byName) as [Entries, Entries, Entries];
  const changed = after
    .filter(entry => theirs.has(nameOf(entry)) || !earlier.has(nameOf(entry)))
    .map(entry => {
      const name = nameOf(entry);
      return theirs.has(name) ? changeThere(theirs.get(name), earlier.get(name), entry) : entry;
    });
  // What others have added stands behind the same neighbour as there.
  there.forEach((entry, at) => {
    const name = nameOf(entry);
    if (earlier.has(name) || ours.has(name)) return;
    const neighbour = at > 0 ? nameOf(there[at - 1]) : undefined;
    changed.splice(changed.findIndex(known => nameOf(known) === neighbour) + 1, 0, entry);
  });
  return changed;
}

/**
 * Whether something that came with `after` is missing there. Numbers are places and counts, which always change. `isSeen`: who
 * changed the same there knew of it, and so their word counts.
 */
export function lacksChange(there: unknown, before: unknown, after: unknown, isSeen = false): boolean {
  if (typeof after === 'number' || after === undefined) return false;
  if (isDeepStrictEqual(before, after) || isDeepStrictEqual(there, after)) return false;
  if (isRecord(after))
    return Object.keys(after).some(name =>
      lacksChange(own(there, name), own(before, name), after[name], isSeen),
    );
  if (!Array.isArray(after))
    return !isSeen || [before, there].includes(undefined) || isDeepStrictEqual(there, before);
  const [theirs, earlier] = [there, before].map(list => byName(Array.isArray(list) ? list : []));
  return after.some(entry =>
    lacksChange(theirs?.get(nameOf(entry)), earlier?.get(nameOf(entry)), entry, isSeen),
  );
}

type Entries = Map<string, unknown>;

const byName = (list: unknown[]): Entries => new Map(list.map(entry => [nameOf(entry), entry]));

/** What has an id is the same under any other content. */
const nameOf = (entry: unknown): string =>
  isRecord(entry) && typeof entry.id === 'string' ? `id ${entry.id}` : JSON.stringify(entry);

const own = (record: unknown, name: string): unknown =>
  isRecord(record) && Object.hasOwn(record, name) ? record[name] : undefined;
