/**
 * Models write for wide pages. A bubble, a panel and a voice have neither tables nor headings, so these come to them in words
 * and in the few marks that they know.
 */
const code = /(```[\s\S]*?```)/;
const table = /^[ \t]*\|(.+)\|[ \t]*\n[ \t]*\|[\s:|-]+\|[ \t]*((?:\n[ \t]*\|.+\|[ \t]*)*)$/gm;
const heading = /^[ \t]*#{1,6}[ \t]+(.+?)[ \t]*#*$/gm;
const quoted = /^[ \t]*(?:>[ \t]?)+/gm;
const line = /^[ \t]*([-*_])(?:[ \t]*\1){2,}[ \t]*$\n?/gm;
const bareLink = /<(https?:\/\/[^>\s]+)>/g;
const link = /!?\[([^\]\n]*)\]\((?:<([^>\n]*)>|([^\s)]*))[^)\n]*\)/g;

/** Where people can copy an address, it stands behind the words that lead there. */
export const writePlainly = (text: string, { hasAddresses }: { hasAddresses: boolean }): string =>
  text
    .split(code)
    // Whatever a pattern holds stands at the odd places.
    .map((part, at) => (at % 2 === 0 ? withoutPage(part, hasAddresses) : part))
    .join('');

const withoutPage = (text: string, hasAddresses: boolean): string =>
  text
    .replace(quoted, '')
    .replace(table, (_, head: string, rows: string) => listRows(cellsOf(head), rows.trim().split('\n')))
    .replace(heading, (_, words: string) => strong(words))
    .replace(line, '')
    .replace(bareLink, '$1')
    .replace(link, (_, words: string, inBrackets = '', plain = '') => {
      const address = inBrackets || plain;
      return hasAddresses && address !== words
        ? [words, address && `(${address})`].filter(Boolean).join(' ')
        : words;
    });

/** Each row by what it is about, and what the columns say of it. */
const listRows = ([, ...columns]: string[], rows: string[]): string =>
  rows
    .filter(Boolean)
    .map(row => {
      const [name = '', ...cells] = cellsOf(row.trim().slice(1, -1));
      const facts = cells.map((cell, at) =>
        cell && cells.length > 1 && columns[at] ? `${columns[at]}: ${cell}` : cell,
      );
      return `- ${[name && strong(name), facts.filter(Boolean).join(' · ')].filter(Boolean).join(': ')}`;
    })
    .join('\n');

const cellsOf = (row: string): string[] =>
  row.split(/(?<!\\)\|/).map(cell => cell.trim().replaceAll('\\|', '|'));

const strong = (words: string): string => `**${words.replaceAll('**', '')}**`;
