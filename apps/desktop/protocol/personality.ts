/** How the pet speaks as an assistant. Each field stands for itself: a bad one costs no other. */
import { isRecord } from './check';

export interface PetAssistantPersonality {
  petName: string;
  tone: string;
  style: string;
  ownerAddress: string;
  responseLength: 'concise' | 'balanced' | 'detailed';
}

export const defaultPetAssistantPersonality: PetAssistantPersonality = {
  petName: 'Burrowly',
  tone: 'Warm and clear',
  style: 'Friendly, grounded, and helpful.',
  ownerAddress: 'there',
  responseLength: 'balanced',
};

/** In bytes of UTF-8. */
export const petAssistantPersonalityLimits = {
  petNameBytes: 64,
  toneBytes: 96,
  styleBytes: 1024,
  ownerAddressBytes: 96,
} as const;

/**
 * Also the list that `isResponseLength` checks against: a length missing here is refused in
 * patches and dropped from stored preferences.
 */
export const petAssistantResponseLengthOptions: readonly {
  value: PetAssistantPersonality['responseLength'];
  label: string;
}[] = [
  { value: 'concise', label: 'Concise' },
  { value: 'balanced', label: 'Balanced' },
  { value: 'detailed', label: 'Detailed' },
];

type TextField = Exclude<keyof PetAssistantPersonality, 'responseLength'>;

const textFields: { field: TextField; name: string; mostBytes: number }[] = [
  { field: 'petName', name: 'pet name', mostBytes: petAssistantPersonalityLimits.petNameBytes },
  { field: 'tone', name: 'tone', mostBytes: petAssistantPersonalityLimits.toneBytes },
  { field: 'style', name: 'style', mostBytes: petAssistantPersonalityLimits.styleBytes },
  {
    field: 'ownerAddress',
    name: 'owner address',
    mostBytes: petAssistantPersonalityLimits.ownerAddressBytes,
  },
];

/**
 * Never refuses: it starts from the defaults and takes over each stored field that passes, so a
 * value that isn't a record gives the defaults alone.
 */
export function normalizePetAssistantPersonality(value: unknown): PetAssistantPersonality {
  const stored = isRecord(value) ? value : {};
  // A copy, since the loop writes into it and the defaults are shared.
  const normalized = { ...defaultPetAssistantPersonality };
  for (const { field, mostBytes } of textFields) {
    const text = filledText(stored[field]);
    // Measured after trimming, and the limit itself still passes. A name of 21 kana at 3 bytes
    // each makes 63 of the 64 bytes; one more is too long.
    if (text && byteLength(text) <= mostBytes) normalized[field] = text;
  }
  if (isResponseLength(stored.responseLength)) normalized.responseLength = stored.responseLength;
  return normalized;
}

/** Answers the fields that the patch holds, or refuses it with what is wrong. */
export function validatePetAssistantPersonalityPatch(value: unknown): Partial<PetAssistantPersonality> {
  if (!isRecord(value)) throw new Error('Invalid personality preferences.');
  const patch: Partial<PetAssistantPersonality> = {};
  for (const { field, name, mostBytes } of textFields) {
    // Only a field that is left out is skipped. One that is present but undefined or blank is
    // refused below.
    if (!(field in value)) continue;
    const text = filledText(value[field]);
    if (!text) throw new Error(`Invalid ${name}.`);
    if (byteLength(text) > mostBytes)
      throw new Error(`${name[0]?.toUpperCase()}${name.slice(1)} is too large.`);
    patch[field] = text;
  }
  if ('responseLength' in value) {
    if (!isResponseLength(value.responseLength)) throw new Error('Invalid response-length preference.');
    patch.responseLength = value.responseLength;
  }
  return patch;
}

/**
 * A bad field in the patch has already replaced the one in `base`, so it falls back to the default
 * and not to the earlier value: a blank tone over `Dry` gives `Warm and clear`.
 */
export const mergePetAssistantPersonality = (
  base: PetAssistantPersonality,
  patch: Partial<PetAssistantPersonality>,
): PetAssistantPersonality => normalizePetAssistantPersonality({ ...base, ...patch });

/** What the default pet is called: by its owner, else by its package. Until somebody names it, the program's name is stored. */
export function resolveCompanionDisplayName(personalName: unknown, assetName: unknown): string {
  const { petName: unnamed } = defaultPetAssistantPersonality;
  const given = filledText(personalName) ?? unnamed;
  // `Burrowly` counts as no name, even if the owner typed it: with the package `Fern` it gives
  // `Fern`, while ` Moss ` gives `Moss`. With neither name, `Burrowly` remains.
  return given === unnamed ? (filledText(assetName) ?? unnamed) : given;
}

/**
 * Trimmed text, or undefined for blank text and for whatever isn't text, so callers need only one
 * test.
 */
const filledText = (value: unknown): string | undefined =>
  typeof value === 'string' ? value.trim() || undefined : undefined;

const isResponseLength = (value: unknown): value is PetAssistantPersonality['responseLength'] =>
  petAssistantResponseLengthOptions.some(option => option.value === value);

const byteLength = (text: string): number => new TextEncoder().encode(text).length;
