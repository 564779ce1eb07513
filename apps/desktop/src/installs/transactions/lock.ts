import { inTurn } from '../../files';
import { assertPetLockId } from './protocol';

/** Whoever holds it calls nothing that takes it again. */
export async function withPetInstallLock<T>(petId: string, operation: () => Promise<T> | T): Promise<T> {
  assertPetLockId(petId);
  return inTurn(petId, operation);
}
