/** What a valid `pet.json` says. */
import { getPetSpritesheetSpec, type PetSpritesheetName } from '@burrowly/pet-package';
import { isRecord } from '../../protocol/check';
import type { PetWardrobe } from '../../protocol/wardrobe';
import { inOneLine } from '../i18n';
import { isSafePetId } from './folders';
import { validatePetWardrobe } from './wardrobe-rules';

export const maxCodexPetJsonBytes = 128 * 1024;
export const maxCodexSpritesheetBytes = 100 * 1024 * 1024;
/** The largest atlas from which an import draws a thumbnail. */
export const maxCodexThumbnailSourceBytes = 24 * 1024 * 1024;
/** The most folders that an import looks through. */
export const maxCodexPets = 100;

export interface PetMetadata {
  id: string;
  displayName: string;
  description: string;
  spritesheetPath: PetSpritesheetName;
  /** Absent for version 1. */
  spriteVersionNumber?: 2;
  /** The point between the eyes, as fractions of a frame. */
  gazeAnchor?: GazeAnchor;
  wardrobe?: PetWardrobe;
}

export type GazeAnchor = { x: number; y: number };

/** The first defect refuses the pet, with a message for its creator. */
export function validateCodexPetMetadata(value: unknown, folderName: string): PetMetadata {
  if (!isSafePetId(folderName)) throw new Error('Codex pet folder name is invalid.');
  if (typeof value !== 'object' || value === null) throw new Error('pet.json must be an object.');
  const petJson = value as Record<string, unknown>;
  const { spritesheetPath, version } = getPetSpritesheetSpec(petJson);
  if (petJson.id !== folderName) throw new Error('Codex pet id must match its folder name.');
  return {
    id: folderName,
    displayName: inOneLine(readText(petJson.displayName, 'displayName', 80)) || folderName,
    description: inOneLine(readText(petJson.description, 'description', 500)) || folderName,
    spritesheetPath,
    ...(version === 2 && { spriteVersionNumber: version }),
    ...(petJson.gazeAnchor !== undefined && { gazeAnchor: readGazeAnchor(petJson.gazeAnchor) }),
    ...(petJson.wardrobe !== undefined && { wardrobe: validatePetWardrobe(petJson.wardrobe) }),
  };
}

/** The length counts as written, spaces around it included. */
function readText(value: unknown, field: string, longest: number): string {
  const text = typeof value === 'string' && value.length <= longest ? value.trim() : '';
  if (text === '') throw new Error(`Codex pet ${field} is invalid.`);
  return text;
}

function readGazeAnchor(value: unknown): GazeAnchor {
  const isFraction = (part: unknown): part is number => typeof part === 'number' && part >= 0 && part <= 1;
  if (isRecord(value) && isFraction(value.x) && isFraction(value.y)) return { x: value.x, y: value.y };
  throw new Error('Codex pet gazeAnchor must contain normalized finite x and y coordinates.');
}
