/** The keys to models. They lie encrypted beside the plugins' secrets, under an owner that no plugin can be. */
import type { ProviderProfile } from '../../protocol/providers';
import { type SecretsStore, secretsUnavailable } from '../secrets';

/** By the reference that a profile names. */
export interface ProviderCredentials {
  /** Nothing, too, for one that can't be decrypted. One that is only locked away is no missing one, and fails. */
  get(ref: string): Promise<string | undefined>;
  set(ref: string, value: string): Promise<void>;
  delete(ref: string): Promise<void>;
  has(ref: string): Promise<boolean>;
}

const hostSecretsOwner = '__burrowly-host';
const providerSecretKey = (ref: string) => `provider:${ref}`;

/** `open` is how the secret store is reached where it's locked. */
export const createProviderCredentials = (
  store: Omit<SecretsStore, 'clear'>,
  open = store.isOpen,
): ProviderCredentials => ({
  async get(ref) {
    const key = providerSecretKey(ref);
    const credential = await store.get(hostSecretsOwner, key);
    if (credential !== undefined || !(await store.has(hostSecretsOwner, key))) return credential;
    if (!(await open())) throw new Error(secretsUnavailable);
    return store.get(hostSecretsOwner, key);
  },
  async set(ref, value) {
    // Only people bring keys.
    await store.unlock();
    await store.set(hostSecretsOwner, providerSecretKey(ref), value);
  },
  delete: ref => store.delete(hostSecretsOwner, providerSecretKey(ref)),
  has: ref => store.has(hostSecretsOwner, providerSecretKey(ref)),
});

export async function deleteProviderCredentialForProfile(
  credentials: ProviderCredentials,
  { id, secretRef }: ProviderProfile,
  all: readonly ProviderProfile[],
): Promise<void> {
  if (secretRef === undefined) return;
  const other = all.find(profile => profile.id !== id && profile.secretRef === secretRef);
  if (other)
    throw new Error(
      `Cannot remove this credential because profile "${other.id}" still references it. Replace or remove the other profile's secret reference first.`,
    );
  await credentials.delete(secretRef);
}
