/** Runs in the page's own world, before the plugin's code: has its SDK ready, and starts the plugin when the host says so. */
import type { Plugin, PluginSdk } from '@burrowly/plugin-sdk';
import {
  longestPluginAnswer,
  longestPluginFailure,
  type PluginErrandAnswer,
  type PluginErrands,
} from '../../protocol/plugin-errands';
import { createPluginSdk, type PluginLine } from './sdk';

declare global {
  /** By the page's bridge script. It may come later than this one. */
  var burrowlyPluginLine: PluginLine & {
    onErrands(listener: (errands: [errand: number, name: keyof PluginErrands, args: string][]) => void): void;
    errandsDone(answers: [errand: number, answer: string][]): Promise<void>;
  };
  var __burrowlySdk: PluginSdk;
  var __burrowlyRunCallback: PluginErrands['run'];
  var __burrowlyRegisteredPlugin: Plugin | undefined;
}

const { sdk, runCallback } = createPluginSdk({
  call: (route, args) => burrowlyPluginLine.call(route, args),
  callNow: (route, args) => burrowlyPluginLine.callNow(route, args),
});

globalThis.__burrowlySdk = sdk;
globalThis.__burrowlyRunCallback = runCallback;

const errands: PluginErrands = {
  start: startPlugin,
  run: runCallback,
  stop: () => globalThis.__burrowlyRegisteredPlugin?.stop?.(),
  rest() {},
};

addEventListener('DOMContentLoaded', () =>
  burrowlyPluginLine.onErrands(all => {
    for (const [errand, name, args] of all) {
      const run = errands[name] as (...args: unknown[]) => unknown;
      void answerOf(() => run(...JSON.parse(args))).then(answer => tell(errand, answer));
    }
  }),
);

let answers: [errand: number, answer: string][] = [];

/** Together with all that are ready in the same moment. */
function tell(errand: number, answer: string): void {
  if (answers.length === 0)
    setTimeout(() => {
      burrowlyPluginLine.errandsDone(answers);
      answers = [];
    });
  answers.push([errand, answer]);
}

/** What the engine failed in, when it should have loaded the plugin's module. */
const notLoaded = new WeakSet();

async function answerOf(run: () => unknown): Promise<string> {
  const asText = (answer: PluginErrandAnswer) => JSON.stringify(answer);
  try {
    const answer = asText({ value: await run() });
    // Most plugins return something that nobody has asked for, such as all that they have just fetched.
    return answer.length > longestPluginAnswer ? asText({}) : answer;
  } catch (error) {
    const { message = error, sourceURL, line } = (error ?? {}) as { [name: string]: unknown };
    // Refusals come from the SDK's own lines.
    const isOwn = String(sourceURL).startsWith('data:') && typeof line === 'number';
    const failure = String(message).slice(0, longestPluginFailure);
    return asText({
      failure,
      ...(isOwn && { line }),
      ...(notLoaded.has(error as object) && { mayPass: true }),
    });
  }
}

async function startPlugin(moduleUrl: string): Promise<void> {
  let started: Promise<void> | undefined;
  const host = Object.freeze({
    /** Only the first one counts. */
    register(plugin: unknown) {
      started ??= start(plugin);
    },
  });
  Object.defineProperty(globalThis, 'BurrowlyPlugin', { value: host });

  const loading = import(moduleUrl) as Promise<Record<string, unknown>>;
  refuseMoreModules();
  const module = await loading.catch(error => {
    // Failures of the module's own have a place in it.
    if (error instanceof TypeError && !('line' in error && error.line)) notLoaded.add(error);
    throw error;
  });
  const register = [module.register, module.default].find(exported => typeof exported === 'function');
  if (register) host.register(await register(host));
  // Some register a moment after their module has run.
  else await new Promise(done => setTimeout(done));
  if (!started) throw new Error('JavaScript plugin did not register.');
  await started;
}

async function start(plugin: unknown): Promise<void> {
  globalThis.__burrowlyRegisteredPlugin = plugin as Plugin | undefined;
  if (typeof (plugin as Plugin | undefined)?.start === 'function') await (plugin as Plugin).start?.(sdk);
}

/** The page's policy opens `data:` addresses for the plugin's own module, and would open them for any other. */
function refuseMoreModules(): void {
  const policy = document.createElement('meta');
  policy.httpEquiv = 'Content-Security-Policy';
  policy.content = "script-src 'none'";
  document.head.append(policy);
}
