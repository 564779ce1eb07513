/** Keeps endpoints and secrets out of the log. */

const replacements: [RegExp, string][] = [
  [/\btcp:\/\/(?:\[[^\]\s]+\]|[a-z0-9._:-]+):\d{1,5}\b/gi, '[redacted-endpoint]'],
  // Signed tokens of three parts. The look-behinds only spare the matcher a new try at every letter of a long text.
  [/(?<![\w-])[\w-]{24,}\.[\w-]{12,}\.[\w-]{12,}/g, '[redacted-token]'],
  [/(?<![\w-])[\w-]{43,}(?![\w-])/g, '[redacted-token]'],
  // A long path looks much the same, but for its many slashes.
  [
    /(?<![A-Za-z0-9+/=])(?!(?:\/[A-Za-z0-9]{1,24}){3,}(?![A-Za-z0-9+/=]))[A-Za-z0-9+/=]{40,}/g,
    '[redacted-token]',
  ],
];

export const redactLogText = (text: string): string =>
  replacements.reduce((redacted, [pattern, mark]) => redacted.replace(pattern, mark), text);

const sensitiveWords = [
  'token',
  'secret',
  'password',
  'passphrase',
  'authorization',
  'credential',
  'apikey',
  'accesskey',
  'privatekey',
  'encryptionkey',
];

/** True for `accessToken` as for `api_key` or `X-Api-Key`. */
export function isSensitiveKey(key: string): boolean {
  const letters = key.toLowerCase().replace(/[^a-z]/g, '');
  return sensitiveWords.some(word => letters.includes(word));
}
