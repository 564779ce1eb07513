/** A power service for tests, run by gjs: its battery is what the latest line of its input says. */
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';

const name = 'org.freedesktop.UPower';
/**
 * Both objects read from this one state, each showing just the properties that its own description
 * lists.
 */
const state = { IsPresent: false, Percentage: 0, OnBattery: false };

const exported = [
  ['/org/freedesktop/UPower', name, { OnBattery: 'b' }],
  ['/org/freedesktop/UPower/devices/DisplayDevice', `${name}.Device`, { IsPresent: 'b', Percentage: 'd' }],
].map(([path, iface, properties]) => {
  const members = Object.entries(properties).map(
    ([member, type]) => `<property name="${member}" type="${type}" access="read"/>`,
  );
  const object = Gio.DBusExportedObject.wrapJSObject(
    `<node><interface name="${iface}">${members.join('')}</interface></node>`,
    state,
  );
  object.export(Gio.DBus.session, path);
  return { object, properties };
});

const input = new Gio.DataInputStream({ base_stream: new Gio.UnixInputStream({ fd: 0 }) });
/**
 * Takes one line, tells of it, then asks for the next, so changes are handled in order. The end of
 * the input ends the program.
 */
function listen() {
  input.read_line_async(GLib.PRIORITY_DEFAULT, null, (_, result) => {
    const [line] = input.read_line_finish_utf8(result);
    if (line === null) return loop.quit();
    // What a line leaves out keeps its former value.
    Object.assign(state, JSON.parse(line));
    for (const { object, properties } of exported) {
      for (const [member, type] of Object.entries(properties))
        object.emit_property_changed(member, new GLib.Variant(type, state[member]));
      // Sends the collected changes now, before "changed" tells the test that they are out.
      object.flush();
    }
    print('changed');
    listen();
  });
}
// The callback needs `loop` from further down, which is set by the time the main loop runs and can
// call it.
listen();
Gio.bus_own_name_on_connection(Gio.DBus.session, name, 0, () => print('ready'), null);
const loop = new GLib.MainLoop(null, false);
loop.run();
