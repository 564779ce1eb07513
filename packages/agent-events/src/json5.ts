/** JSON5 as a tree like that of jsonc-parser: some agents let people write names without quotes, and texts in single ones. */
import type { Node } from 'jsonc-parser';

/**
 * Also matches nothing at all, so taking it never fails. A comment that isn't closed stays where
 * it is, and the next reader stumbles over it.
 */
const blank = /(?:\s|\/\/.*|\/\*[\s\S]*?\*\/)*/y;
const quoted = /"(?:\\[\s\S]|[^"\\\n\r])*"|'(?:\\[\s\S]|[^'\\\n\r])*'/y;
const name = /[\p{L}\p{Nl}$_][\p{L}\p{N}\p{M}\p{Pc}$]*/uy;
/**
 * What follows may not go on with the word: `12abc` or `1.2.3` fails as a whole instead of leaving
 * a rest behind a shorter number.
 */
const word =
  /(?:true|false|null)\b|[+-]?(?:Infinity|NaN|0x[\da-f]+|(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?)(?![\w$.])/iy;

const words: Record<string, unknown> = { true: true, false: false, null: null };
const escaped: Record<string, string> = { b: '\b', f: '\f', n: '\n', r: '\r', t: '\t', v: '\v', 0: '\0' };

/** Throws for anything else. */
export function parseJson5(text: string): Node {
  // The one place in the text that all readers below share and move on.
  let at = 0;
  const fail = (): never => {
    throw new SyntaxError('The file is no valid JSON5.');
  };
  function take(pattern: RegExp): string | undefined {
    // The patterns outlive a call and are sticky: they match exactly here or not at all, and
    // without a match `at` stays.
    pattern.lastIndex = at;
    const found = pattern.exec(text)?.[0];
    at += found?.length ?? 0;
    return found;
  }
  /** Whether this sign comes next. */
  function skip(sign: string): boolean {
    // Blanks stay skipped even when the sign is another one. `readEntry` relies on that: the
    // failed search for the end has brought it to its key.
    take(blank);
    if (text[at] !== sign) return false;
    at++;
    return true;
  }
  const leaf = (type: Node['type'], offset: number, value: unknown): Node => {
    // Measures up to `at`, so the text has to be taken before this is called.
    return { type, offset, length: at - offset, value };
  };

  function readText(): Node | undefined {
    const offset = at;
    const found = take(quoted);
    return found === undefined ? undefined : leaf('string', offset, unquote(found));
  }
  function readEntry(): Node {
    const offset = at;
    const key = readText() ?? leaf('string', offset, take(name) ?? fail());
    if (!skip(':')) fail();
    const value = readValue();
    return within({ type: 'property', offset, length: at - offset, children: [key, value] });
  }
  function readValue(): Node {
    take(blank);
    const offset = at;
    for (const [type, start, end, read] of [
      ['object', '{', '}', readEntry],
      ['array', '[', ']', readValue],
    ] as const) {
      if (!skip(start)) continue;
      const children: Node[] = [];
      while (!skip(end)) {
        children.push(read());
        // A comma may stand before the end, as in `[1,]`, but `[1 2]` fails: after the 1 comes
        // neither a comma nor the end.
        if (!skip(',') && text[at] !== end) fail();
      }
      return within({ type, offset, length: at - offset, children });
    }
    const found = readText();
    if (found) return found;
    const told = take(word) ?? fail();
    const value = told in words ? words[told] : Number(told);
    return leaf(typeof value === 'number' ? 'number' : value === null ? 'null' : 'boolean', offset, value);
  }

  const root = readValue();
  take(blank);
  // Nothing may follow the value, and settings are an object: `{} x` and `[]` both fail.
  return at === text.length && root.type === 'object' ? root : fail();
}

function within(node: Node): Node {
  for (const child of node.children ?? []) Object.assign(child, { parent: node });
  return node;
}

/** A line that ends in a backslash goes on. */
const unquote = (text: string): string =>
  text
    .slice(1, -1)
    .replace(
      /\\(?:u([\da-f]{4})|x([\da-f]{2})|\r\n|([\s\S]))/gi,
      (_, long?: string, short?: string, sign = '') => {
        const code = long ?? short;
        if (code) return String.fromCharCode(Number.parseInt(code, 16));
        return /[\n\r\u2028\u2029]/.test(sign) ? '' : (escaped[sign] ?? sign);
      },
    );
