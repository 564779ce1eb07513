/** Starts and stops plugins. All that a plugin has begun ends with the signal of its start. */
import { setMaxListeners } from 'node:events';
import type { PluginConfig } from '../../../protocol/plugins';
import { inTurn, isSystemFailure } from '../../files';
import { type Log, messageOf } from '../../log';
import type { PluginCage } from '../cage';
import {
  type DeclarativePluginManifest,
  getEffectivePluginConfig,
  type JavascriptPluginManifest,
  type PluginManifest,
} from '../package';
import type { PluginSdk } from '../sdk';
import type { PluginStateRecord, PluginStateStore } from '../state';
import type { Activation } from './activation';
import { compileTimers, runTimer } from './declarative';
import { classifyPluginError, logPluginDiagnostic } from './diagnostics';
import { resolveJavascriptEntry } from './entry';
import type { PluginPetApi } from './pet-api';
import {
  createPluginRecovery,
  type InterruptedSchedules,
  PassingFailure,
  type PluginFault,
} from './recovery';

export interface PluginRuntime {
  /** Runs every plugin that is meant to run. Before it and after `stop`, none does. */
  start(): Promise<void>;
  stop(): void;
  /**
   * Stops a plugin, and starts it anew if it is meant to run. One that can't start is marked as broken. One that takes long
   * goes on starting after this has settled.
   */
  reloadPlugin(id: string): Promise<void>;
  isStarting(id: string): boolean;
}

export interface PluginRuntimeDeps {
  log: Log;
  store: PluginStateStore;
  petApi: PluginPetApi;
  cage: PluginCage;
  sdk: PluginSdk;
  readManifest(record: PluginStateRecord): Promise<PluginManifest>;
  /** The settings as the user gave them. */
  openConfig(record: PluginStateRecord): PluginConfig;
  /** Before its code asks for its texts. */
  readTexts(id: string, installPath: string): Promise<void>;
  /** Its files may have changed, also while it didn't run. */
  forgetPlugin(id: string): void;
  /** Something has become of plugins that nobody was waiting for. */
  pluginsChanged(): void;
  /** These are down, and would have had something to do by now. */
  pluginsMissed(ids: string[]): void;
}

type Start = Pick<Activation, 'record' | 'signal'> & {
  /** Why the program has let the plugin down. When it fails for the same reason, it is not to blame. */
  excuses: Set<string>;
  /** What it had still to do before it was stopped for this start. */
  before: InterruptedSchedules;
};

export function createPluginRuntime(deps: PluginRuntimeDeps): PluginRuntime {
  const { log, store } = deps;
  let active = false;
  const running = new Map<string, AbortController>();
  const starting = new Set<string>();
  const recovery = createPluginRecovery({
    start: id => reloadPlugin(id).then(deps.pluginsChanged),
    isDown: id => active && store.getRecord(id)?.brokenReason !== undefined,
    missed: deps.pluginsMissed,
  });

  const tellOf =
    (pluginId: string): Activation['tell'] =>
    (level, message, fields) =>
      logPluginDiagnostic(log, level, message, { pluginId, ...fields });

  function cancel(id: string): void {
    recovery.cancel(id);
    deps.forgetPlugin(id);
    const started = running.get(id);
    if (!started) return;
    running.delete(id);
    started.abort();
    tellOf(id)('debug', 'plugin cancel', { phase: 'end' });
  }

  const schedulesOf = (id: string): InterruptedSchedules =>
    new Map(deps.sdk.getInspectorState(id).schedules.map(schedule => [schedule.id, schedule]));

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

  async function reload(id: string, takesLong: () => void): Promise<void> {
    const tell = tellOf(id);
    const begun = performance.now();
    const durationMs = () => performance.now() - begun;
    tell('debug', 'plugin reload', { phase: 'begin' });
    const before = schedulesOf(id);
    cancel(id);
    const record = active ? store.getRecord(id) : undefined;
    const reason = whyNot(record);
    if (!record || reason) {
      recovery.forget(id);
      tell('debug', 'plugin reload', { phase: 'skip', reason });
      return;
    }
    const controller = new AbortController();
    // Node.js warns of eleven, and a plugin may have more requests than that under way.
    setMaxListeners(0, controller.signal);
    running.set(id, controller);
    starting.add(id);
    const interrupted = recovery.starts(id);
    const start: Start = { record, signal: controller.signal, excuses: new Set(), before };
    try {
      const manifest = await deps.readManifest(record);
      if (isOutdated(start)) return;
      store.clearBrokenReason(id);
      tell('debug', 'plugin start', { runtime: manifest.runtime });
      const denied = manifest.permissions.find(
        permission => !record.approvedPermissions.includes(permission),
      );
      if (denied) throw new Error(`Plugin permission is not approved: ${denied}`);
      const { config } = getEffectivePluginConfig(manifest, deps.openConfig(record));
      const activation = { ...start, config, interrupted, tell };
      const count =
        manifest.runtime === 'declarative'
          ? startTimers(manifest, activation)
          : await startCode(manifest, { ...activation, takesLong });
      // Its page may have ended already, and then it starts again by itself.
      if (start.signal.aborted) return;
      // Whoever has changed it meanwhile waits for its turn.
      if (isOutdated(start)) return cancel(id);
      recovery.hasStarted(id);
      tell('info', 'plugin reload', { phase: 'success', count, durationMs: durationMs() });
    } catch (error) {
      const errorCode = classifyPluginError(error);
      tell('warn', 'plugin reload', { phase: 'fail', reason: error, errorCode, durationMs: durationMs() });
      if (!isOutdated(start))
        fail(
          start,
          messageOf(error) || 'Plugin runtime validation failed.',
          error instanceof PassingFailure || isSystemFailure(error) ? 'passing' : 'own',
        );
    } finally {
      starting.delete(id);
    }
  }

  /** Answers how many timers run now. */
  function startTimers(manifest: DeclarativePluginManifest, activation: Activation & Start): number {
    const { tell } = activation;
    const timers = compileTimers(manifest, activation);
    for (const timer of timers)
      runTimer(timer, activation, deps.petApi).catch(error => {
        const fields = { runtime: 'declarative', reason: error, errorCode: classifyPluginError(error) };
        tell('warn', 'plugin declarative callback failed', fields);
        broke(activation, messageOf(error) || 'Plugin action failed.');
      });
    return timers.length;
  }

  async function startCode(
    manifest: JavascriptPluginManifest,
    activation: Activation & Start & { takesLong(): void },
  ): Promise<undefined> {
    const { record, signal, excuses } = activation;
    const entryPath = await resolveJavascriptEntry(record.installPath, manifest.entry);
    await deps.readTexts(record.id, record.installPath);
    signal.throwIfAborted();
    await deps.cage.start({
      ...activation,
      entryPath,
      openSdk: runCallback =>
        deps.sdk.createApi({
          ...activation,
          manifest,
          runCallback,
          broke: reason => broke(activation, reason),
        }),
      excuse: reason => void excuses.add(reason),
      broke: reason => broke(activation, reason),
      lost: reason => broke(activation, reason, 'passing'),
      moves: reason => broke(activation, reason, 'foreign'),
      runsWell: () => void (isOutdated(activation) || note(record.id, store.setHasRunWell)),
    });
  }

  /** While it runs. Another of its functions may have failed first. */
  function broke(start: Start, reason: string, fault: PluginFault = 'own'): void {
    if (start.signal.aborted) return;
    fail(start, reason, fault);
    deps.pluginsChanged();
  }

  /** It stays switched on. What may pass is tried again soon, and everything at the program's next start. */
  function fail({ record: { id }, excuses, before }: Start, reason: string, fault: PluginFault): void {
    const tell = tellOf(id);
    const interrupted = new Map([...before, ...schedulesOf(id)]);
    cancel(id);
    const pauseMs = recovery.failed(id, interrupted, excuses.has(reason) ? 'passing' : fault);
    if (pauseMs !== undefined) tell('warn', 'plugin starts again', { reason, durationMs: pauseMs });
    if (pauseMs === 0) return;
    tell('error', 'plugin marked broken', { reason });
    note(id, () => store.setBrokenReason(id, reason));
  }

  function note(id: string, write: (id: string) => void): void {
    try {
      write(id);
    } catch (error) {
      tellOf(id)('warn', 'plugin state not saved', { reason: error });
    }
  }

  function reloadPlugin(id: string): Promise<void> {
    // It may never end, and whatever comes now takes its place.
    if (starting.has(id)) cancel(id);
    return new Promise((resolve, reject) => {
      const done = inTurn(`run plugin ${id}`, () =>
        reload(id, () => {
          resolve();
          deps.pluginsChanged();
          void done.then(deps.pluginsChanged);
        }),
      );
      done.then(resolve, reject);
    });
  }

  return {
    async start() {
      logPluginDiagnostic(log, 'debug', 'plugin runtime start', { phase: 'begin' });
      active = true;
      await Promise.all(store.listRecords().map(({ id }) => reloadPlugin(id)));
      logPluginDiagnostic(log, 'debug', 'plugin runtime start', { phase: 'success' });
    },
    stop() {
      active = false;
      for (const id of [...running.keys()]) cancel(id);
      logPluginDiagnostic(log, 'debug', 'plugin runtime stop', { phase: 'end' });
    },
    reloadPlugin,
    isStarting: id => starting.has(id),
  };
}
