/** What the keys of the keyboard in use type. */
import Gdk from 'gi://Gdk?version=3.0';
import { askKeyboard, firstKey } from '../protocol/window-process';
import type { Host } from './host';

const lastKey = 255;

export function serveKeyboard(host: Host): void {
  host.answer(askKeyboard, () => {
    const keymap = Gdk.Keymap.get_for_display(Gdk.Display.get_default());
    return Array.from({ length: lastKey + 1 - firstKey }, (_, at) => {
      const [, places] = keymap.get_entries_for_keycode(firstKey + at);
      const alphabets = new Set((places ?? []).map(({ group }) => group));
      // On Wayland the entries themselves are wrong for Shift.
      return [...alphabets].flatMap(alphabet =>
        [0, Gdk.ModifierType.SHIFT_MASK].map(
          shift => keymap.translate_keyboard_state(firstKey + at, shift, alphabet)[1],
        ),
      );
    });
  });
}
