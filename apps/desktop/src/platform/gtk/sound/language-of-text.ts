/** As `Intl` names scripts. Japanese is written with Chinese characters, too, but hardly ever with them alone. */
const scripts = {
  Hans: /\p{Script=Han}/gu,
  Jpan: /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/gu,
  Kore: /\p{Script=Hangul}/gu,
  Arab: /\p{Script=Arabic}/gu,
  Hebr: /\p{Script=Hebrew}/gu,
  Cyrl: /\p{Script=Cyrillic}/gu,
  Grek: /\p{Script=Greek}/gu,
  Deva: /\p{Script=Devanagari}/gu,
  Thai: /\p{Script=Thai}/gu,
};
const latin = /\p{Script=Latin}/gu;

/** Other voices read a few Latin words well, but a Latin one spells theirs letter by letter. */
const latinLettersForOne = 3;

/** The one whose voice can read a text aloud: the user's own, unless it is written otherwise. */
export function languageOfText(text: string, own: string): string {
  const ownScript = new Intl.Locale(own).maximize().script;
  const count = (letters: RegExp) => text.match(letters)?.length ?? 0;
  let most = count(latin) / latinLettersForOne;
  let script = most > 0 ? 'Latn' : ownScript;
  for (const [name, letters] of Object.entries(scripts)) {
    const found = count(letters);
    if (found > most || (found > 0 && found === most && name === ownScript)) [most, script] = [found, name];
  }
  return script === ownScript ? own : new Intl.Locale(`und-${script}`).maximize().language;
}
