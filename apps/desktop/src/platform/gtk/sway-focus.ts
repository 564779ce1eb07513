/** Sway gives the keyboard to each new window that says it can take it, also to one that opens by itself. */
import { answerTo, xConnection } from './x-connection';

export const isSway = process.env.SWAYSOCK !== undefined;

const replace = 0;
const atomType = 4;

/** GTK names the wish for the keyboard among all windows' protocols. Without it the window's hint decides. */
export async function leaveFocusToHint(nativeId: number): Promise<void> {
  const { client, atom } = await xConnection();
  const [protocols, ...kept] = await Promise.all(
    ['WM_PROTOCOLS', 'WM_DELETE_WINDOW', '_NET_WM_PING'].map(atom),
  );
  await answerTo<void>(reply =>
    client.ChangeProperty(replace, nativeId, protocols as number, atomType, 32, kept, reply),
  );
}
