/**
 * Keeps the pet's own words from the vendor, who would take them for the user's and fall silent. The line's canceller leaves a
 * rest of them, and nearly all at first. So while the pet speaks, only somebody who speaks up is heard.
 */
export interface EchoGate {
  /** What is played now. */
  hearsPet(piece: Int16Array): void;
  /** Whether the vendor may hear what comes from the microphone now. */
  letsThrough(piece: Int16Array): boolean;
}

const pieceMs = 10;
/** Beside the pet. The canceller leaves a tenth of its words, and a fifth of what is said into them. */
const clearlyHeard = 0.14;
/** The canceller knows the room by then. */
const learningMs = 2500;
/** For what is still on its way through speaker and room. */
const fadingMs = 400;
/** Nobody speaks without a pause. */
const breathMs = 600;
const softestWord = 100;

export function createEchoGate(): EchoGate {
  let pet = 0;
  let person = 0;
  let heardPetMs = 0;
  let sincePetMs = fadingMs;
  let sincePersonMs = breathMs;

  return {
    hearsPet(piece) {
      const loudness = loudnessOf(piece);
      // Its pauses make nobody else louder.
      if (loudness < softestWord) return;
      pet = followed(pet, loudness);
      heardPetMs += pieceMs;
      sincePetMs = 0;
    },
    letsThrough(piece) {
      sincePetMs += pieceMs;
      sincePersonMs += pieceMs;
      if (sincePetMs > fadingMs) {
        person = 0;
        return true;
      }
      person = followed(person, loudnessOf(piece));
      if (heardPetMs > learningMs && person > pet * clearlyHeard) sincePersonMs = 0;
      return sincePersonMs < breathMs;
    },
  };
}

const loudnessOf = (piece: Int16Array) =>
  Math.sqrt(piece.reduce((sum, sample) => sum + sample * sample, 0) / piece.length);

/** Over more than half a second, since what the canceller misses comes in shorter bursts. */
const followed = (before: number, now: number) => before + (now - before) / 64;
