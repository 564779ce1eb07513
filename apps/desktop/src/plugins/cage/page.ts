/** The hidden page of one start of a plugin. It ends with the plugin's signal. */
import { setTimeout as sleep } from 'node:timers/promises';
import { isRecord } from '../../../protocol/check';
import {
  longestPluginFailure,
  type PluginErrands,
  pluginErrands,
  pluginErrandsDone,
} from '../../../protocol/plugin-errands';
import type { Page, Platform } from '../../platform';
import { PassingFailure } from '../runtime/recovery';
import { pluginHasEnded } from '../sdk';
import type { CagedPlugin } from './cage';
import { pluginHtmlUrl } from './document';
import { answerPluginCalls } from './routes';

export interface PluginPage {
  load(): Promise<void>;
  /** Settles when the plugin has registered and its `start` has settled, and fails as they do. */
  startPlugin(moduleUrl: string): Promise<void>;
  /** Settles when it has nothing else to do, and never when it hangs. */
  rest(): Promise<void>;
  processUse: Page['processUse'];
}

type Options = {
  processGroup: string;
  /** The page's process ended or hangs. */
  failed(reason: string, culprit: Culprit): void;
  /** Another page of it may have told so first. */
  hasProcessFailed(): boolean;
};

/**
 * `process`: whoever runs there. `anybody`: the machine too. `neighbour`: another plugin for certain. It is nobody's fault when
 * all pages went.
 */
export type Culprit = 'plugin' | 'process' | 'anybody' | 'neighbour' | 'nobody';

const culprits: Record<string, Culprit> = {
  // It kept the program from its work, however busy the machine was.
  restless: 'plugin',
  // Only for the restless one's sake.
  ended: 'neighbour',
  'out of memory': 'process',
};

const megabytes = 400;
const longestStopMs = 1_000;
export const hangs = 'JavaScript plugin renderer became unresponsive.';
export const exited = (reason: string): string => `JavaScript plugin renderer exited: ${reason}`;

export function openPluginPage(
  { windows, bridge }: Pick<Platform, 'windows' | 'bridge'>,
  plugin: CagedPlugin,
  { processGroup, failed, hasProcessFailed }: Options,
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
      processGroup,
      // There is nothing that such a page could store, and each storage costs a process.
      storage: 'plugins',
      worksHidden: true,
      mayLoad: [],
      sandbox: { megabytes },
    },
  });
  const { page } = window;
  const errands = new Map<number, { resolve(answer: string): void; reject(reason: Error): void }>();
  const ended = new Promise<never>((_, reject) =>
    signal.addEventListener(
      'abort',
      () => {
        const reason = new Error(pluginHasEnded);
        reject(reason);
        // In a race with the promise of the end, each would stay in memory until then.
        for (const errand of errands.values()) errand.reject(reason);
      },
      { once: true },
    ),
  );
  ended.catch(() => {});

  let lastErrand = 0;
  let waiting: [errand: number, name: keyof PluginErrands, args: string][] = [];
  const stopHearing = bridge.handle(pluginErrandsDone(token), (sender, answers) => {
    if (sender !== page) return;
    for (const [errand, answer] of answers) {
      errands.get(errand)?.resolve(answer);
      errands.delete(errand);
    }
  });

  /** Never settles when the page is gone. */
  function send(name: keyof PluginErrands, ...args: unknown[]): Promise<string> {
    const errand = ++lastErrand;
    return new Promise((resolve, reject) => {
      errands.set(errand, { resolve, reject });
      if (waiting.length === 0)
        queueMicrotask(() => {
          page.send(pluginErrands(token), waiting);
          waiting = [];
        });
      waiting.push([errand, name, JSON.stringify(args)]);
    });
  }

  /** Fails as the plugin's code does, or when the plugin ends. */
  async function run(name: keyof PluginErrands, ...args: unknown[]): Promise<unknown> {
    if (signal.aborted) throw new Error(pluginHasEnded);
    const answer: unknown = JSON.parse(await send(name, ...args));
    if (!isRecord(answer)) return undefined;
    const { value, failure, line, mayPass } = answer;
    if (typeof failure !== 'string') return value;
    const reason = failure.slice(0, longestPluginFailure);
    if (typeof line === 'number') tell('warn', 'plugin code failed', { reason, line, source: entryPath });
    throw mayPass === true ? new PassingFailure(reason) : new Error(reason);
  }

  let isWell = false;
  page.on('process-gone', ({ reason, loadsAgain }) => {
    isWell = false;
    tell('warn', 'plugin renderer gone', { reason });
    if (signal.aborted) return;
    const told = reason === 'restless' ? hangs : exited(reason);
    failed(told, loadsAgain ? 'nobody' : (culprits[reason] ?? 'anybody'));
  });
  page.on('unresponsive', () => {
    isWell = false;
    tell('warn', 'plugin renderer unresponsive');
    if (!signal.aborted) failed(hangs, 'process');
  });
  page.on('console', ({ level, message, line, source: address }) => {
    // The address of the plugin's module is the module. Within callbacks the engine names a script of ours, or none.
    const place = /^data(:|$)/.test(address) && { line, source: entryPath };
    tell(level < 2 ? 'debug' : 'warn', 'plugin renderer console', { level, reason: message, ...place });
  });

  const hangUp = answerPluginCalls(bridge, {
    token,
    page,
    api: plugin.openSdk((id, args) => run('run', id, args)),
    excuse: plugin.excuse,
    tell,
  });
  signal.addEventListener(
    'abort',
    async () => {
      tell('debug', 'plugin js host stop', { phase: 'begin' });
      hangUp();
      // Otherwise the process would live on beside the next one, and hang.
      if (isWell && !hasProcessFailed())
        await Promise.race([send('stop'), sleep(longestStopMs, undefined, { ref: false })]);
      window.destroy();
      stopHearing();
      tell('debug', 'plugin js host stop', { phase: 'end' });
    },
    { once: true },
  );

  return {
    async load() {
      const refused = new Promise<never>((_, reject) =>
        page.on('load-failed', ({ description }) =>
          reject(new Error(description || 'JavaScript plugin failed to load.')),
        ),
      );
      // Its own words hold the whole address.
      await Promise.race([page.loadUrl(pluginHtmlUrl).catch(() => refused), ended]);
      isWell = true;
    },
    startPlugin: async moduleUrl => void (await run('start', moduleUrl)),
    rest: async () => void (await run('rest')),
    processUse: page.processUse,
  };
}
