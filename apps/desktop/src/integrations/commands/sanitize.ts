/** Makes what programs print fit to be shown and kept: without the user's folders and secrets, and short. */

const longest = 500;

/** Also `OPENAI_API_KEY=…`, `access_token: …` and `"token": "…"`. The name stays, as far as it says what was there. */
const namedSecret =
  /((?:secret|password|token|api[_-]?key)[\w-]{0,40})["']?\s*[:=]\s*(?:"(?:\\.|[^"\\])*"?|'(?:\\.|[^'\\])*'?|\S+)/gi;

/** But not what follows the slash in a range of versions, such as "24.16+/26.1+". */
const path = /(?:[a-z]:)?(?<!\d\+(?=\/\d))[\\/][^\s"']{2,}/gi;

const replacements: [RegExp, string][] = [
  [path, '<path>'],
  [/-----BEGIN [^-\n]*PRIVATE KEY-----[\s\S]*?-----END [^-\n]*PRIVATE KEY-----/gi, '<redacted-private-key>'],
  [/bearer\s+[\w.~+/-]+=*/gi, 'Bearer <redacted>'],
  [namedSecret, '$1=<redacted>'],
];

export const createSanitizer =
  (home: string) =>
  (text: string): string =>
    replacements
      .reduce(
        (cleaned, [pattern, mark]) => cleaned.replace(pattern, mark),
        text.replaceAll(home, () => '~'),
      )
      .slice(0, longest);
