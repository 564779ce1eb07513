/** What the practices consist of that need no sounds from elsewhere. */
import type {
  SessionAudio,
  SessionBreathingPattern,
  SessionGroundingItem,
  SessionGroundingStep,
  SessionPhase,
  SessionPmrStep,
} from '../../../../../protocol/practice';
import { check, given, ifGiven } from '../../reading';
import {
  assetOf,
  type FileOf,
  iconOf,
  itemId,
  lineOf,
  listOf,
  onceEach,
  recordOf,
  secondsOf,
  wholeNumber,
  wordOf,
} from './reading';

// Breathing

export function readPatterns(value: unknown, fileOf: FileOf): SessionBreathingPattern[] {
  // Each pattern is read before ids are compared. With two equal patterns and then an empty one,
  // the message is about the invalid id of the third, not about the duplicate.
  const patterns = listOf(value, 'Session patterns', '1–12', pattern => readPattern(pattern, fileOf));
  const once = onceEach('session pattern');
  for (const { id } of patterns) once(id);
  return patterns;
}

function readPattern(value: unknown, fileOf: FileOf): SessionBreathingPattern {
  const fields = ['id', 'name', 'hint', 'phases', 'cycles', 'cues'];
  const pattern = recordOf('session pattern', value, fields);
  // Missing `cycles` become null, and that null stays in the result, whereas a missing hint or
  // cues leave no key.
  return given({
    id: itemId('session pattern')(pattern.id),
    name: lineOf('session pattern name', 40)(pattern.name),
    hint: ifGiven(pattern.hint, lineOf('session pattern hint', 60)),
    phases: readPhases(pattern.phases),
    cycles:
      pattern.cycles === undefined || pattern.cycles === null
        ? null
        : wholeNumber(1, 99, 'Session pattern cycles must be 1–99.')(pattern.cycles),
    cues: ifGiven(pattern.cues, cues =>
      readSounds(
        'session pattern cues',
        recordOf('session pattern cues', cues, ['inhale', 'exhale']),
        fileOf,
      ),
    ),
  });
}

function readPhases(value: unknown): SessionPhase[] {
  const phases = listOf(value, 'Session pattern phases', '1–8', readPhase);
  // Holds alone don't make a pattern: one phase of kind 'hold' is refused, however long it lasts.
  check(
    phases.some(({ kind }) => kind !== 'hold'),
    'Session pattern needs at least one in/out phase.',
  );
  return phases;
}

function readPhase(value: unknown): SessionPhase {
  const phase = recordOf('session phase', value, ['kind', 'seconds', 'label']);
  // Seconds are judged first and then rounded to quarters, so 0.9 is refused although it would
  // round to 1, and 1.125 becomes 1.25.
  return given({
    kind: wordOf(['in', 'hold', 'out'], 'Invalid session phase kind.')(phase.kind),
    seconds: secondsOf('Session phase seconds', 1, 30)(phase.seconds),
    label: ifGiven(phase.label, lineOf('session phase label', 60)),
  });
}

export function readAudio(value: unknown, fileOf: FileOf): SessionAudio {
  const audio = recordOf('session audio', value, ['inhale', 'exhale', 'enabled']);
  const sounds = readSounds('session audio', audio, fileOf);
  // Sounds are on if nothing is said of them. Once `enabled` is there, true alone keeps them on;
  // null or 'true' turns them off.
  return { ...sounds, enabled: audio.enabled === undefined || audio.enabled === true };
}

/**
 * Both sounds are required wherever this is called. The label tells apart the session's own audio
 * and the cues of one pattern, as in 'session pattern cues inhale'.
 */
const readSounds = (label: string, { inhale, exhale }: Record<string, unknown>, fileOf: FileOf) => ({
  inhaleSoundPath: assetOf(`${label} inhale`, fileOf, 'sound')(inhale),
  exhaleSoundPath: assetOf(`${label} exhale`, fileOf, 'sound')(exhale),
});

// Muscle relaxation

export function readPmrSteps(value: unknown, fileOf: FileOf): SessionPmrStep[] {
  // As with patterns, the steps are read completely before their ids are compared.
  const steps = listOf(value, 'Session steps', '1–24', step => readPmrStep(step, fileOf));
  const once = onceEach('session step');
  for (const { id } of steps) once(id);
  return steps;
}

function readPmrStep(value: unknown, fileOf: FileOf): SessionPmrStep {
  const fields = [
    ...[
      'id',
      'name',
      'tenseSeconds',
      'releaseSeconds',
      'tenseLabel',
      'releaseLabel',
      'tenseCue',
      'releaseCue',
    ],
    ...['tenseCues', 'releaseCues', 'tenseIllustration', 'releaseIllustration'],
  ];
  const step = recordOf('session step', value, fields);
  // Passes when both members are there or both are missing. Undefined alone counts as missing in
  // this comparison.
  const both = (one: string, other: string, what: string) =>
    check(
      (step[one] === undefined) === (step[other] === undefined),
      `Session step ${what} must provide both ${one} and ${other} or neither.`,
    );
  const words = (name: string, longest: number) => lineOf(`session step ${name}`, longest)(step[name]);
  // Reads an optional list of 1–4 short lines by the name of its member, so the same code serves
  // tensing and releasing.
  const cues = (name: string) =>
    ifGiven(step[name], list => {
      // Counts along so that a message can point to the entry: if the second of the tense cues is
      // bad, its label is 'session step tenseCues[1]'. It relies on `listOf` reading in order, and
      // starts anew for each list.
      let at = 0;
      const read = (cue: unknown) => lineOf(`session step ${name}[${at++}]`, 80)(cue);
      return listOf(list, `Session step ${name}`, '1–4', read);
    });
  const illustration = (name: string) => ifGiven(step[name], assetOf(`session step ${name}`, fileOf, 'svg'));

  // Read before the pairs are looked at, so a fault in a required member is told before a missing
  // partner.
  const own = {
    id: itemId('session step')(step.id),
    name: words('name', 60),
    tenseSeconds: secondsOf('Session step tenseSeconds', 1, 30)(step.tenseSeconds),
    releaseSeconds: secondsOf('Session step releaseSeconds', 1, 30)(step.releaseSeconds),
    tenseLabel: words('tenseLabel', 24),
    releaseLabel: words('releaseLabel', 24),
    tenseCue: words('tenseCue', 120),
    releaseCue: words('releaseCue', 120),
  };
  // Comes before the lists are read, so a list without its partner is reported as such even if its
  // entries are bad too.
  both('tenseCues', 'releaseCues', 'cues');
  const lists = { tenseCues: cues('tenseCues'), releaseCues: cues('releaseCues') };
  both('tenseIllustration', 'releaseIllustration', 'illustrations');
  // The illustrations come in as assets and go out as paths, under names that end in `Path`.
  return given({
    ...own,
    ...lists,
    tenseIllustrationPath: illustration('tenseIllustration'),
    releaseIllustrationPath: illustration('releaseIllustration'),
  });
}

// Grounding

export function readGroundingSteps(value: unknown): SessionGroundingStep[] {
  // Shared by the steps of one list and asked while each is read. A repeated id in the second step
  // is therefore told before a fault in the third, other than with patterns.
  const once = onceEach('grounding step');
  const read = (step: unknown) => readGroundingStep(step, once);
  // The last argument renames the list for the message about its length alone: a value that is no
  // array is called 'Session steps', a list without entries 'Grounding steps'.
  return listOf(value, 'Session steps', '1–8', read, 'Grounding steps');
}

function readGroundingStep(value: unknown, once: (id: string) => string): SessionGroundingStep {
  const step = recordOf('grounding step', value, ['id', 'label', 'title', 'prompt', 'icon', 'items']);
  // The id comes first and the items next, so a step with a bad item and a bad label is refused
  // for the item.
  return given({
    id: once(itemId('grounding step')(step.id)),
    items: listOf(step.items, 'Grounding step items', '1–6', readGroundingItem),
    icon: ifGiven(step.icon, iconOf('grounding step icon')),
    label: lineOf('grounding step label', 16)(step.label),
    title: lineOf('grounding step title', 60)(step.title),
    prompt: lineOf('grounding step prompt', 80)(step.prompt),
  });
}

/**
 * The text is required and the guidance optional. Unknown members are refused, as in the step
 * around it.
 */
function readGroundingItem(value: unknown): SessionGroundingItem {
  const item = recordOf('grounding item', value, ['text', 'guidance']);
  return given({
    guidance: ifGiven(item.guidance, lineOf('grounding item guidance', 120)),
    text: lineOf('grounding item text', 80)(item.text),
  });
}
