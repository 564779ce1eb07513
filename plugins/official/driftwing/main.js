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
/** Two pets may take sixty steps a minute in all. */
const breathMs = { alone: 100, together: 700 };
const waitMs = 5_000;
const companionPx = 105;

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
    await plan();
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
    await bringCompanion();
    for (let walk = 0; walk < mostWalks && home && isFree(); walk++) {
      const way = { x: walk % 2 ? stepPx : -stepPx, y: 0 };
      while (home && isFree() && (await step(way)));
      if (isFree()) await pause(napMs);
    }
    while (home && isFree()) await pause(napMs);
    await goHome();
  }

  async function goHome() {
    while (home) {
      const place = await findPet();
      const way = place && { x: home.x - place.x, y: home.y - place.y };
      if (way && Math.hypot(way.x, way.y) < 2) break;
      // Agents' news hold it back, for example.
      if (!way || !(await step(way))) await pause(waitMs);
    }
    home = undefined;
    await sdk.storage.delete('home');
    await companion?.close().catch(() => {});
    companion = undefined;
  }

  /**
   * One so short that somebody's hand comes first. Answers whether the pet got any further.
   *
   * @param {Point} way
   */
  async function step(way) {
    const before = await findPet();
    if (!before) return false;
    await pet.moveBy({ ...way, durationMs: stepMs }).catch(sdk.log.warn);
    const side = Math.sign(way.x);
    const ahead = Math.min(Math.abs(way.x), stepPx) - companionPx;
    // People may have closed its window.
    companion
      ?.moveTo({ x: before.x + side * ahead, y: before.y }, { durationMs: stepMs, easing: 'linear' })
      .catch(() => {});
    await pause(stepMs + (companion ? breathMs.together : breathMs.alone));
    const after = await findPet();
    return after !== undefined && Math.hypot(after.x - before.x, after.y - before.y) > 1;
  }

  async function bringCompanion() {
    if (!companionId || !home) return;
    try {
      companion = await sdk.pets.spawn({
        petId: `${companionId}`,
        position: { x: home.x - companionPx, y: home.y },
      });
      await companion.setScale(0.6);
      await sdk.status.clear();
    } catch {
      await sdk.status.set({ text: sdk.t('noCompanion', { id: companionId }), tone: 'warning' });
    }
  }

  // The program ended while the pet was out. Nobody waits for its way back.
  goHome().catch(sdk.log.warn);
}
