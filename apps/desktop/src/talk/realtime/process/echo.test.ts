import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createEchoCanceller } from './echo';
import { pieceLength, pieceMs, silence } from './samples';

/** Syllables of noise, as many a second as in speech. */
function voice(seed: number, syllables: number): (loudness: number) => Int16Array {
  let [state, at, smooth] = [seed, 0, 0];
  const next = () => (state = (state * 16_807) % 2_147_483_647) / 2_147_483_647;
  return loudness =>
    Int16Array.from({ length: pieceLength }, () => {
      smooth += (next() * 2 - 1 - smooth) / 8;
      return smooth * 2 * loudness * Math.max(0, Math.sin((at++ / 48_000) * Math.PI * 2 * syllables));
    });
}
const loudnessOf = (piece: Int16Array) => piece.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);

test('of what the microphone hears while the pet speaks, only the user’s words are left', async () => {
  let now = 0;
  const leftOut: number[] = [];
  const withoutEcho = await createEchoCanceller(
    pieces => leftOut.push(pieces),
    () => now,
  );
  const [pet, user] = [voice(1, 4), voice(2, 3)];
  const onTheWay: Int16Array[] = [];
  const delay = (ms: number) => onTheWay.unshift(...Array.from({ length: ms / pieceMs }, () => silence));

  /** How loud the rest was at most. */
  function hear(ms: number, userLoudness = 0, petLoudness = 8000): number {
    const rests = Array.from({ length: ms / pieceMs }, () => {
      now += pieceMs;
      const said = pet(petLoudness);
      onTheWay.push(said);
      const words = user(userLoudness);
      const echo = onTheWay.shift() as Int16Array;
      return loudnessOf(
        withoutEcho(
          echo.map((sample, at) => sample + (words[at] ?? 0)),
          said,
        ),
      );
    });
    return Math.max(...rests);
  }

  delay(100);
  assert.ok(hear(500) < 1000);
  assert.ok(hear(500, 8000) > 1500);
  // The speaker has run dry: until it is clear where the echo is now, nobody is heard.
  now += 100;
  delay(100);
  assert.equal(hear(500, 8000), 0);
  assert.ok(hear(500) < 1000);
  // Nothing of it passes for a soft voice.
  assert.equal(hear(2000), 0);
  assert.ok(hear(500, 8000) > 1500);
  // While it was silent, speaker and microphone have drifted apart.
  hear(3000);
  hear(1500, 0, 0);
  assert.deepEqual(leftOut, [6]);
  onTheWay.shift();
  assert.ok(hear(500) < 2000);
});
