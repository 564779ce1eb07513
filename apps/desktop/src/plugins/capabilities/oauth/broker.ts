/** Signs plugins in with the code that the service's own page hands over, and keeps what comes of it as a secret. */
import { createHash, randomBytes } from 'node:crypto';
import { inTurn } from '../../../files';
import type { Log } from '../../../log';
import { type Internet, withDeadline } from '../../../network';
import { type SecretsStore, secretsUnavailable } from '../../../secrets';
import { logPluginDiagnostic } from '../../runtime/diagnostics';
import type { PluginOauthConfig, PluginOauthTokens, PluginStart } from '../capabilities';
import { startLoopbackListener } from './loopback-listener';
import { isOauthProvider, oauthProviders } from './providers';
import { createTokenRequests, PluginOauthError } from './token-requests';

/** For people to find their password, and to read what they agree to. */
const flowTimeoutMs = 5 * 60_000;

export interface PluginOauthBroker {
  /** Ends with the plugin, too, and when it signs out meanwhile. */
  oauth(plugin: PluginStart, config: PluginOauthConfig): Promise<PluginOauthTokens>;
  /**
   * The refresh token isn't part of the answer, although `oauth` hands it over. Rejects when no
   * session is stored.
   */
  refresh(pluginId: string, provider: string): Promise<Pick<PluginOauthTokens, 'accessToken' | 'expiresAt'>>;
  /** Nothing that is under way brings the session back. */
  signOut(pluginId: string, provider: string): Promise<void>;
  /** For a plugin that is removed: its sessions go, and all other secrets that it had. */
  clearPlugin(pluginId: string): Promise<void>;
}

export interface PluginOauthBrokerDeps {
  log: Log;
  secretsStore: SecretsStore;
  internet: Internet;
  /** In the user's browser. */
  openExternalUrl(url: string): Promise<void>;
}

/** What is kept of a sign-in. */
interface PluginOauthSession extends PluginOauthTokens {
  /**
   * Kept with the tokens because `refresh` is given only the plugin and the provider, while the
   * service wants to know the client again.
   */
  clientId: string;
  clientSecret?: string;
}

export function createPluginOauthBroker(deps: PluginOauthBrokerDeps): PluginOauthBroker {
  const { log, secretsStore, internet, openExternalUrl } = deps;
  const { exchangeCode, refreshTokens } = createTokenRequests({ log, internet });
  // One flag for all plugins and providers, not one for each.
  let activeFlow = false;
  /** Whatever begins before a sign-out ends with it. */
  const signOuts = new Map<string, AbortController>();

  const keyOf = (provider: string) => `oauth:${provider}`;
  // Names both the queue in `inTurn` and the entry in `signOuts`. Both must use the same name, or
  // a sign-out could neither stop nor wait for the work that it is meant to end.
  const nameOf = (pluginId: string, provider: string) => `${pluginId} ${keyOf(provider)}`;

  // All that begins between two sign-outs shares one controller, so a single abort reaches each
  // sign-in and refresh of this plugin and provider.
  function untilSignOut(name: string): AbortSignal {
    const controller = signOuts.get(name) ?? new AbortController();
    signOuts.set(name, controller);
    return controller.signal;
  }

  async function askForCode(pluginId: string, config: PluginOauthConfig, ended: AbortSignal) {
    // 48 random bytes make 64 characters, within the 43 to 128 that PKCE allows. It stays here
    // until the code is exchanged, and the browser sees only its hash.
    const codeVerifier = randomBytes(48).toString('base64url');
    // Comes back with the answer, where the listener compares it. An answer with another value is
    // rejected.
    const state = randomBytes(24).toString('base64url');
    const failure = (endedBy: 'time' | 'caller') =>
      endedBy === 'time' ? new Error('OAuth flow timed out.') : undefined;
    return withDeadline({ timeoutMs: flowTimeoutMs, signal: ended, failure }, async signal => {
      // The listener must run before the browser opens, since its port is chosen only then and is
      // part of the redirect address.
      const { redirectUri, code } = await startLoopbackListener(state, signal);
      logPluginDiagnostic(log, 'info', 'oauth flow starting', { pluginId, provider: config.provider });
      await openExternalUrl(buildAuthorizationUrl(config, { redirectUri, state, codeVerifier }));
      // The exchange needs the same redirect address and the verifier, so they travel along with
      // the code.
      return { code: await code, redirectUri, codeVerifier };
    });
  }

  async function keep(pluginId: string, provider: string, session: PluginOauthSession): Promise<void> {
    await secretsStore.set(pluginId, keyOf(provider), JSON.stringify(session));
  }

  async function signIn(plugin: PluginStart, config: PluginOauthConfig): Promise<PluginOauthTokens> {
    const { pluginId } = plugin;
    const { provider, clientId, clientSecret } = config;
    const name = nameOf(pluginId, provider);
    // Taken before anything is awaited, so that a sign-out counts from the very start of the flow.
    const ended = AbortSignal.any([plugin.signal, untilSignOut(name)]);
    // Always throws. The reason goes to the log, and the plugin only learns that keeping the
    // tokens failed.
    const notKept = (reason: unknown) => {
      logPluginDiagnostic(log, 'warn', 'oauth token persistence failed', { pluginId, provider, reason });
      throw new Error('OAuth token persistence failed.');
    };
    // Before people look for their password in vain.
    if (!(await secretsStore.unlock())) notKept(secretsUnavailable);
    // The code is asked for first, as an argument, and then exchanged. `ended` goes to both, so
    // stopping the plugin or signing out ends either step.
    const tokens = await exchangeCode(config, await askForCode(pluginId, config, ended), ended);
    await inTurn(name, async () => {
      // Checked once the turn has come, because a sign-out may have happened while this waited.
      // Without it, tokens could be written after the sign-out had deleted the session.
      ended.throwIfAborted();
      await keep(pluginId, provider, { clientId, clientSecret, ...tokens }).catch(notKept);
    });
    return tokens;
  }

  async function refresh(
    pluginId: string,
    provider: string,
    signedOut: AbortSignal,
  ): Promise<PluginOauthTokens> {
    const stored = await secretsStore.get(pluginId, keyOf(provider));
    // A sign-out may have come while this refresh waited for its turn, or while the secret was
    // read.
    if (stored === undefined || signedOut.aborted)
      throw new Error(`No stored OAuth session for provider: ${provider}`);
    if (!isOauthProvider(provider)) throw new Error(`OAuth provider is not supported: ${provider}`);
    const session: PluginOauthSession = JSON.parse(stored);
    const { refreshToken } = session;
    if (!refreshToken) throw new Error(`The stored OAuth session for ${provider} has no refresh token.`);
    try {
      const answer = await refreshTokens(provider, { ...session, refreshToken }, signedOut);
      // Fields of the answer win over the stored ones, and what it lacks, such as the client,
      // stays. The old expiry is cleared first: if the service names none, the new access token
      // must not inherit the time of the one before.
      await keep(pluginId, provider, { ...session, expiresAt: undefined, ...answer });
      return answer;
    } catch (error) {
      // Only an error that the service itself has given ends the session. Others, such as an HTTP
      // 503, leave the stored tokens for another attempt.
      if (error instanceof PluginOauthError) await secretsStore.delete(pluginId, keyOf(provider));
      throw error;
    }
  }

  async function signOut(pluginId: string, provider: string): Promise<void> {
    const name = nameOf(pluginId, provider);
    // Abort first, then forget the controller, then delete. If the controller stayed in the map,
    // each later sign-in would begin already aborted. The deletion waits its turn, so it also
    // removes what a write already under way has stored.
    signOuts.get(name)?.abort();
    signOuts.delete(name);
    await inTurn(name, () => secretsStore.delete(pluginId, keyOf(provider)));
  }

  return {
    async oauth(plugin, config) {
      // Nothing is awaited between this check and setting the flag, so two calls can't both pass.
      // `finally` frees it again after a failure, too.
      if (activeFlow) throw new Error('Another OAuth flow is already in progress.');
      activeFlow = true;
      try {
        return await signIn(plugin, config);
      } finally {
        activeFlow = false;
      }
    },
    async refresh(pluginId, provider) {
      const name = nameOf(pluginId, provider);
      // Fetched before queueing. If it were fetched inside the turn, a sign-out during the wait
      // would already have removed the old controller, and this refresh would get a new one that
      // nobody has aborted.
      const signedOut = untilSignOut(name);
      // One after the other: a service may take each refresh token only once.
      const { accessToken, expiresAt } = await inTurn(name, () => refresh(pluginId, provider, signedOut));
      return { accessToken, expiresAt };
    },
    signOut,
    async clearPlugin(pluginId) {
      // Going through `signOut` also aborts flows and refreshes that are still running. Clearing
      // the store alone would let them write a session afterwards.
      await Promise.all(Object.keys(oauthProviders).map(provider => signOut(pluginId, provider)));
      await secretsStore.clear(pluginId);
    },
  };
}

/** The page on which the user decides. */
function buildAuthorizationUrl(
  { provider, clientId, scopes }: PluginOauthConfig,
  { redirectUri, state, codeVerifier }: { redirectUri: string; state: string; codeVerifier: string },
): string {
  // The extra parameters are spread in last, so a provider's own value would replace a standard
  // one of the same name.
  const { authorizationUrl, extraParameters } = oauthProviders[provider];
  const query = new URLSearchParams({
    response_type: 'code',
    client_id: clientId,
    redirect_uri: redirectUri,
    scope: scopes.join(' '),
    state,
    code_challenge: createHash('sha256').update(codeVerifier).digest('base64url'),
    code_challenge_method: 'S256',
    ...extraParameters,
  });
  return `${authorizationUrl}?${query}`;
}
