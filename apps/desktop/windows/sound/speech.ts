/** As long as one piece of a recording whose loudness is measured. */
export const pieceMs = 50;
/** The shortest word. A key that is pressed beside the microphone is over sooner. */
const shortestWord = 150 / pieceMs;
/** In decibels, of which 0 is as loud as can be. */
const nobodyIsSoQuiet = -65;
const nothingElseIsSoLoud = -35;
/** How far even a soft voice stands out from its room. */
const aboveRoom = 4;

/** Whether somebody may have said something, by how loud each piece was. It rather takes a noise for a word than loses one. */
export function mayHoldWords(loudness: readonly number[]): boolean {
  const room = [...loudness].sort((one, other) => one - other)[Math.floor(loudness.length / 10)] ?? 0;
  const leastLoudness = Math.max(nobodyIsSoQuiet, Math.min(room + aboveRoom, nothingElseIsSoLoud));
  let word = 0;
  return loudness.some(piece => {
    word = piece > leastLoudness ? word + 1 : 0;
    return word >= shortestWord;
  });
}
