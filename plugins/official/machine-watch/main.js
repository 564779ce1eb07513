/**
 * Tells, in a corner of the screen, when the machine needs somebody: once for each time that it does.
 *
 * @typedef {import('@burrowly/plugin-sdk').PluginSdk} PluginSdk
 */

/** Between two looks the processor's load is measured, so one look tells of ten minutes. */
const lookEveryMs = 10 * 60_000;
const busyPercent = 90;
/** What has got better by less may get worse again at once. */
const betterByPercent = 5;
/** The machine's other figures are those of the last question, and each has them read anew. That may take some seconds. */
const readingMs = 10_000;
const toastMs = 15_000;
const isWork = new Set(['thinking', 'working', 'editing', 'running', 'testing']);

/** @returns {import('@burrowly/plugin-sdk').Plugin} */
export default () => ({ start });

/** @param {PluginSdk} sdk */
async function start(sdk) {
  const { diskPercent, processor = true } = await sdk.config.get();
  const fullPercent = Number(diskPercent ?? 95);
  /** What people know already. */
  const told = /** @type {Record<string, boolean>} */ ((await sdk.storage.get('told')) ?? {});

  let isAway = false;
  let roundEndsAt = 0;
  let agentWorkedAt = 0;
  sdk.events.on('idle:enter', () => {
    isAway = true;
  });
  sdk.events.on('idle:exit', () => {
    isAway = false;
  });
  sdk.events.on('agent:activity', ({ reaction = 'idle' }) => {
    // Plugins' pets dance and wave.
    if (isWork.has(reaction)) agentWorkedAt = Date.now();
  });
  sdk.bus.subscribe('focus-garden/round', round => {
    roundEndsAt = /** @type {{ endsAt: number }} */ (round).endsAt;
  });

  /** @param {string} what @param {number} percent @param {number} limit */
  async function watch(what, percent, limit) {
    const isBad = percent >= limit;
    if (isBad && !told[what]) await tell(what, percent);
    if (isBad || percent <= limit - betterByPercent) told[what] = isBad;
  }

  /** @param {string} what @param {number} percent */
  const tell = (what, percent) =>
    sdk.ui.toast({ text: sdk.t(what, { percent }), tone: 'warning', durationMs: toastMs });

  /** Both can wait for somebody who looks. */
  const isHeard = () => !isAway && Date.now() >= roundEndsAt;

  await sdk.schedule.every('look', lookEveryMs, async () => {
    const { cpuPercent } = await sdk.system.metrics();
    await sdk.schedule.once('disk', readingMs, lookAtDisk);
    const isOwnWork = Date.now() - agentWorkedAt > lookEveryMs;
    if (!processor || !isOwnWork || !isHeard()) return;
    await watch('processor', cpuPercent, busyPercent);
    await sdk.storage.set('told', told);
  });
  async function lookAtDisk() {
    const { diskUsedPercent = 0, extendedMetricsFresh } = await sdk.system.metrics();
    if (!extendedMetricsFresh || !isHeard()) return;
    await watch('disk', diskUsedPercent, fullPercent);
    await sdk.storage.set('told', told);
  }
  // This can't: soon nobody will see anything.
  sdk.events.on('power:battery-low', ({ percent }) => tell('battery', percent));
}
