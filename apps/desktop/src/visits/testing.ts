/**
 * An office of machines that talk over real HTTP, each with its pets on a desktop in memory. Its time moves only when the
 * test says so; a relay before each machine cuts, swallows and delays.
 */
import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import type { TestContext } from 'node:test';
import { petContentState } from '../../protocol/pet-page';
import type { Reaction } from '../../protocol/reactions';
import { createDefaultPet, type DefaultPet, type PetApplyResult } from '../default-pet';
import { freePort } from '../network/testing';
import { createTestPetWindows } from '../pet-window/testing';
import type { DesktopWindow, Point } from '../platform';
import { createPetOfAgents } from './pet-of-agents';
import { createVisits, type Visits } from './visits';

export type Line = 'open' | 'cut' | 'swallows' | 'slow';

export interface OfficeMachine {
  readonly name: string;
  line: Line;
  /** Starts the program, or another one after it. */
  start(): void;
  end(): void;
  visits(): Visits;
  defaultPet(): DefaultPet;
  /** Whose pets are to be seen there. */
  pets(): string[];
  /** Settles once the pet is there, without a moment of the office's time. */
  appears(owner: string): Promise<void>;
  windowOf(owner: string): DesktopWindow;
  agentReacts(reaction: Reaction): PetApplyResult;
  agentSays(message: string): PetApplyResult;
  /** What a pet has shown. */
  stagesOf(owner: string): string;
  /** Somebody puts a pet somewhere. */
  put(owner: string, place: Point): void;
  /** Somebody chooses something in a pet's menu. */
  chooseInMenu(owner: string, item: string): Promise<void>;
  /** Nobody else has it. */
  installPet(petId: string): void;
  /** Of the log. */
  messages(): string[];
  /** What was done with its windows and their pages. */
  windowCalls(): string[];
  isRunning(): boolean;
}

interface Running {
  visits: Visits;
  defaultPet: DefaultPet;
  petOfAgents: DefaultPet;
}

/** Of a pet that runs; the machines have time to talk after some of them. */
const stepMs = 16;
const stepsBetweenTalks = 16;
const timeoutMs = 8000;
const delayMs = 3000;

interface OfficeOptions {
  everybodyHasOne?: boolean;
  /** What some machines are told otherwise, by their names. */
  environments?: Record<string, NodeJS.ProcessEnv>;
}

export async function openOffice(
  t: TestContext,
  names: readonly string[],
  { everybodyHasOne = false, environments = {} }: OfficeOptions = {},
) {
  t.mock.timers.enable({ apis: ['setTimeout', 'setInterval', 'Date'], now: Date.now() });
  const port = await freePort();
  /** Connections on which something is about to happen by itself. */
  let busy = 0;

  async function openMachine(name: string): Promise<OfficeMachine> {
    const world = createTestPetWindows(t);
    const relay = createServer(client => {
      client.on('error', () => {});
      if (machine.line === 'cut') return void client.resetAndDestroy();
      // What would take the client's own time, which nobody here can move.
      if (machine.line === 'swallows') return void setTimeout(() => client.destroy(), timeoutMs);
      if (machine.line === 'slow') return void setTimeout(passOn, delayMs, client);
      passOn(client);
    }).listen(0, '127.0.0.1');
    function passOn(client: Socket): void {
      if (client.destroyed) return;
      busy++;
      const server = connect(port, '127.0.0.1');
      server.on('error', () => client.destroy()).on('close', () => busy--);
      client.on('close', () => server.destroy());
      client.pipe(server).pipe(client);
    }
    await once(relay, 'listening');
    t.after(() => relay.close());

    const environment = {
      BURROWLY_LAN_MODE: name === names[0] ? 'server' : 'client',
      BURROWLY_LAN_HOSTNAME: name,
      BURROWLY_LAN_PORT: `${port}`,
      BURROWLY_LAN_SERVER: `127.0.0.1:${(relay.address() as AddressInfo).port}`,
      BURROWLY_LAN_TOKEN: 'office',
      ...(everybodyHasOne && { BURROWLY_LAN_PETS: 'multi' }),
      ...environments[name],
    };
    let running: Running | undefined;

    function windowsBy(): Map<string, DesktopWindow> {
      const own = running?.defaultPet.getDefaultPetWindow();
      const found = new Map<string, DesktopWindow>();
      for (const window of world.platform.windows.all()) {
        const visitor = titleOf(window).split(' — ')[2];
        const owner = window === own ? (everybodyHasOne ? name : 'all') : visitor;
        if (owner && window.isVisible()) found.set(owner, window);
      }
      return found;
    }
    const titleOf = (window: DesktopWindow) =>
      `${world.desktop.callsOf(window).findLast(({ name }) => name === 'setTitle')?.args[0] ?? world.desktop.optionsOf(window).title}`;

    const machine: OfficeMachine = {
      name,
      line: 'open',
      start() {
        const defaultPet = createDefaultPet({
          ...world,
          refreshTrayMenu() {},
          openExternalUrl: async () => {},
          isVisiting: () => running?.visits.isDefaultPetVisiting() ?? false,
          calledHome: () => running?.visits.callDefaultPetHome(),
        });
        const visits = createVisits({ ...world, environment, defaultPet });
        const petOfAgents = createPetOfAgents(defaultPet, visits.callDefaultPetToWork);
        running = { visits, defaultPet, petOfAgents };
        visits.initializeVisitController();
        defaultPet.showDefaultPet();
        visits.startVisitController();
      },
      end() {
        running?.visits.close();
        running?.defaultPet.close();
        running = undefined;
      },
      visits: () => (running as Running).visits,
      defaultPet: () => (running as Running).defaultPet,
      pets: () => [...windowsBy().keys()].sort(),
      async appears(owner) {
        while (!machine.pets().includes(owner)) await turn();
      },
      windowOf(owner) {
        const window = windowsBy().get(owner);
        if (!window) throw new Error(`${owner}'s pet is not with ${name}`);
        return window;
      },
      put(owner, place) {
        const window = machine.windowOf(owner);
        const { drags } = world.motion;
        const { x, y } = window.getBounds();
        drags.startDrag(window, { x, y });
        drags.dragTo(window, place);
        drags.endDrag(window, world.state.getPetThrowPhysics(), []);
      },
      stagesOf: owner =>
        world.desktop
          .sentTo(machine.windowOf(owner).page, petContentState)
          .map(([{ bodyHtml }]) => bodyHtml)
          .join('\n'),
      agentReacts: reaction => (running as Running).petOfAgents.applyExternalPetReaction(reaction),
      agentSays: message => (running as Running).petOfAgents.applyExternalPetSay(message),
      async chooseInMenu(owner, item) {
        const { page } = machine.windowOf(owner);
        world.desktop.emitPage(page, 'context-menu', { x: 170, y: 300 });
        while (world.desktop.openMenus().length === 0) await turn();
        world.desktop.chooseMenu(item);
      },
      installPet(petId) {
        world.addPetFiles(petId);
        world.state.installPetState({ id: petId, displayName: petId });
        world.state.setDefaultPet(petId);
      },
      messages: world.messages,
      windowCalls: () =>
        world.platform.windows
          .all()
          .flatMap(window => [window, window.page].flatMap(world.desktop.callsOf))
          .map(({ name }) => name),
      isRunning: () => running !== undefined,
    };
    t.after(machine.end);
    machine.start();
    return machine;
  }

  const machines: OfficeMachine[] = [];
  for (const name of names) machines.push(await openMachine(name));

  /** Lets everything happen that needs no time. */
  async function settle(): Promise<void> {
    for (let quiet = 0; quiet < 8; quiet++) {
      await turn();
      if (busy > 0) quiet = 0;
    }
  }

  await settle();
  return {
    machines,
    async wait(ms: number): Promise<void> {
      for (let step = 1; step * stepMs <= ms; step++) {
        t.mock.timers.tick(stepMs);
        if (step % stepsBetweenTalks === 0) await settle();
      }
      await settle();
    },
  };
}

const turn = () => new Promise(resolve => setImmediate(resolve));
