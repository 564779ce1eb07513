/** The system's language as a tag: `pt_PT.UTF-8` is `pt-PT`. Without one it is English. */
export function systemLocale(env: NodeJS.ProcessEnv): string {
  const chosen = env.LC_ALL || env.LC_MESSAGES || env.LANG || '';
  // LANGUAGE lists preferences, and counts only where a language is set at all.
  const isPlain = /^(C|POSIX)?(\..*)?$/.test(chosen);
  const name = (isPlain ? '' : env.LANGUAGE?.split(':')[0] || chosen)
    .replace(/[.@].*$/, '')
    .replaceAll('_', '-');
  try {
    return new Intl.Locale(name).toString();
  } catch {
    return 'en-US';
  }
}
