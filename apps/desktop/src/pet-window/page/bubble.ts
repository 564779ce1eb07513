/** The pet's own speech bubble: a status badge, an agent's picture, and words. */

import { escapeHtml } from '../../../protocol/markup';
import type { Reaction } from '../../../protocol/reactions';
import { getActiveLocale, type MessageKey, t } from '../../i18n';
import { pickReactionMessage } from '../../pets';
import type { PetTransientDisplay } from '../transient-display';
import { pictureUrl } from './addresses';
import { checkIcon, warningIcon, wavingHandIcon } from './icons';
import {
  createPluginBubbleMarkup,
  createTextMarkup,
  getBubbleLengthClass,
  type PluginBubbles,
} from './plugin-bubble';

/** What an owner wants its pet to show besides the pet. */
export interface PetBubbleContent {
  display?: PetTransientDisplay | undefined;
  /** The reaction of the status badge. */
  badge?: Reaction | undefined;
  /** Whose status that is, where several agents are about. */
  project?: string | undefined;
  /** What that one wants to know of its user. It can be read whenever nothing else is said. */
  question?: string | undefined;
  dismissToken?: string | undefined;
  pluginBubbles?: PluginBubbles | undefined;
}

/** What goes on has a ring that the styles draw. */
type StatusBadge = { label: MessageKey } & (
  | { className: 'is-busy' | 'is-waiting'; icon?: undefined }
  | { className: 'is-success' | 'is-error' | 'is-info'; icon: string }
);

const statusBadges: Record<Reaction, StatusBadge | undefined> = {
  idle: undefined,
  thinking: { className: 'is-busy', label: 'pet.status.thinking' },
  working: { className: 'is-busy', label: 'pet.status.working' },
  running: { className: 'is-busy', label: 'pet.status.working' },
  editing: { className: 'is-busy', label: 'pet.status.editing' },
  testing: { className: 'is-busy', label: 'pet.status.testing' },
  waiting: { className: 'is-waiting', label: 'pet.status.waiting' },
  success: { className: 'is-success', label: 'pet.status.done', icon: checkIcon },
  celebrating: { className: 'is-success', label: 'pet.status.done', icon: checkIcon },
  error: { className: 'is-error', label: 'pet.status.oops', icon: warningIcon },
  waving: { className: 'is-info', label: 'pet.status.hi', icon: wavingHandIcon },
};

/** The empty text when there is nothing to show. */
export function createBubbleMarkup(content: PetBubbleContent, paused: boolean): string {
  const { display = {}, pluginBubbles } = content;
  if (pluginBubbles?.transient) return createPluginBubbleMarkup(pluginBubbles.transient, false);

  const badge =
    paused || display.suppressReactionMessage || !content.badge ? undefined : statusBadges[content.badge];
  const text = chooseText(display, paused) ?? (badge && content.question);
  const mediaPath = paused ? undefined : display.mediaPath;
  if (!text && !badge && !mediaPath) return '';

  const token = content.dismissToken ?? display.dismissToken;
  const tokenAttribute = token === undefined ? '' : ` data-dismiss-token="${escapeHtml(token)}"`;
  const parts = [
    badge && createHeaderMarkup(badge, content.project),
    badge && (text || mediaPath) && '<div class="bubble-divider" aria-hidden="true"></div>',
    mediaPath &&
      `<img class="bubble-media-preview" src="${escapeHtml(pictureUrl(mediaPath))}" alt="" draggable="false">`,
    text && createTextMarkup(text),
  ];
  const classes = getBubbleClassName(display, text, badge, mediaPath);
  return `<div class="${classes}" role="status" aria-live="polite"${tokenAttribute}>${parts.filter(Boolean).join('')}</div>`;
}

/** Owners normally picked the line already, so that it stays while the page is built anew. */
function chooseText(display: PetTransientDisplay, paused: boolean): string | undefined {
  const { message, reactionMessage, reaction, suppressReactionMessage } = display;
  const line = message ?? reactionMessage;
  if (line !== undefined) return line;
  if (reaction && !suppressReactionMessage)
    return pickReactionMessage(reaction, Math.random, getActiveLocale());
  return paused ? t('pet.paused') : undefined;
}

function createHeaderMarkup({ label, icon }: StatusBadge, project: string | undefined): string {
  const whose = project === undefined ? '' : ` · <bdi>${escapeHtml(project)}</bdi>`;
  return `<div class="bubble-header"><span class="bubble-status-icon${icon ? ' has-svg' : ''}" data-icon="" aria-hidden="true">${icon ?? ''}</span><span class="bubble-status-label">${escapeHtml(t(label))}${whose}</span></div>`;
}

function getBubbleClassName(
  { message, reactionMessage, clickUrl }: PetTransientDisplay,
  text: string | undefined,
  badge: StatusBadge | undefined,
  mediaPath: string | undefined,
): string {
  const isExplicit = message !== undefined && reactionMessage === undefined;
  const kind = !text ? 'is-status-only' : badge ? 'is-message' : 'is-message-only';
  return [
    'bubble',
    kind,
    badge?.className,
    text && (badge || isExplicit) && getBubbleLengthClass(text),
    mediaPath && 'has-media',
    mediaPath && clickUrl && 'is-link',
  ]
    .filter(Boolean)
    .join(' ');
}
