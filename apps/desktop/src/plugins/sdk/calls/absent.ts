/** Panels and practice sessions: the program can't open any yet, so none is ever there. */
import type { PluginPermission } from '../../../../protocol/plugins';
import { unavailable } from '../../capabilities';
import type { PluginSdkApi, PluginSdkCalls } from '../api';
import type { PluginSdkContext } from '../context';
import type { PluginSdkRate } from '../quotas';

type AbsentRoute = Extract<keyof PluginSdkCalls<'ui'>, `ui.${'panel' | 'session'}${string}`>;
export type AbsentCalls = Pick<PluginSdkApi, AbsentRoute>;

export function createAbsentCalls({ needs }: PluginSdkContext): AbsentCalls {
  const open = (operation: string, permission: PluginPermission, rate?: PluginSdkRate) => () => {
    needs(permission, rate);
    return unavailable(operation)();
  };
  const gone = (what: string) => () => {
    throw new Error(`Plugin ${what} is no longer open.`);
  };
  const noPanel = gone('panel');
  const noSession = gone('session overlay');
  const nothing = () => {};
  const notHeard = () => ({ ok: false });

  return {
    'ui.panel': open('panels.open', 'ui:panel'),
    'ui.panelShow': noPanel,
    'ui.panelHide': noPanel,
    'ui.panelPost': noPanel,
    'ui.panelOnMessage': noPanel,
    'ui.panelClose': nothing,

    'ui.session': open('session.open', 'ui:session', 'petActions'),
    'ui.sessionUpdate': noSession,
    'ui.sessionPause': noSession,
    'ui.sessionResume': noSession,
    'ui.sessionStop': noSession,
    'ui.sessionClose': nothing,
    'ui.sessionSubscribe': notHeard,
  };
}
