/** Asks people whether a program may use their account, and hands out tokens as RFC 6749 and RFC 7636 say. */
import { createHash, randomUUID } from 'node:crypto';
import type { Answer, Asked } from './server';

export interface SignIn {
  /** By host and the beginning of the path. */
  pages: Record<string, (asked: Asked) => Answer>;
  /** Whether somebody has signed in who sends this header to that host. */
  knows(authorization: string | undefined, host: string): boolean;
  /** As if an hour had passed: programs have to refresh. */
  forgetTokens(): void;
  /** As if everybody had taken back what they allowed. */
  forgetEverybody(): void;
}

/** The provider of each host. */
const providers: Record<string, string> = {
  'accounts.google.com': 'Google',
  'oauth2.googleapis.com': 'Google',
  'www.googleapis.com': 'Google',
  'accounts.spotify.com': 'Spotify',
  'api.spotify.com': 'Spotify',
};

const tokensLastSeconds = 3600;

export function createSignIn(): SignIn {
  /** What was asked for, by the code that answers it. */
  const codes = new Map<string, URLSearchParams>();
  /** Programs by refresh token. */
  const programs = new Map<string, string>();
  /** Providers by access token. */
  const tokens = new Map<string, string>();

  function ask({ url }: Asked): Answer {
    const asked = url.searchParams;
    const back = new URL(asked.get('redirect_uri') ?? '');
    const backWith = (answer: Record<string, string>) =>
      `${back}?${new URLSearchParams({ ...answer, state: asked.get('state') ?? '' })}`.replaceAll(
        '&',
        '&amp;',
      );
    const code = randomUUID();
    codes.set(code, asked);
    return {
      status: 200,
      content: `<!doctype html><meta charset="utf-8"><title>Sign in</title>
<h1>${providers[url.host]}, played for a trial</h1>
<p>Burrowly would like to use your account.</p>
<p><a id="allow" href="${backWith({ code })}">Allow</a> <a id="deny" href="${backWith({ error: 'access_denied' })}">Deny</a></p>`,
    };
  }

  function handOut({ url, form }: Asked): Answer {
    const refuse = (description: string): Answer => ({
      status: 400,
      content: { error: 'invalid_grant', error_description: description },
    });
    const clientId = form.get('client_id') ?? '';
    if (form.get('grant_type') === 'authorization_code') {
      const asked = codes.get(form.get('code') ?? '');
      codes.delete(form.get('code') ?? '');
      const challenge = createHash('sha256')
        .update(form.get('code_verifier') ?? '')
        .digest('base64url');
      const isSame = (name: string) => asked?.get(name) === form.get(name);
      if (!isSame('client_id') || !isSame('redirect_uri') || asked?.get('code_challenge') !== challenge)
        return refuse('Invalid authorization code');
    } else {
      const refreshToken = form.get('refresh_token') ?? '';
      if (programs.get(refreshToken) !== clientId) return refuse('Refresh token revoked');
      programs.delete(refreshToken);
    }
    const [accessToken, refreshToken] = [randomUUID(), randomUUID()];
    tokens.set(accessToken, providers[url.host] ?? '');
    programs.set(refreshToken, clientId);
    return {
      status: 200,
      content: {
        access_token: accessToken,
        refresh_token: refreshToken,
        token_type: 'Bearer',
        expires_in: tokensLastSeconds,
      },
    };
  }

  return {
    pages: {
      'accounts.google.com/o/oauth2/v2/auth': ask,
      'oauth2.googleapis.com/token': handOut,
      'accounts.spotify.com/authorize': ask,
      'accounts.spotify.com/api/token': handOut,
    },
    knows: (authorization = '', host) =>
      tokens.get(authorization.replace('Bearer ', '')) === (providers[host] ?? host),
    forgetTokens: () => tokens.clear(),
    forgetEverybody() {
      tokens.clear();
      programs.clear();
    },
  };
}
