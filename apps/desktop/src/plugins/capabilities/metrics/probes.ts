/** Asks each system for what it tells in its own way. Questions that it can't answer fail, or are answered with nothing. */
import type { Platform } from '../../../platform';
import {
  addTraffic,
  averageOf,
  averagePercentFromText,
  type Battery,
  batteryMetricsFromIoreg,
  batteryMetricsFromWindowsJson,
  gpuPercentFromIoreg,
  type NetworkCounters,
  networkCountersFromNetstat,
  networkCountersFromWindowsJson,
} from './output';

/** How a machine is asked. */
export interface Machine {
  /** What a program printed; it fails when the program does, or takes long. */
  run(program: string, args: readonly string[]): Promise<string>;
  readFile(path: string): Promise<string>;
  /**
   * Bare names, without the path in front.
   */
  readDirectory(path: string): Promise<string[]>;
  statfs(path: string): Promise<{ blocks: number; bfree: number }>;
}

/**
 * Most askers destructure the machine and call its functions on their own, so a `Machine` must not
 * rely on `this`. An asker may reject as well as answer undefined; whoever calls it wraps it in
 * `orNothing`.
 */
type Ask<T> = (machine: Machine) => Promise<T | undefined>;

export interface Probes {
  gpuPercent: Ask<number>;
  network: Ask<NetworkCounters>;
  battery: Ask<Battery>;
  /**
   * The path whose file system `diskUsedPercent` is about.
   */
  systemVolume: string;
}

/**
 * Makes a failure and an answer of nothing the same, so that one question can't bring down a
 * `Promise.all` with others in it.
 */
export const orNothing = <T>(answer: Promise<T>): Promise<T | undefined> => answer.catch(() => undefined);

/** All at the same time. The first that answers with something counts. */
const firstAnswer =
  <T>(...questions: Ask<T>[]): Ask<T> =>
  async machine =>
    (await Promise.all(questions.map(ask => orNothing(ask(machine))))).find(answer => answer !== undefined);

/**
 * Prints a bare number for each card, which become one average. Where the program isn't installed,
 * `run` rejects and `firstAnswer` goes by the other question.
 */
const askNvidia: Ask<number> = async ({ run }) =>
  averagePercentFromText(
    await run('nvidia-smi', ['--query-gpu=utilization.gpu', '--format=csv,noheader,nounits']),
  );

/**
 * The output is limited in depth but not in line width: '-w 0' keeps long property lines from
 * being cut off, where the utilization keys may stand.
 */
const askIoreg =
  (gpuClass: string): Ask<number> =>
  async ({ run }) =>
    gpuPercentFromIoreg(await run('ioreg', ['-r', '-d', '2', '-w', '0', '-c', gpuClass]));

const askPowerShell = ({ run }: Machine, script: string) =>
  run('powershell.exe', ['-NoProfile', '-NonInteractive', '-Command', script]);

/**
 * Prefers the samples of 3D engines and falls back on all of them. Without any counters it prints
 * nothing and exits normally, which `averagePercentFromText` reads as undefined.
 */
const windowsGpu =
  "$c = Get-Counter '\\GPU Engine(*)\\Utilization Percentage' -ErrorAction SilentlyContinue; if (-not $c) { exit 0 }; $samples = $c.CounterSamples | Where-Object { $_.InstanceName -match 'engtype_3D' }; if (-not $samples) { $samples = $c.CounterSamples }; ($samples | Measure-Object -Property CookedValue -Average).Average";
/**
 * Passes on several kinds of identification, so that `windowsNetworkInterfaceId` can fall back
 * from one to the next. Adapters that aren't up or have no statistics are left out.
 */
const windowsNetwork =
  "$adapters = Get-NetAdapter -ErrorAction SilentlyContinue | Where-Object Status -eq 'Up'; $adapters | ForEach-Object { $adapter = $_; $stats = Get-NetAdapterStatistics -Name $adapter.Name -ErrorAction SilentlyContinue; if ($stats) { [pscustomobject]@{ Name = $adapter.Name; InterfaceGuid = $adapter.InterfaceGuid; MacAddress = $adapter.MacAddress; ifIndex = $adapter.ifIndex; ReceivedBytes = $stats.ReceivedBytes; SentBytes = $stats.SentBytes } } } | ConvertTo-Json -Compress";
/**
 * Without a battery nothing is printed, which isn't JSON and so ends as undefined.
 */
const windowsBattery =
  'Get-CimInstance Win32_Battery -ErrorAction SilentlyContinue | Select-Object -First 1 EstimatedChargeRemaining,BatteryStatus | ConvertTo-Json -Compress';

const askLinuxKernel: Ask<number> = async ({ readDirectory, readFile }) => {
  // Lets 'card0' through, but not connectors such as 'card0-HDMI-A-1' or nodes such as
  // 'renderD128'.
  const cards = (await readDirectory('/sys/class/drm')).filter(name => /^card\d+$/.test(name));
  const percents = await Promise.all(
    cards.map(card => orNothing(readFile(`/sys/class/drm/${card}/device/gpu_busy_percent`))),
  );
  // A card whose file can't be read becomes empty text and drops out instead of counting as 0. If
  // none is left, the average is undefined.
  return averageOf(percents.flatMap(text => averagePercentFromText(text ?? '') ?? []));
};

const readLinuxNetwork: Ask<NetworkCounters> = async ({ readDirectory, readFile }) => {
  const names = (await readDirectory('/sys/class/net')).filter(name => name !== 'lo');
  // A counter that can't be read is undefined, and `addTraffic` then skips that interface while
  // the others stay.
  const bytesOf = (name: string, way: 'rx' | 'tx') =>
    orNothing(readFile(`/sys/class/net/${name}/statistics/${way}_bytes`));
  const counters: NetworkCounters = new Map();
  for (const name of names)
    addTraffic(counters, `name:${name.toLowerCase()}`, await bytesOf(name, 'rx'), await bytesOf(name, 'tx'));
  // No interfaces besides loopback is a valid, empty reading. Interfaces of which none could be
  // read is a failed one, after which `createNetworkRate` has nothing to compare the next reading
  // with.
  return counters.size > 0 || names.length === 0 ? counters : undefined;
};

export const probes: Record<Platform['os'], Probes> = {
  linux: {
    gpuPercent: firstAnswer(askNvidia, askLinuxKernel),
    network: readLinuxNetwork,
    // Answers with nothing, so the figures on Linux have no `battery` key.
    battery: async () => undefined,
    systemVolume: '/',
  },
  darwin: {
    gpuPercent: firstAnswer(askIoreg('IOGPU'), askIoreg('IOAccelerator')),
    // `parseCounter` copes with counters that are printed with commas.
    network: async ({ run }) => networkCountersFromNetstat(await run('netstat', ['-ib'])),
    battery: async ({ run }) =>
      batteryMetricsFromIoreg(await run('ioreg', ['-r', '-c', 'AppleSmartBattery', '-w', '0'])),
    systemVolume: '/',
  },
  win32: {
    gpuPercent: firstAnswer(askNvidia, async machine =>
      averagePercentFromText(await askPowerShell(machine, windowsGpu)),
    ),
    // One script fetches the identification and both counters, so the process is started once a
    // round.
    network: async machine => networkCountersFromWindowsJson(await askPowerShell(machine, windowsNetwork)),
    battery: async machine => batteryMetricsFromWindowsJson(await askPowerShell(machine, windowsBattery)),
    systemVolume: `${process.env.SystemDrive || 'C:'}\\`,
  },
};
