// @ts-check
/** Counts glasses of water in a window of its own, and has the pet ask for them once a day. */

/** @returns {import('../..').Plugin} */
export default () => ({ start });

/** @param {import('../..').PluginSdk} sdk */
async function start(sdk) {
  // New settings start the plugin anew, so they are read once.
  const { goal, time } = await sdk.config.get();
  /** @type {import('../..').PluginSdkPanelHandle | undefined} */
  let panel;

  await sdk.schedule.daily('ask', time, async () => {
    const glasses = await drunkToday();
    if (glasses < goal) await sdk.pet.speak(`${glasses} of ${goal} glasses today. Have one with me!`);
    else await cheer();
  });

  await sdk.commands.register({ id: 'glasses', title: 'My glasses of water' }, async () => {
    await panel?.close();
    panel = await sdk.ui.panel({ panel: 'glasses', width: 320, height: 260 });
    panel.onMessage(drink);
    await showGlasses();
  });

  async function drink() {
    const glasses = (await drunkToday()) + 1;
    await sdk.storage.set(today(), glasses);
    await showGlasses();
    if (glasses === goal) await cheer();
  }

  async function cheer() {
    await sdk.pet.react('celebrating', { showMessage: false });
    await sdk.pet.speak('That was enough water for today!');
  }

  async function showGlasses() {
    await panel?.postMessage({ glasses: await drunkToday(), goal });
  }

  async function drunkToday() {
    return Number((await sdk.storage.get(today())) ?? 0);
  }
}

/** Such as `2027-01-31`. */
const today = () => new Date().toLocaleDateString('sv');
