/** The machine and its desktop, as plugins see them. */
import { readFile } from 'node:fs/promises';
import { cpus, freemem, networkInterfaces, totalmem } from 'node:os';
import { getActiveLocaleLang } from '../../i18n';
import type { Log } from '../../log';
import type { Platform } from '../../platform';
import { logPluginDiagnostic } from '../runtime/diagnostics';
import type { System } from './capabilities';
import { createExtendedMetrics } from './metrics';
import { toPercent } from './metrics/output';

export interface PluginSystemDeps {
  log: Log;
  platform: Pick<Platform, 'os' | 'app' | 'session' | 'clipboard'>;
  openExternalUrl(url: string): Promise<void>;
}

const names = { linux: 'linux', darwin: 'mac', win32: 'win' } as const;
const longestClipboardText = 65_536;

export function createPluginSystem({ log, platform, openExternalUrl }: PluginSystemDeps): System {
  const { os, app, session, clipboard } = platform;
  const readLoad = createProcessorLoad();
  const readExtended = createExtendedMetrics(os);

  return {
    info: async () => ({
      platform: names[os],
      locale: getActiveLocaleLang(),
      timezone: Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC',
      theme: session.isDark() ? 'dark' : 'light',
      appVersion: app.version,
      online: await isOnline(),
    }),
    metrics: async () => ({
      cpuPercent: readLoad(),
      memUsedPercent: toPercent((1 - freemem() / totalmem()) * 100) ?? 0,
      ...readExtended(),
    }),
    async openExternal(url) {
      const host = URL.canParse(url) ? new URL(url).hostname : undefined;
      logPluginDiagnostic(log, 'debug', 'system openExternal', { host });
      await openExternalUrl(url);
    },
    readClipboardText: async () => (await clipboard.readText()).slice(0, longestClipboardText),
    writeClipboardText: async text => clipboard.writeText(text),
  };
}

/** Each call tells the load since the one before, whoever made that. */
function createProcessorLoad(): () => number {
  const read = () => {
    const times = cpus().map(cpu => cpu.times);
    const idle = times.reduce((sum, time) => sum + time.idle, 0);
    const total = times.reduce(
      (sum, { user, nice, sys, idle: unused, irq }) => sum + user + nice + sys + unused + irq,
      0,
    );
    return { idle, total };
  };
  let latest = read();
  return () => {
    const before = latest;
    latest = read();
    const total = latest.total - before.total;
    return total > 0 ? (toPercent((1 - (latest.idle - before.idle) / total) * 100) ?? 0) : 0;
  };
}

/** Whether anything leads out of this machine. Linux says it by its routes: bridges for containers have addresses, too. */
async function isOnline(): Promise<boolean> {
  const routes = ['/proc/net/route', '/proc/net/ipv6_route'].map(path => readFile(path, 'utf8'));
  const [ipv4, ipv6] = await Promise.all(routes.map(text => text.catch(() => undefined)));
  if (ipv4 === undefined && ipv6 === undefined)
    return Object.values(networkInterfaces()).some(addresses => addresses?.some(({ internal }) => !internal));
  return /^\S+\t0{8}\t/m.test(ipv4 ?? '') || /^0{32} 00 .*(?<! lo)$/m.test(ipv6 ?? '');
}
