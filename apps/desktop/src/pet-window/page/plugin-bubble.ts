/** The bubbles of plugins. A plugin describes its bubble; the markup is ours. */
import { readFileSync } from 'node:fs';
import { escapeHtml } from '../../../protocol/markup';
import { t } from '../../i18n';
import { pictureUrl } from './addresses';
import { cleanInlineSvg } from './svg-cleaning';

/** What occupies a pet's two places for plugin bubbles. */
export interface PluginBubbles {
  /** In place of the pet's own bubble. */
  transient?: ActiveBubble | undefined;
  /** Under the pet, for as long as its plugin runs. */
  pinned?: ActiveBubble | undefined;
}

export interface ActiveBubble {
  token: string;
  pluginId: string;
  bubble: PluginBubbleDescriptor;
}

/** Checked before it gets here: texts within their limits, files of the plugin's own, harmless colours. */
export interface PluginBubbleDescriptor {
  /** The name of its plugin, for people who are asked something. The program's own have none. */
  from?: string;
  /** The name stands there whatever it says: it comes from others. */
  isSigned?: boolean;
  /** "normal" when left out. */
  priority?: 'low' | 'normal' | 'high' | 'urgent';
  /** Asks for the place under the pet. */
  pin?: true;
  /** Stays until somebody ends it, unless it has a duration. */
  sticky?: boolean;
  durationMs?: number;
  text?: string;
  /** The pet's own words to its user, which may be many. */
  isAnswer?: true;
  /** In a few words what came of something that its user has just asked the plugin for. It waits for nothing. */
  isWished?: true;
  /** Made by the host from the plugin's markdown. */
  markdownHtml?: string;
  iconName?: HostIconName;
  svgPath?: string;
  imagePath?: string;
  tone?: BubbleTone;
  accent?: 'blue' | 'purple' | 'green' | 'amber' | 'red' | 'pink' | 'slate';
  hud?: { items: PluginHudItem[] };
  dismissOn?: ('timeout' | 'click' | 'petClick' | 'action' | 'outsideClick')[];
  indicator?: PluginIndicator;
  actions?: PluginBubbleAction[];
  input?: PluginBubbleInput;
}

export type BubbleTone = 'info' | 'success' | 'warning' | 'error';

export interface PluginHudItem {
  value: number;
  label?: string;
  iconName?: HostIconName;
  svgPath?: string;
  tone?: 'amber' | 'blue' | 'green' | 'pink' | 'slate' | 'red';
}

export interface PluginIndicator {
  label?: string;
  tone?: BubbleTone;
  iconName?: HostIconName;
  iconSvgPath?: string;
  imagePath?: string;
  color?: string;
  background?: string;
  borderColor?: string;
}

export interface PluginBubbleAction {
  id: string;
  label: string;
  style: 'default' | 'primary' | 'danger';
  iconName?: HostIconName;
  /** True when left out. */
  dismissesBubble?: boolean;
}

export interface PluginBubbleInput {
  id: string;
  type: 'text' | 'number' | 'select';
  placeholder?: string;
  submitLabel?: string;
  default?: string | number;
  options?: { value: string; label: string }[];
}

export const namedHostIconGlyphs = {
  info: 'ℹ',
  check: '✓',
  alert: '⚠',
  heart: '💛',
  star: '★',
  bell: '🔔',
  coffee: '☕',
  timer: '⏱',
  droplet: '💧',
  sparkles: '✨',
  zap: '⚡',
  moon: '☾',
  sun: '☀',
  food: '🍖',
  play: '🎾',
  pause: '⏸',
} as const;

export type HostIconName = keyof typeof namedHostIconGlyphs;

const glyphOf = (name: HostIconName) => namedHostIconGlyphs[name] ?? '•';

const attribute = (name: string, value: string | undefined) =>
  value === undefined ? '' : ` ${name}="${escapeHtml(value)}"`;

const picture = (path: string, className?: string) =>
  `<img${attribute('class', className)} src="${escapeHtml(pictureUrl(path))}" alt="" draggable="false">`;

export function createPluginBubbleMarkup({ token, bubble }: ActiveBubble, pinned: boolean): string {
  const { tone, accent, indicator, hud, input, actions = [] } = bubble;
  const classes = [
    'bubble is-plugin',
    pinned && 'is-pinned',
    !pinned && bubble.priority === 'urgent' && 'is-urgent',
    bubble.isAnswer && 'is-answer is-message-only',
    actions.length > 0 && 'has-actions',
    hud && 'has-hud',
    tone && `is-${tone}`,
    accent && `accent-${accent}`,
  ];
  const dismissible = bubble.dismissOn ? bubble.dismissOn.includes('click') : actions.length === 0 && !input;
  const isAnswered = dismissible || actions.some(({ dismissesBubble }) => dismissesBubble !== false);
  const body = createBodyMarkup(bubble);
  const asker = actions.length > 0 || input || bubble.isSigned ? bubble.from : undefined;
  const content = [
    indicator ? createPluginIndicatorMarkup(indicator, asker) : asker && createSourceMarkup(asker),
    createMediaMarkup(bubble),
    indicator && body && '<div class="bubble-divider" aria-hidden="true"></div>',
    body,
    hud && createPluginHudMarkup(hud.items),
    input && createInputMarkup(token, input),
    actions.length > 0 && createActionsMarkup(token, actions),
    // Whoever asks decides when an answer will do, and whoever is asked may have none. What stays leaves by keyboard, too.
    ((input && !isAnswered) || (bubble.isAnswer && bubble.sticky)) && createCloseMarkup(token),
  ];
  const tokens = `${attribute('data-dismiss-token', dismissible ? token : undefined)}${attribute('data-bubble-token', token)}`;
  return `<div${attribute('class', joined(classes, ' '))} role="status" aria-live="polite"${tokens}>${joined(content)}</div>`;
}

const joined = (parts: readonly (string | false | undefined)[], separator = '') =>
  parts.filter(Boolean).join(separator);

export const createPinnedBubbleMarkup = (bubbles: PluginBubbles | undefined): string =>
  bubbles?.pinned ? createPluginBubbleMarkup(bubbles.pinned, true) : '';

function createMediaMarkup({ svgPath, imagePath, iconName }: PluginBubbleDescriptor): string {
  const path = svgPath ?? imagePath;
  if (path !== undefined) return picture(path, 'bubble-media');
  if (!iconName) return '';
  return `<span class="bubble-plugin-icon" aria-hidden="true">${glyphOf(iconName)}</span>`;
}

function createBodyMarkup({ text, markdownHtml }: PluginBubbleDescriptor): string {
  if (markdownHtml !== undefined)
    return `<div class="bubble-body" dir="auto"><span class="bubble-text bubble-markdown">${markdownHtml}</span></div>`;
  return text === undefined ? '' : createTextMarkup(text);
}

export function getBubbleLengthClass({ length }: string = ''): string {
  if (length > 95) return 'is-very-long-message';
  return length > 56 ? 'is-long-message' : '';
}

export const createTextMarkup = (text: string): string =>
  `<div class="bubble-body" dir="auto"><span class="bubble-text">${escapeHtml(withPlainEmoji(text))}</span></div>`;

/**
 * The engine seeks an emoji with a selector among the system's fonts alone, where there may be none. Without it, our own
 * font has these.
 */
const withPlainEmoji = (text: string) => text.replace(selectedEmoji, '$1');
const selectedEmoji = new RegExp(`([${'ℹ⏱⏸☀☺♻⚙⚠✂✌✏✔❄❤➡⬅⬆⬇🗑🛠'}])\\u{FE0F}`, 'gu');

const createSourceMarkup = (name: string) => `<bdi class="bubble-source">${escapeHtml(name)}</bdi>`;

function createPluginIndicatorMarkup(indicator: PluginIndicator, asker: string | undefined): string {
  const { tone = 'info', iconName } = indicator;
  // "Reminder" beside "Reminders" would say it twice.
  const isName = indicator.label && asker?.toLowerCase().startsWith(indicator.label.toLowerCase());
  const label = isName ? asker : indicator.label;
  const source = asker && !isName ? createSourceMarkup(asker) : '';
  const drawing = createIndicatorIconMarkup(indicator);
  const classes = joined(['bubble-status-icon', drawing && 'has-svg', `is-${tone}`], ' ');
  const glyph = drawing || !iconName ? '' : glyphOf(iconName);
  const style = createIndicatorStyle(indicator) || undefined;
  const icon = `<span class="${classes}" data-icon="${glyph}" aria-hidden="true"${attribute('style', style)}>${drawing}</span>`;
  const text = label ? `<span class="bubble-status-label">${escapeHtml(label)}</span>` : '';
  return `<div class="bubble-header">${icon}${text}${source}</div>`;
}

/** A glyph needs no markup: the stylesheet draws it. */
function createIndicatorIconMarkup({ iconSvgPath, imagePath }: PluginIndicator): string {
  const drawing = iconSvgPath === undefined ? '' : readPluginSvg(iconSvgPath);
  return drawing || (imagePath === undefined ? '' : picture(imagePath));
}

const createIndicatorStyle = ({ color, background, borderColor }: PluginIndicator) =>
  joined(
    [
      color && `color:${color}`,
      background && `background:${background}`,
      borderColor && `border:1px solid ${borderColor}`,
    ],
    ';',
  );

function createPluginHudMarkup(items: readonly PluginHudItem[]): string {
  return `<div class="bubble-hud items-${items.length}">${items.map(createHudItemMarkup).join('')}</div>`;
}

function createHudItemMarkup({ value, label, iconName, svgPath, tone = 'slate' }: PluginHudItem): string {
  const percent = Math.round(Math.min(Math.max(value, 0), 100));
  const icon = (svgPath && readPluginSvg(svgPath)) || (iconName ? glyphOf(iconName) : '•');
  const name = label ? `<span class="bubble-hud-item-label">${escapeHtml(label)}</span>` : '';
  return `<div class="bubble-hud-item"${attribute('aria-label', label && `${label} ${percent}%`)}><div class="bubble-hud-item-icon" aria-hidden="true">${icon}</div><div class="bubble-hud-item-content"><div class="bubble-hud-item-meta">${name}</div><div class="bubble-hud-item-bar"><div class="bubble-hud-item-fill tone-${tone}" style="width:${percent}%"></div></div></div></div>`;
}

function createInputMarkup(token: string, input: PluginBubbleInput): string {
  const submit = `<button type="button" class="bubble-action is-primary"${attribute('data-bubble-submit', token)}>${escapeHtml(input.submitLabel ?? 'OK')}</button>`;
  return `<div class="bubble-input"${attribute('data-bubble-token', token)}>${createControlMarkup(input)}${submit}</div>`;
}

function createControlMarkup(input: PluginBubbleInput): string {
  const { id, type, placeholder, options = [] } = input;
  const preset = input.default === undefined ? undefined : String(input.default);
  const common = `class="bubble-input-control"${attribute('data-input-id', id)}`;
  if (type !== 'select')
    return `<input ${common} type="${type}"${attribute('placeholder', placeholder)}${attribute('value', preset)}>`;
  const entries = options.map(({ value, label }) => {
    const selected = value === (preset ?? '') ? ' selected' : '';
    return `<option${attribute('value', value)}${selected}>${escapeHtml(label)}</option>`;
  });
  return `<select ${common}>${entries.join('')}</select>`;
}

const createCloseMarkup = (token: string) =>
  `<button type="button" class="bubble-close"${attribute('data-dismiss-token', token)}${attribute('aria-label', t('common.close'))}></button>`;

function createActionsMarkup(token: string, actions: readonly PluginBubbleAction[]): string {
  const buttons = actions.map(({ id, label, style, iconName }) => {
    const icon = iconName ? `<span aria-hidden="true">${namedHostIconGlyphs[iconName] ?? ''} </span>` : '';
    return `<button type="button" class="bubble-action is-${style}"${attribute('data-bubble-token', token)}${attribute('data-bubble-action', id)}>${icon}${escapeHtml(label)}</button>`;
  });
  return `<div class="bubble-actions">${buttons.join('')}</div>`;
}

/** The empty text when the file has gone or holds no picture. */
function readPluginSvg(path: string): string {
  try {
    return cleanInlineSvg(readFileSync(path, 'utf8'));
  } catch {
    return '';
  }
}
