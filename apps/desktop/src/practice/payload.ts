/** What the pet's page gets of a practice. */
import {
  type PracticeSession,
  type SessionAudioPayload,
  type SessionChromeStrings,
  type SessionPatternCues,
  type SessionPmrStep,
  sessionChromeNames,
} from '../../protocol/practice';
import { t } from '../i18n';
import { pictureUrl } from '../pet-window';
import { sessionIconPaths } from './icons';

/** In the language that is active now. */
export const buildSessionChrome = (hasSpeaker: boolean): SessionChromeStrings => {
  // Each text is looked up as `session.` plus its name, at the moment of the call. A change of
  // language therefore reaches the page with the next payload that is built.
  const strings = Object.fromEntries(sessionChromeNames.map(name => [name, t(`session.${name}`)]));
  return {
    ...strings,
    ...(!hasSpeaker && { soundsUnavailable: t('voice.notPlayed') }),
  } as SessionChromeStrings;
};

/** With its pictures beside their names and paths. */
export function withPictures(session: PracticeSession): PracticeSession {
  // Without practices this is undefined, and spreading it below adds no key.
  const practices = session.practices && { practices: session.practices.map(icon) };
  switch (session.kind) {
    case 'breathing':
      return { ...session, ...practices };
    case 'player':
      return { ...session, ...practices, tracks: session.tracks.map(cover) };
    case 'soundscape':
      return { ...session, ...practices, scenes: session.scenes.map(cover) };
    case 'grounding':
      return { ...session, ...practices, steps: session.steps.map(icon) };
    case 'pmr':
      return { ...session, ...practices, steps: session.steps.map(illustrations) };
  }
}

/**
 * An entry whose icon yields no paths is handed back as it is, not copied.
 */
function icon<Entry extends { icon?: string }>(entry: Entry): Entry {
  const iconPaths = sessionIconPaths(entry.icon);
  return iconPaths ? { ...entry, iconPaths } : entry;
}

const cover = <Entry extends { coverPath?: string }>(entry: Entry): Entry =>
  entry.coverPath ? { ...entry, coverUrl: pictureUrl(entry.coverPath) } : entry;

/**
 * The two pictures go together: with one path missing, the step gets neither address.
 */
function illustrations(step: SessionPmrStep): SessionPmrStep {
  const { tenseIllustrationPath: tense, releaseIllustrationPath: release } = step;
  return tense && release
    ? { ...step, tenseImageUrl: pictureUrl(tense), releaseImageUrl: pictureUrl(release) }
    : step;
}

/** The sounds that begin a breath travel inside the message: they shall be there in time. */
export function audioPayload(
  session: PracticeSession,
  dataUrls: ReadonlyMap<string, string>,
  state: Pick<SessionAudioPayload, 'enabled' | 'allowed'>,
): SessionAudioPayload | null {
  // Null tells the page that there are no breath sounds, as opposed to sounds that are switched
  // off.
  if (session.kind !== 'breathing' || !session.audio) return null;
  // A sound that is not in the map leaves its key out, so one that couldn't be read looks the same
  // as one that was never named.
  const pair = ({ inhaleSoundPath = '', exhaleSoundPath = '' }: SessionPatternCues) => {
    const [inhaleDataUrl, exhaleDataUrl] = [dataUrls.get(inhaleSoundPath), dataUrls.get(exhaleSoundPath)];
    return { ...(inhaleDataUrl && { inhaleDataUrl }), ...(exhaleDataUrl && { exhaleDataUrl }) };
  };
  // Patterns without cues of their own get no entry. With cues on `box` alone, `patterns` holds
  // just `box`, beside the pair of the whole session.
  const own = session.patterns.flatMap(({ id, cues }) => (cues ? [[id, pair(cues)] as const] : []));
  return { ...state, ...pair(session.audio), ...(own.length > 0 && { patterns: Object.fromEntries(own) }) };
}

/**
 * Names what has to be read before `audioPayload` can find it. The same path may come more than
 * once.
 */
export function cuePathsOf(session: PracticeSession): string[] {
  if (session.kind !== 'breathing' || !session.audio) return [];
  const cues = [session.audio, ...session.patterns.flatMap(pattern => pattern.cues ?? [])];
  return cues.flatMap(({ inhaleSoundPath, exhaleSoundPath }) =>
    [inhaleSoundPath ?? [], exhaleSoundPath ?? []].flat(),
  );
}
