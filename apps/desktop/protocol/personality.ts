/** How the pet speaks as an assistant: its fields, limits and start values. */
import type { PetAssistantPersonality } from './state';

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

export const petAssistantResponseLengthOptions: readonly {
  value: PetAssistantPersonality['responseLength'];
  label: string;
}[] = [
  { value: 'concise', label: 'Concise' },
  { value: 'balanced', label: 'Balanced' },
  { value: 'detailed', label: 'Detailed' },
];
