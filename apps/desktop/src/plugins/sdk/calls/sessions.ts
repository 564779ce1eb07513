/** Guided practices around the user's own pet. */
import type { PluginSessionEvent } from '@burrowly/plugin-sdk';
import type { PracticeSession } from '../../../../protocol/practice';
import type { Internet } from '../../../network';
import type { PluginSessionOverlayHandle, SessionSounds } from '../../../practice';
import type { PluginSdkApi, PluginSdkCalls } from '../api';
import { resolveAssetRef } from '../assets';
import type { PluginSdkContext } from '../context';
import { allowedHostsOf, createMediaDownload } from '../net';
import { asText, check, opaqueId } from '../reading';
import { type FileOf, validateSessionDescriptor, validateSessionUpdate } from '../validators/session';

/**
 * Picks the routes by their prefix, so a new route whose name starts with ui.session joins this
 * type, and the object returned below must then have it.
 */
type SessionRoute = Extract<keyof PluginSdkCalls<'ui'>, `ui.session${string}`>;
export type SessionCalls = Pick<PluginSdkApi, SessionRoute>;

interface OwnSession {
  /**
   * Missing until the host has opened the session; until then, update, pause, resume and stop are
   * refused as if it were closed.
   */
  handle?: PluginSessionOverlayHandle;
  /** What has happened before the plugin listened. */
  early: PluginSessionEvent[];
  listener?(event: PluginSessionEvent): void;
}

/**
 * Once 16 events are waiting, later ones are dropped until the plugin subscribes, so the earliest
 * are what it gets to hear.
 */
const maxEarlySessionEvents = 16;

export function createSessionCalls(context: PluginSdkContext, internet: Internet): SessionCalls {
  const { needs, host, tell } = context;
  const sessions = new Map<string, OwnSession>();
  const fileOf: FileOf = (asset, ...accepted) => resolveAssetRef(context, asset, ...accepted);
  /** Everything is judged before the first file is looked for. */
  const read = <T>(validate: (value: unknown, fileOf: FileOf) => T, value: unknown): T => {
    validate(value, () => '');
    return validate(value, fileOf);
  };

  // Throws for an unknown id, for a closed session and for one still opening.
  function find(id: unknown): PluginSessionOverlayHandle {
    const handle = sessions.get(asText(id))?.handle;
    check(handle, 'Plugin session overlay is no longer open.');
    return handle;
  }

  function soundsOf(session: PracticeSession): SessionSounds | undefined {
    const urls = mediaUrlsOf(session);
    // A practice without media from elsewhere needs no network permission and gets no download
    // function.
    if (urls.length === 0) return undefined;
    needs('network');
    const allowed = allowedHostsOf(context);
    for (const url of urls) {
      const { hostname } = new URL(url);
      check(allowed.has(hostname), `Session media host "${hostname}" is not an approved network host.`);
    }
    return { urls: new Set(urls), download: createMediaDownload(context, internet) };
  }

  return {
    async 'ui.session'(spec) {
      needs('ui:session', 'petActions');
      // This first pass resolves no assets. Its result is enough to check permission and hosts, so
      // a refused practice leaves no entry in the map.
      const judged = validateSessionDescriptor(spec, () => '');
      const sounds = soundsOf(judged);
      const sessionId = opaqueId('session');
      const own: OwnSession = { early: [] };
      // Entered before the host is awaited, because events and even the closing may come while it
      // is still opening.
      sessions.set(sessionId, own);
      try {
        own.handle = await host.session.open(context, {
          session: validateSessionDescriptor(spec, fileOf),
          ...(sounds && { sounds }),
          onEvent(event) {
            // With a listener the event goes straight on; without one it is kept, up to the limit.
            if (own.listener) own.listener(event);
            else if (own.early.length < maxEarlySessionEvents) own.early.push(event);
          },
          onClosed: () => sessions.delete(sessionId),
        });
      } catch (error) {
        // A failed opening leaves no entry behind, and the plugin gets the host's own error.
        sessions.delete(sessionId);
        throw error;
      }
      return { sessionId };
    },
    'ui.sessionUpdate': (id, patch) => find(id).update(read(validateSessionUpdate, patch)),
    'ui.sessionPause': id => find(id).pause(),
    'ui.sessionResume': id => find(id).resume(),
    'ui.sessionStop': id => find(id).stop(),
    'ui.sessionClose': id => sessions.get(asText(id))?.handle?.close(),
    'ui.sessionSubscribe'(id, listener) {
      const own = sessions.get(asText(id));
      if (!own) return { ok: false };
      const run = context.functionOf(listener);
      // A second subscription takes the place of the first. Failures of the plugin's function are
      // logged here and don't reach the host that sent the event.
      own.listener = event =>
        void run(event).catch(error => tell('warn', 'plugin callback failed', { reason: error }));
      // Empties the list while handing it over, so a later subscriber doesn't hear these events
      // again. Nothing is awaited in between, so a new event can't overtake the old ones.
      for (const event of own.early.splice(0)) own.listener(event);
      return { ok: true };
    },
  };
}

/** Of the kinds that play sounds from elsewhere. */
function mediaUrlsOf(session: PracticeSession): string[] {
  // Flattens tracks and their segments into one list: two tracks of three segments give six
  // addresses. Duplicates stay here and vanish in the Set made from them.
  if (session.kind === 'player')
    return session.tracks.flatMap(({ segments }) => segments.map(({ audioUrl }) => audioUrl));
  if (session.kind === 'soundscape')
    return session.scenes.flatMap(({ layers }) => layers.flatMap(({ files }) => files));
  // Other kinds, such as breathing, yield an empty list and so skip the network checks.
  return [];
}
