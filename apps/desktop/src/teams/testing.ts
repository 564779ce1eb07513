/** The teams service for tests: its pets and plugins are real, on a disk of their own, and so is the service that it asks. */
import { join } from 'node:path';
import type { TeamsServer } from '@burrowly/teams-server';
import { createInstalls } from '../installs';
import { type Files, petFiles, writeFiles } from '../installs/testing';
import type { Platform } from '../platform';
import type { PluginService } from '../plugins';
import { createTestPlugins, drinkByScript } from '../plugins/testing';
import { createTeamService, type TeamService, type TeamServiceDeps } from './team-service';

export interface TestOrganization {
  pets?: Record<string, string>;
  /** What their manifests say beside or against the usual. */
  plugins?: Record<string, object>;
  /** What the organization says of them. */
  terms?: Record<string, { policy?: 'required' | 'optional'; config?: object }>;
  employee?: object;
  checkIns?: readonly object[];
}

/** Pets by their names, plugins by what their manifests say. */
export function writeOrganization(
  folder: string,
  { pets = {}, plugins = {}, terms = {}, ...others }: TestOrganization,
) {
  const packages: [string, Files][] = [
    ...Object.entries(pets).map(([id, name]): [string, Files] => [id, petFiles(id, name)]),
    ...Object.entries(plugins).map(([id, changes]): [string, Files] => [
      id,
      {
        'burrowly.plugin.json': JSON.stringify({ ...drinkByScript, id, name: id, ...changes }),
        'main.js': 'export default () => ({})',
      },
    ]),
  ];
  const organization = { id: 'acme', name: 'Acme', plugins: terms, ...others };
  return writeFiles(folder, {
    'organization.json': JSON.stringify(organization),
    ...Object.fromEntries(packages),
  });
}

type Program = Pick<TeamServiceDeps, 'log' | 'userDataPath' | 'environment' | 'state' | 'pets'> & {
  platform: Pick<Platform, 'secrets'>;
  plugins: Pick<PluginService, 'teamPlugins'>;
};

/** In a program that is there already. */
export const createTeamsIn = ({ platform, plugins, ...program }: Program): TeamService =>
  createTeamService({
    ...program,
    packaged: false,
    secrets: platform.secrets,
    plugins: plugins.teamPlugins,
    invitationChanged() {},
    teamsChanged() {},
  });

/** With the user data of an earlier one, it is the program's next start. */
export async function createTestTeams(
  t: { after(stop: () => void): void },
  server: Pick<TeamsServer, 'origin'>,
  userData?: string,
) {
  const program = createTestPlugins(t, userData);
  const { state, platform, userDataPath, plugins } = program;
  const { paths } = platform.app;
  const installs = createInstalls({
    state,
    application: { ...platform.app, paths: { ...paths, home: join(userDataPath, 'home') } },
    environment: {},
    petInstalled() {},
    petRemoved() {},
  });
  await installs.recoverPetInstallTransactions({ petsRoot: join(userDataPath, 'pets'), onWarning() {} });
  const environment = { BURROWLY_TEAMS_API_URL: server.origin };
  const teams = createTeamsIn({ ...program, environment, pets: installs });
  t.after(() => void teams.stop());
  await plugins.startPluginService();
  return { ...program, installs, teams };
}
