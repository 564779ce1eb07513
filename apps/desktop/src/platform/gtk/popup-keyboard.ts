/** No window manager gives popups the keyboard, so they take it themselves, and have to give it back. */
import { answerTo, xConnection } from './x-connection';

/** The window at the pointer, whichever that is. */
const pointerRoot = 1;

let holder: number | undefined;
let ownerBefore = pointerRoot;

/** With null, back to whoever had it before. */
export async function moveKeyboard(popup: number | null): Promise<void> {
  const { client } = await xConnection();
  const { focus } = await answerTo<{ focus: number }>(reply => client.GetInputFocus(reply));
  const give = (window: number) => answerTo<void>(reply => client.SetInputFocus(window, pointerRoot, reply));
  if (popup !== null) {
    if (focus !== holder) ownerBefore = focus;
    holder = popup;
    await give(popup);
  } else if (focus === holder) await give(ownerBefore).catch(() => give(pointerRoot));
}
