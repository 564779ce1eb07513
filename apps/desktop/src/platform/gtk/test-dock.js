/** A panel along the top edge, as high as its argument says. */
import Gtk from 'gi://Gtk?version=3.0';
import LayerShell from 'gi://GtkLayerShell?version=0.1';
import System from 'system';

Gtk.init(null);
const height = Number(System.programArgs[0]);
const panel = new Gtk.Window();
LayerShell.init_for_window(panel);
for (const edge of [LayerShell.Edge.LEFT, LayerShell.Edge.RIGHT, LayerShell.Edge.TOP])
  LayerShell.set_anchor(panel, edge, true);
LayerShell.set_exclusive_zone(panel, height);
panel.set_size_request(1, height);
panel.show_all();
Gtk.main();
