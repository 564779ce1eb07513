/** One connection to the X server for questions that GTK has no answer to. It is made when the first one is asked. */
import x11, { type Reply, type XClient, type XDisplay } from 'x11';

export interface XConnection {
  readonly client: XClient;
  readonly display: XDisplay;
  readonly root: number;
  atom(name: string): Promise<number>;
}

let connection: Promise<XConnection> | undefined;
let isForbidden = false;

/** For a program on native Wayland: an X server that runs there knows only its own programs, and takes them for all. */
export function forbidXConnections(): void {
  isForbidden = true;
}

export function xConnection(): Promise<XConnection> {
  if (isForbidden) return Promise.reject(new Error('No X server knows this desktop'));
  connection ??= connect().catch(error => {
    connection = undefined;
    throw error;
  });
  return connection;
}

export function closeXConnection(): void {
  connection?.then(
    ({ client }) => client.stream?.destroy(),
    () => {},
  );
  connection = undefined;
}

/** The answer to one request; an error of the server rejects. */
export const answerTo = <T>(request: (reply: Reply<T>) => void): Promise<T> =>
  new Promise((resolve, reject) =>
    request((error, answer) => {
      if (error) reject(error);
      else resolve(answer);
      return true;
    }),
  );

function connect(): Promise<XConnection> {
  return new Promise((resolve, reject) => {
    const client = x11.createClient({ shm: false }, (error, display) => {
      if (error) return reject(error);
      const atoms = new Map<string, Promise<number>>();
      const atom = (name: string) => {
        const known = atoms.get(name) ?? answerTo<number>(reply => client.InternAtom(false, name, reply));
        atoms.set(name, known);
        return known;
      };
      resolve({ client, display, root: display.screen[0]!.root, atom });
    });
    const lost = (error?: Error) => {
      connection = undefined;
      reject(error ?? new Error('The X server closed the connection'));
    };
    client.on('error', lost);
    client.on('end', lost);
  });
}

/** `mapState` of a window that can be seen. */
export const viewable = 2;
const anyType = 0;
/** In units of four bytes: enough for long titles, and for more windows than anybody has. */
const longestProperty = 4096;

/** Empty where the window has no such property. */
export async function property(window: number, name: string): Promise<Buffer> {
  const { client, atom } = await xConnection();
  const property = await atom(name);
  const { data } = await answerTo<{ data: Buffer }>(reply =>
    client.GetProperty(0, window, property, anyType, 0, longestProperty, reply),
  );
  return data;
}

export async function numbers(window: number, name: string): Promise<number[]> {
  const data = await property(window, name);
  return Array.from({ length: data.length >> 2 }, (_, at) => data.readUInt32LE(at * 4));
}
