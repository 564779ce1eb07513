/** Judges the practice that a plugin opens, and what it changes later. */
import type {
  BreathingSession,
  PracticeSession,
  PracticeSessionUpdate,
  SessionKind,
  SessionPracticeChoice,
} from '../../../../../protocol/practice';
import { check, given, ifGiven, isRecord } from '../../reading';
import { readInfo } from './info';
import { readAudio, readGroundingSteps, readPatterns, readPmrSteps } from './practices';
import {
  type FileOf,
  iconOf,
  itemId,
  lineOf,
  listOf,
  numberOf,
  onceEach,
  onlyKnown,
  recordOf,
  wholeNumber,
} from './reading';
import { readScenes, readTracks } from './sounds';

type Given = Record<string, unknown>;

/** With files in the place of the assets that it names. */
export function validateSessionDescriptor(value: unknown, fileOf: FileOf): PracticeSession {
  check(isRecord(value), 'Invalid session descriptor.');
  const { kind } = value;
  // Object.hasOwn keeps inherited names out: "toString" would otherwise be found in `kinds` as a
  // function, and the next step would take `fields` and `read` from it.
  check(
    typeof kind === 'string' && Object.hasOwn(kinds, kind),
    'Session kind must be "breathing", "pmr", "grounding", "player", or "soundscape".',
  );
  // `kinds` and `commonFields` are constants declared further down, so this function can only run
  // once the whole module has been evaluated.
  const { fields, read } = kinds[kind as SessionKind];
  const common = readCommon(value, fileOf);
  // Which fields are known depends on the kind: `steps` belongs to "pmr" and "grounding", but is
  // unknown in a "soundscape". The common fields have been read by now, so a bad title is reported
  // before an unknown field.
  onlyKnown(`${kind} session descriptor`, value, [...commonFields, ...fields]);
  return given({ kind, ...common, ...read(value, fileOf) }) as PracticeSession;
}

const commonFields = [
  ...['kind', 'title', 'subtitle', 'autoStart', 'countdownSeconds', 'info', 'practices', 'practiceId'],
];

/**
 * Title is the one field here that must be present. `autoStart` doesn't fail on odd values: a
 * missing one counts as true, and whatever else isn't exactly true, such as "yes" or null, counts
 * as false.
 */
function readCommon(session: Given, fileOf: FileOf) {
  const { autoStart, countdownSeconds = 5 } = session;
  // The range is judged before the rounding, so 15.4 is refused instead of becoming 15, while 4.6
  // passes and becomes 5.
  const countdown = numberOf('', 0, 15, 'Session countdownSeconds must be 0–15.');
  const common = {
    title: lineOf('session title', 60)(session.title),
    subtitle: ifGiven(session.subtitle, lineOf('session subtitle', 80)),
    autoStart: autoStart === undefined || autoStart === true,
    countdownSeconds: Math.round(countdown(countdownSeconds)),
    info: ifGiven(session.info, readInfo(fileOf)),
    practices: ifGiven(session.practices, readChoices),
  };
  // Read after the practices, as it has to name one of them. With an id but no practices at all,
  // the optional call gives undefined and the check fails too.
  const practiceId = ifGiven(session.practiceId, itemId('session practice'));
  check(
    practiceId === undefined || common.practices?.some(({ id }) => id === practiceId),
    'Selected session practice id is not in the practices list.',
  );
  return { ...common, practiceId };
}

function readChoices(value: unknown): SessionPracticeChoice[] {
  // Made anew for each list, so an id may not come twice within one list but may come again in
  // another session.
  const once = onceEach('session practice choice');
  return listOf(value, 'Session practices', '1–8', entry => {
    const choice = recordOf('session practice choice', entry, ['id', 'name', 'icon']);
    return given({
      id: once(itemId('session practice choice')(choice.id)),
      name: lineOf('session practice choice name', 40)(choice.name),
      icon: ifGiven(choice.icon, iconOf('session practice choice icon')),
    });
  });
}

/** What each kind has beside the common fields. */
const kinds: Record<SessionKind, { fields: string[]; read(session: Given, fileOf: FileOf): Given }> = {
  breathing: {
    fields: ['patterns', 'patternId', 'audio'],
    // Patterns come first because the chosen id is looked up among them. Without a choice, the
    // first pattern's id is filled in, so the session states its pattern either way.
    read(session, fileOf) {
      const patterns = readPatterns(session.patterns, fileOf);
      return {
        patterns,
        patternId: ifGiven(session.patternId, id => readPatternId(id, patterns)) ?? patterns[0]?.id,
        audio: ifGiven(session.audio, audio => readAudio(audio, fileOf)),
      };
    },
  },
  pmr: { fields: ['steps'], read: ({ steps }, fileOf) => ({ steps: readPmrSteps(steps, fileOf) }) },
  grounding: { fields: ['steps'], read: ({ steps }) => ({ steps: readGroundingSteps(steps) }) },
  player: {
    fields: ['tracks', 'trackId', 'segmentGapSeconds', 'narrationNote'],
    // The default is taken out of the session here, so only a missing gap becomes 2. A given one
    // is rounded to quarters of a second: 2.3 × 4 is 9.2, rounded 9, which gives 2.25.
    read({ segmentGapSeconds = 2, ...session }, fileOf) {
      const tracks = readTracks(session.tracks, fileOf);
      const gap = numberOf('', 0, 10, 'Session segmentGapSeconds must be 0–10.');
      return {
        tracks,
        trackId: readChoice(session.trackId, tracks, 'track'),
        segmentGapSeconds: Math.round(gap(segmentGapSeconds) * 4) / 4,
        narrationNote: ifGiven(session.narrationNote, lineOf('session narration note', 60)),
      };
    },
  },
  soundscape: {
    fields: ['scenes', 'sceneId', 'timerMinutes'],
    // Only a missing list gets the three defaults. An empty array passes and stays empty, and the
    // entries keep their order and repeats.
    read({ timerMinutes = [15, 30, 60], ...session }, fileOf) {
      const scenes = readScenes(session.scenes, fileOf);
      const sceneId = readChoice(session.sceneId, scenes, 'scene');
      check(
        Array.isArray(timerMinutes) && timerMinutes.length <= 6,
        'Session timerMinutes must be an array of up to 6 entries.',
      );
      const minutes = wholeNumber(1, 480, 'Session timer minutes must be whole minutes (1–480).');
      return { scenes, sceneId, timerMinutes: timerMinutes.map(entry => minutes(entry)) };
    },
  },
};

/**
 * Judges the form of the id first, then its place in the list, so the two mistakes get different
 * messages.
 */
function readPatternId(value: unknown, patterns: BreathingSession['patterns']): string {
  const patternId = itemId('session pattern')(value);
  check(
    patterns.some(({ id }) => id === patternId),
    'Selected session pattern id is not in the pattern list.',
  );
  return patternId;
}

/** The first one if none is chosen. */
function readChoice(value: unknown, entries: { id: string }[], what: string): string | undefined {
  // An id isn't judged for its form here: the entries' own ids have been, so a malformed one
  // simply matches none of them.
  const chosen = value === undefined ? entries[0] : entries.find(({ id }) => id === value);
  check(chosen, `Selected session ${what} id is not in the ${what} list.`);
  return chosen.id;
}

/** `patternId` may also name one of the open session's patterns, which only the session knows. */
export function validateSessionUpdate(value: unknown, fileOf: FileOf): PracticeSessionUpdate {
  const update = recordOf('session update', value, ['patternId', 'patterns', 'info']);
  // A field that is present but undefined counts as missing, so `{ info: undefined }` is empty.
  // Null counts as given and goes on to the field's reader.
  check(
    ['patternId', 'patterns', 'info'].some(name => update[name] !== undefined),
    'Session update is empty.',
  );
  // New patterns replace what the id is compared with: patterns a and b with the id c fail, while
  // c alone passes here with only its form judged. Unlike in a descriptor, no first pattern is
  // filled in when the id is missing.
  const patterns = ifGiven(update.patterns, list => readPatterns(list, fileOf));
  return given({
    patterns,
    patternId: ifGiven(update.patternId, id =>
      patterns ? readPatternId(id, patterns) : itemId('session pattern')(id),
    ),
    info: ifGiven(update.info, readInfo(fileOf)),
  });
}
