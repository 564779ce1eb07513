/** Those who have pets on the screen, as the rest of the program asks all of them for the same. */
import type { Display } from '../platform';

export type DisplayChangeReason = 'display-added' | 'display-removed' | 'display-metrics-changed';

/** Each touches only windows of its own. */
export interface PetOwner {
  /** Draws anew what shows this pet, or all its pets. */
  refresh(petId?: string): void;
  /** Puts its pets back on a screen. */
  reclamp(reason: DisplayChangeReason, changed: Display): void;
  /** At the end of the program. */
  close(): void;
}

export type PetOwnerName = 'default' | 'agent' | 'pinned' | 'plugin' | 'visits';

/** One that isn't built yet is absent. */
export type PetOwners = Partial<Record<PetOwnerName, PetOwner>>;

/** All owners, in the order that one task needs. A list that lacks a name fails the build. */
export const petOwnersInOrder = <const Names extends readonly PetOwnerName[]>(
  ...names: PetOwnerName extends Names[number] ? Names : never
): readonly PetOwnerName[] => names;
