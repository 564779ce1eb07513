/**
 * Gives the pets on screen their weight, as the user has set it. Pets of plugins get theirs from their plugins. Nothing here lets
 * a pet walk: `mayPetsWalk` of the engine does.
 */
import type { MotionEngine, PetWindowAccessor } from './engine';

export interface Roaming {
  /** Enters a shown pet, or changes its window; the preference applies to it at once. */
  registerRoamingPet(petId: string, accessor: PetWindowAccessor): void;
  unregisterRoamingPet(petId: string): void;
  /** After every change of a preference. */
  applyRoamingToAllPets(): void;
  stopRoamingForPet(petId: string): void;
}

export interface RoamingPreferences {
  petGravityEnabled: boolean;
  petBounciness: number;
}

export function createRoaming(engine: MotionEngine, preferences: () => RoamingPreferences): Roaming {
  const livePets = new Map<string, PetWindowAccessor>();
  function applyRoamingToPet(petId: string, accessor: PetWindowAccessor): void {
    const { petGravityEnabled, petBounciness } = preferences();
    engine.motionSetPhysics(petId, accessor, { gravity: petGravityEnabled, bounce: petBounciness });
  }
  return {
    registerRoamingPet(petId, accessor) {
      livePets.set(petId, accessor);
      engine.registerPet(petId, accessor);
      applyRoamingToPet(petId, accessor);
    },
    unregisterRoamingPet(petId) {
      livePets.delete(petId);
      engine.unregisterPet(petId);
    },
    applyRoamingToAllPets() {
      for (const [petId, accessor] of livePets) applyRoamingToPet(petId, accessor);
    },
    stopRoamingForPet: petId => engine.motionStop(petId),
  };
}
