/**
 * A panel for tests, run by gjs: takes the first tray icon that is offered and chooses from its menu, label by label.
 * Without labels it prints what it would show.
 */
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';
import System from 'system';

const watcher = `<node><interface name="org.kde.StatusNotifierWatcher">
  <method name="RegisterStatusNotifierItem"><arg type="s" direction="in"/></method>
</interface></node>`;

const call = (name, path, iface, method, args) =>
  Gio.DBus.session.call_sync(name, path, iface, method, args, null, 0, 5_000, null).recursiveUnpack();

/** An underline marks the key of an item, and two of them are one. */
const shownLabel = ({ label = '', 'toggle-state': ticked }) =>
  (ticked === 1 ? '✓ ' : '') + label.replace(/_(.)/g, '$1');

function choose(name, labels) {
  const read = property => {
    const question = new GLib.Variant('(ss)', ['org.kde.StatusNotifierItem', property]);
    return call(name, '/StatusNotifierItem', 'org.freedesktop.DBus.Properties', 'Get', question)[0];
  };
  const path = read('Menu');
  const menu = 'com.canonical.dbusmenu';
  const [, root] = call(name, path, menu, 'GetLayout', new GLib.Variant('(iias)', [0, -1, []]));
  let [id, , items] = root;
  if (labels.length === 0) {
    // Some read it piece by piece.
    const ids = new GLib.Variant('(aias)', [items.map(([id]) => id), []]);
    const [known] = call(name, path, menu, 'GetGroupProperties', ids);
    const shown = known.map(([id, properties]) => {
      const [label] = call(name, path, menu, 'GetProperty', new GLib.Variant('(is)', [id, 'label']));
      return shownLabel({ ...properties, label });
    });
    print(JSON.stringify({ tooltip: read('ToolTip')[2], items: shown }));
    return;
  }
  for (const wanted of labels) {
    [id, , items] = items.find(([, { label }]) => label === wanted) ?? [];
    if (id === undefined) throw new Error(`The tray menu has no ${wanted}`);
  }
  const event = [id, 'clicked', new GLib.Variant('i', 0), 0];
  // Others tell of several things at once.
  if (labels.length === 1)
    call(
      name,
      path,
      menu,
      'EventGroup',
      new GLib.Variant('(a(isvu))', [[[id, 'hovered', ...event.slice(2)], event]]),
    );
  else call(name, path, menu, 'Event', new GLib.Variant('(isvu)', event));
}

const loop = new GLib.MainLoop(null, false);
const exported = Gio.DBusExportedObject.wrapJSObject(watcher, {
  RegisterStatusNotifierItem(name) {
    // The item awaits its answer first.
    GLib.idle_add(GLib.PRIORITY_DEFAULT, () => {
      choose(name, System.programArgs);
      loop.quit();
      return false;
    });
  },
});
exported.export(Gio.DBus.session, '/StatusNotifierWatcher');
Gio.bus_own_name_on_connection(Gio.DBus.session, 'org.kde.StatusNotifierWatcher', 0, null, null);
loop.run();
