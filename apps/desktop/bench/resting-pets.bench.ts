/**
 * What pets cost all day: at rest and busy, one and eight of them. Each figure stands between what it may be at most and
 * what the same pets cost when their pages show them, which a second run of this file measures first. A third one puts a pet
 * on native Wayland, where a helper shows it.
 */
import { execFileSync } from 'node:child_process';
import { setTimeout as sleep } from 'node:timers/promises';
import type { PetBubbleContent } from '../src/pet-window';
import type { DesktopWindow } from '../src/platform';
import { startWaylandDesktop } from '../src/platform/gtk/test-sway';
import { type Cost, costOf, createPets, sum } from './pets';

const seconds = 20;
/** Pages wake up twenty times a second for half a minute after they were opened, and a little after their pets left. */
const settlingMs = 35_000;
const changeMs = 5000;

interface Step {
  name: string;
  pets: number;
  shown: PetBubbleContent;
  /** Per cent of a core, wake-ups a second, and MiB that the window process may need beyond the baseline. */
  atMost: { cpu: number; wakeUps?: number; growth?: number };
}

const steps: Step[] = [
  { name: '1 at rest', pets: 1, shown: {}, atMost: { cpu: 0.6, wakeUps: 15 } },
  { name: '1 busy', pets: 1, shown: { badge: 'working' }, atMost: { cpu: 2 } },
  { name: '8 at rest', pets: 8, shown: {}, atMost: { cpu: 2, growth: 5 } },
  { name: '8 busy', pets: 8, shown: { badge: 'working' }, atMost: { cpu: 6, growth: 5 } },
  // Some of their windows wait for other pets.
  { name: '7 have left', pets: 1, shown: {}, atMost: { cpu: 0.6, wakeUps: 15 } },
];

type Figures = Pick<Cost, 'cpu' | 'windowProcess'> & { wakeUps: number; parts: string };

/** What a pet may cost there: at rest beside the same one on X11, and busy. */
const onWayland = { timesX11: 2, busy: 8 };

const [, file = '', desktop, count] = process.argv;
const end = desktop
  ? await measure(Number(desktop), steps.slice(0, Number(count)), figures =>
      console.log(JSON.stringify(figures)),
    )
  : await compare();
end();

async function compare(): Promise<() => void> {
  console.log('Two runs of three minutes each, and a shorter one. "!" marks what is more than it may be.');
  const baseline = measureElsewhere(process.ppid, steps.length, { BURROWLY_PETS_IN_PAGE: '1' });
  const sway = await measureOnSway();
  const onX11: Figures[] = [];
  const end = await measure(process.ppid, steps, now => {
    if (onX11.length === 0) nameColumns();
    const { name, atMost } = steps[onX11.length] as Step;
    const inPage = baseline[onX11.length] as Figures;
    onX11.push(now);
    const growth = atMost.growth && inPage.windowProcess + atMost.growth;
    console.log(
      name.padEnd(11) +
        cells(now.cpu, atMost.cpu, inPage.cpu) +
        cells(now.wakeUps, atMost.wakeUps, inPage.wakeUps) +
        cells(now.windowProcess, growth, inPage.windowProcess),
    );
    console.log(`${''.padEnd(11)}${now.parts}`);
  });
  const [atRest, busy] = onX11 as [Figures, Figures];
  const [atRestThere, busyThere] = sway.figures as [Figures, Figures];
  console.log(`\nOn sway       now  at most       on X11`);
  console.log(`1 at rest  ${cells(atRestThere.cpu, onWayland.timesX11 * atRest.cpu, atRest.cpu)}`);
  console.log(`1 busy     ${cells(busyThere.cpu, onWayland.busy, busy.cpu)}`);
  for (const { parts } of sway.figures) console.log(`${''.padEnd(11)}${parts}`);
  console.log(`${''.padEnd(11)}Of it sway alone, without any pet: ${sway.empty.toFixed(1)}`);
  return end;
}

/** Its first two steps. The X server has no part in it. Without a screen sway wakes up for each picture that one would show. */
async function measureOnSway(): Promise<{ empty: number; figures: Figures[] }> {
  const sway = await startWaylandDesktop();
  const { cpu: empty } = await costOf(seconds, { desktop: sway.processId });
  const figures = measureElsewhere(process.pid, 2, { ...sway.env, BURROWLY_NATIVE_WAYLAND: '1' });
  await sway.stop();
  return { empty, figures };
}

/** In a process of its own, since a program has one desktop. `family` is whose processes count. */
function measureElsewhere(family: number, count: number, env: NodeJS.ProcessEnv): Figures[] {
  return execFileSync(process.execPath, [...process.execArgv, file, `${family}`, `${count}`], {
    env: { ...process.env, ...env },
  })
    .toString()
    .split('\n')
    .filter(line => line.startsWith('{'))
    .map(line => JSON.parse(line) as Figures);
}

function nameColumns(): void {
  const columns = ['CPU, % of a core', 'wake-ups a second', 'window process, MiB'];
  console.log(`${''.padEnd(11)}${columns.map(column => column.padEnd(34)).join('')}`);
  console.log(`${''.padEnd(11)}${columns.map(() => '   now  at most  in the page'.padEnd(34)).join('')}`);
}

function cells(now: number, atMost: number | undefined, inPage: number): string {
  const figure = (value: number | undefined, width: number) => (value?.toFixed(1) ?? '').padStart(width);
  const mark = atMost !== undefined && now > atMost ? '!' : ' ';
  return `${figure(now, 6)}${mark}${figure(atMost, 8)}${figure(inPage, 13)}`.padEnd(34);
}

async function measure(
  desktop: number,
  steps: readonly Step[],
  tell: (figures: Figures) => void,
): Promise<() => void> {
  const { open, petWindows, end } = await createPets();
  const windows: DesktopWindow[] = [];
  for (const { pets, shown } of steps) {
    const isUnsettled = windows.length !== pets;
    for (let at = windows.length; at < pets; at++)
      windows.push(await open(40 + (at % 4) * 380, at < 4 ? 40 : 500));
    for (const window of windows.splice(pets)) petWindows.leavePetWindow(window);
    for (const window of windows) petWindows.loadExplicitPetContent(window, 'builtin', shown);
    await sleep(isUnsettled ? settlingMs : changeMs);
    const { cpu, cpuOf, windowProcess, wakeUps } = await costOf(seconds, { desktop });
    const parts = `CPU: ${list(cpuOf)}; woken: ${list(wakeUps)}`;
    tell({ cpu, windowProcess, wakeUps: sum(wakeUps), parts });
  }
  return end;
}

function list(figures: Map<string, number>): string {
  return [...figures].map(([process, figure]) => `${process} ${figure.toFixed(1)}`).join(', ');
}
