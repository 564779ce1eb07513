/** The language of the texts that the host hands over. GTK knows only the system's. */
import Gtk from 'gi://Gtk?version=3.0';
import Pango from 'gi://Pango';

/** For the widget and all that it holds by now. Without it, an English system draws Chinese with Japanese shapes. */
export function setLanguage(widget: Gtk.Widget, language: string): void {
  widget.get_pango_context().set_language(Pango.Language.from_string(language));
  if (!(widget instanceof Gtk.Container)) return;
  const children: Gtk.Widget[] = [];
  // GJS lets go of the function twice when one `forall` runs within another.
  widget.forall(child => void children.push(child));
  for (const child of children) setLanguage(child, language);
}
