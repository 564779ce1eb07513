/** The lists that fields of a page open are windows of the desktop's own look. */
import Gdk from 'gi://Gdk?version=3.0';
import Gtk from 'gi://Gtk?version=3.0';

const style = new Gtk.CssProvider();
let known = '';

/** Only solid colours are taken: behind a list there is nothing to shine through. */
export function colourLists(background: string, text: string): void {
  const colours = [background, text].every(colour => /^rgb\([\d, ]+\)$/.test(colour));
  const rules = colours
    ? `webkitwebview treeview.view:not(:selected) { background-color: ${background}; color: ${text}; }
      webkitwebview scrolledwindow.frame { border-color: mix(${background}, ${text}, 0.25); }`
    : '';
  if (rules === known) return;
  if (known === '')
    Gtk.StyleContext.add_provider_for_screen(
      Gdk.Screen.get_default(),
      style,
      Gtk.STYLE_PROVIDER_PRIORITY_APPLICATION,
    );
  known = rules;
  style.load_from_data(rules);
}
