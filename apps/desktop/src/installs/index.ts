/** Pets come from the catalog, ZIPs, folders, links and another tool, and leave again; none is ever half there. */
import { existsSync, realpathSync } from 'node:fs';
import { join } from 'node:path';
import type { AppStateStore, Services } from '../app';
import { makePrivate } from '../files';
import { createPetFolders } from '../pets';
import { createCarriedCatalog } from './catalog/carried';
import { type Catalog, createCatalog } from './catalog/catalog';
import { createCatalogRemoteClient } from './catalog/client';
import { findCatalogHosts, isPlaceholder } from './catalog/hosts';
import { createCommitPet } from './commit-pet';
import { migrateLegacyCodexV2Imports } from './imports/codex-pet-migration';
import { type CodexPets, createCodexPets } from './imports/codex-pets';
import { createPetInstaller, type PetInstaller } from './installer';
import { assertPetInstallZipUrl, findPetInstallLink, parsePetInstallLink } from './links/install-link';
import { createPetInstallLinkHandler } from './links/install-link-handler';
import { petRecordReader } from './pet-state';
import { createTeamPets, type TeamPets } from './team-pets';
import { recoverPetInstallTransactions } from './transactions';

export { type CatalogHosts, findCatalogHosts, isPlaceholder } from './catalog/hosts';
export type { PetInstallResult } from './installer';
export type { StagedTeamPet, TeamPets } from './team-pets';

/**
 * What the installs need from the running app. The two callbacks report changes to whoever draws
 * pets: one after a pet's files were exchanged, the other after its record is gone.
 */
export interface InstallsDeps {
  state: AppStateStore;
  application: {
    version: string;
    packaged: boolean;
    paths: { application: string; userData: string; home: string };
  };
  environment: NodeJS.ProcessEnv;
  /** Whoever shows this pet shows its old look until now. */
  petInstalled(petId: string): void;
  /** Nobody may show it any more. */
  petRemoved(petId: string): void;
}

export type Installs = NonNullable<Services['installs']> & PetInstaller & TeamPets & Catalog & CodexPets;

export function createInstalls(deps: InstallsDeps): Installs {
  const { state, application, environment, petInstalled, petRemoved } = deps;
  const { version: appVersion, packaged, paths } = application;
  // The user's own pets and the team's lie in separate folders but share one state, so an id has
  // one record whichever folder holds its files.
  const { getPetsRoot } = createPetFolders(paths.userData);
  const petsRoot = getPetsRoot();
  const teamPetsRoot = getPetsRoot('team');
  // Some people's homes lie behind a link, and an import follows none.
  const home = existsSync(paths.home) ? realpathSync(paths.home) : paths.home;
  // `realpathSync` throws on a path that doesn't exist, hence the check above: a home that isn't
  // there is used as given.
  const codexPetsRoot = join(home, '.codex', 'pets');
  const hosts = findCatalogHosts(packaged, environment);
  const carried = createCarriedCatalog({ hosts, appVersion, applicationFolder: paths.application });
  // With a placeholder host there is nothing to ask, so the carried catalog serves alone.
  // Otherwise it is handed to the remote one.
  const catalog = isPlaceholder(hosts.catalog)
    ? carried
    : createCatalog({ client: createCatalogRemoteClient(hosts), hosts, appVersion, carried });

  const commitPet = createCommitPet({ petsRoot, state, petInstalled });
  const commitTeamPet = createCommitPet({ petsRoot: teamPetsRoot, state, petInstalled });
  // Bound to the user's own folder. Team pets get their own root and commit function below;
  // passing these would mix the two.
  const shared = { petsRoot, state, commitPet, petRemoved };

  return {
    ...catalog,
    ...createPetInstaller({ ...shared, catalog }),
    ...createCodexPets({ ...shared, codexPetsRoot }),
    ...createTeamPets({ petsRoot: teamPetsRoot, state, commitPet: commitTeamPet, petRemoved }),
    async recoverPetInstallTransactions(options) {
      // The user's folder comes from the options, and the team's is added to it. They are worked
      // through one after the other.
      for (const petsRoot of [options.petsRoot, teamPetsRoot]) {
        // Where it fails, recovery says why.
        await makePrivate(petsRoot).catch(() => {});
        // `petsRoot` has to follow the spread: the other way round, the second pass would go
        // through the user's folder again and never reach the team's.
        await recoverPetInstallTransactions({ ...options, petsRoot, readState: petRecordReader(state) });
      }
    },
    // The installed pets are read when this is called, not when the installs are created, so
    // changes to the state in between count.
    migrateLegacyCodexV2ImportsAtStartup: () =>
      migrateLegacyCodexV2Imports(state.getAppStateSnapshot().pets.installed, {
        codexPetsRoot,
        installedPetsRoot: petsRoot,
      }),
    parsePetInstallLink,
    findPetInstallLink,
    assertPetInstallZipUrl,
    createPetInstallLinkHandler,
  };
}
