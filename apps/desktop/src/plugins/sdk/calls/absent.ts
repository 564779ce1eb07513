/** Practice sessions: the program can't open any yet, so none is ever there. */
import { unavailable } from '../../capabilities';
import type { PluginSdkApi, PluginSdkCalls } from '../api';
import type { PluginSdkContext } from '../context';

/**
 * Picks the names by their prefix, so a new ui.session call in the API makes the compiler ask for
 * an answer here.
 */
type AbsentRoute = Extract<keyof PluginSdkCalls<'ui'>, `ui.session${string}`>;
export type AbsentCalls = Pick<PluginSdkApi, AbsentRoute>;

export function createAbsentCalls({ needs }: PluginSdkContext): AbsentCalls {
  const noSession = () => {
    throw new Error('Plugin session overlay is no longer open.');
  };

  return {
    'ui.session'() {
      needs('ui:session', 'petActions');
      // unavailable returns a function, which is called at once. needs comes first, so its refusal
      // takes precedence over this answer.
      return unavailable('session.open')();
    },
    'ui.sessionUpdate': noSession,
    'ui.sessionPause': noSession,
    'ui.sessionResume': noSession,
    'ui.sessionStop': noSession,
    'ui.sessionClose'() {},
    'ui.sessionSubscribe': () => ({ ok: false }),
  };
}
