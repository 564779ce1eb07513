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
/** Of the pet's words, the canceller leaves more at first. */
const settlingMs = 1500;
/** Then the gate learns how much it leaves in this room: between nothing and a fifth. */
const learningMs = 1500;
/** Who speaks up is twice as loud as that. */
const clearlyHeard = 2;
const softestPerson = 0.04;
/** For what is still on its way through speaker and room. */
const fadingMs = 400;
/** Nobody speaks without a pause. */
const breathMs = 600;
const softestWord = 100;

export function createEchoGate(): EchoGate {
  let pet = 0;
  let person = 0;
  /** Beside the pet. */
  let rest = softestPerson / clearlyHeard;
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
      if (heardPetMs < settlingMs) return false;
      if (heardPetMs < settlingMs + learningMs) rest = Math.max(rest, person / pet);
      else if (person > pet * rest * clearlyHeard) sincePersonMs = 0;
      return sincePersonMs < breathMs;
    },
  };
}

const loudnessOf = (piece: Int16Array) =>
  Math.sqrt(piece.reduce((sum, sample) => sum + sample * sample, 0) / piece.length);

/** Over more than half a second, since what the canceller misses comes in shorter bursts. */
const followed = (before: number, now: number) => before + (now - before) / 64;
