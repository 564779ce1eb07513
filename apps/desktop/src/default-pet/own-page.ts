/** What the default pet's page asks for. No other page gets it. */
import type { Notice, Request } from '../../protocol/bridge';
import type { Bridge, Page } from '../platform';
import type { DefaultPetBody } from './body';

export function listenToOwnPage(
  bridge: Pick<Bridge, 'on' | 'handle'>,
  { getDefaultPetPage }: Pick<DefaultPetBody, 'getDefaultPetPage'>,
) {
  // Asks for the page at each message, so the check follows a pet whose window was closed and made
  // anew.
  const isOwn = (sender: Page) => sender === getDefaultPetPage();
  return {
    hear(message: Notice<[]>, act: () => void): void {
      bridge.on(message, sender => {
        if (isOwn(sender)) act();
      });
    },
    answer<P extends readonly unknown[], R>(message: Request<P, R>, act: (...params: P) => Promise<R>): void {
      bridge.handle(message, (sender, ...params) => {
        // A notice from elsewhere is simply dropped, as its sender expects no answer. A request
        // has somebody waiting, so it has to fail instead.
        if (!isOwn(sender)) throw new Error('Chat request came from an unexpected window.');
        return act(...params);
      });
    },
  };
}
