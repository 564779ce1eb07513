/** Every message between the host and the page of a plugin's panel. Each panel has channels of its own. */
import { notice, push } from './bridge';
import { integer, oneOf, optional, ownCheck, params, record, text } from './check';

/** In bytes of its JSON text. */
export const largestPanelMessage = 65_536;

const channel = (token: string, what: string) => `burrowly:plugin-panel:${token}:${what}`;

/** Without its JSON text, a message was lost: it had so many bytes, or it couldn't be written. */
export const panelMessage = (token: string) =>
  notice(
    channel(token, 'to-plugin'),
    params(record({ json: optional(text(largestPanelMessage)), sizeBytes: optional(integer) })),
  );
/** The page wanted something that no panel gets. Its author looks for it in the log. */
export const panelRefused = (token: string) =>
  notice(channel(token, 'refused'), params(oneOf('request', 'navigation', 'download'), text(longestAddress)));
export const longestAddress = 1000;
export const panelCloses = (token: string) => notice(channel(token, 'close'), params());
/** What the plugin has to say. */
export const tellPanel = (token: string) => push(channel(token, 'message'), ownCheck<[message: unknown]>());
