/** What stands on the desktop beside this program's own windows. */
import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import type { ForeignWindow, Rect } from '../platform';
import { answerTo, type XConnection, xConnection } from './x-connection';

const viewable = 2;
const anyType = 0;
/** In units of four bytes: enough for long titles, and for more windows than anybody has. */
const longestProperty = 4096;

/** Front-most first, without the windows of `ownPid`. */
export async function foreignWindows(scale: number, ownPid: number | undefined): Promise<ForeignWindow[]> {
  const x = await xConnection();
  const stacking = await numbers(x, x.root, '_NET_CLIENT_LIST_STACKING');
  const windows = await Promise.all(stacking.reverse().map(id => describe(x, id, scale)));
  return windows.filter(window => window !== undefined).filter(({ pid }) => pid !== ownPid);
}

/** Nothing for a window that closes meanwhile. */
async function describe(x: XConnection, id: number, scale: number): Promise<ForeignWindow | undefined> {
  try {
    const { client, root } = x;
    const [size, place, attributes, frame, shadow, [pid], title, oldTitle, classes] = await Promise.all([
      answerTo<{ width: number; height: number }>(reply => client.GetGeometry(id, reply)),
      answerTo<{ destX: number; destY: number }>(reply => client.TranslateCoordinates(id, root, 0, 0, reply)),
      answerTo<{ mapState: number }>(reply => client.GetWindowAttributes(id, reply)),
      numbers(x, id, '_NET_FRAME_EXTENTS'),
      numbers(x, id, '_GTK_FRAME_EXTENTS'),
      numbers(x, id, '_NET_WM_PID'),
      text(x, id, '_NET_WM_NAME'),
      text(x, id, 'WM_NAME'),
      text(x, id, 'WM_CLASS'),
    ]);
    const content = { x: place.destX, y: place.destY, width: size.width, height: size.height };
    const bounds = grown(grown(content, frame, 1), shadow, -1);
    return {
      id,
      pid,
      program: (pid && (await programOf(pid))) || classes.split('\0')[0] || '',
      title: title || oldTitle,
      bounds: {
        x: bounds.x / scale,
        y: bounds.y / scale,
        width: bounds.width / scale,
        height: bounds.height / scale,
      },
      visible: attributes.mapState === viewable,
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

async function programOf(pid: number): Promise<string> {
  const name = await readFile(`/proc/${pid}/comm`, 'utf8').catch(() => '');
  return basename(name.trim());
}

async function numbers(x: XConnection, window: number, name: string): Promise<number[]> {
  const data = await property(x, window, name);
  return Array.from({ length: data.length >> 2 }, (_, at) => data.readUInt32LE(at * 4));
}

const text = async (x: XConnection, window: number, name: string) =>
  (await property(x, window, name)).toString('utf8');

async function property({ client, atom }: XConnection, window: number, name: string): Promise<Buffer> {
  const property = await atom(name);
  const { data } = await answerTo<{ data: Buffer }>(reply =>
    client.GetProperty(0, window, property, anyType, 0, longestProperty, reply),
  );
  return data;
}
