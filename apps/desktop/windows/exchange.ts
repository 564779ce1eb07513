/** Files through which bulk passes between pages and host. No script here ever touches their bytes. */
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';
import type { DroppedFile } from '../protocol/page-world';
import { longestInlineText } from '../protocol/window-process';

let folder = '';

export function setExchangeFolder(path: string): void {
  folder = path;
}

/** A name that nobody can guess, for a file that doesn't exist yet. */
export const newFileName = (): string => GLib.uuid_string_random();

export const pathOf = (name: string): string => `${folder}/${name}`;

/** Answers how many bytes there were. */
export function saveStream(source: Gio.InputStream, name: string): Promise<number> {
  const target = Gio.File.new_for_path(pathOf(name)).replace(null, false, 0, null);
  return new Promise((resolve, reject) =>
    target.splice_async(
      source,
      Gio.OutputStreamSpliceFlags.CLOSE_SOURCE | Gio.OutputStreamSpliceFlags.CLOSE_TARGET,
      GLib.PRIORITY_DEFAULT,
      null,
      (_, result) => {
        try {
          resolve(target.splice_finish(result));
        } catch (error) {
          discard([name]);
          reject(error);
        }
      },
    ),
  );
}

/** Opens a file for its one reader. Its name is free at once; the bytes go with the stream. */
export function takeStream(name: string): Gio.InputStream {
  const file = Gio.File.new_for_path(pathOf(name));
  const stream = file.read(null);
  file.delete(null);
  return stream;
}

/** Nobody will read them. Some may have been read already. */
export function discard(files: Iterable<string>): void {
  for (const file of files) GLib.unlink(pathOf(file));
}

/** Lets a file of somebody else's be taken as if it lay here. Nothing for folders, and for what isn't on this machine. */
export function offerFile(uri: string): DroppedFile[] {
  const source = Gio.File.new_for_uri(uri);
  const path = source.get_path();
  if (!path || source.query_file_type(Gio.FileQueryInfoFlags.NONE, null) !== Gio.FileType.REGULAR) return [];
  const info = source.query_info('standard::*', Gio.FileQueryInfoFlags.NONE, null);
  const file = newFileName();
  Gio.File.new_for_path(pathOf(file)).make_symbolic_link(path, null);
  return [{ name: info.get_display_name(), size: info.get_size(), file }];
}

export type WireText = { text?: string | undefined; file?: string | undefined };

/** A long text goes to the host as a file. */
export function sendText(text: string): WireText {
  if (text.length <= longestInlineText) return { text };
  const file = newFileName();
  GLib.file_set_contents(pathOf(file), new TextEncoder().encode(text));
  return { file };
}

export function takeText({ text = '', file }: WireText): string {
  if (file === undefined) return text;
  const [, bytes] = GLib.file_get_contents(pathOf(file));
  Gio.File.new_for_path(pathOf(file)).delete(null);
  return new TextDecoder().decode(bytes);
}
