/** The Control Center for tests: everything behind its page is real, on a desktop in memory. */
import assert from 'node:assert/strict';
import { join } from 'node:path';
import type { TestContext } from 'node:test';
import { fileURLToPath } from 'node:url';
import type { Agents } from '../agents';
import { createShell } from '../app';
import { createTestPetOwner } from '../app/testing';
import { createPetAssistant } from '../assistant';
import { createManagerCheckIns } from '../check-ins';
import { createDefaultPet, createPinnedPets } from '../default-pet';
import { createInstalls, type Installs } from '../installs';
import { createIntegrations, type Integrations } from '../integrations';
import { createTestPetWindows } from '../pet-window/testing';
import type { Display, Page } from '../platform';
import { createPluginService } from '../plugins';
import { answerErrands } from '../plugins/testing';
import { createProviders } from '../providers';
import { createSecretsInMemory } from '../providers/testing';
import { createRemoteControl } from '../remote-control';
import { createTeamsIn } from '../teams/testing';
import { createVisits } from '../visits';
import { createVoice } from '../voice';
import { createControlCenter } from './control-center';

/**
 * Two folders up from this module's own folder, which is `apps/desktop/`, whatever directory the
 * tests are started from.
 */
const application = fileURLToPath(new URL('../..', import.meta.url));

export interface TestControlCenterOptions {
  displays?: Display[];
  stored?: unknown;
  /** Where its pet catalog is served. */
  catalog?: string;
  /** Takes the place of what would ask the network. */
  installs?: Partial<Installs>;
  /** Takes the place of what would change the settings of agents. */
  integrations?: Partial<Integrations>;
}

/**
 * Builds the services in the order in which they need each other: pet windows first, for their
 * platform, log and state, then shell, pets, providers and plugins, and the window's own service
 * last. What must be stopped is registered with `t.after`, so a test has nothing to close itself.
 */
export function createTestControlCenter(t: TestContext, options: TestControlCenterOptions = {}) {
  const { displays, stored, catalog } = options;
  // Without a PATH there is no browser that could open.
  const environment = { PATH: '/nowhere' };
  // Shared by the agents, both pet owners and the tray, so a test sees their calls in one
  // sequence.
  const agentCalls: string[] = [];
  const owners = {
    agent: createTestPetOwner({ refresh: () => agentCalls.push('refresh') }),
    visits: createTestPetOwner({ refresh: () => agentCalls.push('refresh visitors') }),
  };
  // Without displays the key is left out altogether, rather than handed over as undefined.
  const pets = createTestPetWindows(t, { application, stored, owners, ...(displays && { displays }) });
  const { platform, desktop, log, state, userDataPath } = pets;
  const shell = createShell({
    platform,
    log: log as never,
    state,
    services: {},
    environment,
    args: [],
    requestedBackend: null,
  });
  // Whatever name is read gives a function that records the name and its first argument: a call
  // `x('a')` becomes 'x a', and `x()` becomes 'x' once trimmed. Nothing is returned, so code that
  // needs an answer from an agent gets undefined. Don't await the proxy itself: its `then` is such
  // a function too and would never settle.
  const agents = new Proxy({} as Agents, {
    get: (_, name) => (value: unknown) => void agentCalls.push(`${String(name)} ${value ?? ''}`.trim()),
  });
  // The home folder is replaced by the test's user data folder, so paths derived from it stay out
  // of the real home.
  const installs = createInstalls({
    state,
    application: { ...platform.app, paths: { ...platform.app.paths, home: userDataPath } },
    environment: { BURROWLY_CATALOG_URL: catalog },
    petInstalled() {},
    petRemoved() {},
  });
  const defaultPet = createDefaultPet({ ...pets, ...shell });
  const pinnedPets = createPinnedPets({ ...pets, ...defaultPet, broadcastDashboardRefresh() {} });
  t.after(() => {
    defaultPet.close();
    pinnedPets.close();
  });
  answerErrands(desktop);
  // Providers and plugins get this same store, so a secret saved through one can be found by the
  // other.
  const secretsStore = createSecretsInMemory();
  const providers = createProviders({ ...pets, secretsStore });
  const voice = createVoice({ ...pets, defaultPet, gateway: providers.ai });
  const plugins = createPluginService({
    ...pets,
    defaultPet,
    secretsStore,
    providers,
    voice,
    environment: { BURROWLY_CATALOG_URL: catalog },
    ...shell,
    // `controlCenter` is declared further down and itself needs `plugins`. The arrow function puts
    // off reading it; a call before that declaration has run would throw a ReferenceError.
    getControlCenterWindow: () => controlCenter.getControlCenterWindow(),
    pluginsChanged() {},
    openPlugins() {},
  });
  t.after(plugins.stopPluginService);
  const remoteControl = createRemoteControl({
    ...pets,
    statePath: join(userDataPath, 'burrowly-remote-control.json'),
    defaultPet,
  });
  // Throws as soon as anything asks for the status, so an unexpected request shows up as a failure
  // instead of getting an invented answer.
  remoteControl.initializeRemoteControlService({
    getStatusSnapshot: () => assert.fail('no agent asks here'),
  });
  t.after(remoteControl.stopRemoteControlService);
  const teams = createTeamsIn({ ...pets, environment, plugins, pets: installs });
  // Spreads go from general to particular: overrides from `options` come after the real members
  // and win, and members without an override stay real. The same holds for `refreshTrayMenu`,
  // which is recorded here instead of reaching the shell.
  const controlCenter = createControlCenter({
    ...pets,
    environment,
    shell: { ...shell, refreshTrayMenu: () => void agentCalls.push('refresh tray') },
    installs: { ...installs, ...options.installs },
    defaultPet,
    pinnedPets,
    agents,
    integrations: {
      ...createIntegrations({ ...pets, home: userDataPath, environment }),
      ...options.integrations,
    },
    plugins,
    teams,
    managerCheckIns: createManagerCheckIns({ ...pets, ...teams, session: platform.session }),
    providers,
    voice,
    assistant: createPetAssistant({ ...pets, providers, plugins, defaultPet }),
    visits: createVisits({ ...pets, defaultPet, environment }),
    remoteControl,
  });
  // Both calls come before `openPage` is handed out, so a page finds its protocol and its handlers
  // in place.
  controlCenter.installInternalUiProtocol();
  controlCenter.installInternalUiHandlers();

  // Opening returns nothing, and no window appears if the platform's `giveWay` takes the target
  // over. The assertion reports that here, before a test trips over an undefined page.
  function openPage(target: unknown = 'dashboard'): Page {
    controlCenter.openControlCenterWindowTarget(target);
    const window = controlCenter.getControlCenterWindow();
    assert.ok(window, 'the window did not open');
    return window.page;
  }
  return {
    ...pets,
    controlCenter,
    defaultPet,
    pinnedPets,
    plugins,
    providers,
    agentCalls,
    openPage,
    desktop,
  };
}
