/**
 * How values cross the bridge: as JSON text that keeps absent list entries apart from null, keeps NaN, infinities and
 * negative zero, and points at byte arrays, which travel beside the text.
 */
export interface Parcel {
  text: string;
  bytes: Uint8Array[];
}

const mark = '$';

export function pack(value: unknown): Parcel {
  const bytes: Uint8Array[] = [];
  return { text: JSON.stringify(marked(value, bytes)), bytes };
}

/** Throws for text that isn't JSON. */
export function unpack({ text, bytes }: Parcel): unknown {
  const value: unknown = JSON.parse(text);
  // Without a mark there is nothing to restore, and the walk is spared. The same characters inside
  // a text value don't match, since JSON escapes their quotes.
  return text.includes(`{"${mark}":`) ? unmarked(value, bytes) : value;
}

/** One row of bytes: how many arrays there are and how long each is, the text's length, the text, the arrays. */
export function toBytes({ text, bytes }: Parcel): Uint8Array<ArrayBuffer> {
  const encoded = new TextEncoder().encode(text);
  // With the text `hi` and one array of 3 bytes this is 1, 3, 2: the text starts at byte 12, the
  // array at 14, and the row has 17 bytes.
  const lengths = [bytes.length, ...bytes.map(array => array.length), encoded.length];
  const row = new Uint8Array(
    [encoded, ...bytes].reduce((sum, array) => sum + array.length, lengths.length * 4),
  );
  const view = new DataView(row.buffer);
  for (const [at, length] of lengths.entries()) view.setUint32(at * 4, length, true);
  let end = lengths.length * 4;
  for (const array of [encoded, ...bytes]) {
    row.set(array, end);
    end += array.length;
  }
  return row;
}

/** Throws for a row that ends too early. */
export function fromBytes(row: ArrayBuffer): Parcel {
  const view = new DataView(row);
  const count = view.getUint32(0, true);
  let at = (count + 2) * 4;
  const take = (index: number) => {
    // Moves `at` on by each length, so bodies have to be taken in the order in which they lie: the
    // text first, then the arrays.
    const length = view.getUint32(index * 4, true);
    if (at + length > row.byteLength) throw new RangeError('The parcel ends too early');
    at += length;
    return new Uint8Array(row.slice(at - length, at));
  };
  const text = new TextDecoder().decode(take(count + 1));
  return { text, bytes: Array.from({ length: count }, (_, index) => take(index + 1)) };
}

function marked(value: unknown, bytes: Uint8Array[]): unknown {
  if (value === undefined || typeof value === 'function' || typeof value === 'symbol')
    return { [mark]: 'undefined' };
  // Written as text that `Number` turns back. `String(-0)` would be `0`, so the sign is spelled
  // out.
  if (typeof value === 'number')
    return Number.isFinite(value) && !Object.is(value, -0)
      ? value
      : { [mark]: Object.is(value, -0) ? '-0' : String(value) };
  if (typeof value !== 'object' || value === null) return value;
  // `push` answers the new length, so one less is the index of this array.
  if (ArrayBuffer.isView(value) || value instanceof ArrayBuffer)
    return { [mark]: bytes.push(bytesOf(value)) - 1 };
  // `Array.from` visits holes too, where `map` would leave them for JSON to write as null.
  if (Array.isArray(value)) return Array.from(value, entry => marked(entry, bytes));
  // Left to `JSON.stringify`, which calls the method: a `Date` arrives as its text.
  if (typeof (value as { toJSON?: unknown }).toJSON === 'function') return value;
  const fields = Object.entries(value)
    .filter(([, field]) => field !== undefined && typeof field !== 'function')
    .map(([name, field]) => [name, marked(field, bytes)]);
  const copy = Object.fromEntries(fields);
  // A record with a `$` of its own is wrapped, or `unmarked` would take that field for a mark.
  return mark in value ? { [mark]: 'record', fields: copy } : copy;
}

function unmarked(value: unknown, bytes: readonly Uint8Array[]): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(entry => unmarked(entry, bytes));
  const kind = (value as Record<string, unknown>)[mark];
  if (kind === 'undefined') return undefined;
  if (kind === 'record') return fieldsOf((value as { fields: object }).fields, bytes);
  if (typeof kind === 'number') return bytes[kind];
  if (typeof kind === 'string') return Number(kind);
  return fieldsOf(value, bytes);
}

function fieldsOf(record: object, bytes: readonly Uint8Array[]): unknown {
  // Defines each field as the record's own, so one named `__proto__` stays data and doesn't change
  // the prototype.
  return Object.fromEntries(
    Object.entries(record ?? {}).map(([name, field]) => [name, unmarked(field, bytes)]),
  );
}

function bytesOf(value: ArrayBufferView | ArrayBuffer): Uint8Array {
  // Keeps to the part of the buffer that the view covers, and shares its memory instead of
  // copying.
  return ArrayBuffer.isView(value)
    ? new Uint8Array(value.buffer, value.byteOffset, value.byteLength)
    : new Uint8Array(value);
}
