import { inOneLine, inOneShortLine } from '../../../i18n';

/** What a desktop's title bar needs for its buttons. */
const besidesTitlePx = 120;
/** Of a narrow letter. Others take up to twice as much. */
const letterPx = 7.5;
export const longestName = 40;

/** The plugin's name behind the title. Desktops cut off what has no room, so that has to be the title. */
export function signTitle(title: string | undefined, pluginName: string, width: number): string {
  const name = inOneShortLine(pluginName, longestName);
  const words = inOneLine(title ?? '');
  if (words === '' || words === pluginName) return name;
  const room = (width - besidesTitlePx) / letterPx - widthOf(` – ${name}`);
  let fitting = words;
  while (widthOf(fitting) > room && fitting !== '') fitting = [...fitting].slice(0, -1).join('');
  if (fitting === words) return `${words} – ${name}`;
  return fitting.length < 4 ? name : `${fitting.trimEnd()}… – ${name}`;
}

/** In narrow letters. */
const widthOf = (text: string): number =>
  [...text].length + (text.match(/[^\p{Ll}\p{N}\p{P}\p{Zs}]|[mw]/gu)?.length ?? 0);
