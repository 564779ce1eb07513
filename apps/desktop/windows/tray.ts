/** The tray icon and its menu, offered on the session bus to whichever panel shows them. */
import GdkPixbuf from 'gi://GdkPixbuf';
import Gio from 'gi://Gio';
import GLib from 'gi://GLib';
import {
  setTrayIcon,
  setTrayMenu,
  trayIsShown,
  trayItemChosen,
  type WireMenuItem,
  type WirePicture,
} from '../protocol/window-process';
import { type Bus, call, onName, onSessionBus, onSignal } from './bus';
import type { Host } from './host';
import { loadPicture } from './picture';

const itemPath = '/StatusNotifierItem';
const menuPath = '/MenuBar';
const watcher = 'org.kde.StatusNotifierWatcher';
/** Panels take the size that fits them; the second is for doubled pixels. */
const iconSizes = [22, 44];
/** To get the icon ready takes as long as the pet's window, which comes after it. */
const untilPetIsSeenMs = 300;

const itemInterface = `<node><interface name="org.kde.StatusNotifierItem">
  <property name="Category" type="s" access="read"/>
  <property name="Id" type="s" access="read"/>
  <property name="Title" type="s" access="read"/>
  <property name="Status" type="s" access="read"/>
  <property name="IconName" type="s" access="read"/>
  <property name="IconPixmap" type="a(iiay)" access="read"/>
  <property name="ToolTip" type="(sa(iiay)ss)" access="read"/>
  <property name="ItemIsMenu" type="b" access="read"/>
  <property name="Menu" type="o" access="read"/>
  <signal name="NewIcon"/>
  <signal name="NewToolTip"/>
</interface></node>`;

const menuInterface = `<node><interface name="com.canonical.dbusmenu">
  <property name="Version" type="u" access="read"/>
  <property name="TextDirection" type="s" access="read"/>
  <property name="Status" type="s" access="read"/>
  <property name="IconThemePath" type="as" access="read"/>
  <method name="GetLayout">
    <arg type="i" direction="in"/><arg type="i" direction="in"/><arg type="as" direction="in"/>
    <arg type="u" direction="out"/><arg type="(ia{sv}av)" direction="out"/>
  </method>
  <method name="GetGroupProperties">
    <arg type="ai" direction="in"/><arg type="as" direction="in"/><arg type="a(ia{sv})" direction="out"/>
  </method>
  <method name="GetProperty">
    <arg type="i" direction="in"/><arg type="s" direction="in"/><arg type="v" direction="out"/>
  </method>
  <method name="Event">
    <arg type="i" direction="in"/><arg type="s" direction="in"/><arg type="v" direction="in"/>
    <arg type="u" direction="in"/>
  </method>
  <method name="EventGroup">
    <arg type="a(isvu)" direction="in"/><arg type="ai" direction="out"/>
  </method>
  <method name="AboutToShow"><arg type="i" direction="in"/><arg type="b" direction="out"/></method>
  <method name="AboutToShowGroup">
    <arg type="ai" direction="in"/><arg type="ai" direction="out"/><arg type="ai" direction="out"/>
  </method>
  <signal name="LayoutUpdated"><arg type="u"/><arg type="i"/></signal>
</interface></node>`;

type Properties = Record<string, GLib.Variant>;

export function serveTray(host: Host, name: string): void {
  const menu = createTrayMenu(number => host.tell(trayItemChosen, number));
  const item = {
    Category: 'ApplicationStatus',
    Id: name.toLowerCase(),
    Title: name,
    Status: 'Active',
    IconName: '',
    // Plain values: gjs packs them itself, and a variant would come out empty.
    IconPixmap: [] as [number, number, Uint8Array][],
    ToolTip: ['', [], name, ''],
    ItemIsMenu: true,
    Menu: menuPath,
  };
  const exported = Gio.DBusExportedObject.wrapJSObject(itemInterface, item);
  let isOffered = false;

  host.on(setTrayIcon, (picture, tooltip) => {
    GLib.timeout_add(GLib.PRIORITY_DEFAULT, untilPetIsSeenMs, () => {
      host.worked();
      show(picture, tooltip);
      return false;
    });
  });
  host.on(setTrayMenu, menu.replace);

  function show(picture: WirePicture, tooltip: string): void {
    item.IconPixmap = pixmaps(loadPicture(picture));
    item.ToolTip = ['', [], tooltip, ''];
    if (!isOffered) {
      isOffered = true;
      onSessionBus(bus => (bus ? offer(bus) : host.tell(trayIsShown, false)));
      return;
    }
    exported.emit_signal('NewIcon', null);
    exported.emit_signal('NewToolTip', null);
  }

  function offer(bus: Bus): void {
    exportAt(exported, bus, itemPath);
    menu.export(bus);
    const remote = { name: watcher, path: '/StatusNotifierWatcher', iface: watcher };
    // Panels come and go, and each new one asks its own watcher.
    onName(bus, watcher, isThere => {
      if (!isThere) return host.tell(trayIsShown, false);
      const address = new GLib.Variant('(s)', [bus.get_unique_name()]);
      call(bus, remote, 'RegisterStatusNotifierItem', address).catch(error =>
        console.error(`window process: the tray icon stays away: ${error}`),
      );
      askForPanel();
    });
    for (const change of ['StatusNotifierHostRegistered', 'StatusNotifierHostUnregistered'])
      onSignal(bus, watcher, change, askForPanel);

    /** The watcher may run without any panel that shows what it knows. */
    function askForPanel(): void {
      const question = new GLib.Variant('(ss)', [watcher, 'IsStatusNotifierHostRegistered']);
      call(bus, { ...remote, iface: 'org.freedesktop.DBus.Properties' }, 'Get', question).then(
        answer => host.tell(trayIsShown, (answer.recursiveUnpack() as unknown[])[0] !== false),
        // Some watchers don't know the question.
        () => host.tell(trayIsShown, true),
      );
    }
  }
}

function createTrayMenu(choose: (number: number) => void) {
  let root = parseMenu([]);
  let revision = 0;
  let isExported = false;

  const propertiesOf = (id: number): Properties => find(root, id)?.[1] ?? {};

  const exported = Gio.DBusExportedObject.wrapJSObject(menuInterface, {
    Version: 3,
    TextDirection: 'ltr',
    Status: 'normal',
    IconThemePath: [],
    GetLayout: (parent: number) =>
      GLib.Variant.new_tuple([GLib.Variant.new_uint32(revision), find(root, parent)?.[3] ?? root]),
    GetGroupProperties: (ids: number[]) =>
      (ids.length > 0 ? ids : idsIn(root)).map(id => [id, propertiesOf(id)]),
    // A bare variant would be taken for the whole answer, and the panel would wait for another.
    GetProperty: (id: number, name: string) =>
      new GLib.Variant('(v)', [propertiesOf(id)[name] ?? new GLib.Variant('s', '')]),
    Event: (id: number, event: string) => event === 'clicked' && choose(id - 1),
    EventGroup(events: [number, string][]) {
      for (const [id, event] of events) if (event === 'clicked') choose(id - 1);
      return [];
    },
    AboutToShow: () => false,
    AboutToShowGroup: () => [[], []],
  });

  return {
    export(bus: Bus): void {
      exportAt(exported, bus, menuPath);
      isExported = true;
    },
    replace(menu: WireMenuItem[]): void {
      root = parseMenu(menu);
      revision++;
      if (isExported) exported.emit_signal('LayoutUpdated', new GLib.Variant('(ui)', [revision, 0]));
    },
  };
}

/** Of an earlier bus, which has ended, it would go on telling. */
function exportAt(exported: Gio.DBusExportedObject, bus: Bus, path: string): void {
  if (exported.get_connection()) exported.unexport();
  exported.export(bus, path);
}

type MenuNode = [id: number, properties: Properties, children: GLib.Variant[]];

/** An item below the one given, or itself, with its variant as the last. */
function find(item: GLib.Variant, id: number): [...MenuNode, GLib.Variant] | undefined {
  const node = item.deepUnpack() as MenuNode;
  if (node[0] === id) return [...node, item];
  for (const child of node[2]) {
    const found = find(child, id);
    if (found) return found;
  }
  return undefined;
}

function idsIn(item: GLib.Variant): number[] {
  const [id, , children] = item.deepUnpack() as MenuNode;
  return [id, ...children.flatMap(idsIn)];
}

/**
 * As text, which GLib reads by itself: of each variant that a script puts into another, gjs keeps a part for good, and this
 * menu changes all day long. The root is 0, so every item stands one higher than its number.
 */
function parseMenu(menu: readonly WireMenuItem[]): GLib.Variant {
  const text = write(0, { 'children-display': 'submenu' }, menu);
  return GLib.Variant.parse(new GLib.VariantType('(ia{sv}av)'), text, null, null);
}

type WrittenProperties = Record<string, string | number | boolean>;

function write(id: number, properties: WrittenProperties, children: readonly WireMenuItem[] = []): string {
  const pairs = Object.entries(properties).map(([name, value]) => `'${name}': <${JSON.stringify(value)}>`);
  const nodes = children.map(child => `<${write(child.number + 1, describe(child), child.submenu)}>`);
  return `(${id}, @a{sv} {${pairs}}, @av [${nodes}])`;
}

function describe({ kind, label, checked, enabled, submenu }: WireMenuItem): WrittenProperties {
  if (kind === 'separator') return { type: 'separator' };
  return {
    // An underline marks the next letter as the item's key.
    label: label.replaceAll('_', '__'),
    enabled,
    ...(kind === 'checkbox' && { 'toggle-type': 'checkmark', 'toggle-state': checked ? 1 : 0 }),
    ...(submenu && { 'children-display': 'submenu' }),
  };
}

/** Alpha first, then red, green and blue. */
function pixmaps(picture: GdkPixbuf.Pixbuf): [number, number, Uint8Array][] {
  const withAlpha = picture.add_alpha(false, 0, 0, 0);
  return iconSizes.map(size => {
    const icon = withAlpha.scale_simple(size, size, GdkPixbuf.InterpType.BILINEAR);
    const pixels = icon.get_pixels();
    const rowBytes = icon.get_rowstride();
    const turned = new Uint8Array(size * size * 4);
    for (let y = 0; y < size; y++)
      for (let x = 0; x < size; x++) {
        const from = y * rowBytes + x * 4;
        const [red = 0, green = 0, blue = 0, alpha = 0] = pixels.subarray(from, from + 4);
        turned.set([alpha, red, green, blue], (y * size + x) * 4);
      }
    return [size, size, turned];
  });
}
