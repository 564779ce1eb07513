/** The secret by which the machines of an office know each other. The server makes one; its clients are given it. */
import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { VisitStatusSnapshot } from '../../protocol/visits';
import { isMissing, replaceFile } from '../files';

export interface VisitAuthConfig {
  token: string | null;
  source: VisitStatusSnapshot['authSource'];
  /** The user wants no token. */
  insecure: boolean;
  tokenHint: string | null;
}

/** Fails where the server's token can't be read or kept: without it, anybody on the network could join. */
export function resolveVisitAuthConfig(
  userDataPath: string,
  environment: NodeJS.ProcessEnv,
  { serverMode, generateIfMissing = true }: { serverMode: boolean; generateIfMissing?: boolean },
): VisitAuthConfig {
  const given = normalizeVisitToken(environment.BURROWLY_LAN_TOKEN);
  if (given) return withToken(given, 'env');
  const insecure = normalizeBoolean(environment.BURROWLY_LAN_ALLOW_INSECURE);
  const none: VisitAuthConfig = { token: null, source: 'none', insecure, tokenHint: null };
  if (insecure || !serverMode) return none;

  const path = join(userDataPath, 'lan-token');
  const stored = readPersistedVisitAuth(path);
  if (stored) return withToken(stored, 'stored');
  if (!generateIfMissing) return none;
  const token = randomBytes(32).toString('base64url');
  replaceFile(path, token, { isSecret: true });
  return withToken(token, 'generated');
}

const withToken = (token: string, source: VisitAuthConfig['source']): VisitAuthConfig => ({
  token,
  source,
  insecure: false,
  tokenHint: token.slice(-4),
});

/** It travels in a header, which takes no other signs. */
const normalizeVisitToken = (value: string | undefined): string | undefined =>
  value?.trim().match(/^[\x20-\x7e]+$/)?.[0];

const normalizeBoolean = (value: string | undefined): boolean =>
  ['1', 'true', 'yes', 'on'].includes(value?.trim().toLowerCase() ?? '');

function readPersistedVisitAuth(path: string): string | undefined {
  try {
    return normalizeVisitToken(readFileSync(path, 'utf8'));
  } catch (error) {
    if (isMissing(error)) return undefined;
    throw error;
  }
}
