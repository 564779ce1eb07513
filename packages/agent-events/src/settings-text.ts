/**
 * Changes single values in an agent's settings, which are JSON with or without comments. Every other character stays, and
 * what is put in and taken out again leaves no trace for those who note what was made for it.
 */
import { createScanner, type Node, type ParseError, parseTree } from 'jsonc-parser';

export type SettingsPath = readonly (string | number)[];

/**
 * Objects and lists that were made only to hold settings of ours, by their path. An empty one may as well be the user's, so
 * whoever wants them to go with our settings keeps this from the one change to the other.
 */
export type MadeParts = Set<string>;
const partAt = (path: SettingsPath): string => path.join('/');
/** For a text that was blank before. */
export const wholeText = partAt([]);

/** Throws for a text that its agent couldn't read either. A blank one has no settings. */
export function readSettings(text: string, parse = parseJsonc): Record<string, unknown> {
  return toValue(parse(text)) as Record<string, unknown>;
}

/** Objects on the way are made where they are missing. A list's length as the last step appends to it. */
export function setSetting(
  text: string,
  path: SettingsPath,
  value: unknown,
  made?: MadeParts,
  parse = parseJsonc,
): string {
  const whole = text.trim() ? text : '{}\n';
  if (whole !== text) made?.add(wholeText);
  let node = parse(whole);
  for (const [depth, step] of path.entries()) {
    const child = childOf(node, step);
    if (!child) {
      for (let above = depth + 1; above < path.length; above++) made?.add(partAt(path.slice(0, above)));
      return insert(whole, node, step, nest(path.slice(depth + 1), value));
    }
    node = child;
  }
  const isOneLine = !whole.slice(node.offset, node.offset + node.length).includes('\n');
  const entry = isOneLine ? JSON.stringify(value) : format(whole, value, lineIndent(whole, node.offset));
  return replace(whole, node.offset, node.length, entry);
}

/**
 * Objects and lists that it leaves empty go as well if they were made for it, and nobody has written anything else there. Of a
 * text that was blank before, nothing is left.
 */
export function removeSetting(
  text: string,
  path: SettingsPath,
  made?: MadeParts,
  parse = parseJsonc,
): string {
  const left = withoutSetting(text, path, made, parse);
  return /^\s*{\s*}\s*$/.test(left) && made?.delete(wholeText) ? '' : left;
}

function withoutSetting(
  text: string,
  path: SettingsPath,
  made: MadeParts | undefined,
  parse: typeof parseJsonc,
): string {
  let node: Node | undefined = parse(text);
  for (const step of path) node = node && childOf(node, step);
  if (!node) return text;
  let container = containerOf(node) as Node;
  for (let above = path.length - 1; above > 0; above--) {
    if (!holdsNothingBut(text, container, node) || !made?.delete(partAt(path.slice(0, above)))) break;
    node = container;
    container = containerOf(node) as Node;
  }
  const entry = entryOf(node);
  const siblings = container.children as Node[];
  const before = siblings[siblings.indexOf(entry) - 1];

  const end = entry.offset + entry.length;
  const commaAfter = commaFrom(text, end);
  const rest =
    commaAfter === undefined ? text.slice(end) : text.slice(end, commaAfter) + text.slice(commaAfter + 1);
  let left = text.slice(0, entry.offset).trimEnd();
  // Else a comment would swallow what stands behind the entry.
  if (endsInLineComment(left, container.offset) && !/^[ \t]*(\r?\n|\/\/)/.test(rest))
    left = text.slice(0, entry.offset);
  left += rest;
  const commaBefore = commaAfter === undefined && before && commaFrom(text, before.offset + before.length);
  if (commaBefore) left = replace(left, commaBefore, 1, '');
  if (siblings.length > 1) return left;
  const inside = /^\s*/.exec(left.slice(container.offset + 1))?.[0].length ?? 0;
  const isEmpty = '}]'.includes(left[container.offset + 1 + inside] as string);
  return isEmpty ? replace(left, container.offset + 1, inside, '') : left;
}

function parseJsonc(text: string): Node {
  const errors: ParseError[] = [];
  const root = parseTree(text.trim() ? text : '{}', errors, { allowTrailingComma: true });
  if (errors.length > 0 || root?.type !== 'object') throw new SyntaxError('The file is no valid JSON.');
  return root;
}

function toValue(node: Node): unknown {
  if (node.type === 'array') return node.children?.map(toValue);
  if (node.type !== 'object') return node.value;
  return Object.fromEntries(
    (node.children ?? []).map(({ children }) => [children?.[0]?.value, toValue(children?.[1] as Node)]),
  );
}

function childOf({ type, children = [] }: Node, step: string | number): Node | undefined {
  if (type === 'array') return children[Number(step)];
  // Of two with one name, the last counts.
  return children.findLast(({ children: entry }) => entry?.[0]?.value === step)?.children?.[1];
}

/** With its name, if it has one. */
const entryOf = (node: Node): Node => (node.parent?.type === 'property' ? node.parent : node);
const containerOf = (node: Node): Node | undefined => entryOf(node).parent;

/** No comment either. */
function holdsNothingBut(text: string, container: Node, node: Node): boolean {
  const { offset, length } = entryOf(node);
  const around =
    text.slice(container.offset, offset) + text.slice(offset + length, container.offset + container.length);
  return /^[\s,[\]{}]*$/.test(around);
}

function endsInLineComment(text: string, from: number): boolean {
  const scanner = createScanner(text);
  scanner.setPosition(from);
  let last = from;
  for (scanner.scan(); scanner.getTokenLength() > 0; scanner.scan()) last = scanner.getTokenOffset();
  return text.startsWith('//', last);
}

const nest = (path: SettingsPath, value: unknown): unknown =>
  path.reduceRight((inner, step) => (typeof step === 'number' ? [inner] : { [step]: inner }), value);

/** As the last entry, in the manner of those before it. */
function insert(text: string, container: Node, step: string | number, value: unknown): string {
  if (container.type !== (typeof step === 'number' ? 'array' : 'object'))
    throw new SyntaxError(`"${step}" has no place in the file: what should hold it is something else.`);
  const outer = lineIndent(text, container.offset);
  const last = container.children?.at(-1);
  const isOneLine = last && !text.slice(container.offset, last.offset).includes('\n');
  const inner = outer + indentUnit(text);
  const name = container.type === 'object' ? `${JSON.stringify(step)}: ` : '';
  const entry = name + (isOneLine ? JSON.stringify(value) : format(text, value, inner));
  const eol = endOfLine(text);
  if (!last) {
    const start = container.offset + 1;
    const blank = /^\s*/.exec(text.slice(start))?.[0].length ?? 0;
    const isEmpty = start + blank === container.offset + container.length - 1;
    const put = eol + inner + entry;
    return isEmpty ? replace(text, start, blank, put + eol + outer) : replace(text, start, 0, put);
  }
  const end = last.offset + last.length;
  const trailingComma = commaFrom(text, end);
  const after = trailingComma === undefined ? end : trailingComma + 1;
  // Comments behind the last entry are about that one.
  const at = isOneLine ? after : after + commentsFrom(text, after).length;
  const put = (isOneLine ? ' ' : eol + inner) + entry;
  return trailingComma === undefined
    ? replace(replace(text, at, 0, put), end, 0, ',')
    : replace(text, at, 0, `${put},`);
}

/** On the same line. */
const commentsFrom = (text: string, offset: number): string =>
  /^(?:[ \t]*(?:\/\/.*|\/\*.*?\*\/))*/.exec(text.slice(offset))?.[0] ?? '';

/** The comma that follows, comments aside. */
function commaFrom(text: string, offset: number): number | undefined {
  const scanner = createScanner(text, true);
  scanner.setPosition(offset);
  scanner.scan();
  return text[scanner.getTokenOffset()] === ',' ? scanner.getTokenOffset() : undefined;
}

const replace = (text: string, at: number, length: number, by: string): string =>
  text.slice(0, at) + by + text.slice(at + length);

const format = (text: string, value: unknown, indent: string): string =>
  JSON.stringify(value, null, indentUnit(text)).replaceAll('\n', endOfLine(text) + indent);

const lineIndent = (text: string, offset: number): string =>
  /^[ \t]*/.exec(text.slice(text.lastIndexOf('\n', offset - 1) + 1))?.[0] ?? '';

const indentUnit = (text: string): string => /\n([ \t]+)(?:["']|\w+:)/.exec(text)?.[1] ?? '  ';
const endOfLine = (text: string): string => (text.includes('\r\n') ? '\r\n' : '\n');
