/**
 * Sets what the assistant writes: code, stress and lists. Everything else stays as it was written, and no markup of its own
 * gets through, since every piece is escaped before it is put between the few tags that are made here.
 */
import { escapeHtml } from '../../../protocol/markup';
import { writePlainly } from '../../../protocol/plain-writing';

/** What follows the opening fence names the language, and isn't shown. */
const fenced = /```(?:[^\s`]*[^\S\n]*\n|[\w-]*(?![\w-]))([\s\S]*?)```/;
const listed = /((?:^[^\S\n]*[-*][^\S\n].*\n?)+)/m;
const bullet = /^\s*[-*]\s+/;
/** Code may stand within stress. Stars with spaces inside are only stars. */
const stressed = /`([^`]+)`|\*\*((?:`[^`]+`|[^*`])+)\*\*|\*(?!\s)((?:`[^`]+`|[^*`])+)(?<!\s)\*/g;

export const renderMarkdown = (text: string): string =>
  // Whatever a pattern holds stands at the odd places.
  writePlainly(text, { hasAddresses: true })
    .split(fenced)
    .map((part, at) => (at % 2 === 0 ? setProse(part) : setCodeBlock(part)))
    .join('');

function setCodeBlock(code: string): string {
  const written = code.includes('\n') ? code.replace(/^\s*\n/, '').trimEnd() : code.trim();
  return `<pre class="chat-code-block"><code>${escapeHtml(written)}</code></pre>`;
}

const setProse = (text: string): string =>
  text
    .split(listed)
    .map((part, at) => (at % 2 === 0 ? setLines(part) : setList(part)))
    .join('');

/** Without the empty lines before and after it, for lists and code keep their own distance. */
const setLines = (text: string): string =>
  text
    .replace(/^\s*\n/, '')
    .trimEnd()
    .split('\n')
    .map(setLine)
    .join('<br>');

const setList = (text: string): string =>
  `<ul dir="auto">${text
    .trimEnd()
    .split('\n')
    .map(line => `<li>${setLine(line.replace(bullet, ''))}</li>`)
    .join('')}</ul>`;

function setLine(text: string): string {
  let markup = '';
  let end = 0;
  for (const { 0: whole, 1: code, 2: strong, 3: emphasis, index } of text.matchAll(stressed)) {
    markup += escapeHtml(text.slice(end, index));
    if (code) markup += `<code class="chat-code-inline">${escapeHtml(code)}</code>`;
    else if (strong) markup += `<strong>${setLine(strong)}</strong>`;
    else if (emphasis) markup += `<em>${setLine(emphasis)}</em>`;
    end = index + whole.length;
  }
  return markup + escapeHtml(text.slice(end));
}
