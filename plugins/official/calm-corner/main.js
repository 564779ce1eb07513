/**
 * A few quiet minutes beside the work: practices around the pet, which people find in its menu. Whoever is in one changes to
 * another behind its title.
 *
 * @typedef {import('@burrowly/plugin-sdk').PluginSdk} PluginSdk
 * @typedef {import('@burrowly/plugin-sdk').PluginSessionDescriptor} Session
 * @typedef {import('@burrowly/plugin-sdk').PluginSessionIcon} Icon
 *
 * @typedef {object} Remembered What people have chosen, for the next time.
 * @property {string} [pattern]
 * @property {boolean} [silent] Without the sounds that begin a breath.
 */

/**
 * In the order of the pet's menu. Each is named by the text of its id.
 *
 * @type {Record<string, { icon: Icon, describe(sdk: PluginSdk, remembered: Remembered): Session }>}
 */
const practices = {
  breathe: { icon: 'wind', describe: describeBreathing },
};

/** @returns {import('@burrowly/plugin-sdk').Plugin} */
export default () => ({ start });

/** @param {PluginSdk} sdk */
async function start(sdk) {
  const { t } = sdk;
  const remembered = /** @type {Remembered} */ ((await sdk.storage.get('remembered')) ?? {});
  const choices = Object.entries(practices).map(([id, { icon }]) => ({ id, name: t(id), icon }));

  /** @param {string} id */
  async function open(id) {
    const described = practices[id]?.describe(sdk, remembered);
    if (!described) return;
    const common = { subtitle: t(`${id}.subtitle`), countdownSeconds: 3, practices: choices, practiceId: id };
    const session = await sdk.ui.session({ ...described, ...common });
    session.onEvent(async event => {
      if (event.type === 'practiceSelected') await open(event.practiceId);
      if (event.type === 'patternChanged' && id === 'breathe') await remember({ pattern: event.patternId });
      if (event.type === 'audioToggled') await remember({ silent: !event.enabled });
    });
  }

  /** @param {Remembered} choice */
  const remember = choice => sdk.storage.set('remembered', Object.assign(remembered, choice));

  for (const id of Object.keys(practices)) await sdk.commands.register({ id, title: t(id) }, () => open(id));
}

/** @type {Record<string, { icon: Icon, rounds: number, phases: ['in' | 'hold' | 'out', seconds: number][] }>} */
const patterns = {
  calm: {
    icon: 'leaf',
    rounds: 6,
    phases: [
      ['in', 4],
      ['out', 6],
    ],
  },
  focus: {
    icon: 'square',
    rounds: 4,
    phases: [
      ['in', 4],
      ['hold', 4],
      ['out', 4],
      ['hold', 4],
    ],
  },
  unwind: {
    icon: 'moon',
    rounds: 4,
    phases: [
      ['in', 4],
      ['hold', 7],
      ['out', 8],
    ],
  },
};

/**
 * @param {PluginSdk} sdk
 * @param {Remembered} remembered
 * @returns {Session}
 */
function describeBreathing({ t, assets }, { pattern = 'calm', silent = false }) {
  return {
    kind: 'breathing',
    title: t('breathe'),
    patterns: Object.entries(patterns).map(([id, { phases, rounds }]) => ({
      id,
      name: t(id),
      hint: t(`${id}.hint`),
      phases: phases.map(([kind, seconds]) => ({ kind, seconds })),
      cycles: rounds,
    })),
    patternId: pattern,
    audio: { inhale: assets.sound('inhale'), exhale: assets.sound('exhale'), enabled: !silent },
    info: {
      intro: t('breathe.intro'),
      sections: [
        { heading: t('breathe.why'), body: t('breathe.why.text') },
        {
          heading: t('breathe.which'),
          cards: Object.entries(patterns).map(([id, { icon }]) => ({
            title: t(id),
            body: t(`${id}.about`),
            icon,
          })),
        },
      ],
      citations: [
        {
          label:
            'Balban et al. (2023): Brief structured respiration practices enhance mood. Cell Reports Medicine',
          url: 'https://pmc.ncbi.nlm.nih.gov/articles/PMC9873947/',
        },
        {
          label:
            'Russo et al. (2017): The physiological effects of slow breathing in the healthy human. Breathe',
          url: 'https://pmc.ncbi.nlm.nih.gov/articles/PMC5709795/',
        },
      ],
      disclaimer: t('breathe.care'),
    },
  };
}
