/**
 * From the order to open the Control Center to a dashboard that can be used, and how smoothly a gallery of 100 pets
 * scrolls. An empty window of the same kind stands beside it.
 */
import { copyFileSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { createAgents } from '../src/agents';
import { createShell } from '../src/app';
import { createPetAssistant } from '../src/assistant';
import { createManagerCheckIns } from '../src/check-ins';
import { createControlCenter } from '../src/control-center';
import { createDefaultPet, createPinnedPets } from '../src/default-pet';
import { createInstalls } from '../src/installs';
import { createIntegrations } from '../src/integrations';
import type { Page } from '../src/platform';
import { createPluginService } from '../src/plugins';
import { createProviders } from '../src/providers';
import { createRemoteControl } from '../src/remote-control';
import { createSecretsStore } from '../src/secrets';
import { createTeamsIn } from '../src/teams/testing';
import { createVisits } from '../src/visits';
import { createVoice } from '../src/voice';
import { createPets } from './pets';

const rounds = 7;
const application = fileURLToPath(new URL('..', import.meta.url));
const pets = await createPets();
const { state, log, platform, userDataPath } = pets;
/**
 * The function takes `state`, `log`, `platform` and `userDataPath` from above, so it can't be
 * called before they are set.
 */
const controlCenter = createWholeControlCenter();
// Protocol and handlers have to be in place before the first window opens, because its page
// depends on them.
controlCenter.installInternalUiProtocol();
controlCenter.installInternalUiHandlers();

const opened: number[] = [];
const empty: number[] = [];
// In turns, so that a slow moment of the machine falls on both kinds of window.
for (let round = 0; round < rounds; round++) {
  empty.push(await timeEmptyWindow());
  opened.push(await timeDashboard());
}
console.log(`from the order to the finished window, median and worst of ${rounds} (aim: at most 180 ms)`);
console.log(`  dashboard     ${told(opened)}`);
console.log(`  empty window  ${told(empty)}`);

// Only now, so that the timed dashboards open without these hundred pets.
addPets(100);
const gaps = await scrollGallery();
/**
 * At 60 frames a second a frame takes about 17 ms, so a gap over 50 means that roughly two or more
 * frames were skipped.
 */
const late = gaps.filter(gap => gap > 50).length;
console.log(`scrolling a gallery of 100 pets, ${gaps.length} frames`);
console.log(`  median ${percentile(gaps, 0.5)} ms, 99 % ${percentile(gaps, 0.99)} ms, over 50 ms: ${late}`);
platform.app.exit(0);

/**
 * The clock runs from the order until the page itself says that it is ready and shows the
 * dashboard. Closing the window comes after the clock has stopped.
 */
async function timeDashboard(): Promise<number> {
  const start = performance.now();
  controlCenter.openControlCenterWindow();
  const window = controlCenter.getControlCenterWindow();
  // Without a window there is no page to ask, so the run ends here with an error instead of a
  // false time.
  if (!window) throw new Error('The window did not open');
  await until(window.page, `document.querySelector('.root[data-ready="true"] .dashboard')`);
  const took = performance.now() - start;
  await close(window);
  return took;
}

async function timeEmptyWindow(): Promise<number> {
  const start = performance.now();
  const window = platform.windows.create({
    title: 'empty',
    kind: 'ordinary',
    bounds: { width: 1020, height: 972 },
    page: { script: 'control-center' },
  });
  // The listener is attached before loading begins, since the event could otherwise pass unheard
  // and the wait would never end.
  const painted = new Promise<void>(resolve => window.on('ready-to-show', resolve));
  await window.page.loadUrl('data:text/html,<!doctype html><title>empty</title>');
  window.show();
  await painted;
  const took = performance.now() - start;
  await close(window);
  return took;
}

/**
 * The pause lets the work of closing settle, so that it doesn't fall into the next measurement.
 */
async function close(window: { destroy(): void }): Promise<void> {
  window.destroy();
  await sleep(300);
}

/** Asks the page until the expression holds. */
async function until(page: Page, expression: string): Promise<void> {
  const code = `return Boolean(${expression})`;
  // A script that fails, as it may while the page is still loading, counts as "not yet". There is
  // no time limit: an expression that never holds keeps the bench waiting. The pause of 2 ms
  // bounds how finely `timeDashboard` can measure.
  while (!(await page.runScript(code).catch(() => false))) await sleep(2);
}

/**
 * Each pet exists twice, as it would after an installation: as a folder with its metadata and
 * pictures, and as an entry in the state that points to this folder. The ids run from `pet-0` to
 * `pet-99` for a count of 100.
 */
function addPets(count: number): void {
  const atlas = join(application, 'assets/default-pet-spritesheet.webp');
  for (let number = 0; number < count; number++) {
    const id = `pet-${number}`;
    const folder = join(userDataPath, 'pets', id);
    mkdirSync(folder, { recursive: true });
    // Every pet gets its own copy, so the gallery has a hundred separate files to load instead of
    // one that it could share.
    copyFileSync(atlas, join(folder, 'spritesheet.webp'));
    const pet = { id, displayName: `Pet ${number}`, description: 'One of many.' };
    const metadata = { ...pet, spritesheetPath: 'spritesheet.webp', spriteVersionNumber: 2 };
    writeFileSync(join(folder, 'pet.json'), JSON.stringify(metadata));
    state.installPetState({ ...pet, source: { kind: 'codex', path: folder } });
  }
}

/** The pauses between frames on the way from the first card to the last, in milliseconds. */
async function scrollGallery(): Promise<number[]> {
  controlCenter.openControlCenterWindow('pets');
  const page = controlCenter.getControlCenterWindow()?.page as Page;
  // More than 100, so the added pets alone don't suffice: at least one further card has to be
  // there before the scrolling starts.
  await until(page, `document.querySelectorAll('.root[data-ready="true"] .pet-card').length > 100`);
  // The page moves on by 24 pixels and then waits for the next frame, so a slow frame shows as a
  // long gap and not as a bigger jump. The loop stops 2 pixels before the end, because scroll
  // positions can be fractions and might never reach the exact sum. The first gap is dropped, as
  // it starts at no frame.
  return (await page.runScript(`
    const gallery = document.querySelector('.screen');
    const gaps = [];
    let before = performance.now();
    while (gallery.scrollTop + gallery.clientHeight < gallery.scrollHeight - 2) {
      gallery.scrollTop += 24;
      const now = await new Promise(requestAnimationFrame);
      gaps.push(now - before);
      before = now;
    }
    return gaps.slice(1);
  `)) as number[];
}

/**
 * Builds the parts in the order in which they need each other: shell and installs first, then the
 * pet, then what acts on it, and the Control Center last. Where objects are spread together, a
 * later one wins over an earlier one with the same key.
 */
function createWholeControlCenter() {
  const shell = createShell({
    platform,
    log: log as never,
    state,
    services: {},
    environment: process.env,
    args: [],
    requestedBackend: null,
  });
  // Nothing is installed through this part during the bench, so nobody has to hear of it and both
  // callbacks stay empty.
  const installs = createInstalls({
    state,
    application: platform.app,
    environment: process.env,
    petInstalled() {},
    petRemoved() {},
  });
  const defaultPet = createDefaultPet({ ...pets, ...shell });
  const pinnedPets = createPinnedPets({ ...pets, ...defaultPet, broadcastDashboardRefresh() {} });
  const agents = createAgents({ ...pets, defaultPet, installs, ...shell });
  const secretsStore = createSecretsStore({ ...pets, secrets: platform.secrets });
  const providers = createProviders({ ...pets, secretsStore });
  const voice = createVoice({ ...pets, defaultPet, gateway: providers.ai });
  const plugins = createPluginService({
    ...pets,
    environment: process.env,
    defaultPet,
    secretsStore,
    providers,
    voice,
    ...shell,
    // The plugins are created before the Control Center that takes them, so they are told that
    // there is no window, and their news goes nowhere.
    getControlCenterWindow: () => undefined,
    pluginsChanged() {},
    openPlugins() {},
  });
  const teams = createTeamsIn({ ...pets, environment: process.env, plugins, pets: installs });
  return createControlCenter({
    ...pets,
    environment: process.env,
    shell,
    installs,
    defaultPet,
    pinnedPets,
    agents,
    integrations: createIntegrations({ ...pets, home: platform.app.paths.home, environment: process.env }),
    plugins,
    teams,
    managerCheckIns: createManagerCheckIns({ ...pets, ...teams, session: platform.session }),
    providers,
    voice,
    assistant: createPetAssistant({ ...pets, providers, plugins, defaultPet }),
    visits: createVisits({ ...pets, defaultPet, environment: process.env }),
    remoteControl: createRemoteControl({ ...pets, statePath: '', defaultPet }),
  });
}

/**
 * Sorts a copy, so the order of the measurements stays as it was. Of 7 values, a share of 0.5
 * gives index 3, the middle one; a share of 1 would give index 7 and is held at 6, the largest. An
 * empty list gives 0.
 */
function percentile(values: readonly number[], share: number): string {
  const sorted = [...values].sort((a, b) => a - b);
  return (sorted[Math.min(sorted.length - 1, Math.floor(sorted.length * share))] ?? 0).toFixed(0);
}

function told(values: readonly number[]): string {
  return `${percentile(values, 0.5).padStart(5)} ms  ${percentile(values, 1).padStart(5)} ms`;
}
