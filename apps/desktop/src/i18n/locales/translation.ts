/** What a translation of the English catalog must hold. */
import type { en } from './en';
import type { notices } from './en/notices';

type Key = keyof typeof en;

/** They grow with the program, and may wait for their translations. */
type Notice = keyof typeof notices;

/** For a file of a catalog: no key that English doesn't have. */
export type Translation = Partial<Record<Key, string>>;
export type WholeCatalog = Record<Exclude<Key, Notice>, string> & Translation;
