/*
 * Turns what a plugin passes to its net functions into guarded requests. A call first goes through
 * `needs`, which checks the permission and counts the call, then its options are validated, and
 * `requestTo` adds the policy before the guarded client sends it. The set of hosts is worked out
 * once, when the calls are created, while `network:local` is looked up for each request.
 */
import type { Internet } from '../../../network';
import type { DownloadMedia } from '../../../practice';
import type { PluginSdkCalls } from '../api';
import type { PluginSdkContext } from '../context';
import { asText } from '../reading';
import { type GuardedRequest, safeHttpFetch, safeHttpFetchBytes, safeHttpStream } from './guarded-client';
import { type PluginRequest, validateGetOptions, validateNetOptions } from './request-options';

export function createNetCalls(
  context: PluginSdkContext,
  internet: Internet,
): PluginSdkCalls<'net' | 'http'> {
  const { needs, holds, functionOf, report } = context;
  const hosts = allowedHostsOf(context);

  const requestTo = (route: string, url: unknown, options: PluginRequest): GuardedRequest => ({
    ...options,
    url: asText(url),
    route,
    policy: { hosts, allowsLocal: route !== 'http.fetch' && holds('network:local') },
    internet,
    activation: context,
  });
  // No rate is given here, or a writing call would count twice.
  const readOptions = (options: unknown) => validateNetOptions(options, () => needs('network:write'));

  return {
    'net.fetch'(url, options) {
      needs('network', 'http');
      return safeHttpFetch(requestTo('net.fetch', url, readOptions(options)));
    },
    'net.stream'(url, options, onChunk) {
      needs('network', 'http');
      // A function from `listenerOf` never rejects, so with it a failing listener couldn't stop
      // the stream.
      const listen = functionOf(onChunk);
      return safeHttpStream(requestTo('net.stream', url, readOptions(options)), text =>
        // It ends the stream, too.
        listen(text).catch(error => {
          report(error);
          throw error;
        }),
      );
    },
    'http.fetch'(url, options) {
      needs('network', 'http');
      return safeHttpFetch(requestTo('http.fetch', url, validateGetOptions(options)));
    },
  };
}

/** Those that the plugin names and its user has approved. */
export function allowedHostsOf({
  record,
  manifest,
}: Pick<PluginSdkContext, 'record' | 'manifest'>): Set<string> {
  // Without named hosts the set is empty and nothing is allowed. Entries must match in full:
  // `a.example` named and `a.example:443` approved have nothing in common.
  const named = new Set(manifest.network?.hosts?.map(host => host.toLowerCase()));
  const approved = record.approvedNetworkHosts?.map(host => host.toLowerCase()) ?? [];
  return new Set(approved.filter(host => named.has(host)));
}

/** Fetches the sounds that the plugin's practice sessions name. */
export function createMediaDownload(context: PluginSdkContext, internet: Internet): DownloadMedia {
  // Sounds don't come from the local network, even when the plugin holds `network:local`.
  const policy = { hosts: allowedHostsOf(context), allowsLocal: false };
  return (url, maxBytes) =>
    safeHttpFetchBytes({ url, route: 'session.media', policy, internet, activation: context }, maxBytes);
}
