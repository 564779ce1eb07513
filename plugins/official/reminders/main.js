/**
 * Reminds people of a glass of water, and of whatever else they ask for: in the pet's menu, or by telling their pet.
 *
 * The pet speaks when somebody is there to hear it, no agent has news, and nobody is in a focus round. What can't wait for
 * such a moment comes as a letter.
 *
 * @typedef {import('@burrowly/plugin-sdk').PluginSdk} PluginSdk
 *
 * @typedef {object} Reminder
 * @property {string} id
 * @property {string} [text] The glass of water has none: it is offered in other words each time.
 * @property {'once' | 'daily' | 'weekdays' | 'interval'} repeat
 * @property {number} at The first time, in milliseconds since 1970, or the next one of those that are rare.
 * @property {string} [time] On the clock wherever its user is, such as "09:00". Those that come every day have one.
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
/** What has its time doesn't wait longer for the pet. */
const patienceMs = minuteMs;
const bubbleMs = 2 * minuteMs;
const answerMs = 4_000;
/** Whoever has seen a bubble for so long has read it. */
const readingMs = 20_000;
/** An agent's words stay on the pet for so long at most. */
const newsMs = 12_000;

/** @returns {import('@burrowly/plugin-sdk').Plugin} */
export default () => ({ start });

/** @param {PluginSdk} sdk */
async function start(sdk) {
  const { t } = sdk;
  const { sound = 'chime', snoozeMinutes = 10 } = await sdk.config.get();
  let reminders = /** @type {Reminder[]} */ ((await sdk.storage.get('reminders')) ?? [water]);

  // When the pet may speak

  let isAway = false;
  /** Until when it had better not. */
  const quiet = { round: 0, news: 0, bubble: 0 };
  /** @type {import('@burrowly/plugin-sdk').PluginBubbleHandle | undefined} */
  let bubble;

  async function mayPetSpeak() {
    if (isAway || Date.now() < Math.max(...Object.values(quiet))) return false;
    // A bubble would bring back a pet that its user has hidden.
    const pet = await sdk.pet.getState().catch(() => undefined);
    return pet?.visible === true && pet.currentAnimation !== 'paused';
  }

  sdk.events.on('idle:enter', () => {
    isAway = true;
  });
  sdk.events.on('idle:exit', () => {
    isAway = false;
  });
  sdk.bus.subscribe('focus-garden/round', round => {
    quiet.round = /** @type {{ endsAt: number }} */ (round).endsAt;
  });
  sdk.events.on('agent:activity', () => {
    quiet.news = Date.now() + newsMs;
    // It hides what the agent says.
    void bubble?.dismiss();
  });

  // Reminding

  /** Those whose time has come, and since when. */
  const due = /** @type {Map<Reminder, number>} */ (new Map());

  /** The others come again soon enough. @param {Reminder} reminder */
  const hasItsTime = reminder => reminder.repeat !== 'interval' || isRare(reminder);

  /** @param {Reminder} reminder */
  async function comeUp(reminder) {
    if (!due.has(reminder)) due.set(reminder, Date.now());
    await seizeMoment();
  }

  async function seizeMoment() {
    for (const [reminder, since] of due) {
      const { important } = reminder;
      const maySpeak = !important && (await mayPetSpeak());
      const isLate = hasItsTime(reminder) && Date.now() - since >= patienceMs;
      if (!maySpeak && !important && !isLate) continue;
      due.delete(reminder);
      await (maySpeak ? say(reminder) : write(reminder));
    }
    if (due.size > 0) await sdk.schedule.once('moment', 10_000, seizeMoment);
  }

  /** @param {Reminder} reminder */
  async function say(reminder) {
    const text = wordsOf(reminder);
    const saidAt = Date.now();
    quiet.bubble = saidAt + bubbleMs;
    try {
      bubble = await sdk.ui.bubble({
        text,
        indicator: { label: t('reminder'), icon: reminder.id === water.id ? 'droplet' : 'bell' },
        durationMs: bubbleMs,
        actions: [
          { id: 'done', label: t('done'), style: 'primary', icon: 'check' },
          { id: 'later', label: t('later', { minutes: snoozeMinutes }) },
        ],
      });
    } catch {
      // Others could read a bubble over a shoulder, so it takes no addresses, and no words such as "password".
      quiet.bubble = 0;
      return write(reminder);
    }
    bubble.onAction(async action => {
      const at = Date.now() + Number(snoozeMinutes) * minuteMs;
      if (action === 'later') await remember({ text, repeat: 'once', at });
    });
    bubble.onDismiss(async reason => {
      quiet.bubble = 0;
      bubble = undefined;
      const isUnread = reason !== 'click' && Date.now() - saidAt < readingMs;
      await (isUnread && hasItsTime(reminder) ? write(reminder) : finish(reminder));
    });
    // There may be quiet hours.
    if (sound) await sdk.audio.play(/** @type {'chime'} */ (sound)).catch(() => {});
  }

  /** @param {Reminder} reminder */
  async function write(reminder) {
    const words = wordsOf(reminder);
    // A title has one line.
    const [title, detail] = words.length < 30 ? [words, t('letter')] : [t('letter'), words];
    try {
      const letter = await sdk.ui.delivery({
        key: reminder.id,
        courier: sdk.assets.sprite('robin'),
        title,
        detail,
        expiresAt: Date.now() + dayMs,
      });
      // If nobody takes it before the program ends, it comes again.
      letter.onDismiss(() => finish(reminder));
    } catch (error) {
      // So many are waiting that no more can come.
      sdk.log.warn(error);
    }
    // Some desktops show none.
    if (reminder.important)
      await sdk.notify.notify({ title: t('letter.waits'), sound: true }).catch(() => {});
  }

  let sips = new Date().getDate();
  /** @param {Reminder} reminder */
  const wordsOf = ({ text }) => text ?? t(`water.${(sips++ % waterLines) + 1}`);

  // Keeping reminders

  /** @param {Reminder} reminder */
  function arm(reminder) {
    const { id, repeat, at, time = clockTimeOf(at), minutes = 0 } = reminder;
    const run = () => comeUp(reminder);
    if (repeat === 'once' || isRare(reminder)) return sdk.schedule.at(id, new Date(at).toISOString(), run);
    if (repeat === 'interval') return sdk.schedule.every(id, minutes * minuteMs, run);
    return sdk.schedule.daily(id, { time, ...(repeat === 'weekdays' && { days: [1, 2, 3, 4, 5] }) }, run);
  }

  /** @param {Reminder[]} changed */
  async function keep(changed) {
    reminders = changed;
    await sdk.storage.set('reminders', reminders);
    await offerForgetting();
  }

  /** @param {Omit<Reminder, 'id'>} wish */
  async function remember(wish) {
    if (reminders.length >= mostReminders) throw new Error(t('full'));
    const reminder = { ...wish, id: `${Date.now().toString(36)}-${reminders.length}` };
    await arm(reminder);
    await keep([...reminders, reminder]);
    return reminder;
  }

  /** @param {string} id */
  async function forget(id) {
    await sdk.schedule.cancel(id);
    for (const reminder of due.keys()) if (reminder.id === id) due.delete(reminder);
    await keep(reminders.filter(reminder => reminder.id !== id));
  }

  /** @param {Reminder} reminder */
  async function finish(reminder) {
    if (reminder.repeat === 'once') return forget(reminder.id);
    // Somebody may have deleted it meanwhile.
    if (!isRare(reminder) || !reminders.includes(reminder)) return;
    reminder.at = Date.now() + Number(reminder.minutes) * minuteMs;
    await arm(reminder);
    await keep(reminders);
  }

  /** @param {Wish} wish */
  function add({ text, repeat = 'once', important = false, ...when }) {
    const at = momentOf(when);
    if (!(at > Date.now())) throw new Error(t('past'));
    // Nobody wants to hear of it more often.
    const minutes = Math.max(when.minutes ?? 0, 10);
    return remember({
      text,
      repeat,
      at,
      important,
      ...(repeat === 'interval' && { minutes }),
      ...((repeat === 'daily' || repeat === 'weekdays') && { time: clockTimeOf(at) }),
    });
  }

  // What people see of them

  /** @param {Reminder} reminder */
  function tell({ text = t('water'), repeat, at, time, minutes }) {
    const moment = new Date(time ? momentOf({ time }) : at);
    const isLater = repeat === 'once' && moment.toDateString() !== new Date().toDateString();
    const said = moment.toLocaleString(sdk.locale, {
      timeStyle: 'short',
      ...(isLater && { dateStyle: 'medium' }),
    });
    const when = t(`when.${repeat}`, { minutes, time: said });
    return { text, when };
  }

  async function offerForgetting() {
    if (reminders.length === 0) return sdk.commands.unregister('forget');
    const options = reminders.map(reminder => {
      const { text, when } = tell(reminder);
      return { value: reminder.id, label: `${when}: ${text}`.slice(0, 80) };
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
      if (await mayPetSpeak()) await sdk.ui.bubble({ text: t('noted', { when }), durationMs: answerMs });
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

  for (const reminder of reminders) await arm(reminder);
  await offerForgetting();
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

/** People switch their machine off before such an interval is over. @param {Reminder} reminder */
const isRare = ({ repeat, minutes = 0 }) => repeat === 'interval' && minutes * minuteMs >= dayMs;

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
