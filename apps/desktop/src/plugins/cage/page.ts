/** The hidden page of one start of a plugin. It ends with the plugin's signal. */
import { setTimeout as sleep } from 'node:timers/promises';
import { isRecord } from '../../../protocol/check';
import type { Platform } from '../../platform';
import { pluginHasEnded, type RunPluginCallback } from '../sdk';
import type { CagedPlugin } from './cage';
import { pluginHtmlUrl } from './document';
import { answerPluginCalls } from './routes';

export interface PluginPage {
  load(): Promise<void>;
  /** Settles when the plugin has registered and its `start` has settled, and fails as they do. */
  startPlugin(moduleUrl: string): Promise<void>;
}

type Options = {
  /** Pages that name the same one share a process. */
  processGroup: string | undefined;
  /** The page's process ended or hangs. Without a reason all pages went, so it is nobody's fault. */
  failed(reason: string | undefined): void;
};

const megabytes = 400;
const longestStopMs = 1_000;
/** In characters. It is kept with the plugin, and people may have to read it. */
const longestFailure = 500;

export function openPluginPage(
  { windows, bridge }: Pick<Platform, 'windows' | 'bridge'>,
  plugin: CagedPlugin,
  { processGroup, failed }: Options,
): PluginPage {
  const { record, signal, entryPath } = plugin;
  const tell: CagedPlugin['tell'] = (level, message, fields) =>
    plugin.tell(level, message, { runtime: 'javascript', ...fields });
  const token = `${record.id}-${Date.now()}-${Math.random().toString(36).slice(2)}`;
  const window = windows.create({
    title: record.id,
    kind: 'ordinary',
    bounds: { width: 1, height: 1 },
    page: {
      script: 'plugin',
      argument: token,
      ...(processGroup && { processGroup }),
      // There is nothing that such a page could store, and each storage costs a process.
      storage: 'plugins',
      worksHidden: true,
      mayLoad: [],
      sandbox: { megabytes },
    },
  });
  const { page } = window;
  const ended = new Promise<never>((_, reject) =>
    signal.addEventListener('abort', () => reject(new Error(pluginHasEnded)), { once: true }),
  );
  ended.catch(() => {});

  /** Fails as the plugin's code does. When it is the page that failed, the plugin ends, and this with it. */
  async function run(call: string): Promise<unknown> {
    const code = `
      try { return { value: await ${call} }; }
      catch (error) {
        const isOwn = String(error?.sourceURL).startsWith('data:');
        return { failure: String(error?.message ?? error).slice(0, ${longestFailure}), line: isOwn ? error.line : undefined };
      }`;
    const outcome = await Promise.race([page.runScript(code).catch(() => ended), ended]);
    if (isRecord(outcome) && typeof outcome.failure === 'string') {
      const { failure: reason, line } = outcome;
      if (typeof line === 'number') tell('warn', 'plugin code failed', { reason, line, source: entryPath });
      throw new Error(reason);
    }
    return isRecord(outcome) ? outcome.value : undefined;
  }

  // As JSON text, since a member named `__proto__` means something else in a script.
  const runCallback: RunPluginCallback = (id, args) =>
    run(`__burrowlyRunCallback(${JSON.stringify(id)}, JSON.parse(${JSON.stringify(JSON.stringify(args))}))`);

  let isWell = true;
  page.on('process-gone', ({ reason, loadsAgain }) => {
    isWell = false;
    tell('warn', 'plugin renderer gone', { reason });
    if (!signal.aborted) failed(loadsAgain ? undefined : `JavaScript plugin renderer exited: ${reason}`);
  });
  page.on('unresponsive', () => {
    isWell = false;
    tell('warn', 'plugin renderer unresponsive');
    if (!signal.aborted) failed('JavaScript plugin renderer became unresponsive.');
  });
  page.on('console', ({ level, message, line, source: address }) => {
    // The address of the plugin's module is the module.
    const source = address.startsWith('data:') ? entryPath : address;
    tell(level < 2 ? 'debug' : 'warn', 'plugin renderer console', { level, reason: message, line, source });
  });

  const hangUp = answerPluginCalls(bridge, { token, page, api: plugin.openSdk(runCallback), tell });
  signal.addEventListener(
    'abort',
    async () => {
      tell('debug', 'plugin js host stop', { phase: 'begin' });
      hangUp();
      if (isWell) await Promise.race([sayGoodbye(), sleep(longestStopMs, undefined, { ref: false })]);
      window.destroy();
      tell('debug', 'plugin js host stop', { phase: 'end' });
    },
    { once: true },
  );
  const sayGoodbye = () => page.runScript('__burrowlyRegisteredPlugin?.stop?.()').catch(() => {});

  return {
    async load() {
      const refused = new Promise<never>((_, reject) =>
        page.on('load-failed', ({ description }) =>
          reject(new Error(description || 'JavaScript plugin failed to load.')),
        ),
      );
      // Its own words hold the whole address.
      await Promise.race([page.loadUrl(pluginHtmlUrl).catch(() => refused), ended]);
    },
    startPlugin: async moduleUrl => void (await run(`__burrowlyStartPlugin(${JSON.stringify(moduleUrl)})`)),
  };
}
