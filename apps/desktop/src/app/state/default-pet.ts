/** Who the user's own pet is, and what it goes by. */
import { resolveCompanionDisplayName } from '../../../protocol/personality';
import type { AppState, InstalledPet } from '../../../protocol/state';

/** The built-in one stands in for a pet that can't be shown. */
export const findDefaultPet = ({ preferences, pets: { installed } }: AppState): InstalledPet | undefined =>
  installed.find(({ id, broken }) => id === preferences.defaultPetId && !broken) ??
  installed.find(({ builtIn }) => builtIn) ??
  installed[0];

export const nameOfDefaultPet = (state: AppState): string =>
  resolveCompanionDisplayName(state.preferences.personality.petName, findDefaultPet(state)?.displayName);
