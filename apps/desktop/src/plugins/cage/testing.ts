/** The pages of plugins, for tests: each runs its plugin's code in this process, with the SDK of a real page. */
import type { Plugin } from '@burrowly/plugin-sdk';
import { createPluginSdk, type PluginPageSdk } from '../../../pages/plugin/sdk';
import {
  type PluginErrandAnswer,
  type PluginErrands,
  pluginErrandsDone,
} from '../../../protocol/plugin-errands';
import { pluginSdkCall } from '../../../protocol/plugin-sdk';
import { getActiveLocaleLang } from '../../i18n';
import type { Page } from '../../platform';
import type { FakeDesktop } from '../../platform/testing';
import type { PluginTexts } from '../package';

/** These settle when time has passed, or when somebody has chosen. */
const waitingRoutes = ['pet.moveTo', 'files.pick', 'files.save', 'auth.oauth', 'ui.remind'];

export interface PluginPages {
  /** Until plugins and host have nothing left to do but wait for time or people. */
  settle(): Promise<void>;
}

/** The host reads files and asks programs, also where no call of a plugin waits for that. */
const isHostBusy = () =>
  process.getActiveResourcesInfo().some(name => /^(FSReq.*|CloseReq|ProcessWrap)$/.test(name));

/** `textsOf` answers at once, which no request of the desktop in memory does. */
export function runPluginPages(desktop: FakeDesktop, textsOf: PluginTexts['makePluginT']): PluginPages {
  const pages = new Map<Page, PluginPageSdk & PluginErrands>();
  let running = 0;

  async function counted<T>(work: Promise<T>): Promise<T> {
    running++;
    try {
      return await work;
    } finally {
      running--;
    }
  }

  function open(page: Page, token: string): PluginPageSdk & PluginErrands {
    const [, pluginId = ''] = /^(.+)-\d+-\w+$/.exec(token) ?? [];
    const opened = createPluginSdk({
      call(route, args) {
        const answer = desktop.request(page, pluginSdkCall(token), route, args, false);
        return waitingRoutes.includes(route) ? answer : counted(answer);
      },
      callNow: (route, [key, values]) =>
        route === 'i18n.t'
          ? textsOf(pluginId)(String(key), values as Record<string, unknown>)
          : getActiveLocaleLang(),
    });
    return {
      ...opened,
      async start(moduleUrl) {
        // Each start has a module of its own.
        const { default: register } = await counted(import(`${moduleUrl}#${token}`));
        await (register() as Plugin).start?.(opened.sdk);
      },
      run: opened.runCallback,
      stop() {},
      rest() {},
    };
  }

  desktop.hearPushes((page, { channel, params }) => {
    const [, token] = channel.split('burrowly:plugin-errands:');
    if (!token) return;
    const opened = pages.get(page) ?? open(page, token);
    pages.set(page, opened);
    for (const [errand, name, args] of params[0] as [number, keyof PluginErrands, string][]) {
      const run = opened[name] as (...args: unknown[]) => unknown;
      const answer: Promise<PluginErrandAnswer> = (async () => run(...JSON.parse(args)))().then(
        value => ({ value }),
        ({ message }: Error) => ({ failure: message }),
      );
      void answer
        .then(answer => desktop.request(page, pluginErrandsDone(token), [[errand, JSON.stringify(answer)]]))
        // Nobody waits for a plugin that has ended meanwhile.
        .catch(() => {});
    }
  });

  return {
    async settle() {
      for (let calm = 0; calm < 5; calm = running > 0 || isHostBusy() ? 0 : calm + 1)
        await new Promise(setImmediate);
    },
  };
}
