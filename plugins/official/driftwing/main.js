/**
 * Takes the pet for a walk while nobody needs it: to an edge of the screen, where it naps. When hands or agents go on, it
 * returns to where its user has put it.
 *
 * @typedef {import('@burrowly/plugin-sdk').PluginSdk} PluginSdk
 * @typedef {import('@burrowly/plugin-sdk').Point} Point
 */

const minuteMs = 60_000;
/** Whoever reads something moves nothing either. */
const restBeforeWalkMs = 3 * minuteMs;
const napMs = 8 * minuteMs;
/** Then it sleeps until somebody comes. */
const mostWalks = 3;

const stepPx = 150;
const stepMs = 1_500;
const breathMs = 100;
/** Two pets may take sixty steps a minute in all. */
const companionMs = 600;
const greetingMs = 3000;
const waitMs = 5_000;
/** From the middle of one to that of the other, also where the pet is large. */
const companionPx = 135;

/** @returns {import('@burrowly/plugin-sdk').Plugin} */
export default () => ({ start });

/** @param {PluginSdk} sdk */
async function start(sdk) {
  const { pet } = sdk;
  const { companion: companionId } = await sdk.config.get();

  // Whether the pet is free

  let isAlone = false;
  let busyUntil = 0;
  const isFree = () => isAlone && Date.now() > busyUntil;

  /** Ends a nap. */
  let wake = () => {};
  /** @param {number} ms */
  const pause = ms =>
    new Promise(done => {
      wake = () => done(undefined);
      setTimeout(done, ms);
    });

  /** @param {number} untilMs */
  async function beBusy(untilMs) {
    busyUntil = Math.max(busyUntil, untilMs);
    wake();
    // Otherwise there is no walk to put off, and agents have news all day.
    if (isAlone) await plan();
  }

  async function plan() {
    if (isAlone)
      await sdk.schedule.once('walk', Math.max(restBeforeWalkMs, busyUntil - Date.now() + 1), goOut);
    else await sdk.schedule.cancel('walk');
  }

  sdk.events.on('idle:enter', () => {
    isAlone = true;
    return plan();
  });
  sdk.events.on('idle:exit', () => {
    isAlone = false;
    wake();
    return plan();
  });
  sdk.events.on('agent:activity', ({ surface }) => {
    // Others are about plugins, and about agents' own pets.
    if (surface === 'default') return beBusy(Date.now() + restBeforeWalkMs);
  });
  sdk.bus.subscribe('focus-garden/round', round => beBusy(/** @type {{ endsAt: number }} */ (round).endsAt));

  // The walk

  /** Where its user has put the pet, while it is elsewhere. */
  let home = /** @type {Point | undefined} */ (await sdk.storage.get('home'));
  /** @type {import('@burrowly/plugin-sdk').PluginPetHandle | undefined} */
  let companion;

  sdk.events.on('pet:dragStart', async ({ petId }) => {
    if (petId !== pet.id) return;
    // It is at home wherever it is put down.
    home = undefined;
    wake();
    await sdk.storage.delete('home');
  });

  /** None while it can't be seen. */
  async function findPet() {
    const state = await pet.getState().catch(() => undefined);
    return state?.visible ? state.position : undefined;
  }

  async function goOut() {
    const place = await findPet();
    if (home || !place || !isFree()) return;
    home = place;
    await sdk.storage.set('home', home);
    await bringCompanion(home);
    for (let walk = 0; walk < mostWalks && home && isFree(); walk++) {
      const way = { x: walk % 2 ? stepPx : -stepPx, y: 0 };
      while (home && isFree() && (await step(way)));
      if (isFree()) await pause(napMs);
    }
    while (home && isFree()) await pause(napMs);
    await goHome();
  }

  async function goHome() {
    // It would stand in the way.
    await companion?.close().catch(() => {});
    companion = undefined;
    while (home) {
      const place = await findPet();
      const way = place && { x: home.x - place.x, y: home.y - place.y };
      if (way && Math.hypot(way.x, way.y) < 2) break;
      // Agents' news hold it back, for example.
      if (!way || !(await step(way))) await pause(waitMs);
    }
    home = undefined;
    await sdk.storage.delete('home');
  }

  /**
   * One so short that somebody's hand comes first. Answers whether the pet got any further.
   *
   * @param {Point} way
   */
  async function step(way) {
    const before = await findPet();
    if (!before) return false;
    const side = Math.sign(way.x);
    const other = await findCompanion();
    const leads = other !== undefined && (other.x - before.x) * side > 0;
    const free = leads ? await goAhead(before, side) : stepPx;
    if (free < 2) return false;
    const { x, y } = leads ? { x: side * free, y: 0 } : way;
    await pet.moveBy({ x, y, durationMs: stepMs }).catch(sdk.log.warn);
    await pause(stepMs + breathMs);
    const after = await findPet();
    if (after && other && !leads) await moveCompanion({ x: after.x - side * companionPx, y: after.y });
    return after !== undefined && Math.hypot(after.x - before.x, after.y - before.y) > 1;
  }

  // Whoever is in front goes first, and the other one comes after. So neither ever stands before the other.

  /** People may have closed its window. */
  const findCompanion = async () => (await companion?.getState().catch(() => undefined))?.position;

  /** @param {Point} to */
  async function moveCompanion(to) {
    await companion?.moveTo(to, { durationMs: companionMs }).catch(() => {});
    await pause(companionMs);
  }

  /**
   * Answers how far the pet can come after: the screen ends somewhere.
   *
   * @param {Point} from
   * @param {number} side
   */
  async function goAhead(from, side) {
    await moveCompanion({ x: from.x + side * (stepPx + companionPx), y: from.y });
    const { x } = (await findCompanion()) ?? { x: from.x + side * (stepPx + companionPx) };
    return Math.min(stepPx, Math.abs(x - from.x) - companionPx);
  }

  /** Whoever has just been named shows itself for a moment, and a name that nobody has is told at once. */
  async function introduceCompanion() {
    const place = await findPet();
    if (!companionId || !place || companionId === (await sdk.storage.get('introduced'))) return;
    await bringCompanion(place);
    if (!companion) return;
    await sdk.storage.set('introduced', companionId);
    await pause(greetingMs);
    await companion?.close();
    companion = undefined;
  }

  /** @param {Point} beside */
  async function bringCompanion(beside) {
    if (!companionId) return;
    try {
      companion = await sdk.pets.spawn({
        petId: `${companionId}`,
        position: { x: beside.x - companionPx, y: beside.y },
      });
      await companion.setScale(0.6);
      const { position } = await companion.getState();
      // At the left edge of the screen.
      if (Math.abs(beside.x - position.x) < companionPx)
        await moveCompanion({ x: beside.x + companionPx, y: beside.y });
      await sdk.status.clear();
    } catch {
      await sdk.status.set({ text: sdk.t('noCompanion', { id: companionId }), tone: 'warning' });
    }
  }

  // The program ended while the pet was out. Nobody waits for its way back.
  goHome().then(introduceCompanion).catch(sdk.log.warn);
}
