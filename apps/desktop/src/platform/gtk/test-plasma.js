/** Plasma for tests: it says that a panel as high as its argument stands along the bottom edge of a 1600×1000 screen. */
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';
import System from 'system';

const height = 1000 - Number(System.programArgs[0]);
const manager = Gio.DBusExportedObject.wrapJSObject(
  `<node><interface name="org.kde.PlasmaShell.StrutManager">
    <method name="availableScreenRect"><arg type="s" direction="in"/><arg type="(iiii)" direction="out"/></method>
  </interface></node>`,
  { availableScreenRect: () => [0, 0, 1600, height] },
);
manager.export(Gio.DBus.session, '/StrutManager');
Gio.bus_own_name_on_connection(Gio.DBus.session, 'org.kde.plasmashell', 0, null, null);
new GLib.MainLoop(null, false).run();
