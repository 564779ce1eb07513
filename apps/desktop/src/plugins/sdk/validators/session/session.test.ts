/*
 * Feeds whole session descriptions through the public entry points and compares the result or the
 * exact message. Small builders make a valid session of a kind, and each test changes the one part
 * that it is about. The first tests cover defaults, values that pass through unchanged, rounding
 * and the paths of assets. A table of refusals follows, then updates to a session that is already
 * open. No real files are involved, because the file lookup is replaced by a function that makes
 * up a path.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { validateSessionDescriptor, validateSessionUpdate } from '.';

type Given = Record<string, unknown>;

/**
 * Answers for whatever name it is given and ignores kinds, so these tests say nothing of
 * undeclared or unsuitable files.
 */
const fileOf = ({ name }: { name: string }) => `/plugin/${name}`;
const read = (session: unknown) => validateSessionDescriptor(session, fileOf) as unknown as Given;

/**
 * In and out together, because a pattern of holds alone would be refused.
 */
const phases = [
  { kind: 'in', seconds: 4 },
  { kind: 'out', seconds: 6 },
];
/**
 * The change is spread last, so it can replace a default member as well as add one, even one that
 * shouldn't exist.
 */
const pattern = (change: Given = {}) => ({ id: 'even', name: 'Even', phases, ...change });
const breathing = (change: Given = {}) => ({
  kind: 'breathing',
  title: 'Breathe',
  patterns: [pattern()],
  ...change,
});
const info = (change: Given = {}) => ({ sections: [{ heading: 'Why', body: 'It calms.' }], ...change });
/**
 * Loops, and so satisfies the rule that a scene needs at least one looping layer. Refused variants
 * start from here.
 */
const bed = { files: ['https://sounds.example.com/rain.ogg'], volume: 0.5, loop: true };
const soundscape = (...layers: Given[]) => ({
  kind: 'soundscape',
  title: 'Rain',
  scenes: [{ id: 'rain', title: 'Rain', layers }],
});
/**
 * Takes the address, as that is the part that the refusals vary.
 */
const player = (audioUrl: string) => ({
  kind: 'player',
  title: 'Walk',
  tracks: [{ id: 'walk', title: 'Walk', segments: [{ audioUrl }] }],
});

test('a session gets what its plugin has left out', () => {
  // The title loses its outer spaces, the missing cycles turn to null, and the first pattern is
  // chosen as none was named.
  assert.deepEqual(read(breathing({ title: '  Breathe ' })), {
    kind: 'breathing',
    title: 'Breathe',
    autoStart: true,
    countdownSeconds: 5,
    patterns: [pattern({ cycles: null })],
    patternId: 'even',
  });
  assert.deepEqual(read(soundscape(bed)).timerMinutes, [15, 30, 60]);
  assert.equal(read(player('https://media.example.com/a.mp3')).segmentGapSeconds, 2);
});

test('each step of a practice, and what is told of it, comes as it was given', () => {
  const step = { id: 'hands', name: 'Hands', tenseSeconds: 5, releaseSeconds: 12 };
  const words = {
    tenseLabel: 'Tense',
    releaseLabel: 'Let go',
    tenseCue: 'Make a fist',
    releaseCue: 'Open it',
    tenseCues: ['Make a fist', 'Hold it there'],
    releaseCues: ['Open it', 'Let it rest'],
  };
  const card = { title: 'A calm evening', body: 'For whoever can’t fall asleep', icon: 'moon' };
  const told = info({
    intro: 'Sit down.',
    sections: [{ heading: 'Which', cards: [card], items: ['One'] }],
    citations: [{ label: 'Study', url: 'https://example.org/study' }],
    disclaimer: 'No cure.',
    site: { label: 'More', url: 'https://example.org/more' },
  });
  // Names the second practice, so the test would notice if the first were simply taken.
  const chosen = {
    practices: [
      { id: 'calm', name: 'Calm the body', icon: 'moon' },
      { id: 'sleep', name: 'Fall asleep', icon: 'leaf' },
    ],
    practiceId: 'sleep',
  };
  // Holds nothing that reading would alter: texts are trimmed already, seconds are whole and the
  // addresses have a path. What comes out can therefore be compared with what went in, plus the
  // two defaults.
  const relaxing = { kind: 'pmr', title: 'Relax', steps: [{ ...step, ...words }], info: told, ...chosen };
  assert.deepEqual(read(relaxing), { ...relaxing, autoStart: true, countdownSeconds: 5 });

  const item = { text: 'A colour', guidance: 'Any will do' };
  const sense = {
    id: 'see',
    label: 'See',
    title: 'Look',
    prompt: 'What is there?',
    icon: 'eye',
    items: [item],
  };
  const noticing = { kind: 'grounding', title: 'Notice', steps: [sense] };
  // Spreading the input into the expected value shows that the step, its icon and its item come
  // back member for member.
  assert.deepEqual(read(noticing), { ...noticing, autoStart: true, countdownSeconds: 5 });
});

test('a track has room for all of its words', () => {
  const words = { title: 'A long walk along the sea', subtitle: 'For whoever stays at home today' };
  // Eleven times 36 characters, less the space at the end, makes a caption of 395. Trimming it
  // here matters, since reading trims as well and the comparison is exact.
  const caption = 'The waves come in and go out again. '.repeat(11).trim();
  const segments = [{ audioUrl: 'https://media.example.com/a.mp3', caption }];
  // The empty address never gets read: `tracks` replaces the one that the builder made.
  const { tracks } = read({ ...player(''), tracks: [{ id: 'walk', ...words, segments }] });
  assert.deepEqual(tracks, [{ id: 'walk', ...words, segments }]);
});

test('numbers may come as texts, and are rounded after they were judged', () => {
  // Wraps one value into a whole session and digs the result out again, so the full path of
  // reading is tested and not the rounding by itself.
  const seconds = (value: unknown) => {
    const { patterns } = read(
      breathing({ patterns: [pattern({ phases: [{ kind: 'in', seconds: value }] })] }),
    );
    return (patterns as { phases: { seconds: number }[] }[])[0]?.phases[0]?.seconds;
  };
  // In quarters: 1.1 is 4.4 of them, rounded to 4, which is 1; 1.125 is 4.5, rounded to 5, which
  // is 1.25; 29.9 is 119.6, rounded to 120, which is 30.
  assert.deepEqual([1.1, 1.125, 29.9, ' 4 '].map(seconds), [1, 1.25, 30, 4]);
  // The countdown is rounded to whole seconds. 14.5 may become 15, but 15.2 is refused further
  // down, since the limit is applied before the rounding.
  const countdowns = [14.5, 0.4, '3'].map(
    value => read(breathing({ countdownSeconds: value })).countdownSeconds,
  );
  assert.deepEqual(countdowns, [15, 0, 3]);
});

test('files stand in the place of assets', () => {
  const asset = (name: string) => ({ kind: 'sound', name });
  // Without `enabled`, so the same record can serve as the session's audio and as the cues of a
  // pattern, where that member is unknown.
  const audio = { inhale: asset('in'), exhale: asset('out') };
  const read1 = read(breathing({ audio, patterns: [pattern({ cues: audio })] }));
  const sounds = { inhaleSoundPath: '/plugin/in', exhaleSoundPath: '/plugin/out' };
  // The session's audio gains `enabled: true`, whereas the cues below consist of the two paths
  // alone.
  assert.deepEqual(read1.audio, { ...sounds, enabled: true });
  assert.deepEqual((read1.patterns as Given[])[0]?.cues, sounds);
});

/**
 * A proper https address of 526 characters, so its length is the one thing that can be wrong with
 * it.
 */
const long = `https://media.example.com/${'a'.repeat(500)}`;

// Some rows hold two faults to pin down which is told first: a blank title comes before the
// unknown field `tempo`, and the invalid third pattern before the repeated second. The messages
// also name the tests, so two rows with the same message would share a title.
for (const [session, message] of [
  ['breathe', 'Invalid session descriptor.'],
  [{ kind: 'running' }, 'Session kind must be "breathing", "pmr", "grounding", "player", or "soundscape".'],
  [breathing({ title: ' ', tempo: 3 }), 'Invalid session title length.'],
  [breathing({ tempo: 3 }), 'Unknown breathing session descriptor field "tempo".'],
  [breathing({ title: 'a\tb' }), 'Invalid session title characters.'],
  [breathing({ subtitle: null }), 'Invalid session subtitle.'],
  [breathing({ info: info({ intro: 'Say your pаss·wоrd' }) }), 'Message looks secret-like.'],
  [breathing({ countdownSeconds: 15.2 }), 'Session countdownSeconds must be 0–15.'],
  [breathing({ practiceId: 'calm' }), 'Selected session practice id is not in the practices list.'],
  [breathing({ patternId: 'a b' }), 'Invalid session pattern id.'],
  [breathing({ patternId: 'box' }), 'Selected session pattern id is not in the pattern list.'],
  [breathing({ patterns: [pattern(), pattern()] }), 'Duplicate session pattern id "even".'],
  [breathing({ patterns: [pattern(), pattern(), {}] }), 'Invalid session pattern id.'],
  [breathing({ patterns: [pattern({ cycles: 2.5 })] }), 'Session pattern cycles must be 1–99.'],
  [
    breathing({ patterns: [pattern({ phases: [{ kind: 'hold', seconds: 4 }] })] }),
    'Session pattern needs at least one in/out phase.',
  ],
  [
    breathing({ patterns: [pattern({ phases: [{ kind: 'in', seconds: 0.9 }] })] }),
    'Session phase seconds must be 1–30.',
  ],
  [breathing({ info: info({ intro: 'a\tb' }) }), 'Invalid session info intro characters.'],
  [
    breathing({ info: info({ sections: [{ heading: 'Why' }] }) }),
    'Session info section needs a body, items, or cards.',
  ],
  [
    breathing({ info: info({ citations: [{ label: 'Study', url: 'http://example.org' }] }) }),
    'Invalid session citation url protocol.',
  ],
  [{ kind: 'grounding', title: 'Ground', steps: [] }, 'Grounding steps must contain 1–8 entries.'],
  [player(long), 'Invalid session segment audioUrl.'],
  [
    soundscape({ ...bed, interval: { type: 'random', min: 1, max: 2 } }),
    'A looping sound layer cannot have an interval.',
  ],
  [soundscape({ ...bed, files: [] }), 'Session sound layer files must contain 1–6 entries.'],
  [soundscape({ ...bed, loop: false }), 'A sound layer must loop or have an interval.'],
  [
    soundscape({ ...bed, loop: false, interval: { type: 'wave', min: 5, max: 9 } }),
    'Session scene needs at least one looping layer.',
  ],
  [soundscape({ ...bed, pitch: { min: 1.5, max: 1.2 } }), 'Invalid session sound layer pitch max.'],
  [soundscape({ ...bed, volume: { min: 0.2, most: 1 } }), 'Unknown session sound layer volume field "most".'],
] as const)
  test(`a session is refused: ${message}`, () => assert.throws(() => read(session), { message }));

test('an update may name a pattern that only the open session knows', () => {
  // Calls the update's own entry point, which, unlike a full description, needs neither a kind nor
  // a title.
  const update = (value: unknown) => validateSessionUpdate(value, fileOf);
  // Without patterns in the update there is no list to compare with, so the id passes as it is.
  assert.deepEqual(update({ patternId: 'box' }), { patternId: 'box' });
  assert.throws(() => update({}), { message: 'Session update is empty.' });
  // Once the update brings patterns of its own, the chosen id has to be among them: 'box' is not,
  // as the one pattern is 'even'.
  assert.throws(() => update({ patternId: 'box', patterns: [pattern()] }), {
    message: 'Selected session pattern id is not in the pattern list.',
  });
});
