/**
 * KDE's window manager as far as shortcuts go, run by gjs. Prints the keys that are held, at first and after each
 * change. `Press` presses them all.
 */
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';

/**
 * These signatures decide how arguments arrive: a(ai) is a list of key sequences, each a structure
 * around a list of numbers.
 */
const shortcuts = `<node><interface name="org.kde.KGlobalAccel">
  <method name="allActionsForComponent"><arg type="as" direction="in"/><arg type="aas" direction="out"/></method>
  <method name="doRegister"><arg type="as" direction="in"/></method>
  <method name="setShortcutKeys">
    <arg type="as" direction="in"/><arg type="a(ai)" direction="in"/><arg type="u" direction="in"/>
    <arg type="a(ai)" direction="out"/>
  </method>
  <method name="unregister">
    <arg type="s" direction="in"/><arg type="s" direction="in"/><arg type="b" direction="out"/>
  </method>
  <method name="Press"/>
</interface></node>`;
const component = `<node><interface name="org.kde.kglobalaccel.Component">
  <signal name="globalShortcutPressed"><arg type="s"/><arg type="s"/><arg type="x"/></signal>
  <signal name="globalShortcutReleased"><arg type="s"/><arg type="s"/><arg type="x"/></signal>
</interface></node>`;

/**
 * Keyed by owner and action, joined with a comma. A shortcut that is set again therefore replaces
 * its entry instead of adding one.
 */
const held = new Map();
const tell = () => print(`held: ${[...held.values()].map(({ keys }) => keys)}`);

const presses = Gio.DBusExportedObject.wrapJSObject(component, {});
const service = Gio.DBusExportedObject.wrapJSObject(shortcuts, {
  // Answers with the full ids of the actions whose first part is the owner.
  allActionsForComponent: ([owner]) => [...held.values()].map(({ id }) => id).filter(([of]) => of === owner),
  doRegister() {},
  setShortcutKeys(id, sequences) {
    // Takes the first key of each sequence and writes it in hex: 201326667 becomes c00004b. The
    // key of the map uses the first two parts of the id, the same two that unregister gets.
    held.set(id.slice(0, 2).join(), { id, keys: sequences.map(([[key]]) => key.toString(16)) });
    tell();
    return sequences;
  },
  // Prints even if nothing was held under that name, and answers whether something was.
  unregister(owner, accelerator) {
    const wasHeld = held.delete(`${owner},${accelerator}`);
    tell();
    return wasHeld;
  },
  Press() {
    // Sends a press and a release for each held action, with 0 as the time.
    for (const { id } of held.values())
      for (const change of ['Pressed', 'Released'])
        presses.emit_signal(`globalShortcut${change}`, new GLib.Variant('(ssx)', [id[0], id[1], 0]));
  },
});
service.export(Gio.DBus.session, '/kglobalaccel');
presses.export(Gio.DBus.session, '/component/any');
Gio.bus_own_name_on_connection(Gio.DBus.session, 'org.kde.KWin', 0, null, null);
// Owned last, when both objects can already be called. The callback prints the first, empty line
// once the name is acquired, and a test can wait for that.
Gio.bus_own_name_on_connection(Gio.DBus.session, 'org.kde.kglobalaccel', 0, tell, null);
new GLib.MainLoop(null, false).run();
