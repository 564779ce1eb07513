/** One start of a plugin, for tests of its calls. */
import type { PluginConfig, PluginPermission } from '../../../protocol/plugins';
import { createTestLog } from '../../log/testing';
import { createDefaultPluginHostCapabilities, type PluginHostCapabilities } from '../capabilities';
import type { JavascriptPluginManifest } from '../package';
import { createPluginSdkContext, type PluginSdkStart } from './context';

/**
 * What a test may set for its plugin; whatever it leaves out gets a plain value in
 * startTestPlugin.
 */
export interface TestPluginOptions {
  id?: string;
  permissions?: PluginPermission[];
  /** What its manifest has beside the usual. */
  manifest?: Partial<JavascriptPluginManifest>;
  networkHosts?: string[];
  config?: PluginConfig;
  host?: Partial<PluginHostCapabilities>;
  /** Its functions, by the ids that stand for them in calls. */
  functions?: Record<string, (...args: never[]) => unknown>;
}

/**
 * Builds a start by hand and makes its context at once, so a test needs no package on disk. The
 * permissions go into the record as approved and into the manifest as asked for, and networkHosts
 * likewise fills both places.
 */
export function startTestPlugin(options: TestPluginOptions = {}) {
  const { id = 'test.plugin', permissions = [], config = {}, functions = {} } = options;
  const controller = new AbortController();
  const { log, lines } = createTestLog();
  const broken: string[] = [];
  const shown: unknown[][] = [];
  const show =
    (what: string) =>
    (...args: unknown[]) =>
      void shown.push([what, ...args]);
  const petApi = {
    speak: show('speak'),
    react: show('react'),
    moveBy: show('moveBy'),
    wander: show('wander'),
    moveToHome: show('moveToHome'),
  };
  const start: PluginSdkStart = {
    record: {
      id,
      version: '1.0.0',
      manifestPath: '/plugin/burrowly.plugin.json',
      installPath: '/plugin',
      source: 'local',
      enabled: true,
      approvedPermissions: permissions,
      approvedNetworkHosts: options.networkHosts,
      config,
    },
    manifest: {
      manifestVersion: 3,
      id,
      name: 'Test plugin',
      version: '1.0.0',
      runtime: 'javascript',
      sdkVersion: '3.0.0',
      entry: 'main.js',
      permissions,
      ...(options.networkHosts && { network: { hosts: options.networkHosts } }),
      ...options.manifest,
    },
    config,
    interrupted: new Map(),
    signal: controller.signal,
    tell: (level, message, fields) => log[level]('plugin', message, fields),
    // An id without a function rejects the promise instead of throwing at the caller, because the
    // lookup runs inside an async function.
    runCallback: async (name, args) => (functions[name] as (...args: unknown[]) => unknown)(...args),
    broke: reason => void broken.push(reason),
  };
  // The merge is shallow: a test that gives settings replaces them whole, and must spread the
  // usual ones in to keep the rest.
  const host = { ...createDefaultPluginHostCapabilities(petApi), ...options.host };
  return {
    start,
    host,
    context: createPluginSdkContext(start, host),
    log,
    lines,
    /** What the default pet was told. */
    shown,
    /** Why the plugin is broken. */
    broken,
    // Aborts the signal that the start carries.
    stop: () => controller.abort(),
  };
}
