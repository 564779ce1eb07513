/** A notification service for tests, run by gjs: prints what it would show, then clicks it. */
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';

const name = 'org.freedesktop.Notifications';
const service = `<node><interface name="${name}">
  <method name="GetCapabilities"><arg type="as" direction="out"/></method>
  <method name="Notify">
    <arg type="s" direction="in"/><arg type="u" direction="in"/><arg type="s" direction="in"/>
    <arg type="s" direction="in"/><arg type="s" direction="in"/><arg type="as" direction="in"/>
    <arg type="a{sv}" direction="in"/><arg type="i" direction="in"/><arg type="u" direction="out"/>
  </method>
  <signal name="ActionInvoked"><arg type="u"/><arg type="s"/></signal>
</interface></node>`;

/**
 * With the `Async` form the answer is sent by hand, in the middle of the function, which a plain
 * return value couldn't do before the signal.
 */
const exported = Gio.DBusExportedObject.wrapJSObject(service, {
  GetCapabilities: () => ['actions', 'body-markup'],
  /** The click follows the notice's number at once. */
  NotifyAsync([_program, _replaced, _icon, title, body, [action]], call) {
    print(`${title}: ${body}`);
    // The signal must carry the same number as this answer, for that is how the program knows
    // which notice was clicked. Actions come as key and label in turn, so the first entry is a
    // key.
    call.return_value(new GLib.Variant('(u)', [7]));
    exported.emit_signal('ActionInvoked', new GLib.Variant('(us)', [7, action]));
  },
});
exported.export(Gio.DBus.session, '/org/freedesktop/Notifications');
// Printed once the name is owned, as the sign that notices can be sent.
Gio.bus_own_name_on_connection(Gio.DBus.session, name, 0, () => print('ready'), null);
new GLib.MainLoop(null, false).run();
