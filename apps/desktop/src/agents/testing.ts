/** The whole domain on a desktop in memory, reached as agents reach it: through the socket. */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TestContext } from 'node:test';
import { createDefaultPet } from '../default-pet';
import type { PetWindows } from '../pet-window';
import { createTestPetWindows } from '../pet-window/testing';
import type { DesktopWindow, Rect } from '../platform';
import { createAgents } from './agents';

const environment = { ...process.env };

/** `pool` are installed pets that stand ready for sessions. Everything ends with the test. */
export async function startTestAgents(t: TestContext, { pool = [] as readonly string[] } = {}) {
  const runtime = mkdtempSync(join(tmpdir(), 'burrowly-run-'));
  process.env.XDG_RUNTIME_DIR = runtime;
  const workArea = { x: 0, y: 25, width: 1440, height: 875 };
  const world = createTestPetWindows(t, {
    displays: [{ id: '1', bounds: { x: 0, y: 0, width: 1440, height: 900 }, workArea, scale: 1 }],
  });
  const { state, addPetFiles, userDataPath } = world;
  for (const id of pool) {
    addPetFiles(id);
    const pet = { id, displayName: id, description: id, spritesheetPath: 'spritesheet.webp' };
    writeFileSync(join(userDataPath, 'pets', id, 'pet.json'), JSON.stringify(pet));
    state.installPetState({ id, displayName: id.toUpperCase() });
  }
  state.setPetPoolOrder(pool);

  const opened: string[] = [];
  const openExternalUrl = async (url: string) => void opened.push(url);
  // So nothing that is for people ends by itself.
  const isSomebodyThere = async () => false;
  const defaultPet = createDefaultPet({ ...world, openExternalUrl, isSomebodyThere, refreshTrayMenu() {} });
  const refuse = async () => assert.fail('nothing is installed here');
  const sessionWindows: DesktopWindow[] = [];
  const createAgentPetWindow: PetWindows['createAgentPetWindow'] = options => {
    const window = world.petWindows.createAgentPetWindow(options);
    sessionWindows.push(window);
    return window;
  };
  /** Terminals in which agents ask something. */
  const askedIn: Rect[] = [];
  const agents = createAgents({
    ...world,
    askedIn: terminal => void askedIn.push(terminal),
    petWindows: { ...world.petWindows, createAgentPetWindow },
    defaultPet,
    isSomebodyThere,
    openExternalUrl,
    installs: {
      installPet: refuse,
      installPetFromFolderWithResult: refuse,
      installPetFromZipFileWithResult: refuse,
    },
  });
  await agents.startLocalIpcServer();
  t.after(() => {
    agents.stopLocalIpcServer();
    agents.pets.close();
    defaultPet.close();
    process.env = { ...environment };
    rmSync(runtime, { recursive: true });
  });

  const sessionPets = () => sessionWindows.filter(window => !window.isDestroyed());
  return { ...world, agents, defaultPet, opened, sessionPets, askedIn };
}
