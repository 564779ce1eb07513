/** Judges the commands that plugins offer, and the status line that they show. */
import type { PluginCommandMeta, PluginStatus } from '../../../../protocol/plugins';
import {
  asRecord,
  check,
  clampNumber,
  given,
  ifGiven,
  isRecord,
  readId,
  readLabel,
  readLine,
  readNumber,
} from '../reading';
import { tones } from './bubble';
import { validateCommandForm } from './command-form';
import { readHostIcon } from './icons';

/** `resolveIcon` fails for a picture that the plugin doesn't have. */
export function validateCommand(command: unknown, resolveIcon: (icon: object) => unknown): PluginCommandMeta {
  // A value that isn't a record ends in the complaint about the id: undefined gives 'Invalid
  // plugin command id.'
  const { id, title, description, placement, priority, icon, timeoutMs, form, featured } = asRecord(command);
  // Members are read in the order written here, so the first bad one decides the message. Optional
  // ones that are left out get no key in the result.
  return given({
    id: readId(id, 'Invalid plugin command id.'),
    title: readLabel(title, 80, 'Invalid plugin command title.'),
    description: ifGiven(description, text => readLine(text, 240, 'Invalid plugin command description.')),
    placement: ifGiven(placement, readPlacement),
    priority: ifGiven(priority, value =>
      clampNumber(readNumber(value, 'Invalid plugin command priority.'), -1000, 1000),
    ),
    icon: ifGiven(icon, value => validateCommandIcon(value, resolveIcon)),
    timeoutMs: ifGiven(timeoutMs, readTimeout),
    form: ifGiven(form, validateCommandForm),
    featured: featured === true ? featured : undefined,
  });
}

/**
 * Also serves as the narrowing: after the check the compiler knows that the value is one of the
 * two words.
 */
function readPlacement(value: unknown): 'top' | 'submenu' {
  check(value === 'top' || value === 'submenu', 'Invalid plugin command placement.');
  return value;
}

function readTimeout(ms: unknown): number {
  // Numbers in text form are refused here, unlike those for `priority`: '5000' is no timeout, but
  // '12' is a priority.
  const isWhole = typeof ms === 'number' && Number.isInteger(ms);
  check(isWhole && ms >= 1000 && ms <= 300_000, 'Invalid plugin command timeoutMs.');
  return ms as number;
}

function validateCommandIcon(
  icon: unknown,
  resolveIcon: (icon: object) => unknown,
): PluginCommandMeta['icon'] {
  const invalid = 'Invalid plugin command icon.';
  // A text names an icon of the host, so it never reaches the resolver for the plugin's own
  // pictures.
  if (typeof icon === 'string') return readHostIcon(icon, invalid);
  check(isRecord(icon) && icon.kind === 'icon' && typeof icon.name === 'string', invalid);
  // Called for its failure alone; what it returns is not used. It comes after the check, so it
  // gets a record whose kind and name are known to be right.
  resolveIcon(icon);
  // Built anew, so further members of the plugin's record don't travel along.
  return { kind: 'icon', name: icon.name as string };
}

const longestStatus = 120;

export function validateStatus(given: unknown): PluginStatus {
  // A plain text is short for a status without a tone.
  const { text, tone } = typeof given === 'string' ? { text: given, tone: undefined } : asRecord(given);
  check(typeof text === 'string', `Plugin status text must be a string; received ${typeof text}.`);
  // Trimming serves this test alone. The text is measured and returned with its outer spaces.
  check(text.trim() !== '', 'Plugin status text must not be empty.');
  check(
    text.length <= longestStatus,
    `Plugin status text exceeds the ${longestStatus}-character maximum (received ${text.length}).`,
  );
  const known = tones.find(word => word === tone);
  // `===` binds tighter than `??`, so this reads as a known tone, or else no tone at all. A tone
  // of null is neither and is refused.
  check(known ?? tone === undefined, `Plugin status tone must be one of: ${tones.join(', ')}.`);
  return known ? { text, tone: known } : { text };
}
