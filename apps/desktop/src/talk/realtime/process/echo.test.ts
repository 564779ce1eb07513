/*
 * Plays a pet and a user into a simulated room and checks what the echo canceller lets through.
 * Each piece the pet says enters a queue, and the piece at its front comes back, scaled and mixed
 * with the user's words. So the queue's length is the echo's delay, and the tests change it
 * midway. The canceller keeps its state between calls, so the steps within a test build on one
 * another.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createEchoCanceller } from './echo';
import { pieceLength, pieceMs, silence } from './samples';

/** Syllables of noise, as many a second as in speech. */
function voice(seed: number, syllables: number): (loudness: number) => Int16Array {
  let [state, at, smooth] = [seed, 0, 0];
  // The same seed gives the same noise on each run. Zero would stay zero.
  const next = () => (state = (state * 16_807) % 2_147_483_647) / 2_147_483_647;
  return loudness =>
    Int16Array.from({ length: pieceLength }, () => {
      smooth += (next() * 2 - 1 - smooth) / 8;
      // The count runs on from piece to piece: with 4 syllables it falls silent every 12,000
      // samples. Two voices at 8000 stay below 16,000 each, so their sum fits 16 bits.
      return smooth * 2 * loudness * Math.abs(Math.sin((at++ / 48_000) * Math.PI * syllables));
    });
}
const loudnessOf = (piece: Int16Array) => piece.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);

/** A microphone that hears the pet at full loudness. */
function openRoom() {
  const withoutEcho = createEchoCanceller();
  const [pet, user] = [voice(1, 4), voice(2, 3)];
  const onTheWay: Int16Array[] = [];
  let volume = 1;
  return {
    turnDown: (to: number) => void (volume = to),
    /** By so many milliseconds, the pet's words come back later than before. */
    stall: (ms: number) => onTheWay.unshift(...Array.from({ length: ms / pieceMs }, () => silence)),
    catchUp: (ms: number) => onTheWay.splice(0, ms / pieceMs),
    /** How loud the rest was at most. */
    hear(ms: number, userLoudness = 0, petLoudness = 8000): number {
      const rests = Array.from({ length: ms / pieceMs }, () => {
        const said = pet(petLoudness);
        // Put in before one is taken out, so that without a stall the piece comes back at once.
        onTheWay.push(said);
        const words = user(userLoudness);
        const echo = onTheWay.shift() as Int16Array;
        return loudnessOf(
          withoutEcho(
            echo.map((sample, at) => volume * sample + words[at]!),
            said,
          ),
        );
      });
      return Math.max(...rests);
    },
  };
}

// Exactly 0 can be asked for, since a closed canceller answers silence instead of a soft rest.
test('the pet never hears itself, whenever its words come back, and however loud', () => {
  const room = openRoom();
  room.stall(100);
  assert.equal(room.hear(3000), 0);
  room.stall(110);
  assert.equal(room.hear(3000), 0);
  room.catchUp(20);
  assert.equal(room.hear(1000), 0);
  // After a laptop has slept, they come back long after the last one.
  room.stall(700);
  assert.equal(room.hear(2000), 0);
  // About 890 ms of words are still on their way here, though the pet has stopped.
  assert.equal(room.hear(1000, 0, 0), 0);
  room.turnDown(0.2);
  assert.equal(room.hear(1000), 0);
  // Meanwhile speaker and microphone have drifted apart.
  room.hear(1500, 0, 0);
  room.catchUp(10);
  assert.equal(room.hear(1000), 0);
});

for (const [who, loudness] of [
  ['as loud as the pet', 8000],
  ['at a third of its loudness', 2700],
] as const)
  test(`a person ${who} is heard while it speaks, and right after a stall, too`, () => {
    const room = openRoom();
    room.stall(100);
    room.hear(4000);
    assert.ok(room.hear(1000, loudness) > loudness / 2);
    // Not checked: the canceller stays open for a while after the person's last words.
    room.hear(1000);
    assert.equal(room.hear(1000), 0);
    room.stall(110);
    assert.ok(room.hear(1500, loudness) > loudness / 2);
  });

test('who speaks into the pet’s words is heard from the first one on', () => {
  const withoutEcho = createEchoCanceller();
  const pet = voice(1, 4);
  for (let piece = 0; piece < 200; piece++) withoutEcho(silence, pet(8000));
  // The value tells which piece it was: below 1030, fewer than about 30 were lost.
  const spoken = Array.from({ length: 100 }, (_, at) => new Int16Array(pieceLength).fill(1000 + at));
  const heard = spoken.map(piece => withoutEcho(piece, pet(8000))[0]!).filter(sample => sample !== 0);
  assert.ok(heard[0]! < 1030, `from ${heard[0]} on`);
});
