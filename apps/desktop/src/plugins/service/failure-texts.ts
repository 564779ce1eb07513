/** What people read of failures: sentences, and no path of their disk. */
import { explainFailure, isHomeAway } from '../../app';
import { inActiveLanguage, t } from '../../i18n';

const pathPatterns = [/'\/[^"]*?'/g, /"\/[^"]*?"/g, /(?:\b[A-Za-z]:\\|(?<!\w)\/)[^\s,)]+/g];

export const safeError = (error: unknown): string =>
  pathPatterns.reduce((text, path) => text.replace(path, '[path]'), explainFailure(error)).slice(0, 240) ||
  inActiveLanguage('Plugin install failed.');

const pathLike = /[A-Za-z]:\\|[/\\]\S|ENOENT|EACCES|EPERM/;

/** Why a plugin is broken was written down when it broke, for the log as well. */
export const sanitizePluginUiMessage = <T extends string | undefined>(text: T): T | string =>
  text && pathLike.test(text) ? inActiveLanguage('Plugin needs attention. Check logs for details.') : text;

/** For a command. Its plugin may name texts of its own. */
export function safeCommandError(error: unknown, translate: (text: string) => string): string {
  const text = error instanceof Error ? error.message : '';
  if (pathLike.test(text) && !isHomeAway(text))
    return inActiveLanguage('Plugin command failed. Check logs for details.');
  return (
    explainAnswer(text)
      .replace(/\$t:[\w.:-]+/g, translate)
      .slice(0, 180) || inActiveLanguage('Plugin command failed.')
  );
}

/** What a command's form says of an answer, in the user's language. */
const complaints = {
  'plugins.answer.missing': /^(?<field>.+) is required\.$/,
  'plugins.answer.noNumber': /^(?<field>.+) must be a number\.$/,
  'plugins.answer.tooSmall': /^(?<field>.+) is too small\.$/,
  'plugins.answer.tooLarge': /^(?<field>.+) is too large\.$/,
  'plugins.answer.tooLong': /^(?<field>.+) is too long\.$/,
  'plugins.answer.noTime': /^(?<field>.+) must be HH:mm\.$/,
  'plugins.answer.noDate': /^(?<field>.+) must be YYYY-MM-DD\.$/,
} as const;

function explainAnswer(text: string): string {
  for (const [complaint, pattern] of Object.entries(complaints)) {
    const field = pattern.exec(text)?.groups?.field;
    if (field) return t(complaint as keyof typeof complaints, { field });
  }
  return explainFailure(text);
}

/** For a file that the user chose as a sound. */
export function safeSoundError(error: unknown): string {
  const text = error instanceof Error ? error.message : '';
  const known = soundFailures.find(([pattern]) => pattern.test(text))?.[1];
  const isUntold = pathLike.test(text) || !text;
  return inActiveLanguage(known ?? (isUntold ? 'Plugin sound import failed.' : text.slice(0, 160)));
}

const soundFailures: [RegExp, string][] = [
  [/format is not supported|unsupported (?:format|audio)/i, 'Plugin sound format is not supported.'],
  [/too large|size/i, 'Plugin sound file is too large.'],
  [/missing|not found|ENOENT/i, 'Plugin sound file is missing.'],
  [/permission|EACCES|EPERM/i, 'Plugin sound file cannot be read.'],
];
