/**
 * Focus rounds in which something grows. The pet shows the time that is left, other plugins keep quiet meanwhile, and each
 * round leaves a bud in the garden. It opens on the next day.
 *
 * @typedef {import('@burrowly/plugin-sdk').PluginSdk} PluginSdk
 *
 * @typedef {{ startedAt: number, endsAt: number }} Round Both in milliseconds since 1970.
 */

const minuteMs = 60_000;
const breakMs = 5 * minuteMs;
/** In the garden. Beyond them, the oldest make room. */
const mostFlowers = 50;

/** @returns {import('@burrowly/plugin-sdk').Plugin} */
export default () => ({ start });

/** @param {PluginSdk} sdk */
async function start(sdk) {
  const { t } = sdk;
  const { minutes = 25, sound = true } = await sdk.config.get();
  const sprout = sdk.assets.icon('sprout');
  let round = /** @type {Round | undefined} */ (await sdk.storage.get('round'));
  /** When each of them was planted. */
  let plants = await loadPlants();
  /**
   * The time that is left. Pinned, it hides nothing that agents say.
   *
   * @type {import('@burrowly/plugin-sdk').PluginBubbleHandle | undefined}
   */
  let pinned;
  /** @type {import('@burrowly/plugin-sdk').PluginSdkPanelHandle | undefined} */
  let panel;

  async function loadPlants() {
    return /** @type {number[]} */ ((await sdk.storage.get('plants')) ?? []);
  }

  // The round

  async function begin() {
    const now = Date.now();
    round = { startedAt: now, endsAt: now + Number(minutes) * minuteMs };
    await sdk.ui.stopReminding('break');
    await sdk.storage.delete('toldFor');
    await sdk.storage.set('round', round);
    await pass();
    await offer();
  }

  /** At every minute of the round, and when the program starts in the middle of it. */
  async function pass() {
    if (!round) return;
    const { startedAt, endsAt } = round;
    const leftMs = endsAt - Date.now();
    if (leftMs <= 0) return finish(round);
    // At each minute, since some plugins may have just started.
    await sdk.bus.publish('focus-garden/round', { endsAt });
    const label = t('left', { minutes: Math.ceil(leftMs / minuteMs) });
    const value = 100 - (leftMs / (endsAt - startedAt)) * 100;
    const hud = { items: [{ icon: sprout, value, label, tone: /** @type {const} */ ('green') }] };
    // Who has clicked it away doesn't want it back.
    if (pinned) await pinned.update({ hud }).catch(() => {});
    else pinned = await sdk.ui.bubble({ pin: true, hud });
    await sdk.status.set({ text: label, tone: 'success' });
    await sdk.schedule.once('minute', leftMs % minuteMs || minuteMs, pass);
  }

  /** Another computer with the same home may have come to its end before, or has stopped it. @param {Round} over */
  async function finish({ startedAt, endsAt }) {
    if (round?.startedAt !== startedAt) return;
    round = undefined;
    const isStopped = !(await sdk.storage.get('round'));
    plants = await loadPlants();
    const isPlanted = plants.includes(startedAt);
    if (!isPlanted && !isStopped) {
      plants.push(startedAt);
      await sdk.storage.set('plants', plants);
    }
    await end();
    if (!isPlanted && isStopped) return;
    if (Date.now() - endsAt > breakMs) return;
    await sdk.pet.react('celebrating', { showMessage: false });
    await sdk.storage.set('toldFor', endsAt);
    tellEnd(endsAt);
  }

  /** Until somebody has heard it. That may take days, and outlasts the program. @param {number} endsAt */
  function tellEnd(endsAt) {
    sdk.ui
      .remind({
        key: 'break',
        title: t('name'),
        text: t('done'),
        icon: sprout,
        at: endsAt,
        sound: sound ? 'success' : undefined,
      })
      .then(({ isConfirmed }) => (isConfirmed ? sdk.storage.delete('toldFor') : undefined))
      .catch(sdk.log.warn);
  }

  async function end() {
    round = undefined;
    await sdk.storage.delete('round');
    await clear();
    await offer();
  }

  async function clear() {
    await sdk.schedule.cancel('minute');
    await sdk.bus.publish('focus-garden/round', { endsAt: 0 });
    await sdk.status.clear();
    await pinned?.dismiss();
    pinned = undefined;
  }

  /** What another computer with the same home has begun or ended. */
  async function takeOthers() {
    const theirs = /** @type {Round | undefined} */ (await sdk.storage.get('round'));
    if (theirs?.startedAt === round?.startedAt) return;
    if (round && !theirs) return finish(round);
    if (round) await clear();
    round = theirs;
    await offer();
    await pass();
  }

  async function stopTelling() {
    if (!(await sdk.storage.get('toldFor'))) await sdk.ui.stopReminding('break');
  }

  // What people see of it

  async function offer() {
    await sdk.commands.unregister(round ? 'start' : 'stop');
    if (round) await sdk.commands.register({ id: 'stop', title: '$t:stop', priority: 1 }, end);
    else await sdk.commands.register({ id: 'start', title: '$t:start', priority: 1 }, begin);
    await sdk.commands.register({ id: 'garden', title: '$t:garden' }, openGarden);
    await showGarden();
  }

  async function openGarden() {
    await panel?.close();
    plants = await loadPlants();
    panel = await sdk.ui.panel({ panel: 'garden', title: t('name'), width: 720, height: 520 });
    panel.onMessage(wish => (wish === 'start' ? begin() : end()));
    await showGarden();
    // Whatever opens later is new.
    await sdk.storage.set('seenAt', Date.now());
  }

  async function showGarden() {
    if (!panel) return;
    const words = ['start', 'stop', 'empty', 'growing', 'buds', 'open'].map(key => [key, t(`panel.${key}`)]);
    const seenAt = (await sdk.storage.get('seenAt')) ?? 0;
    const flowers = plants.slice(-mostFlowers);
    const garden = { flowers, planted: plants.length, round, seenAt, texts: Object.fromEntries(words) };
    await panel.postMessage(garden).catch(() => {
      // Its window has been closed.
      panel = undefined;
    });
  }

  const endedAt = /** @type {number | undefined} */ (await sdk.storage.get('toldFor'));
  if (endedAt) tellEnd(endedAt);
  await offer();
  await pass();
  // What changes here is told, too, and is the same.
  await sdk.storage.subscribe('round', takeOthers);
  await sdk.storage.subscribe('toldFor', stopTelling);
}
