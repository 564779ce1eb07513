/** One question to the teams service and its answer: in the size and time allowed, and from nowhere else. */
import { isRecord } from '../../../protocol/check';
import { teamsApiUrl } from '../../app';
import { messageOf } from '../../log';
import { nameCause, readBody, withDeadline } from '../../network';

const longestJson = 512 * 1024;
const patienceMs = 15_000;
/** Answers take a moment, and name only the second. */
const usualClockMs = 60_000;

/** The service has answered, and refused. */
export class TeamApiError extends Error {
  override name = 'TeamApiError';

  constructor(
    readonly status: number,
    /** The service's own, if it gave one. */
    readonly code: string,
    readonly details?: unknown,
  ) {
    super(`Teams API request failed with HTTP ${status}.`);
  }
}

/** There was no answer, or none that anybody could use. */
export class TeamExchangeError extends Error {
  override name = 'TeamExchangeError';

  constructor(
    readonly reason: 'unreachable' | 'timeout' | 'cancelled' | 'malformed',
    message: string,
    options?: ErrorOptions,
  ) {
    super(message, options);
  }
}

export interface TeamQuestion {
  method?: 'GET' | 'POST' | 'DELETE';
  /** Of this computer. */
  credential?: string;
  headers?: Record<string, string>;
  /** Sent as JSON. */
  body?: unknown;
  signal?: AbortSignal | undefined;
}

export interface TeamAnswer {
  status: number;
  headers: Headers;
  /** A time that the service has named, on this computer's clock: one of the two may be wrong. */
  toOwnClock(time: string): string;
  readJson(): Promise<unknown>;
  /** May take as long as it wants while something comes. */
  readBytes(maxBytes: number): Promise<Buffer>;
}

/** Answers other than 2xx fail, but for a 304 to who has asked for news. The exchange ends with `read`. */
export type AskTeams = <T>(
  path: string,
  question: TeamQuestion,
  read: (answer: TeamAnswer) => T | Promise<T>,
) => Promise<T>;

export interface ExchangeOptions {
  environment: NodeJS.ProcessEnv;
  /** Then the service must be a secure one. */
  packaged: boolean;
  timeoutMs?: number;
}

export function createExchange(options: ExchangeOptions): AskTeams {
  const { timeoutMs = patienceMs } = options;
  return (path, { method = 'GET', credential, headers, body, signal: caller }, read) =>
    withDeadline({ timeoutMs, ...(caller && { signal: caller }), failure }, async (signal, goesOn) => {
      const url = new URL(path, findOrigin(options));
      try {
        const response = await fetch(url, {
          method,
          headers: {
            ...headers,
            ...(credential && { authorization: `Bearer ${credential}` }),
            ...(body !== undefined && { 'content-type': 'application/json' }),
          },
          ...(body !== undefined && { body: JSON.stringify(body) }),
          redirect: 'error',
          credentials: 'omit',
          signal,
        });
        const answer = answerOf(response, signal, goesOn);
        const isNoNews = response.status === 304 && headers?.['if-none-match'] !== undefined;
        if (!response.ok && !isNoNews) throw await refusalOf(answer);
        return await read(answer);
      } catch (error) {
        // The client's way to say that it lost the service, a redirect included.
        if (!(error instanceof TypeError)) throw error;
        throw new TeamExchangeError('unreachable', messageOf(nameCause(error)), { cause: error });
      }
    });
}

const failure = (endedBy: 'time' | 'caller') =>
  endedBy === 'time'
    ? new TeamExchangeError('timeout', 'Teams API request timed out.')
    : new TeamExchangeError('cancelled', 'Teams enrollment was cancelled.');

/** Looked for at each question: a mistake in the address shall not keep the program from starting. */
function findOrigin({ environment, packaged }: ExchangeOptions): string {
  const address = environment.BURROWLY_TEAMS_API_URL ?? teamsApiUrl;
  if (!URL.canParse(address)) throw new Error('Teams API URL is invalid.');
  const { protocol, host, username, password, pathname, search, hash } = new URL(address);
  if (username || password || search || hash || !['', '/'].includes(pathname))
    throw new Error('Teams API URL must be an origin.');
  if (packaged && protocol !== 'https:') throw new Error('Teams API must use HTTPS in production.');
  return `${protocol}//${host}`;
}

function answerOf({ status, headers, body }: Response, signal: AbortSignal, goesOn: () => void): TeamAnswer {
  const read = (maxBytes: number, received?: () => void) => {
    if (!body) throw new Error('Teams API response body is unavailable.');
    const tooLarge = 'Teams API response is too large.';
    return readBody(body, { signal, maxBytes, tooLarge, ...(received && { received }) });
  };
  return {
    status,
    headers,
    toOwnClock(time) {
      const aheadMs = Date.now() - Date.parse(headers.get('date') ?? '');
      const ownTime = Date.parse(time) + aheadMs;
      return ownTime && Math.abs(aheadMs) > usualClockMs ? new Date(ownTime).toISOString() : time;
    },
    async readJson() {
      const bytes = await read(longestJson);
      try {
        return JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(bytes));
      } catch (cause) {
        throw new TeamExchangeError('malformed', 'Teams API returned invalid JSON.', { cause });
      }
    },
    readBytes: maxBytes => read(maxBytes, goesOn),
  };
}

async function refusalOf({ status, readJson }: TeamAnswer): Promise<TeamApiError> {
  const content = await readJson().catch(() => undefined);
  const error = isRecord(content) && isRecord(content.error) ? content.error : {};
  const isCode = typeof error.code === 'string' && /^[a-z0-9_.-]{1,64}$/.test(error.code);
  return new TeamApiError(status, isCode ? String(error.code) : `http_${status}`, error.details);
}
