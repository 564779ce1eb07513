/** What a paired agent on another machine is told of this one. */
import type { RemoteStatusSnapshot } from '@burrowly/client/protocol';
import type { AppState } from '../../protocol/state';
import { findDefaultPet } from './state/default-pet';

/**
 * `defaultPet` is undefined as long as that service isn't built; the pet then counts as neither
 * paused nor visible.
 */
export function getRemoteStatusSnapshot(
  state: AppState,
  defaultPet: { getDefaultPetPaused(): boolean; isDefaultPetVisible(): boolean } | undefined,
): RemoteStatusSnapshot {
  const { preferences } = state;
  // May find none. The snapshot then still names an id, `builtin`, but with `builtIn` false, as it
  // describes no pet that is installed.
  const pet = findDefaultPet(state);
  return {
    ok: true,
    appRunning: true,
    protocolVersion: 1,
    defaultPet: { id: pet?.id ?? 'builtin', builtIn: pet?.builtIn ?? false, broken: pet?.broken ?? false },
    paused: defaultPet?.getDefaultPetPaused() ?? false,
    defaultPetVisible: defaultPet?.isDefaultPetVisible() ?? false,
    openDefaultPetOnLaunch: preferences.openDefaultPetOnLaunch,
    speechBubblesEnabled: preferences.speechBubblesEnabled,
  };
}
