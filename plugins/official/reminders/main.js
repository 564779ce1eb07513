/**
 * Reminds people of a glass of water, and of whatever else they ask for: in the pet's menu, or by telling their pet.
 *
 * @typedef {import('@burrowly/plugin-sdk').PluginSdk} PluginSdk
 *
 * @typedef {object} Reminder
 * @property {string} id
 * @property {string} [text] The glass of water has none: it is offered in other words each time.
 * @property {'once' | 'daily' | 'weekdays' | 'interval'} repeat
 * @property {number} at The first time, in milliseconds since 1970, or the next one of those that are rare.
 * @property {string} [time] On the clock wherever its user is, such as "09:00". Those that come every day have one.
 * @property {number} [doneAt] Their times up to this one are over.
 * @property {number} [minutes] From one time of an interval to the next.
 * @property {boolean} [important] Always comes as a letter.
 */

const minuteMs = 60_000;
const dayMs = 24 * 60 * minuteMs;

/** @type {Reminder} */
const water = { id: 'water', repeat: 'interval', at: 0, minutes: 120 };
const waterLines = 5;

/** As many as the form for forgetting one can list. */
const mostReminders = 24;
const answerMs = 4_000;
/** In minutes. Plugins can't repeat anything more often. */
const leastInterval = 10;

/** @returns {import('@burrowly/plugin-sdk').Plugin} */
export default () => ({ start });

/** @param {PluginSdk} sdk */
async function start(sdk) {
  const { t } = sdk;
  const { sound = 'chime', snoozeMinutes = 10 } = await sdk.config.get();
  const startedAt = Date.now();
  const load = async () => {
    const stored = /** @type {Reminder[]} */ ((await sdk.storage.get('reminders')) ?? [water]);
    // Earlier versions didn't note what they had said.
    return stored.map(reminder =>
      reminder.time ? { ...reminder, doneAt: reminder.doneAt ?? startedAt } : reminder,
    );
  };
  let reminders = await load();

  // Reminding

  /** Until then, nobody wants to be disturbed. */
  let roundEndsAt = 0;
  sdk.bus.subscribe('focus-garden/round', round => {
    roundEndsAt = /** @type {{ endsAt: number }} */ (round).endsAt;
  });

  /** For which of its times each was brought up last. */
  const broughtUp = /** @type {Map<string, number>} */ (new Map());

  /** If it is due, which it may have been since the machine fell asleep or the program ended. @param {Reminder} reminder */
  function bringUp(reminder) {
    const { id, doneAt = 0 } = reminder;
    const at = isOffer(reminder) ? Date.now() : latestTimeOf(reminder);
    if (at > Date.now() || at <= doneAt || broughtUp.get(id) === at) return;
    broughtUp.set(id, at);
    // That may take days.
    remind(reminder, at).catch(sdk.log.warn);
  }

  /** @param {Reminder} reminder @param {number} at */
  async function remind(reminder, at) {
    const text = wordsOf(reminder);
    const isRound = Date.now() < roundEndsAt;
    const comesAsLetter = reminder.important || isRound;
    // Some desktops show none.
    if (reminder.important)
      await sdk.notify.notify({ title: t('letter.waits'), sound: true }).catch(() => {});
    const { isConfirmed, action } = await sdk.ui.remind({
      key: reminder.id,
      text,
      title: t('reminder'),
      icon: reminder.id === water.id ? 'droplet' : 'bell',
      actions: [
        { id: 'done', label: t('done'), style: 'primary', icon: 'check' },
        { id: 'later', label: t('later', { minutes: snoozeMinutes }) },
      ],
      sound: sound ? /** @type {'chime'} */ (sound) : undefined,
      ...(isOffer(reminder)
        ? { as: 'offer', at: isRound ? roundEndsAt + minuteMs : at }
        : { at, ...(comesAsLetter && { as: 'letter' }) }),
    });
    if (action === 'later')
      await remember({ text, repeat: 'once', at: Date.now() + Number(snoozeMinutes) * minuteMs });
    if (isConfirmed) await finish(reminder, at);
  }

  let sips = new Date().getDate();
  /** In one line, whatever was pasted. @param {Reminder} reminder */
  const wordsOf = ({ text = t(`water.${(sips++ % waterLines) + 1}`) }) =>
    text.replace(/[\s\p{Cc}]+/gu, ' ').trim() || t('reminder');

  // Keeping reminders

  /** @param {Reminder} reminder */
  async function arm(reminder) {
    const { id, repeat, time, minutes = 0 } = reminder;
    const run = () => bringUp(reminder);
    if (isOffer(reminder)) return sdk.schedule.every(id, minutes * minuteMs, run);
    const next = time ? nextTimeOf(reminder) : reminder.at;
    await sdk.schedule.at(id, new Date(next).toISOString(), async () => {
      run();
      if (time) await arm(reminder);
    });
    // Where its user has travelled, the time comes sooner. It would leave out what fell into a sleep.
    const days = repeat === 'weekdays' ? { days: [1, 2, 3, 4, 5] } : {};
    if (time) await sdk.schedule.daily(`${id}.daily`, { time, ...days }, run);
  }

  /** What comes one after the other. */
  let lastChange = Promise.resolve();
  /** @param {() => Promise<void>} change */
  function inTurn(change) {
    const done = lastChange.then(change);
    lastChange = done.catch(() => {});
    return done;
  }

  /** Makes the change to what stands there: another computer with the same home may have left it so. @param {(kept: Reminder[]) => Reminder[] | Promise<Reminder[]>} change */
  const keep = change =>
    inTurn(async () => {
      await takeOthers();
      reminders = await change(reminders);
      await sdk.storage.set('reminders', reminders);
      await offerForgetting();
    });

  /** @param {Omit<Reminder, 'id'>} wish */
  async function remember(wish) {
    const reminder = { ...wish, id: `${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8)}` };
    await arm(reminder);
    await keep(kept => [...kept, reminder]);
    return reminder;
  }

  /** @param {string} id */
  async function forget(id) {
    await keep(kept => kept.filter(reminder => reminder.id !== id));
    await disarm(id);
  }

  async function takeOthers() {
    const before = reminders;
    const theirs = await load();
    const texts = new Set(before.map(reminder => JSON.stringify(reminder)));
    const changed = theirs.filter(reminder => !texts.delete(JSON.stringify(reminder)));
    if (changed.length + texts.size === 0) return;
    reminders = theirs.map(reminder =>
      changed.includes(reminder) ? reminder : (before.find(({ id }) => id === reminder.id) ?? reminder),
    );
    // Somebody has answered there.
    for (const reminder of before) if (!reminders.includes(reminder)) await disarm(reminder.id);
    for (const reminder of changed) {
      await arm(reminder);
      if (!isOffer(reminder)) bringUp(reminder);
    }
    await offerForgetting();
  }

  /** @param {string} id */
  async function disarm(id) {
    for (const schedule of [id, `${id}.daily`]) await sdk.schedule.cancel(schedule);
    await sdk.ui.stopReminding(id);
  }

  /** @param {Reminder} reminder @param {number} at */
  async function finish(reminder, at) {
    if (reminder.repeat === 'once') return forget(reminder.id);
    if (isOffer(reminder)) return;
    await keep(async kept => {
      const own = kept.find(({ id }) => id === reminder.id);
      // Somebody has deleted it meanwhile.
      if (!own) return kept;
      if (own.time) own.doneAt = at;
      else {
        own.at = Date.now() + Number(own.minutes) * minuteMs;
        await arm(own);
      }
      return kept;
    });
  }

  /** @param {Wish} wish */
  function add({ text, repeat = 'once', important = false, ...when }) {
    if (reminders.length >= mostReminders) throw new Error(t('full'));
    const at = momentOf(when);
    if (!(at > Date.now())) throw new Error(t('past'));
    const minutes = when.minutes ?? leastInterval;
    if (repeat === 'interval' && minutes < leastInterval) throw new Error(t('often'));
    return remember({
      text,
      repeat,
      at,
      important,
      ...(repeat === 'interval' && { minutes }),
      ...((repeat === 'daily' || repeat === 'weekdays') && { time: clockTimeOf(at), doneAt: Date.now() }),
    });
  }

  // What people see of them

  /** @param {Reminder} reminder */
  function tell({ text = t('water'), repeat, at, time, minutes }) {
    const moment = new Date(time ? momentOf({ time }) : at);
    const isLater = repeat === 'once' && moment.toDateString() !== new Date().toDateString();
    const said = moment.toLocaleString(sdk.locale, {
      timeStyle: 'short',
      // Engines differ in it.
      ...(sdk.locale === 'es-419' && { hourCycle: 'h23' }),
      ...(isLater && { dateStyle: 'medium' }),
    });
    const when = t(`when.${repeat}`, { minutes, time: said });
    return { text, when };
  }

  async function offerForgetting() {
    if (reminders.length === 0) return sdk.commands.unregister('forget');
    const options = reminders.slice(0, mostReminders).map(reminder => {
      const { text, when } = tell(reminder);
      // Lists are narrow, and people look for the words.
      const room = 80 - ` (${when})`.length;
      const words = text.length > room ? `${text.slice(0, room - 1)}…` : text;
      return { value: reminder.id, label: `${words} (${when})` };
    });
    await sdk.commands.register(
      {
        id: 'forget',
        title: '$t:forget',
        form: {
          fields: [{ id: 'id', type: 'select', label: '$t:forget.which', required: true, options }],
          submitLabel: '$t:forget.submit',
        },
      },
      ({ id }) => forget(id),
    );
  }

  await sdk.commands.register(
    {
      id: 'add',
      title: '$t:add',
      priority: 1,
      form: {
        fields: [
          { id: 'text', type: 'text', label: '$t:add.text', required: true, maxLength: 140 },
          { id: 'minutes', type: 'number', label: '$t:add.minutes', default: 30, min: 1, max: 10_080 },
          { id: 'time', type: 'time', label: '$t:add.time' },
          { id: 'date', type: 'date', label: '$t:add.date' },
          {
            id: 'repeat',
            type: 'select',
            label: '$t:add.repeat',
            default: 'once',
            options: ['once', 'daily', 'weekdays', 'interval'].map(value => ({
              value,
              label: `$t:add.repeat.${value}`,
            })),
          },
          { id: 'important', type: 'boolean', label: '$t:add.important' },
        ],
        submitLabel: '$t:add.submit',
      },
    },
    async wish => {
      const { when } = tell(await add(/** @type {Wish} */ (wish)));
      // A bubble would bring back a pet that its user has hidden.
      const pet = await sdk.pet.getState().catch(() => undefined);
      if (!pet?.visible || pet.currentAnimation === 'paused') return;
      const noted = await sdk.ui.bubble({ text: t('noted', { when }), durationMs: answerMs });
      // It may have to wait, and nobody needs it later.
      setTimeout(() => noted.dismiss().catch(() => {}), answerMs);
    },
  );

  // What the assistant can do with them. People read the descriptions while it does.

  await sdk.assistant.registerCapability(
    {
      id: 'add',
      description: 'Sets a reminder, once or again and again',
      inputSchema: wishSchema,
    },
    async (/** @type {Wish} */ wish) => ({ reminder: tell(await add(wish)) }),
  );
  await sdk.assistant.registerCapability(
    {
      id: 'list',
      description: 'Looks up the reminders that are still to come',
      inputSchema: { type: 'object', properties: {} },
    },
    () => ({ reminders: reminders.map(reminder => ({ id: reminder.id, ...tell(reminder) })) }),
  );
  await sdk.assistant.registerCapability(
    {
      id: 'delete',
      description: 'Deletes a reminder',
      inputSchema: {
        type: 'object',
        required: ['id'],
        properties: { id: { type: 'string', description: 'As the list of reminders tells it' } },
      },
    },
    async (/** @type {{ id: string }} */ { id }) => {
      const reminder = reminders.find(other => other.id === id);
      if (!reminder) throw new Error(t('unknown'));
      await forget(id);
      return { deleted: tell(reminder) };
    },
  );

  for (const reminder of reminders) {
    await arm(reminder);
    if (!isOffer(reminder)) bringUp(reminder);
  }
  await offerForgetting();
  // What changes here is told, too, and is the same.
  await sdk.storage.subscribe('reminders', () => inTurn(takeOthers));
}

/**
 * A new reminder as people and models ask for it.
 *
 * @typedef {When & Pick<Reminder, 'important'> & { text: string, repeat?: Reminder['repeat'] }} Wish
 * @typedef {{ minutes?: number, time?: string, date?: string }} When
 */
const wishSchema = {
  type: 'object',
  required: ['text'],
  properties: {
    text: {
      type: 'string',
      minLength: 1,
      maxLength: 140,
      description: 'What to be reminded of, in a few words of the user’s own language, such as "Stretch"',
    },
    minutes: {
      type: 'integer',
      minimum: 1,
      maximum: 10_080,
      description:
        'Minutes from now, unless there is a time. For repeat "interval" also from one to the next, at least 10',
    },
    time: {
      type: 'string',
      description: 'Local time of day, such as "16:30"; the next one if there is no date',
    },
    date: { type: 'string', description: 'The day of that time, such as "2027-01-31"' },
    repeat: {
      type: 'string',
      enum: ['once', 'daily', 'weekdays', 'interval'],
      description: 'Once when left out. Daily and weekdays come at the time, interval every so many minutes',
    },
    important: { type: 'boolean', description: 'Comes as a letter that stays until somebody takes it' },
  },
};

/**
 * It comes again soon enough. Longer intervals are promises: people switch their machine off before one is over.
 *
 * @param {Reminder} reminder
 */
const isOffer = ({ repeat, minutes = 0 }) => repeat === 'interval' && minutes * minuteMs < dayMs;

/** @param {Reminder} reminder */
const latestTimeOf = reminder => (reminder.time ? findTime(reminder, -1) : reminder.at);
/** @param {Reminder} reminder */
const nextTimeOf = reminder => findTime(reminder, 1);

/** Of one that comes every day: from now on forwards, or backwards. @param {Reminder} reminder @param {1 | -1} step */
function findTime({ repeat, time = '' }, step) {
  const now = new Date();
  const [hours = 0, minutes = 0] = time.split(':').map(Number);
  const moment = new Date(now);
  moment.setHours(hours, minutes, 0, 0);
  const isOver = () => (step > 0 ? moment <= now : moment > now);
  const isFree = () => repeat === 'weekdays' && [0, 6].includes(moment.getDay());
  while (isOver() || isFree()) {
    moment.setDate(moment.getDate() + step);
    moment.setHours(hours, minutes, 0, 0);
  }
  return moment.getTime();
}

/** @param {number} at */
const clockTimeOf = at => new Date(at).toTimeString().slice(0, 5);

/** @param {When} when */
function momentOf({ minutes = 0, time, date }) {
  if (!time && !date) return Date.now() + minutes * minuteMs;
  const now = new Date();
  const today = `${now.getFullYear()}-${`${now.getMonth() + 1}`.padStart(2, '0')}-${`${now.getDate()}`.padStart(2, '0')}`;
  const moment = new Date(`${date || today}T${(time || '09:00').padStart(5, '0')}`);
  // Its next time is tomorrow.
  if (!date && moment <= now) moment.setDate(moment.getDate() + 1);
  return moment.getTime();
}
