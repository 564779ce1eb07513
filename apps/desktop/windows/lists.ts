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

/**
 * The engine reckons with rows as high as the last one, and cuts the list off where some are higher: those in the letters of
 * other languages. So all get that height. Called when something takes the pointer, which such a list does.
 */
export function levelRows(): void {
  const popup = Gtk.grab_get_current();
  const frame = popup instanceof Gtk.Window ? popup.get_child() : null;
  const rows = frame instanceof Gtk.ScrolledWindow ? frame.get_child() : null;
  if (!(rows instanceof Gtk.TreeView)) return;
  const column = rows.get_column(0);
  const [, , , height] = column.cell_get_size(null);
  for (const cell of column.get_cells()) {
    cell.set_fixed_size(-1, height);
    // What is higher takes the room around the others' words.
    cell.ypad = 0;
  }
  column.queue_resize();
}
