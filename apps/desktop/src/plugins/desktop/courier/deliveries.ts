/** Letters that plugins have sent. On each display they wait in line for its one courier. */
import type { LetterChoice, LetterEntry } from '../../../../protocol/control-center';
import { inTurn } from '../../../files';
import { t } from '../../../i18n';
import type { Log } from '../../../log';
import type { DesktopWindow, Display, Platform, Point, Rect, Stop } from '../../../platform';
import type { DeliveryEnd, Letter, PluginHostCapabilities } from '../../capabilities';
import type { MayAppear } from '../waiting-room';
import { type BroughtLetter, type Courier, type CourierDeps, createCourier, highestCourier } from './courier';
import { createCourierPictures } from './pictures';

export interface DeliveryDeps {
  platform: Pick<Platform, 'app' | 'windows' | 'bridge' | 'displays'>;
  petWindows: CourierDeps['petWindows'];
  log: Log;
  /** For the pictures of couriers. */
  folder: string;
  now(): number;
  defaultPet: MayAppear;
  /** As people know the plugin. */
  nameOf(pluginId: string): string;
  /** The name that stands beside all its words. What comes with the program needs none. */
  signatureOf(pluginId: string): string | undefined;
}

interface WaitingLetter extends BroughtLetter, Pick<Letter, 'key' | 'expiresAt'> {
  /** No other letter has it. */
  number: number;
  pluginId: string;
  /** The display's id. */
  display: string;
  /** Somebody has opened it although it was sealed. */
  isOpened?: boolean;
  isReadOut?: boolean;
  choices: readonly LetterChoice[];
  ended(reason: DeliveryEnd, choice?: string): void;
}

const mostPerMinute = 9;
const mostOfPlugin = 8;
const mostOnDisplay = 16;
/** Computers sleep, and clocks are set: nobody relies on a longer timer. */
const longestNapMs = 60_000;

export interface Deliveries extends PluginHostDelivery {
  /** All that wait on the desktop, for whoever can't click a courier. */
  letters(): LetterEntry[];
  /** As a click on it does, or with one of its choices. Once it's gone, nothing. */
  take(number: number, choice?: string): void;
  /** Somebody works in a window that lists them there: couriers don't lie over it. None: nobody does. */
  areListedIn(window: Rect | undefined): void;
  /** Hears of each change to the letters. */
  subscribe(listener: () => void): Stop;
  /** At most one a display. */
  windows(): DesktopWindow[];
}
type PluginHostDelivery = PluginHostCapabilities['delivery'];

export function createDeliveries(deps: DeliveryDeps): Deliveries {
  const { platform, log, now, defaultPet } = deps;
  const { displays } = platform;
  const picturesOf = createCourierPictures(deps.folder, highestCourier);
  let letters: WaitingLetter[] = [];
  const couriers = new Map<string, Courier>();
  /** By display: where people want letters to wait. */
  const places = new Map<string, Point>();
  const sentAt = new Map<string, number[]>();
  const listeners = new Set<() => void>();
  let lastNumber = 0;
  let list: Rect | undefined;
  let expiry: NodeJS.Timeout | undefined;

  const firstOn = (display: string) =>
    defaultPet.mayAnythingAppear() ? letters.find(letter => letter.display === display) : undefined;
  const isSealed = ({ isOpened }: WaitingLetter) => !isOpened && defaultPet.areLettersSealed();
  const countOn = (display: string) => letters.filter(letter => letter.display === display).length;

  /** After every change: each display shows the letter that is next there. */
  function sendCouriers(): void {
    for (const [id, courier] of couriers)
      if (!firstOn(id)) {
        couriers.delete(id);
        courier.leave();
      }
    for (const display of displays.all()) {
      const letter = firstOn(display.id);
      if (!letter) continue;
      const courier = couriers.get(display.id) ?? callCourier(display);
      couriers.set(display.id, courier);
      courier.bring(letter, display);
      for (const waiting of letters) if (waiting.display === display.id) readOut(waiting);
    }
    clearTimeout(expiry);
    const next = Math.min(...letters.map(({ expiresAt }) => expiresAt));
    if (letters.length > 0) expiry = setTimeout(expire, Math.min(next - Date.now(), longestNapMs)).unref();
    for (const listener of listeners) listener();
  }

  /** Who can't see a letter can't click it either, and hears where it has buttons. */
  function readOut(letter: WaitingLetter): void {
    if (letter.isReadOut) return;
    letter.isReadOut = true;
    const { from, title, detail } = letter.words();
    const told = [t('letter.new'), from, title, detail, t('letter.waits')];
    platform.windows.readOut(told.filter(Boolean).join('\n'));
  }

  function callCourier(display: Display): Courier {
    const endFirst = (reason: DeliveryEnd) => end([firstOn(display.id) as WaitingLetter], reason);
    const courier = createCourier(
      {
        platform,
        petWindows: deps.petWindows,
        now,
        putAt: places.get(display.id),
        putDown: place => places.set(display.id, place),
        clicked: () => open(firstOn(display.id) as WaitingLetter),
        failed(reason) {
          log.error('ui', 'delivery window failed', { display: display.id, reason });
          couriers.delete(display.id);
          endFirst(reason === 'closed' ? 'manual' : 'expired');
        },
      },
      display,
    );
    courier.makeWay(list);
    return courier;
  }

  /** The first click opens one that is sealed. */
  function open(letter: WaitingLetter, choice?: string): void {
    if (isSealed(letter)) {
      letter.isOpened = true;
      sendCouriers();
    } else end([letter], 'click', choice);
  }

  function end(ended: readonly WaitingLetter[], reason: DeliveryEnd, choice?: string): void {
    letters = letters.filter(letter => !ended.includes(letter));
    for (const { pluginId, key, ended: tell } of ended) {
      log.info('ui', 'delivery dismissed', { pluginId, key, reason });
      tell(reason, choice);
    }
    sendCouriers();
  }

  function expire(): void {
    const time = Date.now();
    end(
      letters.filter(({ expiresAt }) => expiresAt <= time),
      'expired',
    );
  }

  /** They queue up behind those that wait on the nearest other one. */
  function leaveDisplay(gone: Display): void {
    const { id } = displays.nearestTo(gone.bounds);
    const stranded = letters.filter(({ display }) => display === gone.id);
    const moved = stranded.slice(0, Math.max(mostOnDisplay - countOn(id), 0));
    letters = letters.filter(letter => !moved.includes(letter)).concat(moved);
    for (const letter of moved) letter.display = id;
    end(stranded.slice(moved.length), 'expired');
  }

  /** In the place of an earlier one with its key, which nobody hears of again. Else behind all others. */
  function queue(letter: WaitingLetter): void {
    const { pluginId, key } = letter;
    const time = Date.now();
    const lately = (sentAt.get(pluginId) ?? []).filter(sent => sent > time - 60_000);
    check(
      lately.length < mostPerMinute,
      `Rate limit exceeded for plugin: ${pluginId}. Max ${mostPerMinute} requests per minute.`,
    );
    sentAt.set(pluginId, [...lately, time]);
    const ofPlugin = letters.filter(other => other.pluginId === pluginId);
    const earlier = ofPlugin.find(other => other.key === key);
    if (earlier) {
      letter.display = earlier.display;
      letters = letters.map(other => (other === earlier ? letter : other));
    } else {
      const { display } = letter;
      check(
        ofPlugin.length < mostOfPlugin,
        `Plugin ${pluginId} queue capacity limit (${mostOfPlugin}) reached.`,
      );
      check(
        countOn(display) < mostOnDisplay,
        `Display ${display} queue capacity limit (${mostOnDisplay}) reached.`,
      );
      letters.push(letter);
    }
    sendCouriers();
  }

  displays.on('removed', leaveDisplay);
  displays.on('changed', sendCouriers);
  defaultPet.subscribeMayAnythingAppear(sendCouriers);

  return {
    register: ({ pluginId, signal }, { courier, key, title, detail, choices = [], expiresAt }, ended) =>
      // A letter that overtook an earlier one while its courier is drawn would be replaced by it.
      inTurn(`deliveries of ${pluginId}`, async () => {
        const pictures = await picturesOf(courier);
        signal.throwIfAborted();
        const display = displays.nearestTo(displays.pointer()).id;
        const letter: WaitingLetter = {
          ...{ number: ++lastNumber, key, expiresAt, pluginId, courier: pictures, display, choices, ended },
          words: () =>
            isSealed(letter)
              ? { title: deps.nameOf(pluginId), detail: t('letter.sealed') }
              : { title, detail, from: deps.signatureOf(pluginId) },
        };
        try {
          queue(letter);
        } catch (error) {
          log.warn('ui', 'delivery registration rejected', { pluginId, key: letter.key, reason: error });
          throw error;
        }
        return {
          async dismiss() {
            if (letters.includes(letter)) end([letter], 'manual');
          },
        };
      }),
    teardown(pluginId) {
      letters = letters.filter(letter => letter.pluginId !== pluginId);
      sendCouriers();
    },
    letters: () =>
      letters.map(letter => ({
        number: letter.number,
        ...letter.words(),
        isSealed: isSealed(letter),
        choices: isSealed(letter) ? [] : letter.choices,
      })),
    take(number, choice) {
      const letter = letters.find(waiting => waiting.number === number);
      if (letter) open(letter, choice);
    },
    areListedIn(window) {
      list = window;
      for (const courier of couriers.values()) courier.makeWay(list);
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    windows: () => [...couriers.values()].map(({ window }) => window),
  };
}

function check(ok: boolean, message: string): void {
  if (!ok) throw new Error(message);
}
