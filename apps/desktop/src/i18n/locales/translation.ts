/** What a translation of the English catalog must hold. */
import type { en } from './en';
import type { notices } from './en/notices';

type Key = keyof typeof en;

/**
 * Only French has these; whoever reads another language reads them in English. An entry that ends with a point stands for all
 * keys below it. Take one out once every catalog has it.
 */
export const inFrenchAlone = [
  'settings.appearance.',
  'settings.personality.',
  'settings.plugins.minimaxEndpoint.',
  'plugins.developer.',
  'integrations.openclaw.',
  'settings.providers.modal.test.',
  'tray.talk',
  'tray.endTalk',
  'tray.cancelVoiceListening',
  'tray.cancelVoiceTranscription',
  'pet.menu.talk',
  'confinement.screenPermission.title',
  'confinement.screenPermission.body',
  'settings.toast.appearanceSaved',
  'settings.toast.confinementSaved',
  'settings.toast.crossDisplaySaved',
  'settings.toast.physicsSaved',
  'settings.toast.petPoolSaved',
  'settings.toast.personalitySaved',
  'settings.petConfinement.label',
  'settings.petConfinement.description',
  'settings.petCrossDisplay.label',
  'settings.petCrossDisplay.description',
  'settings.petCrossDisplay.helperNoMover',
  'settings.petBounciness.label',
  'settings.petBounciness.description',
  'settings.petFloorFriction.label',
  'settings.petFloorFriction.description',
  'settings.lan.clients',
  'settings.lan.topology',
  'settings.lan.topologyConfigured',
  'settings.lan.topologyFallback',
  'settings.lan.topologyWarnings',
  'settings.lan.topologyWarningsDescription',
  'settings.lan.topologySelfReference',
  'settings.lan.topologyMissingReverse',
  'settings.lan.warning',
  'settings.lan.none',
  'settings.lan.connectedHosts',
  'settings.lan.connectedHostsDescription',
  'settings.lan.noPosition',
  'settings.lan.owner',
  'settings.lan.connected',
  'settings.lan.noClients',
  'settings.lan.noClientsDescription',
  'settings.plugins.speechModel.title',
  'settings.plugins.speechModel.description',
  'settings.toast.speechModelSaved',
  'plugins.card.refresh',
  'plugins.inspector.sourceFolder',
  'plugins.inspector.refreshFromFolder',
  'plugins.config.defaultSound',
  'plugins.config.browseSound',
  'plugins.config.useDefaultSound',
  'plugins.config.clearSound',
  'plugins.toast.soundImported',
  'plugins.toast.localRefreshed',
  'plugins.busy.refreshingSource',
  'settings.providers.role.systemNoKey',
  'settings.providers.role.keyOptional',
  'settings.providers.library.textModel',
  'settings.providers.library.realtimeModel',
  'settings.providers.library.voice',
  'settings.providers.library.systemNoKey',
  'settings.providers.library.localKeyOptional',
  'settings.providers.modal.key.optional',
  'settings.providers.modal.key.optionalPlaceholder',
  'settings.providers.modal.key.optionalBody',
] as const;

type Entry = (typeof inFrenchAlone)[number];
type Below<Start extends string> = Extract<Key, `${Start}${string}`>;
type Gap = { [E in Entry]: E extends `${string}.` ? Below<E> : E }[Entry];
/** They grow with the program, and may wait for their translations. */
type Notice = keyof typeof notices;

/** For a file of a catalog: no key that English doesn't have. */
export type Translation = Partial<Record<Key, string>>;
export type WholeCatalog = Record<Exclude<Key, Notice>, string> & Translation;
export type PartialCatalog = Record<Exclude<Key, Notice | Gap>, string> & Translation;
