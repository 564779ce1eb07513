import type { Preferences } from '../../protocol/state';
import type { DesktopSession } from '../platform';

/** What a window shows until its page has painted, so that it doesn't flash in the night. */
export function paperColorOf(
  { appearanceTheme }: Pick<Preferences, 'appearanceTheme'>,
  session: Pick<DesktopSession, 'isDark'>,
): string {
  const isDark = appearanceTheme === 'dark' || (appearanceTheme === 'system' && session.isDark());
  return isDark ? '#11141e' : '#f8fbff';
}
