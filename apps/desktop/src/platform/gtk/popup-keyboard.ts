/** No window manager gives popups the keyboard, so they take it themselves, and have to give it back. */
import { setTimeout as sleep } from 'node:timers/promises';
import type { InputExtension, XClient, XEvent } from 'x11';
import { answerTo, type XConnection, xConnection } from './x-connection';

/** The window at the pointer, whichever that is. */
const pointerRoot = 1;

/** By then a window manager has given the keyboard to whom it thinks fit. */
const untilGivenMs = 50;

const lastButtonThatIsNoWheel = 3;

let holder: number | undefined;
let ownerBefore = pointerRoot;
let stopWatching = () => {};
let moves = Promise.resolve();

/** With null, back to whoever had it before. In the order of the calls, since each has to ask who has it now. */
export function moveKeyboard(popup: number | null): Promise<void> {
  const moved = moves.then(() => (popup === null ? giveBack() : giveTo(popup)));
  moves = moved.catch(() => {});
  return moved;
}

async function giveTo(popup: number): Promise<void> {
  const x = await xConnection();
  const focus = await ownerOf(x.client);
  if (focus !== holder) ownerBefore = focus;
  holder = popup;
  stopWatching();
  // Before anybody can see that it has the keyboard, and click elsewhere.
  stopWatching = await watchPresses(x, () => void leaveWhenElsewhere(x, popup).catch(() => {}));
  await give(x.client, popup);
}

async function giveBack(): Promise<void> {
  stopWatching();
  const { client } = await xConnection();
  if ((await ownerOf(client)) === holder)
    await give(client, ownerBefore).catch(() => give(client, pointerRoot));
}

const ownerOf = async (client: XClient) =>
  (await answerTo<{ focus: number }>(reply => client.GetInputFocus(reply))).focus;

const give = (client: XClient, window: number) =>
  answerTo<void>(reply => client.SetInputFocus(window, pointerRoot, reply));

/**
 * The window that had the keyboard still has it for all the window manager knows, so a click there changes nothing. The server
 * tells of each press, however short it is.
 */
async function watchPresses({ client, root }: XConnection, pressed: () => void): Promise<() => void> {
  const input = await answerTo<InputExtension>(reply => client.require('xinput', reply));
  const select = (mask: string[]) => input.XISelectEvents(root, { deviceId: input.AllMasterDevices, mask });
  const hear = ({ name, detail = 0 }: XEvent) => {
    if (name === 'XIRawTouchBegin' || (name === 'XIRawButtonPress' && detail <= lastButtonThatIsNoWheel))
      pressed();
  };
  client.on('event', hear);
  select(['RawButtonPress', 'RawTouchBegin']);
  return () => {
    client.off('event', hear);
    select([]);
  };
}

async function leaveWhenElsewhere(x: XConnection, popup: number): Promise<void> {
  if (await isOwnPopupAtPointer(x, popup)) return;
  await sleep(untilGivenMs);
  // Somebody may have clicked into another one meanwhile.
  if (holder === popup) await moveKeyboard(null);
}

/** Menus count as well: they belong to the same process. */
async function isOwnPopupAtPointer({ client, display, root }: XConnection, popup: number): Promise<boolean> {
  const { child } = await answerTo<{ child: number }>(reply => client.QueryPointer(root, reply));
  if (child === 0 || ((child ^ popup) & ~display.resource_mask) !== 0) return false;
  const { overrideRedirect } = await answerTo<{ overrideRedirect: number }>(reply =>
    client.GetWindowAttributes(child, reply),
  );
  return overrideRedirect !== 0;
}
