/** How soon a pet answers: to the hand that drags it, and to a reaction. */
import { setTimeout as sleep } from 'node:timers/promises';
import x11, { type TestExtension, type XEvent } from 'x11';
import { answerTo, xConnection } from '../src/platform/gtk/x-connection';
import { createPets, median } from './pets';
import { pixelOnScreen, pixelThat } from './pixels';

const rounds = 100;
/**
 * The desktop behind the pet must have exactly this colour. `repaints` waits for it without a time
 * limit, and takes anything else for a new picture.
 */
const desktopColour = '808080';

const pets = await createPets();
const pet = await pets.open(700, 400);
await sleep(2000);
const x = await xConnection();
const nativeId = (await pet.nativeId()) as number;
const { StructureNotify } = x11.eventMask;
// The X server reports moves of this window only to clients that have asked for them. Without
// this, `placed` would wait forever.
await answerTo<void>(reply =>
  x.client.ChangeWindowAttributes(nativeId, { eventMask: StructureNotify }, reply),
);

const ms = (values: number[]) => `${median(values).toFixed(1)} ms`.padStart(8);
console.log(`median of ${rounds} (aim: below 16.7 ms, one frame)`);
// The values in these lines are worked out from left to right, each awaited before the next, so no
// two measurements share the pet. The later ones find it where `moved` has left it.
console.log(`  pointer to moved window  ${ms(await dragged())}  moved by the host: ${ms(await moved())}`);
console.log(`  reaction to new picture  ${ms(await reacted())}  a page's own style: ${ms(await restyled())}`);
pets.end();

/** The pet's window as the X server has it after the move, wherever that came from. */
function placed(at: { x: number; y: number }): Promise<void> {
  // Call this before the move, for the listener sees only events that come after it. Positions on
  // the way are passed over, and one that is never reached keeps the promise open.
  return new Promise(resolve => {
    const look = (event: XEvent) => {
      if (event.name !== 'ConfigureNotify' || event.x !== at.x || event.y !== at.y) return;
      x.client.off('event', look);
      resolve();
    };
    x.client.on('event', look);
  });
}

async function dragged(): Promise<number[]> {
  const pointer = await answerTo<TestExtension>(reply => x.client.require('xtest', reply));
  const act = (event: number, detail: number, place = { x: 0, y: 0 }) =>
    pointer.FakeInput(event, detail, 0, x.root, place.x, place.y);
  const start = pet.getBounds();
  // The same point of the pet stays under the pointer for the whole drag, so the window has to
  // move by just as much as the hand.
  const hand = { x: start.x + 170, y: start.y + 314 };
  act(pointer.MotionNotify, 0, hand);
  await sleep(300);
  act(pointer.ButtonPress, 1);
  await sleep(300);
  const times: number[] = [];
  for (let round = 1; round <= rounds; round++) {
    // Offsets count from the start and not from the last place, so rounding can't add up. Round 1
    // gives 17 and 18 pixels; the two different periods then lead the hand along a winding path.
    const by = { x: Math.round(150 * Math.sin(round / 9)), y: Math.round(90 * Math.sin(round / 5)) };
    const arrived = placed({ x: start.x + by.x, y: start.y + by.y });
    const begin = performance.now();
    act(pointer.MotionNotify, 0, { x: hand.x + by.x, y: hand.y + by.y });
    await arrived;
    times.push(performance.now() - begin);
    await sleep(8);
  }
  await sleep(200);
  // The X server would otherwise hold the button down through the measurements that follow.
  act(pointer.ButtonRelease, 1);
  return times;
}

async function moved(): Promise<number[]> {
  const times: number[] = [];
  for (let round = 1; round <= rounds; round++) {
    // `x` grows with each round, so no place is the same as the one before, and each call is a
    // real move. Round 8 goes to 508, 301.
    const place = { x: 500 + round, y: 300 + (round % 7) };
    const arrived = placed(place);
    const begin = performance.now();
    pet.setPosition(place);
    await arrived;
    times.push(performance.now() - begin);
    await sleep(8);
  }
  return times;
}

/** From the owner's request, by way of a new stage, to the first pixel of its bubble. */
function reacted(): Promise<number[]> {
  return repaints(isOn => {
    const content = isOn ? { display: { message: 'Here I am' } } : {};
    pets.petWindows.loadExplicitPetContent(pet, 'builtin', content);
  });
}

/** What the page needs to paint anything new at all. */
function restyled(): Promise<number[]> {
  return repaints(isOn => {
    // Nobody waits for the script's answer: the time ends with the pixel on the screen, as it does
    // for a reaction.
    void pet.page.runScript(`document.body.style.background = '${isOn ? 'white' : ''}'`);
  });
}

async function repaints(paint: (isOn: boolean) => void): Promise<number[]> {
  // The place is read once, so the pet must stand still until all rounds are done.
  const { x: left, y: top } = pet.getBounds();
  // In the middle of the bubble, where nothing is without it.
  const place = [left + 170, top + 212] as const;
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    // The picture of the round before has to be gone first, or its leftover would end the next
    // wait at once. This also covers what the last round of another measurement leaves behind.
    await pixelOnScreen(...place, desktopColour);
    await sleep(20);
    const begin = performance.now();
    paint(true);
    // The screen is asked again after pauses of about a millisecond, so the figures can't be finer
    // than that.
    await pixelThat(...place, colour => colour !== desktopColour);
    times.push(performance.now() - begin);
    paint(false);
  }
  return times;
}
