/** Context menus over a page. */
import Gdk from 'gi://Gdk?version=3.0';
import GLib from 'gi://GLib';
import Gtk from 'gi://Gtk?version=3.0';
import { openMenu, type WireMenuItem } from '../protocol/window-process';
import { isUnderWayland, openFocusHolder } from './focus-holder';
import type { Host } from './host';
import { setLanguage } from './language';
import type { Windows } from './windows';

// One made where a menu closes would remember the menu's page, and keep its processes until the next menu.
const nothingIsOpen = () => {};

export function serveMenus(host: Host, windows: Windows): void {
  let close = nothingIsOpen;

  host.answer(openMenu, (id, at, items, language) => {
    // Whoever clicks twice asks for two, and GTK would forget the first.
    close();
    const page = windows.pageOf(id);
    const widget = page?.widget;
    const surface = widget?.get_window();
    if (!page || !widget || !surface || items.length === 0) return null;
    return new Promise<number | null>(resolve => {
      let chosen: number | null = null;
      let letGo = () => {};
      const menu = buildMenu(items, language, number => {
        chosen = number;
      });
      menu.attach_to_widget(widget, null);
      // One of the page's would lie over the first entries.
      const hadTooltip = widget.get_has_tooltip();
      widget.set_has_tooltip(false);
      // Its window may go or hide while it is open, and then it says nothing by itself.
      const watch = widget.connect('unmap', () => close());
      close = () => {
        close = nothingIsOpen;
        widget.disconnect(watch);
        widget.set_has_tooltip(hadTooltip);
        resolve(chosen);
        menu.destroy();
        letGo();
      };
      const closeThis = close;
      // The choice is reported just after the menu has gone.
      menu.connect('hide', () =>
        GLib.idle_add(GLib.PRIORITY_DEFAULT, () => {
          if (close === closeThis) close();
          return false;
        }),
      );
      const corner = new Gdk.Rectangle({ x: at.x, y: at.y, width: 1, height: 1 });
      const trigger = page.menuTrigger();
      if (isUnderWayland()) letGo = holdFocus(trigger, () => close === closeThis && close());
      // Told of the press, the menu stays when that button is let go.
      menu.popup_at_rect(surface, corner, Gdk.Gravity.NORTH_WEST, Gdk.Gravity.NORTH_WEST, trigger);
    });
  });
}

/** How often the focus is looked after. While a menu is open, nobody is told where it goes. */
const lookEveryMs = 150;

/**
 * Under Wayland a menu hears neither keys nor clicks while another program has the focus, and would stay open. So a
 * window that nobody sees holds the focus meanwhile, and when that goes elsewhere, people have turned to something else.
 */
function holdFocus(trigger: Gdk.Event | null, lost: () => void): () => void {
  const holder = openFocusHolder(trigger?.get_time() ?? 0);
  const screen = holder.get_screen();
  let hadFocus = false;
  const look = GLib.timeout_add(GLib.PRIORITY_DEFAULT, lookEveryMs, () => {
    const hasFocus = screen.get_active_window() === holder.get_window();
    if (hadFocus && !hasFocus) lost();
    hadFocus ||= hasFocus;
    return true;
  });
  return () => {
    GLib.source_remove(look);
    holder.destroy();
  };
}

function buildMenu(items: WireMenuItem[], language: string, choose: (number: number) => void): Gtk.Menu {
  const menu = new Gtk.Menu();
  for (const item of items) menu.append(buildItem(item, language, choose));
  setLanguage(menu, language);
  menu.show_all();
  return menu;
}

function buildItem(item: WireMenuItem, language: string, choose: (number: number) => void): Gtk.MenuItem {
  if (item.kind === 'separator') return new Gtk.SeparatorMenuItem();
  const entry =
    item.kind === 'checkbox'
      ? new Gtk.CheckMenuItem({ label: item.label, active: item.checked })
      : new Gtk.MenuItem({ label: item.label });
  entry.set_sensitive(item.enabled);
  if (item.submenu) entry.set_submenu(buildMenu(item.submenu, language, choose));
  else entry.connect('activate', () => choose(item.number));
  return entry;
}
