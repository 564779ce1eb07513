/**
 * Gives pages the atlases of pets without telling them a path: each address names one pet, and perhaps an outfit, and
 * whatever doesn't fit is answered with nothing.
 */
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { petSpritesheetMimeType } from '@burrowly/pet-package';
import { petClipScheme } from '../../protocol/pet-clip';
import type { AppStateStore } from '../app';
import { readBoundedRegularFile } from '../files';
import type { Installs } from '../installs';
import {
  builtInPet,
  builtInPetOutfitFileName,
  codexV2SpriteLayout,
  createInstalledPets,
  createPetFolders,
  defaultOutfitId,
  defaultPetSprite,
  getCodexPetSpriteLayout,
  isSafeOutfitId,
  isSafePetId,
  maxCodexSpritesheetBytes,
  type PetMetadata,
  type PetSpriteLayout,
  type PetSpritesheet,
  petSourceOf,
  validateCodexPetSpritesheet,
} from '../pets';
import type { Platform, SchemeRequest, SchemeResponse } from '../platform';
import { type PluginService, pluginAssetScheme } from '../plugins';
import { createPetClips } from './pet-clips';

export interface PetPictures {
  installInternalUiProtocol(): void;
  /** Where the default pet's picture is now, as the page asks for it. */
  getDefaultPetPreview(): Promise<{ previewSpriteUrl: string; spriteLayout: PetSpriteLayout }>;
}

export interface PetPicturesDeps {
  platform: Pick<Platform, 'app' | 'schemes'>;
  state: Pick<AppStateStore, 'getAppStateSnapshot'>;
  installs: Pick<Installs, 'readCodexPetSpritesheet' | 'readCatalogAtlas'>;
  plugins: Pick<PluginService, 'answerSpriteRequest'>;
}

/**
 * What findDefaultPetFile learns without reading the atlas itself: enough to build the page's
 * address, or to read and check the file afterwards.
 */
interface PreviewFile {
  path: string;
  /** Changes with the pet and with its file. */
  version: string;
  spriteLayout: PetSpriteLayout;
  /** Absent for the built-in pet, whose atlas nobody else has touched. */
  pet?: PetMetadata;
}

/**
 * For addresses that name a pet but no file version: a page may go on showing the old picture for
 * up to a minute after a change.
 */
const cached = 'private, max-age=60';
/** The address carries the file's version, so that a changed pet shows at once. */
const fresh = 'no-store';

export function createPetPictures(deps: PetPicturesDeps): PetPictures {
  const { platform, installs, plugins } = deps;
  const { getAppStateSnapshot } = deps.state;
  const assets = join(platform.app.paths.application, 'assets');
  const folders = createPetFolders(platform.app.paths.userData);
  const installedPets = createInstalledPets(folders);
  const builtInAtlas = join(assets, defaultPetSprite.fileName);

  // Looks into the current state on each call, so a pet that was removed is no longer found by the
  // next request.
  const findPet = (petId: string) => getAppStateSnapshot().pets.installed.find(({ id }) => id === petId);

  async function readAtlas(path: string): Promise<PetSpritesheet> {
    const bytes = await readBoundedRegularFile(path, maxCodexSpritesheetBytes, 'Pet preview spritesheet');
    return { bytes, mimeType: petSpritesheetMimeType(path) };
  }

  async function readInstalled(petId: string, outfitId = defaultOutfitId): Promise<PetSpritesheet> {
    // Both names come out of an address and end up choosing a file, so each is checked before it
    // is used. A refusal here reaches the page as a plain 404.
    if (!isSafeOutfitId(outfitId)) throw new Error('This is no outfit.');
    if (petId === builtInPet.id) {
      const file =
        outfitId === defaultOutfitId ? defaultPetSprite.fileName : builtInPetOutfitFileName(outfitId);
      if (!file) throw new Error('The built-in pet has no such outfit.');
      return readAtlas(join(assets, file));
    }
    // An id that fails the check is treated just like one that isn't installed.
    const pet = isSafePetId(petId) ? findPet(petId) : undefined;
    if (!pet || pet.broken) throw new Error('There is no such pet.');
    return installedPets.readInstalledPetSpritesheet(petId, petSourceOf(pet), outfitId);
  }

  // The default pet

  async function examine(petId: string, path: string): Promise<Pick<PreviewFile, 'path' | 'version'>> {
    // The version joins id, rounded change time and size: pet "cat", changed at 1234.6 ms with 900
    // bytes, gives "cat-1235-900". Rounding matters, since the preview address accepts only whole
    // numbers there.
    const file = await stat(path);
    if (!file.isFile() || file.size === 0 || file.size > maxCodexSpritesheetBytes)
      throw new Error('This is no atlas.');
    return { path, version: `${petId}-${Math.round(file.mtimeMs)}-${file.size}` };
  }

  async function findDefaultPetFile(): Promise<PreviewFile> {
    const pet = findPet(getAppStateSnapshot().preferences.defaultPetId);
    if (pet && !pet.builtIn && !pet.broken)
      try {
        // Metadata and file are looked up within one readInPlace call, so that they belong
        // together. readPreview runs this inside its own such call, so the two nest.
        return await folders.readInPlace(pet.id, async () => {
          const source = petSourceOf(pet);
          const metadata = await installedPets.readInstalledPetMetadata(pet.id, source);
          return {
            ...(await examine(pet.id, join(folders.getPetDir(pet.id, source), metadata.spritesheetPath))),
            spriteLayout: getCodexPetSpriteLayout(metadata),
            pet: metadata,
          };
        });
      } catch {
        // Its files went away while the window is open: the built-in pet stands in.
      }
    // Also the way for a default pet that is unknown, built in or broken. No metadata is returned,
    // which is how readPreview knows that there is nothing to validate.
    return { ...(await examine(builtInPet.id, builtInAtlas)), spriteLayout: codexV2SpriteLayout };
  }

  async function readPreview(path: string): Promise<PetSpritesheet> {
    if (path === 'builtin') return readAtlas(builtInAtlas);
    // Finding, reading and validating share one readInPlace call. The version in the address plays
    // no part in the choice: the current default pet is served, whichever version was asked for.
    return folders.readInPlace(getAppStateSnapshot().preferences.defaultPetId, async () => {
      const file = await findDefaultPetFile();
      const atlas = await readAtlas(file.path);
      if (file.pet && atlas.mimeType === 'image/svg+xml')
        await validateCodexPetSpritesheet(atlas.bytes, file.pet);
      return atlas;
    });
  }

  // What follows the host in each scheme's addresses

  const roads: Record<string, (request: SchemeRequest) => Promise<SchemeResponse>> = {
    'burrowly-codex': request =>
      answer(request, /^([^/]+)$/, cached, ([petId = '']) => installs.readCodexPetSpritesheet(petId)),
    'burrowly-installed': request =>
      answer(request, /^([^/]*)(?:\/([^/]*))?$/, cached, ([petId = '', outfitId]) =>
        readInstalled(petId, outfitId),
      ),
    'burrowly-pet-preview': request =>
      answer(request, /^(default|builtin)(?:\?(?:v=[a-z0-9_-]+-\d+-\d+)?)?$/, fresh, ([path = '']) =>
        readPreview(path),
      ),
  };

  async function readAnyAtlas(url: string): Promise<Uint8Array> {
    const scheme = url.split(':', 1)[0] ?? '';
    const road = scheme === pluginAssetScheme ? plugins.answerSpriteRequest : roads[scheme];
    if (!road) return installs.readCatalogAtlas(url);
    const { body } = await road({ method: 'GET', url, headers: {} });
    // Those functions report failure as a status without a body, not as a rejection. Throwing here
    // lets the clip maker drop the failed picture and answer 404.
    if (!body) throw new Error('There is no such atlas.');
    return body;
  }

  return {
    installInternalUiProtocol() {
      for (const [scheme, road] of Object.entries(roads)) platform.schemes.serve(scheme, road);
      platform.schemes.serve(petClipScheme, createPetClips(readAnyAtlas));
    },
    async getDefaultPetPreview() {
      // Only the file's details are read here. The page fetches the atlas later through the
      // address, which differs once the file has changed.
      const { version, spriteLayout } = await findDefaultPetFile();
      const query = `v=${encodeURIComponent(version)}`;
      return { previewSpriteUrl: `burrowly-pet-preview://spritesheet/default?${query}`, spriteLayout };
    },
  };
}

/** `form` is what may follow the host in the address; its groups are handed on, decoded. */
async function answer(
  { method, url }: SchemeRequest,
  form: RegExp,
  caching: string,
  read: (parts: (string | undefined)[]) => Promise<PetSpritesheet>,
): Promise<SchemeResponse> {
  if (method !== 'GET' && method !== 'HEAD') return { status: 405 };
  try {
    const [, rest = '?'] = /^[\w-]+:\/\/spritesheet\/(.*)$/s.exec(url) ?? [];
    const parts = form.exec(rest)?.slice(1);
    if (!parts) return { status: 404 };
    // A group that matched nothing stays undefined, so that the default outfit applies. Malformed
    // percent signs throw and end as 404.
    const { bytes, mimeType } = await read(parts.map(part => part && decodeURIComponent(part)));
    return { status: 200, headers: { 'Content-Type': mimeType, 'Cache-Control': caching }, body: bytes };
  } catch {
    return { status: 404 };
  }
}
