/** Judges a plugin's bubble, and makes of it what the pet's page shows. */

import { validateSayMessage } from '@burrowly/client';
import type {
  PluginBubbleAction,
  PluginBubbleDescriptor,
  PluginBubbleInput,
  PluginHudItem,
  PluginIndicator,
} from '../../../pet-window';
import { resolveAssetRef } from '../assets';
import type { PluginSdkContext } from '../context';
import {
  asRecord,
  asText,
  check,
  checkSecretless,
  given,
  ifGiven,
  isRecord,
  readId,
  readLabel,
  readLine,
  readList,
  readNumber,
  readWord,
  unlikeEarlier,
} from '../reading';
import { validateDynamicText, validateMarkdown, validatePinnedBubbleText } from './bubble-texts';
import { readHostIcon } from './icons';

type Given = Record<string, unknown>;
/**
 * The part of a plugin's context that judging needs: permissions, settings, and what finds its
 * assets. Judging touches none of the plugin's state.
 */
type Judge = Pick<PluginSdkContext, 'needs' | 'host' | 'manifest' | 'record'>;

/**
 * Shared by bubbles and their indicators. Case counts, so 'INFO' is refused.
 */
export const tones = ['info', 'success', 'warning', 'error'] as const;
const accents = ['blue', 'purple', 'green', 'amber', 'red', 'pink', 'slate'] as const;
const triggers = ['timeout', 'click', 'petClick', 'action', 'outsideClick'] as const;
const priorities = ['low', 'normal', 'high', 'urgent'] as const;

/** A patch for a bubble may lack what a whole one needs. */
export function validateBubbleSpec(judge: Judge, spec: unknown, isPatch = false): PluginBubbleDescriptor {
  // A bare string or number is short for a bubble with just that text: 42 becomes { text: 42 },
  // and the text reader makes '42' of it.
  const whole = typeof spec === 'string' || typeof spec === 'number' ? { text: spec } : spec;
  check(isRecord(whole), 'Invalid plugin bubble descriptor.');
  // A patch without a priority must not carry 'normal', or it would state a priority that the
  // plugin never gave.
  const bubble: PluginBubbleDescriptor = isPatch ? {} : { priority: 'normal' };
  // Goes through the known members, not through the spec's own, so unknown names are ignored and
  // the order of judging doesn't depend on the plugin. Undefined counts as absent, but null
  // reaches the reader. Where two members write the same result the later one wins, as svg does
  // over an icon from the plugin's assets.
  for (const [name, read] of Object.entries(members))
    if (whole[name] !== undefined) Object.assign(bubble, read(whole[name], { whole, judge, isPatch }));
  // Has to wait until all members are read. A pin alone stays until dismissed, so { pin: true }
  // gains sticky: true, while a durationMs or an explicit sticky, even false, is left to decide.
  if (bubble.pin && bubble.sticky === undefined && bubble.durationMs === undefined) bubble.sticky = true;
  checkContent(bubble, isPatch);
  // Tags are taken out first, so that markup can't split a word: 'Pa**55**word' is checked as
  // 'Pa55word'. Angle brackets the plugin wrote itself are escaped by then, so only tags from the
  // rendering go. Dynamic words skip this, as known forms of keys were struck out of them already.
  const words = [bubble.text, bubble.markdownHtml?.replace(/<[^>]*>/g, ''), bubble.indicator?.label];
  if (whole.dynamic !== true) for (const text of words) checkSecretless(text);
  return bubble;
}

/**
 * What a reader may look at beside its own value. The whole spec is as the plugin gave it, so
 * siblings seen there have not been judged.
 */
interface Place {
  whole: Given;
  judge: Judge;
  isPatch: boolean;
}

/** What each member becomes, in the order in which they are judged. */
const members: Record<string, (value: unknown, place: Place) => PluginBubbleDescriptor> = {
  // Stands first so that permission and setting are settled before any dynamic words are read. It
  // adds nothing to the bubble; the readers of text and markdown look at the spec for it. Anything
  // but true counts as not dynamic.
  dynamic(dynamic, { judge }) {
    if (dynamic !== true) return {};
    judge.needs('pet:speak:dynamic');
    check(judge.host.settings.dynamicSpeechAllowed(), 'AI-generated pet speech is disabled in settings.');
    return {};
  },
  // Dynamic goes before pinned: a text that is both gets the longer limit and the striking out,
  // not the rule of four lines.
  text(value, { whole }) {
    const screen =
      whole.dynamic === true
        ? validateDynamicText
        : whole.pin === true
          ? validatePinnedBubbleText
          : validateSayMessage;
    return { text: screen(asText(value)) };
  },
  markdown: (value, { whole }) => ({
    markdownHtml: validateMarkdown(asText(value), whole.dynamic === true),
  }),
  icon: (icon, { judge }) =>
    typeof icon === 'string'
      ? { iconName: readHostIcon(icon, 'Unknown host icon name.') }
      : { svgPath: resolveAssetRef(judge, icon, 'icon') },
  // Takes an icon reference too, but not one to an image.
  svg: (svg, { judge }) => ({ svgPath: resolveAssetRef(judge, svg, 'svg', 'icon') }),
  image: (image, { judge }) => ({ imagePath: resolveAssetRef(judge, image, 'image') }),
  tone: tone => ({ tone: readWord(tone, tones, 'Invalid bubble tone.') }),
  accent: accent => ({ accent: readWord(accent, accents, 'Invalid bubble accent token.') }),
  // From half a second to ten minutes.
  durationMs: ms => ({ durationMs: readNumber(ms, 'Invalid bubble durationMs.', 500, 600_000) }),
  sticky: sticky => ({ sticky: sticky === true }),
  pin(pin, { judge }) {
    if (pin !== true) return {};
    judge.needs('pet:pin');
    return { pin };
  },
  // A patch may be for a bubble that was pinned earlier, so it needn't repeat the pin.
  hud(hud, { whole, judge, isPatch }) {
    check(isPatch || whole.pin === true, 'Bubble HUD descriptor is only allowed for pinned bubbles.');
    return { hud: readHud(hud, judge) };
  },
  dismissOn: list => ({
    dismissOn: readList(list, 0, 5, 'Invalid bubble dismissOn.').map(trigger =>
      readWord(trigger, triggers, 'Invalid bubble dismissOn entry.'),
    ),
  }),
  priority: priority => ({ priority: readWord(priority, priorities, 'Invalid bubble priority.') }),
  // False means no indicator and leaves the member out, instead of failing as a descriptor.
  indicator: (indicator, { judge }) =>
    indicator === false ? {} : { indicator: readIndicator(indicator, judge) },
  actions(actions, { judge }) {
    judge.needs('pet:interact');
    return { actions: readActions(actions) };
  },
  input(input, { judge }) {
    judge.needs('pet:interact');
    return { input: readInput(input) };
  },
};

/** A bubble has words, a picture, or gauges. */
function checkContent(bubble: PluginBubbleDescriptor, isPatch: boolean): void {
  // Asks about the finished bubble, so names are those of the results: markdown counts as
  // markdownHtml, and an icon as iconName or svgPath.
  const has = (...names: (keyof PluginBubbleDescriptor)[]) => names.some(name => bubble[name] !== undefined);
  const words = has('text', 'markdownHtml');
  const media = has('iconName', 'svgPath', 'imagePath');
  const hud = has('hud');
  check(
    !words || !media,
    'Plugin bubble body media cannot be combined with text or markdown. Use indicator for icon + message alerts.',
  );
  check(!words || !hud, 'Plugin bubble HUD cannot be combined with text or markdown.');
  check(
    !hud || (!media && !has('indicator')),
    'Plugin bubble HUD cannot be combined with text, markdown, body media, or indicator.',
  );
  // Members such as tone or priority are no content, so { priority: 'high' } is refused as a whole
  // bubble but passes as a patch.
  check(
    isPatch || words || media || hud,
    'Plugin bubble needs content (text, markdown, icon, svg, image, or hud).',
  );
}

function readIndicator(indicator: unknown, judge: Judge): PluginIndicator {
  check(isRecord(indicator), 'Invalid bubble indicator.');
  const { label, tone, icon, svg, image, color, background, backgroundColor, borderColor } = indicator;
  // Order matters, since later members replace earlier ones: svg and image win over what the icon
  // gave, and backgroundColor over background, which is still checked. The conditional spreads
  // keep an absent member from wiping out the one before it.
  const read: PluginIndicator = given({
    label: ifGiven(label, text => validateSayMessage(asText(text))),
    tone: ifGiven(tone, word => readWord(word, tones, 'Invalid bubble indicator tone.')),
    ...readIndicatorIcon(icon, judge),
    ...(svg !== undefined && { iconSvgPath: resolveAssetRef(judge, svg, 'svg', 'icon') }),
    ...(image !== undefined && { imagePath: resolveAssetRef(judge, image, 'image', 'icon') }),
    color: readColor(color, 'color'),
    background: readColor(background, 'background'),
    ...(backgroundColor !== undefined && { background: readColor(backgroundColor, 'background color') }),
    borderColor: readColor(borderColor, 'border color'),
  });
  // Colours and a tone alone show nothing. This holds for patches as well, so a patch has to bring
  // its indicator whole.
  check(
    read.label ?? read.iconName ?? read.iconSvgPath ?? read.imagePath,
    'Bubble indicator needs a label or icon.',
  );
  return read;
}

/**
 * The page gets drawings and pictures under different names, so the file's ending decides: dot.SVG
 * becomes iconSvgPath, photo.png becomes imagePath.
 */
function readIndicatorIcon(icon: unknown, judge: Judge): PluginIndicator {
  if (icon === undefined) return {};
  if (typeof icon === 'string') return { iconName: readHostIcon(icon, 'Unknown host icon name.') };
  const path = resolveAssetRef(judge, icon, 'icon');
  return path.toLowerCase().endsWith('.svg') ? { iconSvgPath: path } : { imagePath: path };
}

/**
 * An optional last part for opacity: 0, 1 or a fraction such as .5 or 0.5, but neither 1.0 nor
 * 50%.
 */
const alpha = String.raw`(?:\s*,\s*(?:0|1|0?\.\d+))?`;
/**
 * Every form gets its own ^ and $, because in a joined pattern they would bind only to the first
 * and last form, and something like '#fff;x' could slip through. Colour names such as 'red' match
 * no form.
 */
const safeCssColorPattern = new RegExp(
  [
    '#[0-9a-fA-F]{3,8}',
    String.raw`rgba?\(\s*\d{1,3}\s*,\s*\d{1,3}\s*,\s*\d{1,3}${alpha}\s*\)`,
    String.raw`hsla?\(\s*\d{1,3}(?:deg)?\s*,\s*\d{1,3}%\s*,\s*\d{1,3}%${alpha}\s*\)`,
  ]
    .map(form => `^${form}$`)
    .join('|'),
);

const readColor = (value: unknown, what: string): string | undefined =>
  ifGiven(value, given => {
    // Trimmed before it is measured and matched, and the trimmed colour is what is handed on.
    const color = asText(given).trim();
    check(color.length <= 48 && safeCssColorPattern.test(color), `Invalid bubble indicator ${what}.`);
    return color;
  });

function readHud(hud: unknown, judge: Judge): { items: PluginHudItem[] } {
  check(isRecord(hud), 'Invalid bubble HUD descriptor.');
  check(Array.isArray(hud.items), 'Bubble HUD items must be an array.');
  const items = readList(hud.items, 1, 4, 'Bubble HUD items must contain between 1 and 4 items.');
  return { items: items.map(item => readHudItem(item, judge)) };
}

/**
 * Colours, unlike the tones of a bubble: 'pink' is good here and 'info' is not.
 */
const hudTones = ['amber', 'blue', 'green', 'pink', 'slate', 'red'] as const;

function readHudItem(item: unknown, judge: Judge): PluginHudItem {
  check(isRecord(item), 'Invalid bubble HUD item.');
  const { value, icon, label, tone } = item;
  check(value !== undefined, 'Bubble HUD item must have a value.');
  // The range is judged before rounding, so 100.4 is refused and not rounded down to 100, while
  // 49.5 passes and becomes 50.
  const percent = readNumber(value, 'Bubble HUD item value must be a number between 0 and 100.', 0, 100);
  check(icon !== undefined, 'Bubble HUD item must have an icon.');
  return given({
    value: Math.round(percent),
    ...(typeof icon === 'string'
      ? { iconName: readHostIcon(icon, 'Unknown host icon name in HUD item.') }
      : { svgPath: resolveAssetRef(judge, icon, 'icon') }),
    label: ifGiven(label, text => validateSayMessage(asText(text))),
    tone: ifGiven(tone, word => readWord(word, hudTones, 'Invalid HUD item tone.')),
  });
}

const styles = ['default', 'primary', 'danger'] as const;

function readActions(actions: unknown): PluginBubbleAction[] {
  const invalidId = 'Invalid bubble action id.';
  // Made anew for each list, so an id must be unique among one bubble's actions but may return in
  // another bubble.
  const once = unlikeEarlier(invalidId);
  return readList(actions, 1, 4, 'Bubble actions must be 1-4 entries.').map(entry => {
    const { id, label, style = 'default', icon, dismissesBubble } = asRecord(entry);
    // Icons here are names of host icons only; assets of the plugin aren't looked up. An action
    // closes its bubble unless dismissesBubble is exactly false.
    return given({
      id: once(readId(id, invalidId)),
      label: readLabel(label, 32, 'Invalid bubble action label.'),
      style: readWord(style, styles, 'Invalid bubble action style.'),
      iconName: ifGiven(icon, name => readHostIcon(name, 'Invalid bubble action icon.')),
      dismissesBubble: dismissesBubble !== false,
    });
  });
}

/**
 * Options are read only for a select, which must have them; for the other types they are dropped
 * unread.
 */
function readInput(value: unknown): PluginBubbleInput {
  const input = asRecord(value);
  const id = readId(input.id, 'Invalid bubble input id.');
  const type = readWord(input.type, ['text', 'number', 'select'], 'Invalid bubble input type.');
  return given({
    id,
    type,
    placeholder: ifGiven(input.placeholder, text => {
      // Checked for secrets here, because the check at the end of validateBubbleSpec sees only the
      // text, the markdown and the indicator's label.
      const placeholder = readLine(text, 60, 'Invalid bubble input placeholder.');
      checkSecretless(placeholder);
      return placeholder;
    }),
    submitLabel: ifGiven(input.submitLabel, text => readLabel(text, 24, 'Invalid bubble input submitLabel.')),
    default: ifGiven(input.default, preset =>
      typeof preset === 'string'
        ? readLine(preset, 200, 'Invalid bubble input default.')
        : readNumber(preset, 'Invalid bubble input default.'),
    ),
    ...(type === 'select' && {
      options: readList(input.options, 1, 8, 'Bubble select inputs need 1-8 options.').map(readOption),
    }),
  });
}

function readOption(value: unknown): { value: string; label: string } {
  const option = asRecord(value);
  const invalid = 'Invalid bubble input option.';
  return { value: readLine(option.value, 80, invalid), label: readLine(option.label, 60, invalid) };
}
