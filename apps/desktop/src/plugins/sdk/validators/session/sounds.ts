/** Narrated tracks, and the layers of soundscapes. */
import type {
  SessionPlayerTrack,
  SessionSoundInterval,
  SessionSoundLayer,
  SessionSoundScene,
  SessionTrackSegment,
  SessionValueRange,
} from '../../../../../protocol/practice';
import { check, given, ifGiven, isRecord } from '../../reading';
import {
  assetOf,
  type FileOf,
  httpsUrl,
  itemId,
  lineOf,
  linesOf,
  listOf,
  numberOf,
  onceEach,
  recordOf,
  wordOf,
} from './reading';

/**
 * One limit for both kinds of sound address, those of track segments and those of layer files.
 */
const longestUrl = 500;

export function readTracks(value: unknown, fileOf: FileOf): SessionPlayerTrack[] {
  // Lives as long as this one list, so that two tracks of a session can't share an id.
  const once = onceEach('session track');
  return listOf(value, 'Session tracks', '1–24', entry => {
    const track = recordOf('session track', entry, ['id', 'title', 'subtitle', 'cover', 'segments']);
    return given({
      id: once(itemId('session track')(track.id)),
      segments: listOf(track.segments, 'Session track segments', '1–40', readSegment),
      ...readTitles('session track', track, fileOf),
    });
  });
}

/**
 * The caption may be missing, but the address isn't wrapped in ifGiven, so a segment without audio
 * is refused.
 */
function readSegment(value: unknown): SessionTrackSegment {
  const segment = recordOf('session track segment', value, ['audioUrl', 'caption']);
  return given({
    caption: ifGiven(segment.caption, linesOf('session segment caption', 400)),
    audioUrl: httpsUrl('session segment audioUrl', longestUrl)(segment.audioUrl),
  });
}

/**
 * Spread into tracks and scenes alike, with `label` telling the messages apart. The plugin's
 * `cover` leaves as `coverPath`, since `fileOf` puts a file in the place of the named asset.
 */
const readTitles = (label: string, entry: Record<string, unknown>, fileOf: FileOf) => ({
  subtitle: ifGiven(entry.subtitle, lineOf(`${label} subtitle`, 80)),
  coverPath: ifGiven(entry.cover, assetOf(`${label} cover`, fileOf, 'image', 'svg')),
  title: lineOf(`${label} title`, 60)(entry.title),
});

export function readScenes(value: unknown, fileOf: FileOf): SessionSoundScene[] {
  const once = onceEach('session scene');
  return listOf(value, 'Session scenes', '1–16', entry => {
    const scene = recordOf('session scene', entry, ['id', 'title', 'subtitle', 'cover', 'layers']);
    const id = once(itemId('session scene')(scene.id));
    const layers = listOf(scene.layers, 'Session scene layers', '1–12', readLayer);
    // Two layers that both play at intervals are refused, however often they sound: one layer has
    // to carry the scene without pauses.
    check(
      layers.some(({ loop }) => loop),
      'Session scene needs at least one looping layer.',
    );
    return given({ id, layers, ...readTitles('session scene', scene, fileOf) });
  });
}

/**
 * Starts the labels of the layer, its fields and its interval, so their messages name the same
 * thing.
 */
const name = 'session sound layer';

function readLayer(value: unknown): SessionSoundLayer {
  const fields = [
    ...['files', 'volume', 'loop', 'interval', 'fadeIn', 'fadeOut', 'crossfade', 'duration', 'pan', 'pitch'],
  ];
  const layer = recordOf(name, value, fields);
  // Looks the field up by name and uses that name in the label too. A missing field stays
  // undefined, as no default is filled in for fades or duration.
  const seconds = (field: string, least: number, most: number) =>
    ifGiven(layer[field], numberOf(`${name} ${field}`, least, most));
  const { files } = layer;
  check(
    Array.isArray(files) && files.length >= 1 && files.length <= 6,
    'Session sound layer files must contain 1–6 entries.',
  );
  const sounds = files.map(file => httpsUrl(`${name} file`, longestUrl)(file));
  // Only a real true loops. With "true" or 1 the layer counts as not looping, and then needs an
  // interval to pass.
  const loop = layer.loop === true;
  // Together with the check after the interval is read, this leaves exactly one way to play:
  // looping with an interval fails here, and neither of the two fails there.
  check(!loop || layer.interval === undefined, 'A looping sound layer cannot have an interval.');
  const interval = ifGiven(layer.interval, readInterval);
  check(loop || interval, 'A sound layer must loop or have an interval.');
  return given({
    files: sounds,
    loop,
    interval,
    pitch: ifGiven(layer.pitch, pitch => readRange(`${name} pitch`, pitch, 0.5, 2)),
    volume: readLevel(`${name} volume`, layer.volume),
    fadeIn: seconds('fadeIn', 0, 30),
    fadeOut: seconds('fadeOut', 0, 30),
    crossfade: seconds('crossfade', 0, 30),
    duration: seconds('duration', 1, 600),
    pan: ifGiven(layer.pan, pan => readLevel(`${name} pan`, pan)),
  });
}

/**
 * Uses readBounds directly, because readRange accepts a record with `min` and `max` alone and
 * would stumble over `type` and `increment`.
 */
function readInterval(value: unknown): SessionSoundInterval {
  const label = `${name} interval`;
  const interval = recordOf(label, value, ['type', 'min', 'max', 'increment']);
  return given({
    type: wordOf(
      ['random', 'wave'],
      'Session sound layer interval type must be "random" or "wave".',
    )(interval.type),
    ...readBounds(label, interval, 1, 600),
    increment: ifGiven(interval.increment, numberOf(`${label} increment`, 1, 600)),
  });
}

/** One of these each time, or always the same. */
const readLevel = (label: string, value: unknown): number | SessionValueRange =>
  isRecord(value) ? readRange(label, value, 0, 1) : numberOf(label, 0, 1)(value);

/**
 * Narrows the record to its two fields before reading them. Pitch always comes through here, while
 * volume and pan do so only when they are records and not plain numbers.
 */
const readRange = (label: string, value: unknown, least: number, most: number): SessionValueRange =>
  readBounds(label, recordOf(label, value, ['min', 'max']), least, most);

/**
 * The minimum just read becomes the least value for the maximum, so a range can't run backwards:
 * with limits of 0 and 1, a `min` of 0.4 leaves 0.4–1 for `max`, and 0.3 is refused.
 */
function readBounds(label: string, range: Record<string, unknown>, least: number, most: number) {
  const min = numberOf(`${label} min`, least, most)(range.min);
  return { min, max: numberOf(`${label} max`, min, most)(range.max) };
}
