/** The services that plugins can sign in to, by the names that plugins give them. */
import type { PluginOauthConfig } from '../capabilities';

export type OauthProvider = PluginOauthConfig['provider'];

interface ProviderEndpoints {
  authorizationUrl: string;
  tokenUrl: string;
  extraParameters?: Record<string, string>;
}

export const oauthProviders: Record<OauthProvider, ProviderEndpoints> = {
  google: {
    authorizationUrl: 'https://accounts.google.com/o/oauth2/v2/auth',
    tokenUrl: 'https://oauth2.googleapis.com/token',
    // Without these, only the very first sign-in brings a refresh token.
    extraParameters: { access_type: 'offline', prompt: 'consent' },
  },
  spotify: {
    authorizationUrl: 'https://accounts.spotify.com/authorize',
    tokenUrl: 'https://accounts.spotify.com/api/token',
  },
};

export const isOauthProvider = (name: string): name is OauthProvider => Object.hasOwn(oauthProviders, name);
