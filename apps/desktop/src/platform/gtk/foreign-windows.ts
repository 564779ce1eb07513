/** What stands on the desktop beside this program's own windows. */
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import type { ForeignWindow, Rect } from '../platform';
import { answerTo, numbers, property, viewable, type XConnection, xConnection } from './x-connection';

/** Where `_NET_WM_DESKTOP` names no single one. */
const everyWorkspace = 0xffffffff;

/** Front-most first, without the windows of `ownPid`. */
export async function foreignWindows(scale: number, ownPid: number | undefined): Promise<ForeignWindow[]> {
  const x = await xConnection();
  const stacking = await numbers(x.root, '_NET_CLIENT_LIST_STACKING');
  // Xfce's window manager tells the order only once a window has changed its place in it.
  const ids = stacking.length > 0 ? stacking : await numbers(x.root, '_NET_CLIENT_LIST');
  // GNOME tells it from the first change on.
  const [workspace] = await numbers(x.root, '_NET_CURRENT_DESKTOP');
  const windows = await Promise.all(ids.reverse().map(id => describe(x, id, scale, workspace)));
  return windows.filter(window => window !== undefined).filter(({ pid }) => pid !== ownPid);
}

/** Nothing for a window that closes meanwhile. */
async function describe(
  x: XConnection,
  id: number,
  scale: number,
  workspace: number | undefined,
): Promise<ForeignWindow | undefined> {
  try {
    const { client, root } = x;
    const [size, place, attributes, states, [home], hidden, frame, shadow, [pid], title, oldTitle, classes] =
      await Promise.all([
        answerTo<{ width: number; height: number }>(reply => client.GetGeometry(id, reply)),
        answerTo<{ destX: number; destY: number }>(reply =>
          client.TranslateCoordinates(id, root, 0, 0, reply),
        ),
        answerTo<{ mapState: number }>(reply => client.GetWindowAttributes(id, reply)),
        numbers(id, '_NET_WM_STATE'),
        numbers(id, '_NET_WM_DESKTOP'),
        x.atom('_NET_WM_STATE_HIDDEN'),
        numbers(id, '_NET_FRAME_EXTENTS'),
        numbers(id, '_GTK_FRAME_EXTENTS'),
        numbers(id, '_NET_WM_PID'),
        text(id, '_NET_WM_NAME'),
        text(id, 'WM_NAME'),
        text(id, 'WM_CLASS'),
      ]);
    const content = { x: place.destX, y: place.destY, width: size.width, height: size.height };
    const bounds = grown(grown(content, frame, 1), shadow, -1);
    return {
      id,
      pid,
      program: (pid && programOf(pid)) || classes.split('\0')[0] || '',
      title: title || oldTitle,
      bounds: {
        x: bounds.x / scale,
        y: bounds.y / scale,
        width: bounds.width / scale,
        height: bounds.height / scale,
      },
      // GNOME and KDE keep windows of other workspaces on the server as if they could be seen, GNOME minimized ones too.
      visible:
        attributes.mapState === viewable &&
        !states.includes(hidden) &&
        [undefined, everyWorkspace, workspace ?? home].includes(home),
    };
  } catch {
    return undefined;
  }
}

/** Some windows have a frame round them, others paint a shadow into themselves: left, right, top, bottom. */
function grown(rect: Rect, [left = 0, right = 0, top = 0, bottom = 0]: number[], by: 1 | -1): Rect {
  return {
    x: rect.x - left * by,
    y: rect.y - top * by,
    width: rect.width + (left + right) * by,
    height: rect.height + (top + bottom) * by,
  };
}

/** No file of a disk: reading it in the background would wake four threads, for each window and each time. */
function programOf(pid: number): string {
  try {
    return basename(readFileSync(`/proc/${pid}/comm`, 'utf8').trim());
  } catch {
    return '';
  }
}

const text = async (window: number, name: string) => (await property(window, name)).toString('utf8');
