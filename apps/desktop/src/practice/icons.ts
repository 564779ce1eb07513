/** The drawings that plugins may name: a picture for a practice, a step or a card. */
import {
  Activity,
  Anchor,
  Armchair,
  Brain,
  CalendarCheck,
  Coffee,
  Ear,
  Eye,
  Flower2,
  Hand,
  Headphones,
  HeartPulse,
  type IconNode,
  Leaf,
  Moon,
  PersonStanding,
  ShieldCheck,
  Sparkles,
  Square,
  Timer,
  TrendingDown,
  Waves,
  Wind,
  Zap,
} from 'lucide';
import { strokesOf } from '../../protocol/stroke-icon';

const drawings = {
  activity: Activity,
  wind: Wind,
  'trending-down': TrendingDown,
  'heart-pulse': HeartPulse,
  'shield-check': ShieldCheck,
  brain: Brain,
  'person-standing': PersonStanding,
  armchair: Armchair,
  'calendar-check': CalendarCheck,
  leaf: Leaf,
  sparkles: Sparkles,
  timer: Timer,
  square: Square,
  moon: Moon,
  zap: Zap,
  anchor: Anchor,
  eye: Eye,
  hand: Hand,
  ear: Ear,
  flower: Flower2,
  coffee: Coffee,
  waves: Waves,
  headphones: Headphones,
} satisfies Record<string, IconNode>;

export type SessionIconName = keyof typeof drawings;
export const sessionIconNames = Object.keys(drawings) as SessionIconName[];

/** What stands inside the icon's `<svg>`, on a field of 24 by 24. */
export function sessionIconPaths(name: string | undefined): string | undefined {
  return name !== undefined && Object.hasOwn(drawings, name)
    ? strokesOf(drawings[name as SessionIconName])
    : undefined;
}
