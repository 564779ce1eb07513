/** Release notes as the Control Center shows them. Texts are message keys. */

export interface WhatsNewEntry<Key extends string = string> {
  version: string;
  headlineKey: Key;
  summaryKey: Key;
  /** Pictures are named by their files. */
  items: readonly { titleKey: Key; bodyKey: Key; image?: string }[];
  chipKeys?: readonly Key[];
  /** What stands beside the text. */
  showcase?: 'built-in-pet';
  art?: string;
  artAltKey?: Key;
  links: readonly WhatsNewLink<Key>[];
}

export interface WhatsNewLink<Key extends string = string> {
  /** Unique within its entry. */
  id: string;
  labelKey: Key;
  url: string;
  emphasis: 'primary' | 'secondary';
}

export interface PendingWhatsNew<Key extends string = string> {
  currentVersion: string;
  /** Newest first, never empty. */
  entries: readonly WhatsNewEntry<Key>[];
}
