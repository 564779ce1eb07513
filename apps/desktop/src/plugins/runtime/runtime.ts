/** Starts and stops plugins. All that a plugin has begun ends with the signal of its start. */
import type { PluginConfig } from '../../../protocol/plugins';
import { inTurn } from '../../files';
import { type Log, messageOf } from '../../log';
import type { PluginManifest } from '../package';
import type { PluginStateRecord, PluginStateStore } from '../state';
import type { Activation } from './activation';
import { compileTimers, runTimer } from './declarative';
import { classifyPluginError, logPluginDiagnostic } from './diagnostics';
import type { PluginPetApi } from './pet-api';

export interface PluginRuntime {
  /** Runs every plugin that is meant to run. Before it and after `stop`, none does. */
  start(): Promise<void>;
  stop(): void;
  /** Stops a plugin, and starts it anew if it is meant to run. One that can't start is marked as broken. */
  reloadPlugin(id: string): Promise<void>;
}

export interface PluginRuntimeDeps {
  log: Log;
  store: PluginStateStore;
  petApi: PluginPetApi;
  readManifest(record: PluginStateRecord): Promise<PluginManifest>;
  /** The settings as the user gave them. */
  openConfig(record: PluginStateRecord): PluginConfig;
  /** Its files may have changed, also while it didn't run. */
  forgetPlugin(id: string): void;
  /** While it ran, and nobody was waiting for it. */
  pluginBroke(): void;
}

export function createPluginRuntime(deps: PluginRuntimeDeps): PluginRuntime {
  const { log, store } = deps;
  let active = false;
  const running = new Map<string, AbortController>();

  const tellOf =
    (pluginId: string): Activation['tell'] =>
    (level, message, fields) =>
      logPluginDiagnostic(log, level, message, { pluginId, ...fields });

  function cancel(id: string): void {
    deps.forgetPlugin(id);
    const started = running.get(id);
    if (!started) return;
    running.delete(id);
    started.abort();
    tellOf(id)('debug', 'plugin cancel', { phase: 'end' });
  }

  function whyNot(record: PluginStateRecord | undefined): string | undefined {
    if (!active) return 'runtime-inactive';
    if (!record) return 'not-installed';
    if (!record.enabled) return 'disabled';
    return record.catalogDisabled ? 'catalog-disabled' : undefined;
  }

  /** While its files were read, the plugin may have been switched off, updated or removed. */
  function isOutdated({ record, signal }: Pick<Activation, 'record' | 'signal'>): boolean {
    const now = store.getRecord(record.id);
    const isOther = (['version', 'manifestPath', 'installPath'] as const).some(
      name => now?.[name] !== record[name],
    );
    return signal.aborted || isOther || whyNot(now) !== undefined;
  }

  async function reload(id: string): Promise<void> {
    const tell = tellOf(id);
    const begun = performance.now();
    const durationMs = () => performance.now() - begun;
    tell('debug', 'plugin reload', { phase: 'begin' });
    cancel(id);
    const record = active ? store.getRecord(id) : undefined;
    const reason = whyNot(record);
    if (!record || reason) {
      tell('debug', 'plugin reload', { phase: 'skip', reason });
      return;
    }
    const controller = new AbortController();
    running.set(id, controller);
    const start = { record, signal: controller.signal };
    try {
      const manifest = await deps.readManifest(record);
      if (isOutdated(start)) return;
      store.clearBrokenReason(id);
      tell('debug', 'plugin start', { runtime: manifest.runtime });
      const count = startPlugin(manifest, { ...start, config: deps.openConfig(record), tell });
      tell('info', 'plugin reload', { phase: 'success', count, durationMs: durationMs() });
    } catch (error) {
      const errorCode = classifyPluginError(error);
      tell('warn', 'plugin reload', { phase: 'fail', reason: error, errorCode, durationMs: durationMs() });
      if (!isOutdated(start)) markBroken(id, messageOf(error) || 'Plugin runtime validation failed.');
    }
  }

  /** Answers how many timers run now. */
  function startPlugin(manifest: PluginManifest, activation: Activation): number {
    const { record, signal, tell } = activation;
    const denied = manifest.permissions.find(permission => !record.approvedPermissions.includes(permission));
    if (denied) throw new Error(`Plugin permission is not approved: ${denied}`);
    if (manifest.runtime !== 'declarative') throw new Error('JavaScript plugin host is unavailable.');
    const timers = compileTimers(manifest, activation);
    for (const timer of timers)
      runTimer(timer, activation, deps.petApi).catch(error => {
        const fields = { runtime: 'declarative', reason: error, errorCode: classifyPluginError(error) };
        tell('warn', 'plugin declarative callback failed', fields);
        // Another of its timers may have failed first.
        if (signal.aborted) return;
        markBroken(record.id, messageOf(error) || 'Plugin action failed.');
        deps.pluginBroke();
      });
    return timers.length;
  }

  /** It stays switched on, and its next start tries it again. */
  function markBroken(id: string, reason: string): void {
    tellOf(id)('error', 'plugin marked broken', { reason });
    cancel(id);
    try {
      store.setBrokenReason(id, reason);
    } catch (error) {
      tellOf(id)('warn', 'plugin state not saved', { reason: error });
    }
  }

  const reloadPlugin = (id: string) => inTurn(`run plugin ${id}`, () => reload(id));

  return {
    async start() {
      logPluginDiagnostic(log, 'debug', 'plugin runtime start', { phase: 'begin' });
      active = true;
      for (const { id } of store.listRecords()) await reloadPlugin(id);
      logPluginDiagnostic(log, 'debug', 'plugin runtime start', { phase: 'success' });
    },
    stop() {
      active = false;
      for (const id of [...running.keys()]) cancel(id);
      logPluginDiagnostic(log, 'debug', 'plugin runtime stop', { phase: 'end' });
    },
    reloadPlugin,
  };
}
