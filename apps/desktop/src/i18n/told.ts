/**
 * What is stored or told to others stays English there, whatever language is active: agents' settings, pets' packages, what
 * was written down. Whoever shows such a text to people puts it through here.
 */
import { en } from './locales/en';

/** Labels and names of outfits stand among those of their screens. */
const isTold = (key: string): boolean => /^(told|integrations\.(label|part)|pets\.outfit)\./.test(key);

interface Pattern {
  key: keyof typeof en;
  words: RegExp;
}

const patterns: Pattern[] = (Object.keys(en) as (keyof typeof en)[])
  .filter(isTold)
  .map(key => ({ key, words: patternOf(en[key]) }));

/** Behind a whole sentence there may be others. */
function patternOf(text: string): RegExp {
  const words = text.replace(/[.*+?^$()|[\]\\]/g, '\\$&').replace(/\{(\w+)\}/g, '(?<$1>.+?)');
  return new RegExp(`^${words}${text.endsWith('.') ? '(?: (?<rest>.+))?' : ''}$`, 's');
}

/** A text that isn't one of ours stays as it is. */
export function translateTold(text: string, t: (key: Pattern['key'], values: object) => string): string {
  for (const { key, words } of patterns) {
    const found = words.exec(text);
    if (!found) continue;
    const { rest = '', ...values } = Object.fromEntries(
      Object.entries(found.groups ?? {}).map(([name, value]) => [name, value && translateTold(value, t)]),
    );
    const told = t(key, values);
    // A wide full stop brings its own space.
    return rest ? `${told}${told.endsWith('。') ? '' : ' '}${rest}` : told;
  }
  return text;
}
