/** The program itself: its state, its tray, its links, shortcuts and releases, its beginning and its end. */
export { teamsApiUrl, websiteUrl } from './addresses';
export { explainFailure, isHomeAway } from './explain-failure';
export type { OpenExternalUrl } from './external-url';
export type { Icons } from './icons';
export { paperColorOf } from './paper-color';
export type { PetInstallLinkHandlerDeps, PetInstallLinkParseResult } from './pet-install-links';
export {
  type DisplayChangeReason,
  type PetOwner,
  type PetOwnerName,
  type PetOwners,
  petOwnersInOrder,
} from './pet-owners';
export { validatePreferencePatch } from './preference-patch';
export type { ReleaseCheck } from './release-check';
export type { Services } from './services';
export { createShell, type Shell } from './shell';
export { type GlobalShortcut, resolveShortcutPreference } from './shortcut';
export type { AppShortcuts } from './shortcuts';
export type { BurrowlyActivity } from './state/activity';
export { normalizeOptionalCommandPath } from './state/command-path';
export { findDefaultPet, nameOfDefaultPet } from './state/default-pet';
export { deriveDisplayKey } from './state/default-pet-position';
export { normalizeTeamOwnership } from './state/installed-pets';
export { entryOf, normalizePetPoolOrder } from './state/pet-lists';
export { getHudScaleForPetScale, normalizeVoiceDeviceId } from './state/preferences';
export {
  type AppStateDeps,
  type AppStateStore,
  createAppState,
  type NewPet,
  type PetThrowPhysics,
  type PreferencesPatch,
} from './state/store';
export { isVersionNewer } from './version';
export {
  findWhatsNewLink,
  isWhatsNewPreviewEnabled,
  selectPendingWhatsNew,
  whatsNewEntries,
} from './whats-new';
