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
 * @property {string} [scene]
 * @property {boolean} [silent] Without the sounds that begin a breath.
 */

/**
 * In the order of the pet's menu. Each is named by the text of its id.
 *
 * @type {Record<string, { icon: Icon, describe(sdk: PluginSdk, remembered: Remembered): Session }>}
 */
const practices = {
  breathe: { icon: 'wind', describe: describeBreathing },
  relax: { icon: 'person-standing', describe: describeRelaxing },
  notice: { icon: 'eye', describe: describeNoticing },
  sounds: { icon: 'waves', describe: describeSounds },
};

/** @returns {import('@burrowly/plugin-sdk').Plugin} */
export default () => ({ start });

/** @param {PluginSdk} sdk */
async function start(sdk) {
  const { t } = sdk;
  const remembered = /** @type {Remembered} */ ((await sdk.storage.get('remembered')) ?? {});

  /** @param {string} id */
  async function open(id) {
    const described = practices[id]?.describe(sdk, remembered);
    if (!described) return;
    const choices = Object.entries(practices).map(([id, { icon }]) => ({ id, name: t(id), icon }));
    const common = { subtitle: t(`${id}.subtitle`), practices: choices, practiceId: id };
    const session = await sdk.ui.session({ countdownSeconds: 3, ...described, ...common });
    session.onEvent(async event => {
      if (event.type === 'practiceSelected') await open(event.practiceId);
      if (event.type === 'patternChanged')
        await remember(id === 'sounds' ? { scene: event.patternId } : { pattern: event.patternId });
      if (event.type === 'audioToggled') await remember({ silent: !event.enabled });
    });
  }

  /** @param {Remembered} choice */
  const remember = choice => sdk.storage.set('remembered', Object.assign(remembered, choice));

  for (const id of Object.keys(practices))
    await sdk.commands.register({ id, title: `$t:${id}` }, () => open(id));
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

/** Groups of muscles, from the hands that have typed to the feet. */
const muscles = ['hands', 'shoulders', 'face', 'legs'];

/**
 * @param {PluginSdk} sdk
 * @returns {Session}
 */
function describeRelaxing({ t }) {
  return {
    kind: 'pmr',
    title: t('relax'),
    steps: muscles.map(id => ({
      id,
      name: t(id),
      tenseSeconds: 5,
      releaseSeconds: 12,
      tenseLabel: t('relax.tense'),
      releaseLabel: t('relax.release'),
      tenseCue: t(`${id}.tense`),
      releaseCue: t(`${id}.release`),
    })),
    info: {
      intro: t('relax.intro'),
      sections: [{ heading: t('breathe.why'), body: t('relax.why.text') }],
      disclaimer: t('relax.care'),
    },
  };
}

/** @type {[id: string, icon: Icon][]} */
const senses = [
  ['see', 'eye'],
  ['hear', 'ear'],
  ['move', 'hand'],
];

/**
 * @param {PluginSdk} sdk
 * @returns {Session}
 */
function describeNoticing({ t }) {
  return {
    kind: 'grounding',
    title: t('notice'),
    steps: senses.map(([id, icon]) => ({
      id,
      icon,
      label: t(id),
      title: t(id),
      prompt: t(`${id}.prompt`),
      items: [1, 2, 3].map(item => ({ text: t(`${id}.${item}`) })),
    })),
    info: {
      intro: t('notice.intro'),
      sections: [{ heading: t('breathe.why'), body: t('notice.why.text') }],
    },
  };
}

/** They come with the program, which knows them by these addresses. */
const sounds = 'https://catalog.burrowly.example/sounds';

/** How loud each sound is there. */
const scenes = {
  rain: { rain: 0.8 },
  shore: { shore: 0.8 },
  both: { rain: 0.4, shore: 0.7 },
};

/**
 * @param {PluginSdk} sdk
 * @param {Remembered} remembered
 * @returns {Session}
 */
function describeSounds({ t }, { scene = 'rain' }) {
  return {
    kind: 'soundscape',
    title: t('sounds'),
    countdownSeconds: 0,
    scenes: Object.entries(scenes).map(([id, volumes]) => ({
      id,
      title: t(id),
      subtitle: t(`${id}.about`),
      layers: Object.entries(volumes).map(([name, volume]) => ({
        files: [`${sounds}/${name}.ogg`],
        volume,
        loop: true,
        fadeIn: 2,
      })),
    })),
    sceneId: scene,
  };
}
