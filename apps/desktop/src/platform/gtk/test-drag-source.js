/** A file manager for tests, run by gjs: a window from which the given files can be dragged. */
import Gdk from 'gi://Gdk?version=3.0';
import Gtk from 'gi://Gtk?version=3.0';
import System from 'system';

Gtk.init(null);
const window = new Gtk.Window({ title: 'Files', default_width: 200, default_height: 200 });
const handle = new Gtk.EventBox();
handle.add(new Gtk.Label({ label: System.programArgs.join('\n') }));
handle.drag_source_set(
  Gdk.ModifierType.BUTTON1_MASK,
  [Gtk.TargetEntry.new('text/uri-list', 0, 0)],
  Gdk.DragAction.COPY,
);
handle.connect('drag-data-get', (_, _context, data) => data.set_uris(System.programArgs));
window.add(handle);
window.move(800, 300);
window.show_all();
Gtk.main();
