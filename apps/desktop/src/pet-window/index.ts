export type * from './pet-windows';
export type { PetTransientDisplay, PetTransientPolicy } from './transient-display';
export {
  createPetTransientPresentation,
  isBusyStatusBadgeReaction,
  type PetTransientPresentation,
  type PetTransientPresentationOptions,
} from './transient-presentation';
