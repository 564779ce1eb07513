/*
 * Answers the host's requests to read the desktop's clipboard and puts text there for it. Reading
 * is asynchronous, and a clipboard without text gives an empty string.
 */
import Gdk from 'gi://Gdk?version=3.0';
import Gtk from 'gi://Gtk?version=3.0';
import { readClipboard, writeClipboard } from '../protocol/window-process';
import { sendText, takeText } from './exchange';
import type { Host } from './host';

export function serveClipboard(host: Host): void {
  const clipboard = Gtk.Clipboard.get(Gdk.Atom.intern('CLIPBOARD', false));
  host.answer(readClipboard, () =>
    new Promise<string>(resolve => clipboard.request_text((_, text) => resolve(text ?? ''))).then(sendText),
  );
  host.on(writeClipboard, wire => clipboard.set_text(takeText(wire), -1));
}
