/**
 * Keeps texts that people drop on the pet or have copied, finds them again, and gives them back.
 *
 * @typedef {import('@burrowly/plugin-sdk').PluginSdk} PluginSdk
 *
 * @typedef {{ name?: string, text: string }} Thing Only files have a name.
 *
 * @typedef {object} Wish What somebody wants in the panel.
 * @property {string} [find]
 * @property {string} [copy] The id of a thing, as in the others.
 * @property {string} [save]
 * @property {string} [remove]
 */

const mostBytes = 5 * 1024 * 1024;
/** More would be no list for people, and no message for a panel. */
const mostFound = 50;
const previewLength = 160;
const answerMs = 4_000;

/** @returns {import('@burrowly/plugin-sdk').Plugin} */
export default () => ({ start });

/** @param {PluginSdk} sdk */
async function start(sdk) {
  const { t } = sdk;
  /** By the time at which each came in. */
  let things = await load();

  async function load() {
    const ids = await sdk.storage.keys();
    const stored = /** @type {Thing[]} */ (await Promise.all(ids.map(id => sdk.storage.get(id))));
    return new Map(stored.map((thing, at) => [`${ids[at]}`, thing]));
  }

  /** @type {import('@burrowly/plugin-sdk').PluginSdkPanelHandle | undefined} */
  let panel;
  /** What somebody looks for there. */
  let wanted = '';

  // In

  sdk.events.on('pet:drop', async drop => {
    if (drop.kind === 'text') return answer([await keep({ text: drop.text })]);
    const answers = [];
    // They can be read for ten minutes only.
    for (const { name, sizeBytes, readText } of drop.files) {
      const text = sizeBytes > mostBytes ? undefined : await readText().catch(() => '');
      answers.push(text === undefined ? 'full' : await keep({ name, text }));
    }
    await answer(answers);
  });
  await sdk.commands.register({ id: 'keep', title: '$t:keep' }, async () =>
    answer([await keep({ text: await sdk.system.readClipboardText() })]),
  );

  /** Tells how that went. @param {Thing} thing */
  async function keep(thing) {
    const isText = thing.text.trim() !== '' && !thing.text.includes('\0');
    if (!isText) return 'onlyText';
    let time = Date.now();
    while (things.has(`${time}`)) time++;
    try {
      await sdk.storage.set(`${time}`, thing);
    } catch (error) {
      // The home may lie on a server that can't be reached.
      return /quota/.test(`${error}`) ? 'full' : 'away';
    }
    for (const [id, { text }] of things) if (text === thing.text) await remove(id);
    things.set(`${time}`, thing);
    return 'kept';
  }

  /** What went wrong is worth more words than what went well. @param {string[]} answers */
  async function answer(answers) {
    // There may be quiet hours.
    if (answers.includes('kept')) await sdk.audio.play('nom').catch(() => {});
    await say(answers.find(one => one !== 'kept') ?? 'kept');
    await show();
  }

  /** Not pinned: during a focus round, its time has that place. @param {string} key */
  const say = key => sdk.ui.bubble({ text: t(key), durationMs: answerMs });

  /** @param {string} id */
  async function remove(id) {
    things.delete(id);
    await sdk.storage.delete(id);
  }

  // Out

  await sdk.commands.register({ id: 'open', title: '$t:open', priority: 1 }, async () => {
    await panel?.close();
    wanted = '';
    // Another computer with the same home may have kept something, too.
    things = await load();
    panel = await sdk.ui.panel({ panel: 'pocket', title: t('name'), width: 400, height: 580 });
    panel.onMessage(wish => fulfil(/** @type {Wish} */ (wish)));
    await show();
  });

  /** @param {Wish} wish */
  async function fulfil({ find, copy, save, remove: unwanted }) {
    const { name = t('file'), text = '' } = things.get(copy ?? save ?? '') ?? {};
    if (copy) await sdk.system.writeClipboardText(text);
    if (save) await sdk.files.save({ suggestedName: name, data: text }).catch(() => say('notSaved'));
    if (unwanted) await remove(unwanted);
    wanted = find ?? wanted;
    if (find !== undefined || unwanted) await show();
  }

  async function show() {
    const words = wanted.toLowerCase().split(/\s+/);
    const found = [...things].filter(([, { name = '', text }]) => {
      const all = `${name}\n${text}`.toLowerCase();
      return words.every(word => all.includes(word));
    });
    const list = found
      .reverse()
      .slice(0, mostFound)
      .map(([id, { name, text }]) => ({ id, name, preview: previewOf(text, words[0] ?? '') }));
    const keys = ['find', 'copy', 'copied', 'save', 'remove', 'empty', 'nothing'];
    const texts = Object.fromEntries(keys.map(key => [key, t(`panel.${key}`)]));
    await panel?.postMessage({ list, isEmpty: things.size === 0, texts, locale: sdk.locale }).catch(() => {
      // Its window has been closed.
      panel = undefined;
    });
  }
}

/** The beginning, or where the word stands. @param {string} text @param {string} word */
function previewOf(text, word) {
  const at = text.toLowerCase().indexOf(word);
  const from = at < 60 ? 0 : at - 20;
  return `${from ? '…' : ''}${text.slice(from, from + previewLength).trim()}`;
}
