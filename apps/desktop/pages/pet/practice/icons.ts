/** The drawings on a practice's card, in the colour of the text around them. */
import {
  Anchor,
  ArrowRight,
  AudioWaveform,
  Check,
  ChevronDown,
  ChevronLeft,
  CircleCheck,
  Headphones,
  type IconNode,
  Info,
  Leaf,
  Moon,
  Pause,
  PawPrint,
  PersonStanding,
  Play,
  RotateCcw,
  SkipBack,
  SkipForward,
  Timer,
  Volume2,
  VolumeX,
  Waves,
  X,
} from 'lucide';
import { strokeIcon, strokesOf } from '../../../protocol/stroke-icon';

/**
 * Turns lucide icon nodes, and one set of hand-written paths, into finished drawings once, when
 * the module loads. `draw` passes a node through `strokesOf` and hands the result, with an
 * optional look, to `strokeIcon`, so size and line width belong to the use and not to the shape.
 * Code of the card writes entries of `icons` straight into `innerHTML`, so they have to stay
 * markup.
 */
const draw = (icon: IconNode, look?: Parameters<typeof strokeIcon>[1]) => strokeIcon(strokesOf(icon), look);

const filled = { fill: 'currentColor' } as const;
/**
 * Already path markup, so it goes to `strokeIcon` directly and skips `strokesOf`, which the lucide
 * nodes need first.
 */
const lungs =
  '<path d="M12 3v7.4M12 10.4 8.9 13M12 10.4l3.1 2.6"/><path d="M8.9 7.6c-2.6 1.2-5.6 6.2-5.8 10.4-.1 2.3 1.4 3.2 3.3 2.4 1.8-.7 2.5-1.5 2.5-3.4Z"/><path d="M15.1 7.6c2.6 1.2 5.6 6.2 5.8 10.4.1 2.3-1.4 3.2-3.3 2.4-1.8-.7-2.5-1.5-2.5-3.4Z"/>';

/**
 * One shape may stand under several names: `Check` is `check` and `done` at width 2.6, but `tick`
 * at 3.
 */
export const icons = {
  volumeOn: draw(Volume2, { size: 13 }),
  volumeOff: draw(VolumeX, { size: 13 }),
  close: draw(X, { size: 13, width: 2.5 }),
  info: draw(Info, { size: 15, width: 2.2 }),
  timer: draw(Timer),
  lungs: strokeIcon(lungs, { width: 1.8 }),
  waveform: draw(AudioWaveform),
  noticed: draw(CircleCheck),
  chevronDown: draw(ChevronDown, { width: 2.4 }),
  check: draw(Check, { width: 2.6 }),
  tick: draw(Check, { width: 3 }),
  paw: draw(PawPrint, { size: 12, width: 1, ...filled }),
  sleep: draw(Moon),

  // What a practice is about
  leaf: draw(Leaf),
  person: draw(PersonStanding),
  anchor: draw(Anchor),
  headphones: draw(Headphones),
  waves: draw(Waves),

  // On buttons
  play: draw(Play, filled),
  pause: draw(Pause, filled),
  done: draw(Check, { width: 2.6 }),
  restart: draw(RotateCcw, { width: 2.2 }),
  next: draw(ArrowRight, { width: 2.4 }),
  back: draw(ChevronLeft, { width: 2.4 }),
  previousPart: draw(SkipBack, { width: 2.2 }),
  nextPart: draw(SkipForward, { width: 2.2 }),
  muted: draw(VolumeX, { width: 2.2 }),
  heard: draw(Volume2, { width: 2.2 }),
};
