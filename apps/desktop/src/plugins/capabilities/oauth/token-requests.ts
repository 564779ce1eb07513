/** Asks services for tokens, and reads what they answer. */
import { Readable } from 'node:stream';
import type { ReadableStream } from 'node:stream/web';
import { isRecord } from '../../../../protocol/check';
import type { Log } from '../../../log';
import { type Internet, readBody, withDeadline } from '../../../network';
import { logPluginDiagnostic } from '../../runtime/diagnostics';
import type { PluginOauthConfig, PluginOauthTokens } from '../capabilities';
import { type OauthProvider, oauthProviders } from './providers';

const requestTimeoutMs = 30_000;
const mostAnswerBytes = 256 * 1024;

type Operation = 'exchange' | 'refresh';

/** The service no longer knows the session. Plugins see the code. */
export class PluginOauthError extends Error {
  override name = 'PluginOauthError';
  readonly code = 'invalid_grant';
}

export interface AuthorizationCode {
  code: string;
  redirectUri: string;
  codeVerifier: string;
}

export interface RefreshableSession {
  clientId: string;
  clientSecret?: string;
  refreshToken: string;
}

export function createTokenRequests({ log, internet }: { log: Log; internet: Internet }) {
  async function requestTokens(
    provider: OauthProvider,
    operation: Operation,
    fields: Record<string, string | undefined>,
    ended: AbortSignal,
  ): Promise<PluginOauthTokens> {
    const url = new URL(oauthProviders[provider].tokenUrl);
    const given = Object.entries(fields).filter((field): field is [string, string] => field[1] !== undefined);
    const deadline = { timeoutMs: requestTimeoutMs, signal: ended };
    const { status, text } = await withDeadline(deadline, async signal => {
      const response = await internet.send(url, {
        method: 'POST',
        headers: { 'content-type': 'application/x-www-form-urlencoded', accept: 'application/json' },
        body: `${new URLSearchParams(given)}`,
        addresses: await internet.resolve(url.hostname),
        signal,
      });
      const body = await readBody(Readable.toWeb(response) as ReadableStream<Uint8Array>, {
        signal,
        maxBytes: mostAnswerBytes,
        tooLarge: `OAuth token ${operation} answer is too large.`,
      });
      return { status: response.statusCode as number, text: body.toString() };
    });
    return readTokens(parseTokenResponse(status, text, provider, operation), operation);
  }

  /** Fails with the service's own words, where it has any. */
  function parseTokenResponse(
    status: number,
    text: string,
    provider: OauthProvider,
    operation: Operation,
  ): Record<string, unknown> {
    const body = parseRecord(text);
    const isSuccess = status >= 200 && status < 300;
    const error = sanitizeOauthErrorPart(body.error, 80);
    const description = sanitizeOauthErrorPart(body.error_description, 240);
    const detail = [error, description].filter(Boolean).join(': ');
    if (!isSuccess)
      logPluginDiagnostic(log, 'warn', 'oauth token request failed', {
        provider,
        operation,
        status,
        reason: detail,
      });
    if (body.error === 'invalid_grant')
      throw new PluginOauthError(description ?? 'OAuth authorization has expired or was revoked.');
    if (isSuccess) return body;
    throw new Error(
      detail
        ? `OAuth token ${operation} failed: ${detail}.`
        : `OAuth token ${operation} failed with HTTP ${status}.`,
    );
  }

  return {
    exchangeCode: (
      { provider, clientId, clientSecret }: PluginOauthConfig,
      { code, redirectUri, codeVerifier }: AuthorizationCode,
      ended: AbortSignal,
    ) =>
      requestTokens(
        provider,
        'exchange',
        {
          grant_type: 'authorization_code',
          code,
          redirect_uri: redirectUri,
          client_id: clientId,
          client_secret: clientSecret,
          code_verifier: codeVerifier,
        },
        ended,
      ),
    refreshTokens: (
      provider: OauthProvider,
      { clientId, clientSecret, refreshToken }: RefreshableSession,
      ended: AbortSignal,
    ) =>
      requestTokens(
        provider,
        'refresh',
        {
          grant_type: 'refresh_token',
          refresh_token: refreshToken,
          client_id: clientId,
          client_secret: clientSecret,
        },
        ended,
      ),
  };
}

/** What the service hasn't told is left out. */
function readTokens(body: Record<string, unknown>, operation: Operation): PluginOauthTokens {
  const { access_token: accessToken, refresh_token: refreshToken, expires_in: expiresIn } = body;
  if (typeof accessToken !== 'string' || !accessToken)
    throw new Error(`OAuth token ${operation} returned no access token.`);
  const lastsMs = Number(expiresIn) * 1000;
  return {
    accessToken,
    ...(typeof refreshToken === 'string' && refreshToken && { refreshToken }),
    ...(lastsMs > 0 && { expiresAt: Date.now() + lastsMs }),
  };
}

function parseRecord(text: string): Record<string, unknown> {
  try {
    const parsed: unknown = JSON.parse(text);
    return isRecord(parsed) ? parsed : {};
  } catch {
    return {};
  }
}

const keys = [
  [/\b(?:authorization_?)?code=[^\s&]+/gi, 'code=[redacted]'],
  [/\b(?:(?:access|refresh)_?)?token=[^\s&]+/gi, 'token=[redacted]'],
  [/\bclient_secret=[^\s&]+/gi, 'client_secret=[redacted]'],
  [/\bcode_verifier=[^\s&]+/gi, 'code_verifier=[redacted]'],
] as const;

/** A service's words for people and for the log, in one line and without any key in them. */
function sanitizeOauthErrorPart(value: unknown, longest: number): string | undefined {
  if (typeof value !== 'string') return undefined;
  const inOneLine = value.replace(/[\0-\x1f\x7f]+/g, ' ');
  const withoutKeys = keys.reduce((text, [key, redacted]) => text.replace(key, redacted), inOneLine);
  return withoutKeys.replace(/\s+/g, ' ').trim().slice(0, longest) || undefined;
}
