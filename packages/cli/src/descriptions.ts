/** What people read about their pets. */
import type { Answer, IpcResult } from '@burrowly/client';

export function describeStatus(status: Answer<'status'>): string {
  // An answer may lack the pet altogether; then nothing more can be said.
  if (!('defaultPet' in status)) return 'Burrowly is running.';
  // Only some answers carry `appVersion`. Without it, the text names neither version nor pet, and
  // speaks of a pairing.
  const isHere = 'appVersion' in status;
  const { defaultPet, paused, defaultPetVisible } = status;
  const program = isHere
    ? `Burrowly ${status.appVersion} is running.`
    : 'The pairing works: Burrowly is running.';
  // The order counts: a broken pet is reported as such even if it is marked visible, and a visit
  // is mentioned only for one that isn't visible.
  const where = defaultPet.broken
    ? "can't be shown now, so Quillby stands in"
    : defaultPetVisible
      ? 'is on your desktop'
      : isHere && status.defaultPetElsewhere
        ? 'is on a visit to another computer'
        : 'is hidden';
  const pause = paused ? ' All pets are paused.' : '';
  return `${program} ${isHere ? status.defaultPet.displayName : 'Your pet'} ${where}.${pause}`;
}

export function describePets({ pets, defaultPetId }: IpcResult<'pets.list'>): string {
  // Without pets this is -Infinity, but then no line is padded and the answer is an empty string.
  const widest = Math.max(...pets.map(({ id }) => id.length));
  return pets
    .map(({ id, displayName, broken }) => {
      // A broken default pet gets only the first note.
      const note = broken ? " (can't be shown now)" : id === defaultPetId ? ' (your pet)' : '';
      return `${id.padEnd(widest)}  ${displayName}${note}`;
    })
    .join('\n');
}
