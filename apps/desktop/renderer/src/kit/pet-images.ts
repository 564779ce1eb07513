/** Which addresses may show as pictures of pets. Everything else gives way to the default pet's thumbnail. */
import { petCatalogOrigin } from '../../../protocol/catalog';

/** The page that is tried against another catalog names it in its head, as its policy does. */
const catalogOrigin =
  globalThis.document?.querySelector<HTMLMetaElement>('meta[name="pet-catalog"]')?.content ??
  petCatalogOrigin;

export const builtinPetPreviewUrl = 'burrowly-pet-preview://spritesheet/builtin';

const petId = '[a-zA-Z0-9%][a-zA-Z0-9%_-]{0,128}';
const outfitId = '[a-z0-9][a-z0-9_-]{0,31}';
const matches = (form: string, flags = '') => {
  const pattern = new RegExp(`^${form}$`, flags);
  return (url: string) => pattern.test(url);
};

export const isCodexSpritesheetUrl = matches(`burrowly-codex://spritesheet/${petId}`);
export const isInstalledSpritesheetUrl = matches(
  `burrowly-installed://spritesheet/${petId}(?:/${outfitId})?`,
);
export const isDefaultPetPreviewUrl = matches(
  'burrowly-pet-preview://spritesheet/default\\?v=[a-z0-9_-]+-\\d+-\\d+',
);
export const isBuiltinPetPreviewUrl = (url: string) => url === builtinPetPreviewUrl;
export const isRasterImageDataUrl = matches('data:image/(?:png|webp|jpeg|jpg);base64,[a-z0-9+/=]+', 'i');

export function isCatalogImageUrl(text: string): boolean {
  const url = parsed(text);
  if (url?.origin !== catalogOrigin || url.username || url.password) return false;
  return /^\/pets\/.*\.(webp|svg)$/.test(url.pathname);
}

const accepted = [
  isCatalogImageUrl,
  isCodexSpritesheetUrl,
  isInstalledSpritesheetUrl,
  isDefaultPetPreviewUrl,
  isBuiltinPetPreviewUrl,
  isRasterImageDataUrl,
];

export const safeSpriteImageUrl = (url: string | undefined): string | undefined =>
  url && accepted.some(fits => fits(url)) ? url : undefined;

export function installedSpritesheetUrl(petId: string, outfitId = 'default'): string {
  const outfit = outfitId === 'default' ? '' : `/${encodeURIComponent(outfitId)}`;
  return `burrowly-installed://spritesheet/${encodeURIComponent(petId)}${outfit}`;
}

/** What a log may tell of an address: neither pictures nor queries. */
export function redactImageUrl(text: string | undefined): string {
  if (!text) return 'missing';
  if (text.startsWith('data:image/')) return text.slice(0, 'data:'.length + 11);
  const url = parsed(text);
  return url ? `${url.protocol}//${url.hostname}${url.pathname}` : 'invalid-url';
}

function parsed(text: string): URL | undefined {
  try {
    return new URL(text);
  } catch {
    return undefined;
  }
}

// The host copies the page's console into its log.
const line = (event: string, fields: object) => `[ControlCenterPets] ${JSON.stringify({ event, ...fields })}`;
export const logPetsEvent = (event: string, fields: object) => console.info(line(event, fields));
export const logPetsError = (event: string, fields: object) => console.error(line(event, fields));
