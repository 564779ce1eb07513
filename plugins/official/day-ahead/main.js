/**
 * Tells of the next appointment in a Google calendar shortly before it begins, with a button that leads to its meeting.
 *
 * What it knows of the calendar is kept as a secret, so it is there without a network, too.
 *
 * @typedef {import('@burrowly/plugin-sdk').PluginSdk} PluginSdk
 *
 * @typedef {object} Appointment
 * @property {string} title
 * @property {number} start In milliseconds since 1970, as `end` is.
 * @property {number} end
 * @property {string} [meeting] Where people meet, if that is on the web.
 * @property {boolean} [isHeard] Somebody has been told of it, and has said so.
 */

const minuteMs = 60_000;
const dayMs = 24 * 60 * minuteMs;

/** @type {Parameters<import('@burrowly/plugin-sdk').Auth['oauth']>[0]['scopes']} */
const scopes = ['https://www.googleapis.com/auth/calendar.events.readonly'];
const calendar = 'https://www.googleapis.com/calendar/v3/calendars/primary/events';
const fields =
  'items(summary,start,end,eventType,hangoutLink,location,conferenceData(entryPoints(entryPointType,uri)),attendees(self,responseStatus))';

const lookEveryMs = 10 * minuteMs;
/** So long after its beginning, people have found their way to a meeting or don't go there any more. */
const lateMs = 10 * minuteMs;
/** Who hasn't been told of it by then hasn't been there all day. */
const longestLateMs = 12 * 60 * minuteMs;
const bubbleMs = 2 * minuteMs;
/** Whoever hasn't signed in by now has closed the page long ago, and needs no word about it. */
const patienceMs = 4 * minuteMs;
/** As many as surely fit into a secret. */
const mostAppointments = 12;

/** @returns {import('@burrowly/plugin-sdk').Plugin} */
export default () => ({ start });

/** @param {PluginSdk} sdk */
async function start(sdk) {
  const { t } = sdk;
  const config = await sdk.config.get();
  const [clientId, clientSecret] = [config.clientId, config.clientSecret].map(text => `${text ?? ''}`.trim());
  const leadMs = Number(config.minutesBefore ?? 5) * minuteMs;

  let isSignedIn = await sdk.secrets.has('day');
  const kept = JSON.parse((await sdk.secrets.get('day')) ?? '{}');
  let appointments = /** @type {Appointment[]} */ (kept.appointments ?? []);
  const keep = () => sdk.secrets.set('day', JSON.stringify({ appointments }));

  // The account

  /** @type {{ accessToken: string, expiresAt?: number } | undefined} */
  let token;
  /** @type {Promise<unknown> | undefined} */
  let signingIn;

  async function signIn() {
    if (!clientId || !clientSecret) return say(t('needsClient'));
    // Whoever asks again has lost the page.
    signingIn = undefined;
    await sdk.auth.signOut('google');
    // A double click.
    if (signingIn) return;
    const asked = sdk.auth.oauth({ provider: 'google', clientId, clientSecret, scopes });
    const askedAt = Date.now();
    signingIn = asked;
    await showStatus();
    // It takes longer than a command may.
    asked
      .then(welcome, async () => {
        if (signingIn !== asked) return;
        signingIn = undefined;
        await showStatus();
        if (Date.now() - askedAt < patienceMs) await say(t('signInFailed'));
      })
      .catch(sdk.log.warn);
  }

  /** @param {NonNullable<typeof token>} given */
  async function welcome(given) {
    signingIn = undefined;
    token = given;
    isSignedIn = true;
    await keep();
    await offerCommands();
    await tellNext();
    // Whoever signs in during a meeting knows of it.
    for (const appointment of appointments) appointment.isHeard = appointment.start <= Date.now();
    await follow();
  }

  async function signOut() {
    isSignedIn = false;
    token = undefined;
    appointments = [];
    for (const key of asked.values()) await sdk.ui.stopReminding(key);
    await sdk.auth.signOut('google');
    await sdk.secrets.delete('day');
    await sdk.schedule.cancel('next');
    await offerCommands();
    await showStatus();
  }

  // The calendar

  /** Without a network, what is known stays. */
  let isOffline = false;

  async function look() {
    try {
      const known = appointments;
      const found = (await fetchAppointments()).map(({ title, start, ...rest }) =>
        Object.assign(
          known.find(other => other.title === title && other.start === start) ?? { title, start },
          rest,
        ),
      );
      // The calendar no longer tells of those that are over, but people shall still hear of them.
      appointments = [...known.filter(one => asked.has(one) && !found.includes(one)), ...found];
      isOffline = false;
      if (isSignedIn) await keep();
    } catch (error) {
      sdk.log.info('The calendar stays as it was.', error);
      isOffline = true;
      if (/** @type {{ code?: string }} */ (error).code !== 'invalid_grant') return;
      await signOut();
      await say(t('signInAgain'));
    }
  }

  async function fetchAppointments() {
    if (!token || Number(token.expiresAt) < Date.now() + minuteMs) token = await sdk.auth.refresh('google');
    const query = new URLSearchParams({
      singleEvents: 'true',
      orderBy: 'startTime',
      timeMin: new Date().toISOString(),
      timeMax: new Date(Date.now() + 7 * dayMs).toISOString(),
      maxResults: '50',
      fields,
    });
    const { ok, status, json } = await sdk.net.fetch(`${calendar}?${query}`, {
      headers: { authorization: `Bearer ${token.accessToken}` },
    });
    if (status === 401) token = undefined;
    if (!ok) throw new Error(`The calendar answered ${status}.`);
    const { items = [] } = /** @type {{ items?: CalendarEvent[] }} */ (json);
    return items.filter(isAppointment).map(readAppointment).slice(0, mostAppointments);
  }

  // Telling of it

  /** Those that people are being told of, with the key of each. */
  const asked = /** @type {Map<Appointment, string>} */ (new Map());
  let count = 0;

  /** Looks what has changed, and tells of what begins soon. */
  async function follow() {
    if (!isSignedIn) return;
    // What began while the machine slept may be over, and gone from the calendar's answer.
    tellOfDue();
    await look();
    await showStatus();
    tellOfDue();
    const next = appointments.find(({ start }) => start - leadMs > Date.now());
    if (next) await sdk.schedule.at('next', new Date(next.start - leadMs).toISOString(), follow);
  }

  function tellOfDue() {
    for (const appointment of appointments) {
      const { start, isHeard } = appointment;
      const isDue = start - leadMs <= Date.now() && start > Date.now() - longestLateMs;
      if (!isDue || isHeard || asked.has(appointment)) continue;
      const key = `${++count}`;
      asked.set(appointment, key);
      // That may take days.
      remindOf(appointment, key).catch(sdk.log.warn);
    }
  }

  /** @param {Appointment} appointment @param {string} key */
  async function remindOf(appointment, key) {
    const { title, start, meeting } = appointment;
    const { isConfirmed, action } = await sdk.ui.remind({
      key,
      title: timeOf(start),
      text: title || t('appointment'),
      discreet: t('appointment'),
      icon: 'timer',
      actions: [
        ...(meeting ? [/** @type {const} */ ({ id: 'join', label: t('join'), style: 'primary' })] : []),
        { id: 'seen', label: t('seen') },
      ],
    });
    if (action === 'join') sdk.system.openExternal(`${meeting}`).catch(sdk.log.warn);
    asked.delete(appointment);
    if (!isConfirmed) return;
    appointment.isHeard = true;
    await keep();
  }

  /** @type {import('@burrowly/plugin-sdk').PluginBubbleHandle | undefined} */
  let latest;

  /**
   * Right away, since somebody has asked.
   *
   * @param {string | import('@burrowly/plugin-sdk').PluginBubbleSpec} bubble
   */
  async function say(bubble) {
    await latest?.dismiss();
    latest = await sdk.ui.bubble({
      priority: 'high',
      ...(typeof bubble === 'string' ? { text: bubble } : bubble),
    });
    return latest;
  }

  /** @param {Appointment} appointment */
  async function tell({ title, start, meeting }) {
    /** @param {string} words */
    const sayWith = words =>
      say({
        markdown: `**${words}**\n${timeOf(start)}`,
        durationMs: bubbleMs,
        dismissOn: ['click'],
        ...(meeting && { actions: [{ id: 'join', label: t('join'), style: 'primary' }] }),
      });
    // Others could read a bubble over a shoulder, so it takes no addresses, and no words such as "password".
    latest = await sayWith(title || t('appointment')).catch(() => sayWith(t('appointment')));
    latest.onAction(() => sdk.system.openExternal(`${meeting}`).catch(sdk.log.warn));
  }

  const findNext = () => appointments.find(({ start }) => start > Date.now() - lateMs);

  async function tellNext() {
    await look();
    const next = findNext();
    if (next) await tell(next);
    else if (isSignedIn) await say(nothingNext());
  }

  const nothingNext = () => t(isOffline ? 'offline' : 'free');

  /** In a sentence of the model's, where there is one that may speak. */
  async function tellDay() {
    try {
      // Refused while the pet may say nothing of a model's. Then no model hears of the day either.
      await say({ text: t('looking'), dynamic: true, durationMs: minuteMs });
    } catch {
      return tellNext();
    }
    await look();
    const today = new Date().toDateString();
    const lines = appointments
      .filter(({ start, end }) => new Date(start).toDateString() === today && end > Date.now())
      .map(({ title, start, end }) => `${timeOf(start)}–${timeOf(end)} ${title}`);
    try {
      const { text } = await sdk.ai.complete({
        system: `You are a small pet that lives on the user's desktop. Tell them in one short, warm sentence what the rest of their day is like. It is ${timeOf(Date.now())}. Answer in the language "${sdk.locale}", without markup.`,
        messages: [{ role: 'user', content: lines.join('\n') || 'No appointments' }],
        maxTokens: 400,
      });
      await say({ text, dynamic: true, durationMs: bubbleMs });
    } catch {
      await tellNext();
    }
  }

  /** @param {number} time */
  const timeOf = time =>
    new Date(time).toLocaleString(sdk.locale, {
      hour: 'numeric',
      minute: '2-digit',
      // Engines differ in it.
      ...(sdk.locale === 'es-419' && { hourCycle: 'h23' }),
      ...(new Date(time).toDateString() !== new Date().toDateString() && { weekday: 'long' }),
    });

  function showStatus() {
    const next = findNext();
    if (!clientId || !clientSecret) return sdk.status.set(t('needsClient'));
    if (signingIn) return sdk.status.set(t('waiting'));
    if (!isSignedIn) return sdk.status.set(t('signedOut'));
    return sdk.status.set(next ? `${timeOf(next.start)}: ${next.title || t('appointment')}` : nothingNext());
  }

  async function offerCommands() {
    const commands = /** @type {const} */ ([
      ['next', tellNext, true],
      ['day', tellDay, true],
      ['signOut', signOut, true],
      ['signIn', signIn, false],
    ]);
    for (const [id, run, isForMembers] of commands)
      await (isForMembers === isSignedIn
        ? sdk.commands.register({ id, title: `$t:${id}`, timeoutMs: minuteMs }, run)
        : sdk.commands.unregister(id));
  }

  sdk.events.on('online', follow);
  await offerCommands();
  await showStatus();
  await sdk.schedule.every('look', lookEveryMs, follow);
  // Its user needn't wait for the network.
  await sdk.schedule.once('next', 1, follow);
}

/**
 * As far as it is asked for.
 *
 * @typedef {object} CalendarEvent
 * @property {string} [summary]
 * @property {{ dateTime?: string }} start Whole days have no time.
 * @property {{ dateTime?: string }} end
 * @property {string} [eventType]
 * @property {string} [hangoutLink]
 * @property {string} [location]
 * @property {{ entryPoints?: { entryPointType: string, uri: string }[] }} [conferenceData]
 * @property {{ self?: boolean, responseStatus?: string }[]} [attendees]
 */

/** These stand in a calendar for others to see. */
const notices = ['workingLocation', 'outOfOffice', 'focusTime'];

/** @param {CalendarEvent} event */
const isAppointment = ({ start, eventType = '', attendees = [] }) =>
  start.dateTime !== undefined &&
  !notices.includes(eventType) &&
  !attendees.some(({ self, responseStatus }) => self && responseStatus === 'declined');

/**
 * @param {CalendarEvent} event
 * @returns {Appointment}
 */
function readAppointment({ summary = '', start, end, hangoutLink, location = '', conferenceData }) {
  const video = conferenceData?.entryPoints?.find(({ entryPointType }) => entryPointType === 'video');
  return {
    // In a bubble, these would change how the words look.
    title: summary
      .replace(/[*`\s]+/g, ' ')
      .trim()
      .slice(0, 80),
    start: Date.parse(`${start.dateTime}`),
    end: Date.parse(`${end.dateTime}`),
    meeting: hangoutLink ?? video?.uri ?? /https:\/\/\S+/.exec(location)?.[0],
  };
}
