/** The notes of each release, and which of them the user hasn't seen yet. */
import type { PendingWhatsNew, WhatsNewEntry, WhatsNewLink } from '../../protocol/whats-new';
import type { MessageKey } from '../i18n';
import { builtInPetGalleryUrl, releasesPageUrl } from './addresses';
import { isVersionNewer, normalizeVersion } from './version';

export const whatsNewEntries: readonly WhatsNewEntry<MessageKey>[] = [
  {
    version: '4.1.0',
    headlineKey: 'whatsNew.v4_1_0.headline',
    summaryKey: 'whatsNew.v4_1_0.summary',
    items: [
      { titleKey: 'whatsNew.v4_1_0.contextMenu.title', bodyKey: 'whatsNew.v4_1_0.contextMenu.body' },
      { titleKey: 'whatsNew.v4_1_0.wardrobe.title', bodyKey: 'whatsNew.v4_1_0.wardrobe.body' },
    ],
    chipKeys: [
      'whatsNew.v4_1_0.chip.pajamas',
      'whatsNew.v4_1_0.chip.weekend',
      'whatsNew.v4_1_0.chip.halloween',
      'whatsNew.v4_1_0.chip.winterHolidays',
      'whatsNew.v4_1_0.chip.summer',
    ],
    showcase: 'built-in-pet',
    art: '4.1.0-wardrobe.webp',
    artAltKey: 'whatsNew.v4_1_0.artAlt',
    links: [
      {
        id: 'quillby-wardrobe',
        labelKey: 'whatsNew.v4_1_0.cta.quillby',
        url: builtInPetGalleryUrl,
        emphasis: 'primary',
      },
      {
        id: 'release-notes',
        labelKey: 'whatsNew.releaseNotes',
        url: `${releasesPageUrl}/tag/v4.1.0`,
        emphasis: 'secondary',
      },
    ],
  },
];

/** The notes that the running version brought and nobody has seen. A preview shows them all. */
export function selectPendingWhatsNew<Key extends string>(
  entries: readonly WhatsNewEntry<Key>[],
  currentVersion: string,
  lastSeenVersion: string | undefined,
  preview: boolean,
): PendingWhatsNew<Key> | null {
  const isPending = ({ version }: WhatsNewEntry<Key>) =>
    preview ||
    (!isVersionNewer(version, currentVersion) &&
      (!lastSeenVersion || isVersionNewer(version, lastSeenVersion)));
  const pending = entries
    .filter(isPending)
    .sort(
      (a, b) => Number(isVersionNewer(b.version, a.version)) - Number(isVersionNewer(a.version, b.version)),
    );
  return pending.length > 0 ? { currentVersion, entries: pending } : null;
}

export const whatsNewPreviewEnvVar = 'BURROWLY_WHATS_NEW_PREVIEW';

export const isWhatsNewPreviewEnabled = (environment: NodeJS.ProcessEnv): boolean =>
  environment[whatsNewPreviewEnvVar] === '1';

export const normalizeLastSeenWhatsNewVersion = (value: unknown): string | undefined =>
  normalizeVersion(value) ?? undefined;

/** A new user has missed nothing; who comes from a version that kept no record sees every note up to today. */
export const resolveStartupLastSeenWhatsNewVersion = (
  storedVersion: string | undefined,
  freshInstall: boolean,
  currentVersion: string,
): string | undefined =>
  storedVersion ?? (freshInstall ? normalizeLastSeenWhatsNewVersion(currentVersion) : undefined);

/** Never goes back, so that an older version started once doesn't bring old notes again. */
export function resolveMarkedSeenWhatsNewVersion(
  storedVersion: string | undefined,
  currentVersion: string,
): string | undefined {
  if (storedVersion && !isVersionNewer(currentVersion, storedVersion)) return storedVersion;
  return normalizeLastSeenWhatsNewVersion(currentVersion) ?? storedVersion;
}

export const findWhatsNewLink = (
  entries: readonly WhatsNewEntry[],
  version: string,
  linkId: string,
): WhatsNewLink | undefined =>
  entries.find(entry => entry.version === version)?.links.find(link => link.id === linkId);
