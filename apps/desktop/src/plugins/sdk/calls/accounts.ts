/** What a plugin keeps locked away, and the services at which its user has signed in. */
import type { PluginOauthConfig } from '../../capabilities';
import type { PluginSdkCalls } from '../api';
import type { PluginSdkContext } from '../context';
import { asText, check, given, ifGiven, isRecord, readList, validateStorageKey } from '../reading';

/**
 * In UTF-8 bytes, so 8192 plain ASCII characters fit but just 4096 that take two bytes each.
 */
const largestSecret = 8 * 1024;

/** What may be asked of each service. */
const allowedScopes: Record<PluginOauthConfig['provider'], readonly string[]> = {
  google: ['https://www.googleapis.com/auth/calendar.events.readonly'],
  spotify: ['user-read-playback-state', 'user-modify-playback-state', 'user-read-currently-playing'],
};

/**
 * Each call asks needs before it looks at its arguments. The plugin id comes from the context and
 * never from an argument, so a plugin has no way to name another one's secrets or sign-ins.
 */
export function createAccountCalls(context: PluginSdkContext): PluginSdkCalls<'secrets' | 'auth'> {
  const { needs, host, pluginId, state } = context;
  const { secrets, auth } = host;
  return {
    'secrets.get'(key) {
      needs('secrets');
      return secrets.get(pluginId, validateStorageKey(key));
    },
    'secrets.set'(key, value) {
      needs('secrets');
      const secret = asText(value);
      check(Buffer.byteLength(secret) <= largestSecret, 'Plugin secret is too large.');
      // Also tells the host whether userCommandDepth is above zero at the moment of this call. It
      // has to be read here, as it may have changed by the time the host gets to it.
      return secrets.set(pluginId, validateStorageKey(key), secret, state.userCommandDepth > 0);
    },
    'secrets.delete'(key) {
      needs('secrets');
      return secrets.delete(pluginId, validateStorageKey(key));
    },
    'secrets.has'(key) {
      needs('secrets');
      return secrets.has(pluginId, validateStorageKey(key));
    },

    'auth.oauth'(config) {
      needs('auth');
      // The host gets a config built from checked fields, not the plugin's own object.
      return auth.oauth(context, validateOauthConfig(config));
    },
    'auth.refresh'(provider) {
      needs('auth');
      return auth.refresh(pluginId, validateProviderName(provider));
    },
    'auth.signOut'(provider) {
      needs('auth');
      return auth.signOut(pluginId, validateProviderName(provider));
    },
  };
}

/** The program talks to the service, and keeps to itself how. */
const hostControlled = [
  'authUrl',
  'authorizationUrl',
  'tokenUrl',
  'pkce',
  'usePkce',
  'redirect',
  'redirectUri',
];

function validateOauthConfig(config: unknown): PluginOauthConfig {
  check(isRecord(config), 'Invalid OAuth config.');
  // Even false or null is refused, since undefined alone counts as not given. The plugin gets an
  // error instead of a setting that is silently ignored.
  check(
    hostControlled.every(name => config[name] === undefined),
    'OAuth endpoints and protected parameters are host-controlled.',
  );
  const clientId = readClientWord(asText(config.clientId ?? ''), 'Invalid OAuth clientId.');
  const clientSecret = ifGiven(config.clientSecret, secret =>
    readClientWord(secret, 'Invalid OAuth clientSecret.'),
  );
  const scopes = readList(config.scopes, 1, 32, 'Invalid OAuth scopes.').map(asText);
  check(
    scopes.every(scope => /^[^\r\n\0]{1,256}$/.test(scope)),
    'Invalid OAuth scope.',
  );
  const provider = asText(config.provider);
  // Must come before the lookup in allowedScopes, which would give undefined for an unknown name
  // and fail with a less helpful error.
  check(isProvider(provider), 'OAuth provider is not supported.');
  const isAllowed = scopes.every(scope => allowedScopes[provider].includes(scope));
  // A Set drops duplicates, so asking for the same scope twice gives size 1 against length 2 and
  // is refused, even if the scope itself is allowed.
  check(
    isAllowed && new Set(scopes).size === scopes.length,
    `OAuth scopes are not allowed for provider: ${provider}`,
  );
  // Only these four go on. Other fields that the plugin may have put into its config end here.
  return given({ provider, clientId, clientSecret, scopes });
}

/**
 * Looks at own members, so a name such as constructor, which every object inherits, is not taken
 * for a provider.
 */
const isProvider = (name: string): name is PluginOauthConfig['provider'] =>
  Object.hasOwn(allowedScopes, name);

function readClientWord(word: unknown, message: string): string {
  check(typeof word === 'string' && /^[^\s\0]{1,512}$/.test(word), message);
  return word;
}

/**
 * Checks the form of the name: 1 to 64 characters in lower case that begin with a letter or digit.
 * Whether the service is listed in allowedScopes is not asked here, unlike in validateOauthConfig.
 */
function validateProviderName(value: unknown): string {
  const name = asText(value);
  check(/^[a-z0-9][a-z0-9._-]{0,63}$/.test(name), 'Invalid OAuth provider name.');
  return name;
}
