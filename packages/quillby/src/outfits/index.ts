/** Quillby's wardrobe, by the names of its atlases. */
import { outfit as halloween } from './halloween';
import { outfit as holidays } from './holidays';
import { outfit as pajamas } from './pajamas';
import type { Outfit } from './shared';
import { outfit as summer } from './summer';
import { outfit as weekend } from './weekend';

/**
 * The shorthand makes the local name of an import the key, so renaming one here renames the outfit
 * too.
 */
export const outfits: Readonly<Record<string, Outfit>> = { pajamas, weekend, halloween, holidays, summer };

export type { Outfit };
