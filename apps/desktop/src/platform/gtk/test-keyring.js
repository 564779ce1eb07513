/** An open secret service for tests, run by gjs. Before it keeps anything it asks its user, and never ends that. */
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';

const name = 'org.freedesktop.secrets';
const root = '/org/freedesktop/secrets';
const keyring = `${root}/aliases/default`;
/** With "late", it learns only when it shall make one that there is a keyring. */
let isKnown = !ARGV.includes('late');

/**
 * Describes a method for D-Bus from its type lists: `ReadAlias` with `['s']` and `['o']` gets one
 * string argument in and one object path out.
 */
const method = (name, takes, gives) => {
  const args = [...takes.map(type => [type, 'in']), ...gives.map(type => [type, 'out'])];
  return `<method name="${name}">${args.map(([type, way]) => `<arg type="${type}" direction="${way}"/>`).join('')}</method>`;
};
const property = (name, type) => `<property name="${name}" type="${type}" access="read"/>`;

function serve(path, kind, members, object) {
  const description = `<node><interface name="org.freedesktop.Secret.${kind}">${members.join('')}</interface></node>`;
  Gio.DBusExportedObject.wrapJSObject(description, object).export(Gio.DBus.session, path);
}

serve(
  root,
  'Service',
  [
    property('Collections', 'ao'),
    method('OpenSession', ['s', 'v'], ['v', 'o']),
    method('ReadAlias', ['s'], ['o']),
    method('CreateCollection', ['a{sv}', 's'], ['o', 'o']),
    method('SearchItems', ['a{ss}'], ['ao', 'ao']),
  ],
  {
    Collections: [keyring],
    // The `Async` ending makes gjs hand over the call itself, so that a refusal can go back as a
    // named D-Bus error.
    OpenSessionAsync([algorithm], call) {
      if (algorithm === 'plain')
        call.return_value(new GLib.Variant('(vo)', [new GLib.Variant('s', ''), `${root}/session/1`]));
      else call.return_dbus_error('org.freedesktop.DBus.Error.NotSupported', algorithm);
    },
    // In this protocol the path `/` stands for no object.
    ReadAlias: () => (isKnown ? keyring : '/'),
    // No collection comes back, only a prompt, so the caller has to run that prompt before it can
    // go on.
    CreateCollection() {
      isKnown = true;
      return ['/', `${root}/prompt/1`];
    },
    SearchItems: () => [[], []],
  },
);
// With "late" the collection stands under another path, and a call to the alias's path meets no
// object.
serve(
  ARGV.includes('late') ? `${root}/elsewhere` : keyring,
  'Collection',
  [
    property('Items', 'ao'),
    property('Label', 's'),
    property('Locked', 'b'),
    method('CreateItem', ['a{sv}', '(oayays)', 'b'], ['o', 'o']),
  ],
  { Items: [], Label: 'Default', Locked: false, CreateItem: () => ['/', `${root}/prompt/1`] },
);
// The printed line lets a test see that the prompt was run. No `Completed` signal follows, which
// keeps the caller waiting.
serve(`${root}/prompt/1`, 'Prompt', [method('Prompt', ['s'], []), method('Dismiss', [], [])], {
  Prompt: () => print('asked'),
  Dismiss() {},
});

const { ALLOW_REPLACEMENT, REPLACE } = Gio.BusNameOwnerFlags;
// The name is claimed after the objects are exported, so whoever waits for "ready" finds them
// there. The flags take the name from an owner that permits it, and permit the same to the next
// one.
Gio.bus_own_name_on_connection(
  Gio.DBus.session,
  name,
  ALLOW_REPLACEMENT | REPLACE,
  () => print('ready'),
  null,
);
new GLib.MainLoop(null, false).run();
