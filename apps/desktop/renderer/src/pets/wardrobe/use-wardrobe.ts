/** One pet's wardrobe as the host knows it, and the changes that its owner makes. */
import { useEffect, useState } from 'react';
import type { PetWardrobeSnapshot, PetWardrobeUpdate } from '../../../../protocol/wardrobe';
import { controlCenterApi, stripIpcErrorPrefix } from '../../app/api';
import { useLatest } from '../../app/use-latest';
import { useFocusKept } from '../../kit/focus-kept';

/** The schedule dresses the pet by itself. */
const pollMs = 60_000;

export interface WardrobeProps {
  petId: string;
  load(petId: string): Promise<PetWardrobeSnapshot | null>;
  update(petId: string, change: PetWardrobeUpdate): Promise<PetWardrobeSnapshot>;
  prepare(outfit: { petId: string; outfit: string }): Promise<void>;
  /** Present where the catalog has outfits that this pet lacks. */
  installCatalogOutfits?: (() => Promise<void>) | undefined;
}

export function useWardrobe({ petId, load, update, installCatalogOutfits }: WardrobeProps) {
  /** Undefined until it is loaded, null for a pet without a wardrobe. */
  const [snapshot, setSnapshot] = useState<PetWardrobeSnapshot | null>();
  const [saving, setSaving] = useState(false);
  const [error, setError] = useState('');
  const [installs, setInstalls] = useState(0);
  const latest = useLatest();
  useFocusKept(saving);

  // biome-ignore lint/correctness/useExhaustiveDependencies: new outfits are there after an install.
  useEffect(() => {
    setSnapshot(undefined);
    const ask = () =>
      latest(load(petId), setSnapshot, failure => {
        setSnapshot(null);
        setError(stripIpcErrorPrefix(failure));
      });
    ask();
    const timer = setInterval(ask, pollMs);
    // The pet's own menu has a wardrobe, too.
    const stopListening = controlCenterApi.onDashboardRefresh(ask);
    return () => {
      clearInterval(timer);
      stopListening();
    };
  }, [petId, load, latest, installs]);

  /** Answers whether it worked. */
  async function run(action: () => Promise<void>): Promise<boolean> {
    setSaving(true);
    setError('');
    try {
      await action();
      return true;
    } catch (failure) {
      setError(stripIpcErrorPrefix(failure));
      return false;
    } finally {
      setSaving(false);
    }
  }

  return {
    snapshot,
    saving,
    error,
    save: (change: PetWardrobeUpdate) =>
      run(async () => {
        const answer = await update(petId, change);
        // An older question may still be under way.
        latest(Promise.resolve(answer), setSnapshot, () => {});
      }),
    install: () =>
      run(async () => {
        await installCatalogOutfits?.();
        setInstalls(count => count + 1);
      }),
  };
}
