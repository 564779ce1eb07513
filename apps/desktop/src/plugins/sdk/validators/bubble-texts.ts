/** What plugins' bubbles may say. People read them in passing, over a shoulder or on a shared screen. */
import { maxSayMessageLength, validateSayMessage } from '@burrowly/client';
import { escapeHtml } from '../../../../protocol/markup';
import { check } from '../reading';

const longestDynamicText = 2000;
const longestMarkdown = 1000;
const mostPinnedLines = 4;

/** In the order in which they are struck out. */
const secrets = [
  // Keys of programs that talk to services.
  /\b[spr]k-[\w-]{16,}\b/g,
  /\bAKIA[A-Z0-9]{16}\b/g,
  /\bgh[opsur]_[A-Za-z0-9]{20,}\b/g,
  /-----BEGIN [A-Z ]*PRIVATE KEY-----[\s\S]*?-----END [A-Z ]*PRIVATE KEY-----/g,
  // Signed tokens, whose first part is a JSON object.
  /\beyJ[\w-]{20,}\.[\w-]{10,}\.[\w-]{10,}\b/g,
];

/** A model has written it, so nobody could look at it before: what must not be seen is struck out. */
export function validateDynamicText(given: string): string {
  const text = given.replace(/[\0-\x08\x0b\x0c\x0e-\x1f]/g, '').trim();
  check(text !== '', 'Dynamic speech cannot be empty.');
  check(text.length <= longestDynamicText, 'Dynamic speech is too long.');
  return secrets.reduce((screened, secret) => screened.replace(secret, '[redacted]'), text);
}

/** Has room for a few lines. */
export function validatePinnedBubbleText(given: string): string {
  const text = given.trim().replace(/\r\n?/g, '\n');
  const lines = text.split('\n');
  check(text !== '', 'Pinned bubble text cannot be empty.');
  check(text.length <= maxSayMessageLength, 'Pinned bubble text is too long.');
  check(lines.length <= mostPinnedLines, 'Pinned bubble text has too many lines.');
  check(
    lines.every(line => line.trim() !== ''),
    'Pinned bubble text cannot contain blank lines.',
  );
  return lines.map(validateSayMessage).join('\n');
}

/** Answers the markup. */
export function validateMarkdown(markdown: string, isDynamic: boolean): string {
  const longest = isDynamic ? longestDynamicText : longestMarkdown;
  check(markdown.length <= longest, 'Plugin bubble markdown is too long.');
  if (isDynamic) return renderLimitedMarkdown(validateDynamicText(markdown));
  check(
    !/```|<script|function\s+\w+\(|\b(?:import|export)\s/.test(markdown),
    'Bubble markdown looks like code.',
  );
  check(!/https?:\/\/|www\./.test(markdown), 'Bubble markdown contains a URL.');
  check(
    !/api[_-]?key|secret|password|BEGIN [A-Z ]*PRIVATE KEY/i.test(markdown),
    'Bubble markdown looks secret-like.',
  );
  return renderLimitedMarkdown(markdown);
}

const renderLimitedMarkdown = (markdown: string): string =>
  escapeHtml(markdown)
    .replace(/\*\*([^*\n]+)\*\*/g, '<strong>$1</strong>')
    .replace(/\*([^*\n]+)\*/g, '<em>$1</em>')
    .replace(/`([^`\n]+)`/g, '<code>$1</code>')
    .replaceAll('\n', '<br>');
