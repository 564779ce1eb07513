/** Reads figures out of what systems print. What isn't in it is undefined. */
import { isRecord } from '../../../../protocol/check';

export interface Battery {
  /** Whole, as are all percentages here. */
  percent: number;
  /**
   * True only while it takes up charge. A full battery on mains power counts as not charging.
   */
  charging: boolean;
}

export interface Traffic {
  receivedBytes: number;
  sentBytes: number;
}

/** By an id that each interface keeps. */
export type NetworkCounters = Map<string, Traffic>;

/**
 * NaN and the infinities become undefined, so callers may divide by zero and leave the check to
 * this. Anything else is rounded and held between 0 and 100.
 */
export const toPercent = (value: number): number | undefined =>
  Number.isFinite(value) ? Math.min(Math.max(Math.round(value), 0), 100) : undefined;

/**
 * An empty list gives 0 / 0, which is NaN, and so undefined rather than 0.
 */
export const averageOf = (numbers: readonly number[]) =>
  toPercent(numbers.reduce((sum, number) => sum + number, 0) / numbers.length);

/**
 * Takes each number in the text, so one line per device becomes one average: 10 and 30 give 20.
 * Text without digits gives undefined.
 */
export const averagePercentFromText = (text: string): number | undefined =>
  averageOf((text.match(/\d+(?:\.\d+)?/g) ?? []).map(Number));

/**
 * Averages the device and renderer figures of all matching entries, for example 30 and 10 to 20.
 * Values outside 0 to 100 are dropped before averaging, since clamping them would distort the
 * result. Other keys, such as a performance state, don't match.
 */
export function gpuPercentFromIoreg(text: string): number | undefined {
  const keys = text.matchAll(/"(?:Renderer|Device(?: Unit \d+)?) Utilization %"\s*=\s*(-?\d+(?:\.\d+)?)/g);
  const percents = [...keys].map(([, percent]) => Number(percent));
  return averageOf(percents.filter(percent => percent >= 0 && percent <= 100).map(Math.round));
}

/** Some systems write numbers with commas. */
export function parseCounter(value: unknown): number | undefined {
  // '1,000' becomes 1000. Blank text stays text, because `Number('')` would be 0 and pass for a
  // real counter; the next line then refuses it, as it does fractions, negative numbers and
  // whatever is too large to be exact.
  const number = typeof value === 'string' && value.trim() ? Number(value.replaceAll(',', '')) : value;
  return Number.isSafeInteger(number) && (number as number) >= 0 ? (number as number) : undefined;
}

export function addTraffic(
  counters: NetworkCounters,
  id: string | undefined,
  received: unknown,
  sent: unknown,
): void {
  const [receivedBytes, sentBytes] = [parseCounter(received), parseCounter(sent)];
  // The first entry for an id wins, so an interface listed twice isn't counted twice. Both
  // directions must be readable, or the interface is left out altogether.
  if (!id || counters.has(id) || receivedBytes === undefined || sentBytes === undefined) return;
  counters.set(id, { receivedBytes, sentBytes });
}

/** Of `netstat -ib`, where an interface has a line for itself and others for its addresses. */
export function networkCountersFromNetstat(text: string): NetworkCounters | undefined {
  const lines = text.split(/\r?\n/).map(line => line.trim().split(/\s+/));
  // The header needs a second word after 'name'. If none is found, `headAt` is -1 and `head` is
  // empty, so the columns are missing and the result is undefined.
  const headAt = lines.findIndex(([name, next]) => name?.toLowerCase() === 'name' && next);
  const head = lines[headAt]?.map(word => word.toLowerCase()) ?? [];
  // Columns are found by their titles, not by fixed positions. One missing title makes the whole
  // output unusable.
  const columns = ['name', 'network', 'address', 'ibytes', 'obytes'].map(word => head.indexOf(word));
  if (columns.includes(-1)) return undefined;
  const counters: NetworkCounters = new Map();
  for (const line of lines.slice(headAt + 1)) {
    const [name, network, address, received, sent] = columns.map(column => line[column]?.toLowerCase());
    // Only the line with '<link#' is about the interface itself. The lines for its addresses
    // repeat the name with counters of their own. Loopback traffic never leaves the machine.
    if (!name || name === 'lo0' || !network?.startsWith('<link#')) continue;
    // 'aa-bb-cc-dd-ee-ff' becomes 'mac:aa:bb:cc:dd:ee:ff'. Without a hardware address the name has
    // to do.
    const id = address && address !== '-' ? `mac:${address.replaceAll('-', ':')}` : `name:${name}`;
    addTraffic(counters, id, received, sent);
  }
  return counters;
}

/** What identifies an adapter, the surest first, in the spellings that versions of Windows use. */
const adapterIds = [
  ['guid', 'InterfaceGuid', 'interfaceGuid', 'InterfaceGUID'],
  ['mac', 'MacAddress', 'macAddress'],
  ['index', 'ifIndex', 'IfIndex', 'InterfaceIndex', 'interfaceIndex'],
  ['name', 'Name', 'name'],
] as const;

const firstOf = (record: Record<string, unknown>, names: readonly string[]): unknown =>
  names.map(name => record[name]).find(value => value !== undefined && value !== null);

function windowsNetworkInterfaceId(adapter: Record<string, unknown>): string | undefined {
  // Goes on to the next kind when a value is missing, blank or a dash. With the GUID ' ' and the
  // MAC address 'AA-BB' the id is 'mac:aa:bb'. The prefix keeps an index from being taken for a
  // name.
  for (const [kind, ...spellings] of adapterIds) {
    const value = firstOf(adapter, spellings);
    const text = ['string', 'number'].includes(typeof value) ? String(value).trim().toLowerCase() : '';
    const id = kind === 'index' ? parseCounter(value) : kind === 'mac' ? text.replaceAll('-', ':') : text;
    if (id !== undefined && text !== '' && text !== '-') return `${kind}:${id}`;
  }
  return undefined;
}

export function networkCountersFromWindowsJson(text: string): NetworkCounters | undefined {
  // PowerShell writes a single adapter as a bare object and several as an array. Wrapping and
  // flattening makes a list of both, and of unreadable text an empty one.
  const adapters = [parseJson(text) ?? []].flat();
  const counters: NetworkCounters = new Map();
  for (const adapter of adapters.filter(isRecord))
    addTraffic(
      counters,
      windowsNetworkInterfaceId(adapter),
      firstOf(adapter, ['ReceivedBytes', 'receivedBytes']),
      firstOf(adapter, ['SentBytes', 'sentBytes']),
    );
  // An explicit empty list is a reading without adapters. Any other text that yields no counters
  // is a failed reading.
  return counters.size > 0 || text.trim() === '[]' ? counters : undefined;
}

export function batteryMetricsFromIoreg(text: string): Battery | undefined {
  // A missing key becomes NaN, which fails the comparison with 0 or the check in `toPercent`. The
  // capacities are only used as a ratio, so their unit doesn't matter.
  const [current, most] = ['CurrentCapacity', 'MaxCapacity'].map(key =>
    Number(new RegExp(`"${key}"\\s*=\\s*(\\d+)`).exec(text)?.[1]),
  ) as [number, number];
  const charging = /"IsCharging"\s*=\s*(Yes|No)/i.exec(text)?.[1]?.toLowerCase();
  const percent = most > 0 ? toPercent((current / most) * 100) : undefined;
  return percent === undefined || !charging ? undefined : { percent, charging: charging === 'yes' };
}

export function batteryMetricsFromWindowsJson(text: string): Battery | undefined {
  // The text may hold one battery or a list, of which the first counts. Text that isn't JSON gives
  // undefined, which the next line turns away.
  const [battery] = [parseJson(text)].flat();
  if (!isRecord(battery)) return undefined;
  const percent = toPercent(
    Number(firstOf(battery, ['EstimatedChargeRemaining', 'estimatedChargeRemaining']) ?? Number.NaN),
  );
  const status = Number(firstOf(battery, ['BatteryStatus', 'batteryStatus']) ?? Number.NaN);
  // Charging in general, high, low and critical. On mains power or full it isn't.
  return percent === undefined || Number.isNaN(status)
    ? undefined
    : { percent, charging: [6, 7, 8, 9].includes(status) };
}

/**
 * Undefined stands for unreadable text and can't be confused with a result, as JSON has no
 * undefined. The text 'null' does give null, so callers must handle both.
 */
function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
