/** Plays Google and Spotify for trials and tests, as far as plugins use them. */
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { type CalendarEvent, createCalendar } from './calendar';
import { createPlayer, type Player } from './player';
import { createSignIn, type SignIn } from './sign-in';

export interface Asked {
  method: string;
  url: URL;
  /** What a form has sent. */
  form: URLSearchParams;
}

/** Content that is no text goes out as JSON. */
export interface Answer {
  status: number;
  content?: string | object;
}

export interface AccountsServer {
  /** What `BURROWLY_INTERNET_URL` shall hold. */
  origin: string;
  /** Such as `GET www.googleapis.com/calendar/v3/calendars/primary/events`, in the order in which they came. */
  requests: string[];
  /** What is in the calendar. */
  events: CalendarEvent[];
  player: Player;
  signIn: Pick<SignIn, 'forgetTokens' | 'forgetEverybody'>;
  close(): Promise<void>;
}

/** What somebody does who agrees: answers where the service's page leads them then. */
export async function findWayBack(page: string): Promise<URL> {
  const [, link = ''] = /id="allow" href="([^"]+)"/.exec(await (await fetch(page)).text()) ?? [];
  return new URL(link.replaceAll('&amp;', '&'));
}

export async function startAccountsServer(port = 0): Promise<AccountsServer> {
  const requests: string[] = [];
  const events: CalendarEvent[] = [];
  const signIn = createSignIn();
  const player = createPlayer();
  /** By host and the beginning of the path. */
  const services: Record<string, (asked: Asked) => Answer> = {
    ...signIn.pages,
    'www.googleapis.com/calendar/': createCalendar(events),
    'api.spotify.com/v1/me/player': player.answer,
    'meet.google.com/': () => ({
      status: 200,
      content: '<title>Meeting</title>You have joined the meeting.',
    }),
  };

  async function answer(request: IncomingMessage): Promise<Answer> {
    // The host that was meant comes first.
    const url = new URL(`https:/${request.url}`);
    const method = request.method ?? 'GET';
    const place = url.host + url.pathname;
    requests.push(`${method} ${place}`);
    const found = Object.entries(services).find(([start]) => place.startsWith(start));
    if (!found) return { status: 404 };
    const [start, service] = found;
    const isOpen = start in signIn.pages || start.startsWith('meet.');
    if (!isOpen && !signIn.knows(request.headers.authorization, url.host))
      return { status: 401, content: { error: { status: 401, message: 'The access token expired' } } };
    return service({ method, url, form: new URLSearchParams(await text(request)) });
  }

  const server = createServer(async (request, response) => {
    const { status, content } = await answer(request);
    const isPage = typeof content === 'string';
    response
      .writeHead(status, {
        ...(content && { 'content-type': isPage ? 'text/html; charset=utf-8' : 'application/json' }),
      })
      .end(isPage ? content : content && JSON.stringify(content));
  });
  await new Promise<void>((listening, failed) =>
    server.once('error', failed).listen(port, '127.0.0.1', listening),
  );
  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    requests,
    events,
    player,
    signIn,
    close() {
      server.closeAllConnections();
      return new Promise<void>(closed => server.close(() => closed()));
    },
  };
}
