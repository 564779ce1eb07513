/** Every message between the host and the page of a plugin's panel. Each panel has channels of its own. */
import { notice, push } from './bridge';
import { integer, optional, ownCheck, params, record, text } from './check';

/** In bytes of its JSON text. */
export const largestPanelMessage = 65_536;

const channel = (token: string, what: string) => `burrowly:plugin-panel:${token}:${what}`;

/** Without its JSON text, a message was lost: it had so many bytes, or it couldn't be written. */
export const panelMessage = (token: string) =>
  notice(
    channel(token, 'to-plugin'),
    params(record({ json: optional(text(largestPanelMessage)), sizeBytes: optional(integer) })),
  );
export const panelCloses = (token: string) => notice(channel(token, 'close'), params());
/** What the plugin has to say. */
export const tellPanel = (token: string) => push(channel(token, 'message'), ownCheck<[message: unknown]>());
