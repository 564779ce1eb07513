/** How busy the machine is, beside its processor and memory. Asking takes time, so nobody ever waits for it. */
import { execFile } from 'node:child_process';
import { readdir, readFile, statfs } from 'node:fs/promises';
import { promisify } from 'node:util';
import type { PluginSystemMetrics } from '@burrowly/plugin-sdk';
import type { Platform } from '../../../platform';
import { createNetworkRate } from './network-rate';
import { toPercent } from './output';
import { type Machine, orNothing, probes } from './probes';

export type ExtendedMetrics = Omit<PluginSystemMetrics, 'cpuPercent' | 'memUsedPercent'>;

/** Plugins that ask every few seconds mostly get fresh figures. */
const freshMs = 15_000;

/**
 * Errors aren't caught here. A program that runs longer than 2.5 seconds or prints more than 64
 * KiB makes `run` fail, and `orNothing` turns that into a missing figure.
 */
const thisMachine: Machine = {
  run: async (program, args) => {
    const limits = { timeout: 2500, maxBuffer: 64 * 1024, windowsHide: true };
    return (await promisify(execFile)(program, args, limits)).stdout;
  },
  readFile: path => readFile(path, 'utf8'),
  readDirectory: path => readdir(path),
  statfs: path => statfs(path),
};

/** Answers with the latest figures, and has old ones read anew meanwhile. */
export function createExtendedMetrics(
  os: Platform['os'],
  machine: Machine = thisMachine,
): () => ExtendedMetrics {
  const { gpuPercent, network, battery, systemVolume } = probes[os];
  const readRate = createNetworkRate(() => orNothing(network(machine)));
  // Undefined until the first round has ended. Later it keeps the old figures while new ones are
  // read, so callers go on getting something.
  let latest: { figures: ExtendedMetrics; staleAt: number } | undefined;
  let isReading = false;

  async function readDisk(): Promise<number | undefined> {
    // With 200 blocks of which 50 are free, this is 150 / 200, so 75. A volume of 0 blocks gives
    // NaN, which `toPercent` makes undefined.
    const { blocks, bfree } = await machine.statfs(systemVolume);
    return toPercent(((blocks - bfree) / blocks) * 100);
  }

  async function refresh(): Promise<void> {
    isReading = true;
    // The order must match `names` below, which pairs them by position. A question that fails
    // leaves only its own figure out.
    const found = await Promise.all([
      orNothing(gpuPercent(machine)),
      orNothing(readDisk()),
      orNothing(battery(machine)),
      readRate(),
    ]);
    const now = Date.now();
    const names = ['gpuPercent', 'diskUsedPercent', 'battery', 'network'];
    const figures = names.flatMap((name, at) => (found[at] === undefined ? [] : [[name, found[at]]]));
    // Without a single figure there is no time of sampling either. `staleAt` is set all the same,
    // so a machine that tells nothing is asked again only after 15 seconds.
    if (figures.length > 0) figures.push(['extendedMetricsSampledAt', now]);
    latest = { figures: Object.fromEntries(figures), staleAt: now + freshMs };
    isReading = false;
  }

  return () => {
    const extendedMetricsFresh = latest !== undefined && latest.staleAt > Date.now();
    // `refresh` sets `isReading` before it first waits, so calls in quick succession start one
    // round, not several.
    if (!extendedMetricsFresh && !isReading) void refresh();
    return latest ? { ...latest.figures, extendedMetricsFresh } : {};
  };
}
