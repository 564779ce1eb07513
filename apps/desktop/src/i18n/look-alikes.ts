/** Strangers' words that people would take for the program's own. */
import { catalogs } from './catalog';

/** Letters by those that they pass for, also between Latin ones. */
const lookAlikes = {
  a: 'АаΑαɑᴀ',
  b: '8ВвЬьΒβʙᗷ',
  c: 'СсϹϲᴄ',
  d: 'Ԁԁᴅ',
  e: 'ЕеΕεᴇ',
  g: 'ɡɢ',
  h: 'НнҺһΗʜ',
  j: 'Јј',
  k: 'КкΚκᴋ',
  l: '1|IiІіΙιıӀӏʟɪ',
  m: 'МмΜᴍ',
  n: 'ΝηпɴոՈ',
  o: '0ОоΟοσօՕᴏ',
  p: 'РрΡρᴘ',
  q: 'Ԛԛ',
  r: 'гʀᴦ',
  s: '5Ѕѕꜱ',
  t: 'ТтΤτᴛ',
  u: 'υսՍᴜ',
  v: 'Ѵѵνᴠ',
  w: 'ԜԝωшᴡѠѡ',
  x: 'ХхΧχ',
  y: 'УуҮүΥγʏ',
  z: 'Ζᴢ',
};
const plain = new Map(
  Object.entries(lookAlikes).flatMap(([letter, others]) =>
    [...others].map(other => [other, letter] as const),
  ),
);

/** What is left to the eye: neither case nor accents, blanks, signs and letters that show nothing. */
const asSeen = (text: string): string =>
  Array.from(text.normalize('NFKD'), letter => plain.get(letter) ?? letter)
    .join('')
    .replace(/[^\p{L}\p{N}]|\p{Default_Ignorable_Code_Point}/gu, '')
    .toLowerCase()
    .replaceAll('i', 'l')
    .replaceAll('rn', 'm')
    .replaceAll('vv', 'w');

const ourName = asSeen('Burrowly');

/** Nobody misses the program's name in its own menu, nor the little word that leads to it: "Salir de Burrowly". */
const nameInMenu = /( \p{L}{1,2})? ?Burrowly( ?を)?/u;

/** Values stand where a menu's texts have placeholders. */
const listMenuEntries = (): string[] =>
  Object.values(catalogs).flatMap(catalog =>
    Object.entries<string>(catalog)
      .filter(([key]) => /^(tray|pet\.menu)\./.test(key))
      .flatMap(([, text]) => [text, text.replace(nameInMenu, '')])
      .map(text =>
        text
          .split(/\{\w+\}/)
          .map(asSeen)
          .join('.*'),
      ),
  );

let ours: RegExp | undefined;

/** Whether it holds the program's name, or reads like an entry of its menus in any language. */
export function looksLikeOurs(text: string): boolean {
  ours ??= new RegExp(`${ourName}|^(${listMenuEntries().join('|')})$`, 'u');
  return ours.test(asSeen(text));
}

/** Also in letters that only look like those, or with signs between them. */
export const mentionsPassword = (text: string): boolean => /passw(or)?d|passphrase/.test(asSeen(text));
