/** The host's end of a plugin's line: finds the call that the plugin's code asks for, and answers. */
import {
  isPluginSdkRoute,
  measurePluginSdkCall,
  type PluginSdkErrorEnvelope,
  pluginSdkCall,
  pluginSdkErrorCode,
  pluginSdkSyncRoutes,
} from '../../../protocol/plugin-sdk';
import { isSystemFailure } from '../../files';
import type { Page, Platform } from '../../platform';
import type { Activation } from '../runtime/activation';
import { classifyPluginError, explainPluginError } from '../runtime/diagnostics';
import type { PluginSdkApi } from '../sdk';
import type { CagedPlugin } from './cage';

type Line = {
  token: string;
  /** Nobody else may use the line. */
  page: Page;
  api: Partial<PluginSdkApi>;
  excuse: CagedPlugin['excuse'];
  tell: Activation['tell'];
};

/** Answers what takes the line away. */
export function answerPluginCalls(
  bridge: Pick<Platform['bridge'], 'handle'>,
  { token, page, api, excuse, tell }: Line,
): () => void {
  const tellFailure = upTo(mostFailuresAMinute, tell);
  return bridge.handle(pluginSdkCall(token), async (sender, route, args, waits) => {
    const begun = performance.now();
    try {
      if (sender !== page) throw new Error('Invalid plugin SDK sender.');
      return await callFor(api, route, args, waits)();
    } catch (error) {
      tellFailure('warn', 'plugin sdk dispatch failed', {
        route: typeof route === 'string' ? route : 'invalid',
        ok: false,
        reason: explainPluginError(error),
        errorCode: classifyPluginError(error),
        durationMs: performance.now() - begun,
      });
      const answer = serializePluginSdkError(error);
      if (isSystemFailure(error)) excuse(answer.__burrowlyError.message);
      return answer;
    }
  });
}

/** As many as the lines that a plugin may write itself. Some try again hundreds of times a second. */
const mostFailuresAMinute = 200;

function upTo(most: number, tell: Activation['tell']): Activation['tell'] {
  let begun = performance.now();
  let count = 0;
  return (...news) => {
    const now = performance.now();
    if (now - begun >= 60_000) [begun, count] = [now, 0];
    count++;
    if (count <= most) tell(...news);
    else if (count === most + 1) tell('warn', 'plugin sdk dispatch fails too often to log each time', {});
  };
}

function callFor(api: Partial<PluginSdkApi>, route: unknown, args: unknown, waits: unknown): () => unknown {
  if (!isPluginSdkRoute(route) || !Array.isArray(args)) throw new Error('Invalid plugin SDK call.');
  // The page has looked already, but it runs what others wrote.
  measurePluginSdkCall(args);
  if (waits && !(pluginSdkSyncRoutes as readonly string[]).includes(route))
    throw new Error('Plugin SDK call is not synchronous.');
  const call = api[route];
  if (!call) throw new Error('Unknown plugin SDK call.');
  return () => call(...args);
}

/** Of a failure its message and its code get through. Those of the system, such as ENOENT, are none of a plugin's business. */
export function serializePluginSdkError(error: unknown): PluginSdkErrorEnvelope {
  const { message = '', code } = error instanceof Error ? (error as Error & { code?: unknown }) : {};
  return {
    __burrowlyError: {
      message: message.trim() ? message : 'Plugin SDK call failed.',
      ...(typeof code === 'string' && pluginSdkErrorCode.test(code) && { code }),
    },
  };
}
