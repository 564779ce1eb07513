/**
 * The English catalog. It defines which messages exist: a key that isn't here fails the build.
 *
 * Texts are plain: no markup, no line breaks, and `{name}` where the caller fills something in.
 */
import { hostWords, petWindow, screenRecordingNotice, trayMenu } from './host';
import { practiceChrome } from './practice';

export const en = {
  ...trayMenu,
  ...hostWords,
  ...petWindow,
  ...practiceChrome,
  ...screenRecordingNotice,
} as const;
