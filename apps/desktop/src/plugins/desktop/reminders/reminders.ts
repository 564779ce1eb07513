/**
 * Words that plugins have promised to say. Only a click proves that somebody has read them: until then the pet says them, or
 * a courier keeps them, and neither before their time nor both at once. Where there is something to choose, whoever clicks the
 * courier hears it from the pet, which has the buttons. The list of letters has them, too.
 */
import { join } from 'node:path';
import type { PluginEvents, PluginReminderAnswer } from '@burrowly/plugin-sdk';
import { hoursIn } from '../../../../protocol/locales';
import type { DefaultPet } from '../../../default-pet';
import { getActiveLocaleLang, t } from '../../../i18n';
import type { Log } from '../../../log';
import { areaOf, overlap, samePoint } from '../../../motion';
import type { BubbleHandle, PluginBubbleDescriptor } from '../../../pet-window';
import { createWatch, type Platform, type Point, type Rect } from '../../../platform';
import type {
  CourierSprite,
  DeliveryHandle,
  PluginHostCapabilities,
  PluginStart,
  Reminder,
} from '../../capabilities';

export interface ReminderDeps {
  platform: Pick<Platform, 'app' | 'session' | 'displays'>;
  log: Log;
  defaultPet: Pick<
    DefaultPet,
    | 'isDefaultPetVisible'
    | 'getDefaultPetWindow'
    | 'getDefaultPetPaused'
    | 'getDefaultPetPanelState'
    | 'subscribeDefaultPetPanelState'
    | 'pluginBubbles'
    | 'mayAnythingAppear'
    | 'subscribeMayAnythingAppear'
  >;
  delivery: Pick<PluginHostCapabilities['delivery'], 'register'>;
  events: PluginHostCapabilities['events'];
  /** As people know the plugin. */
  nameOf(pluginId: string): string;
  /** The name that stands beside all its words. What comes with the program needs none. */
  signatureOf(pluginId: string): string | undefined;
}

interface Promised {
  plugin: PluginStart;
  reminder: Reminder;
  dueAt: number;
  /** When somebody could first have heard it. */
  waitsSince?: number;
  /** Or when it was last in sight. */
  saidAt: number;
  /** On the pet, or with the courier. */
  isOut: boolean;
  bubble?: BubbleHandle;
  letter?: DeliveryHandle;
  isHeard: boolean;
  /** Somebody has taken its letter to choose, and has all of its time for that. */
  isTaken: boolean;
  answer(answer: PluginReminderAnswer): void;
}

const secondMs = 1_000;
const minuteMs = 60 * secondMs;
const dayMs = 24 * 60 * minuteMs;

const lookEveryMs = 5 * secondMs;
/** Computers sleep, and clocks are set. */
const longestNapMs = minuteMs;
/** Words that have their time don't wait longer for the pet. */
const patienceMs = minuteMs;
/** From then on they tell the time that they were meant for. */
const lateMs = minuteMs;
/** An agent's words stay on the pet for so long at most. */
const newsMs = 12 * secondMs;
/** A second click at the same place was meant for the bubble before. */
const breathMs = 3 * secondMs;
/** Whoever reaches for a button has it by then, or still moves. */
const reachMs = 4 * secondMs;
/** Couriers take no more of a plugin. Nobody looks at the last of them anyway. */
const mostLetters = 6;
const letterMs = 6 * dayMs;
/** A letter's title has one line. */
const titleLength = 30;

/** Where its plugin offers nothing to choose: the keyboard and screen readers find only buttons. */
const gotIt = 'got-it';

const robin = { frameWidth: 208, frameHeight: 176, frames: 8, durationMs: 560 };

export function createReminders(deps: ReminderDeps): PluginHostCapabilities['reminders'] {
  const { platform, log, defaultPet, delivery, events } = deps;
  const courier: CourierSprite = {
    ...robin,
    path: join(platform.app.paths.application, 'assets', 'robin.webp'),
  };
  const watch = createWatch(platform.session);
  let promised: Promised[] = [];
  /** The pet says one at a time. Offers give way by themselves. */
  let said: Promised | undefined;
  /** Somebody has opened the chat, which has the keyboard. It reaches no courier, so the letters come back to the pet. */
  let isCalled = false;
  let newsAt = Number.NEGATIVE_INFINITY;
  let breathesUntil = 0;
  let timer: NodeJS.Timeout | undefined;
  let waitsForHand: NodeJS.Timeout | undefined;

  async function look(): Promise<void> {
    const isSomebodyThere = await watch.isSomebodyThere();
    try {
      bringAll(isSomebodyThere, Date.now());
    } catch (error) {
      log.error('plugin', 'reminders not brought', error);
    }
    plan();
  }

  /** At one stroke, so that none is brought twice. */
  function bringAll(isSomebodyThere: boolean, now: number): void {
    if (!watch.isShut() && defaultPet.mayAnythingAppear())
      for (const one of promised) if (!one.isOut && one.dueAt <= now) bring(one, isSomebodyThere, now);
    const letter = isCalled && promised.find(one => one.letter && one.reminder.bubble);
    if (letter && !said && now >= breathesUntil) {
      say(letter, now);
      void letter.letter?.dismiss();
    }
    // Another bubble stays before it, or an agent waits for its user.
    if (said?.bubble?.isSeen()) said.saidAt = now;
    else if (said && now - said.saidAt >= patienceMs) said.bubble?.dismiss();
  }

  function plan(): void {
    clearTimeout(timer);
    const waiting = promised.filter(({ isOut }) => !isOut);
    if (promised.length === 0 || (waiting.length === 0 && !said && !isCalled)) return;
    const leftMs = isCalled ? 0 : Math.min(...waiting.map(({ dueAt }) => dueAt)) - Date.now();
    timer = setTimeout(look, Math.min(Math.max(leftMs, lookEveryMs), longestNapMs)).unref();
  }

  function bring(one: Promised, isSomebodyThere: boolean, now: number): void {
    const { bubble, as } = one.reminder;
    one.waitsSince ??= now;
    const isBusy = said || now < breathesUntil || (now - newsAt < newsMs && showsNews());
    const canWait = as === 'offer' && !showsNews();
    if (as !== 'letter' && bubble && speaks() && isSomebodyThere && !isBusy && !canWait) say(one, now);
    else if (as !== 'offer' && (as === 'letter' || !bubble || !speaks() || hasWaited(one, now)))
      void write(one);
  }

  const speaks = () => defaultPet.isDefaultPetVisible() && !defaultPet.getDefaultPetPaused();

  /** A panel hides what agents say, but nothing that can't wait. */
  const showsNews = () => defaultPet.getDefaultPetPanelState() === 'collapsed';

  /** Behind another reminder it waits for as long as that takes. */
  const hasWaited = ({ waitsSince = 0 }: Promised, now: number) => !said && now - waitsSince >= patienceMs;

  function say(one: Promised, now: number): void {
    const { reminder, plugin } = one;
    const { bubble = {}, at, as, title } = reminder;
    const isLate = as !== 'offer' && at !== undefined && now - at >= lateMs;
    const label = isLate ? t('pet.due', { time: tellTime(at, isToday(at)) }) : title;
    one.isOut = true;
    one.saidAt = now;
    if (as !== 'offer') said = one;
    let action: string | undefined;
    const from = deps.nameOf(plugin.pluginId);
    const actions = as === 'offer' ? bubble.actions : choicesOf(reminder);
    const isSigned = deps.signatureOf(plugin.pluginId) !== undefined;
    const shown = {
      ...bubble,
      from,
      isSigned,
      ...(actions && { actions }),
      indicator: { ...bubble.indicator, label },
    };
    one.bubble = defaultPet.pluginBubbles.show(plugin.pluginId, shown, {
      onPresent() {
        ring(one);
      },
      onAction(id) {
        action = id;
      },
      onSubmit() {},
      onDismiss(reason) {
        if (said === one) said = undefined;
        breathesUntil = Date.now() + breathMs;
        delete one.bubble;
        one.isTaken = false;
        if (reason !== 'click') isCalled = false;
        if (!promised.includes(one)) return;
        if (reason === 'click') confirm(one, action);
        else if (as === 'offer') settle(one, { isConfirmed: false });
        else void write(one);
      },
    });
  }

  async function write(one: Promised): Promise<void> {
    const { reminder, plugin } = one;
    const { key, at, text, title } = reminder;
    const letters = promised.filter(
      other => other !== one && other.isOut && !other.bubble && other.plugin.pluginId === plugin.pluginId,
    );
    one.isOut = letters.length < mostLetters;
    plan();
    if (!one.isOut) return;
    const heading = at === undefined ? title : t('pet.due', { time: tellTime(at, false) });
    const [first, detail] = text.length < titleLength ? [text, heading] : [heading, text];
    const letter = {
      key: `reminder:${key}`,
      courier,
      title: first,
      detail,
      choices: choicesOf(reminder).map(({ id, label }) => ({ id, label })),
      expiresAt: Date.now() + letterMs,
    };
    try {
      one.letter = await delivery.register(plugin, letter, (reason, choice) => {
        delete one.letter;
        if (one.bubble || !promised.includes(one)) return;
        if (reason === 'click' && choice === undefined && speaks() && reminder.bubble?.actions?.length) {
          // Another one becomes a letter again.
          said?.bubble?.dismiss();
          one.isTaken = true;
          say(one, Date.now());
        } else if (reason === 'click') confirm(one, choice);
        else waitAgain(one);
      });
    } catch (error) {
      log.warn('plugin', 'reminder not delivered', { pluginId: plugin.pluginId, reason: error });
      waitAgain(one);
      return;
    }
    if (promised.includes(one)) ring(one);
    else void one.letter.dismiss();
  }

  function waitAgain(one: Promised): void {
    one.isOut = false;
    one.dueAt = Date.now() + patienceMs;
    plan();
  }

  /** However often they are brought, people hear it once. */
  function ring(one: Promised): void {
    if (!one.isHeard) one.reminder.ring();
    one.isHeard = true;
  }

  const confirm = (one: Promised, action: string | undefined) =>
    settle(one, { isConfirmed: true, ...(action !== undefined && action !== gotIt && { action }) });

  function settle(one: Promised, answer: PluginReminderAnswer): void {
    promised = promised.filter(other => other !== one);
    one.bubble?.dismiss();
    void one.letter?.dismiss();
    one.answer(answer);
    plan();
  }

  function withdraw(pluginId: string, key?: string): void {
    for (const one of promised)
      if (one.plugin.pluginId === pluginId && (key === undefined || one.reminder.key === key))
        settle(one, { isConfirmed: false });
  }

  /** They would stand before what an agent says, but nobody shall see buttons fly away from under their hand. */
  function makeWayForNews(pointerBefore?: Point): void {
    clearTimeout(waitsForHand);
    if (!showsNews()) return;
    const pointer = platform.displays.pointer();
    const rests = pointerBefore !== undefined && samePoint(pointer, pointerBefore);
    const pet = defaultPet.getDefaultPetWindow()?.getBounds();
    if (said?.bubble && !said.isTaken && !rests && pet && isOn(pet, pointer))
      waitsForHand = setTimeout(makeWayForNews, reachMs, pointer).unref();
    else for (const { bubble, isTaken } of promised) if (!isTaken) bubble?.dismiss();
  }

  watch.start();
  platform.session.on('unlock', look);
  platform.session.on('resume', look);
  defaultPet.subscribeMayAnythingAppear(look);
  defaultPet.subscribeDefaultPetPanelState(state => {
    isCalled = state === 'compact-chat' || state === 'expanded-chat';
    if (isCalled) void look();
  });
  events.subscribe('agent:activity', activity => {
    // The others are about plugins, and about pets of agents' own.
    if ((activity as PluginEvents['agent:activity']).surface !== 'default') return;
    newsAt = Date.now();
    makeWayForNews();
  });

  return {
    remind(plugin, reminder) {
      withdraw(plugin.pluginId, reminder.key);
      const { at = Date.now() } = reminder;
      return new Promise(answer => {
        const one: Promised = {
          plugin,
          reminder,
          dueAt: at,
          isOut: false,
          saidAt: 0,
          isHeard: false,
          isTaken: false,
          answer,
        };
        promised = [...promised, one].toSorted((first, second) => first.dueAt - second.dueAt);
        void look();
      });
    },
    withdraw,
  };
}

const isOn = (pet: Rect, pointer: Point) => areaOf(overlap(pet, { ...pointer, width: 1, height: 1 })) > 0;

const choicesOf = ({ bubble }: Reminder): NonNullable<PluginBubbleDescriptor['actions']> =>
  bubble?.actions?.length ? bubble.actions : [{ id: gotIt, label: t('pet.gotIt'), style: 'primary' }];

const isToday = (time: number) => new Date(time).toDateString() === new Date().toDateString();

const tellTime = (time: number, isObvious: boolean) =>
  new Date(time).toLocaleString(getActiveLocaleLang(), {
    hour: 'numeric',
    minute: '2-digit',
    ...hoursIn(getActiveLocaleLang()),
    ...(!isObvious && { weekday: 'short' }),
  });
