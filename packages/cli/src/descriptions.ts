/** What people read about their pets. */
import type { IpcResult } from '@burrowly/client';

export function describeStatus(status: IpcResult<'status'>): string {
  if (!('defaultPet' in status)) return 'Burrowly is running.';
  const { appVersion, defaultPet, paused, defaultPetVisible } = status;
  const where = defaultPet.broken
    ? 'is damaged, so Quillby stands in'
    : defaultPetVisible
      ? 'is on your desktop'
      : 'is hidden';
  const pause = paused ? ' All pets are paused.' : '';
  return `Burrowly ${appVersion} is running. ${defaultPet.displayName} ${where}.${pause}`;
}

export function describePets({ pets, defaultPetId }: IpcResult<'pets.list'>): string {
  const widest = Math.max(...pets.map(({ id }) => id.length));
  return pets
    .map(({ id, displayName, broken }) => {
      const note = broken ? ' (damaged)' : id === defaultPetId ? ' (your pet)' : '';
      return `${id.padEnd(widest)}  ${displayName}${note}`;
    })
    .join('\n');
}
