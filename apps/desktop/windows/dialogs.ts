/** Message boxes and file dialogs. They never stop anything else. */
import Gdk from 'gi://Gdk?version=3.0';
import GLib from 'gi://GLib';
import Gtk from 'gi://Gtk?version=3.0';
import Pango from 'gi://Pango';
import { chooseFiles, showMessage } from '../protocol/window-process';
import type { Host } from './host';
import { setLanguage } from './language';
import { monitorAt } from './monitors';
import { pointerPlace } from './pointer';
import type { Windows } from './windows';

const messageTypes = {
  question: Gtk.MessageType.QUESTION,
  info: Gtk.MessageType.INFO,
  warning: Gtk.MessageType.WARNING,
  error: Gtk.MessageType.ERROR,
};

const fileActions = {
  open: Gtk.FileChooserAction.OPEN,
  folder: Gtk.FileChooserAction.SELECT_FOLDER,
  save: Gtk.FileChooserAction.SAVE,
};

/** A person must see the buttons of a box, however much it has to say. */
const mostDetailHeight = 320;

/** Its lines are full in any case, and to look for a narrower shape takes seconds in which no pet moves. */
const longDetail = 500;

/** Of the screen, for a file dialog that opens. */
const usualShare = 0.7;

/** What window managers draw around a dialog, at most. */
const frameHeight = 64;

/** Else one long word, such as an address, makes the box wider than the screen, with its end out of sight. */
function wrapLongWords(box: Gtk.MessageDialog): void {
  for (const label of box.get_message_area().get_children() as Gtk.Label[]) {
    label.set_line_wrap_mode(Pango.WrapMode.WORD_CHAR);
    // One between two lines would read as a part of the address.
    const attributes = label.get_attributes() ?? new Pango.AttrList();
    attributes.insert(Pango.attr_insert_hyphens_new(false));
    label.set_attributes(attributes);
  }
}

function letLongDetailScroll(box: Gtk.MessageDialog): void {
  const area = box.get_message_area();
  const detail = area.get_children()[1] as Gtk.Label | undefined;
  if (!detail) return;
  if (detail.get_text().length > longDetail) detail.set_width_chars(detail.get_max_width_chars());
  if (detail.get_preferred_height()[1] <= mostDetailHeight) return;
  const view = new Gtk.ScrolledWindow({
    hscrollbar_policy: Gtk.PolicyType.NEVER,
    propagate_natural_width: true,
    min_content_height: mostDetailHeight,
    // It would show only under the pointer that there is more.
    overlay_scrolling: false,
  });
  area.remove(detail);
  view.add(detail);
  area.add(view);
  view.show_all();
}

export function serveDialogs(host: Host, windows: Windows): void {
  // Nobody but this process holds a file dialog, and the collector would take it while it is open.
  const open = new Set<Gtk.FileChooserNative>();

  host.answer(showMessage, ({ type, language, title, message, detail, buttons, defaultId, parent }) => {
    const above = windows.gtkOf(parent) ?? null;
    const box = new Gtk.MessageDialog({
      message_type: messageTypes[type],
      title,
      text: message,
      ...(detail && { secondary_text: detail }),
      transient_for: above,
      // GNOME would put it into a corner.
      window_position: above ? Gtk.WindowPosition.CENTER_ON_PARENT : Gtk.WindowPosition.CENTER,
    });
    for (const [at, label] of buttons.entries()) box.add_button(label, at);
    if (defaultId !== undefined) box.set_default_response(defaultId);
    setLanguage(box, language);
    wrapLongWords(box);
    letLongDetailScroll(box);
    return new Promise<number | null>(resolve => {
      box.connect('response', (_, response) => {
        // Escape and the frame's own button answer something negative.
        resolve(response >= 0 ? response : null);
        box.destroy();
      });
      box.present();
    });
  });

  host.answer(chooseFiles, ({ action, title, multiple, confirm, suggestedName, filters, parent }) => {
    const above = windows.gtkOf(parent);
    const chooser = new Gtk.FileChooserNative({
      title,
      action: fileActions[action],
      transient_for: above ?? null,
      select_multiple: multiple,
      accept_label: confirm ?? null,
      do_overwrite_confirmation: true,
    });
    // The recent files, with which a dialog begins, hold no folder.
    if (action === 'folder') chooser.set_current_folder(GLib.get_home_dir());
    if (suggestedName) chooser.set_current_name(suggestedName);
    for (const { name, extensions } of filters) {
      const filter = new Gtk.FileFilter();
      filter.set_name(name);
      for (const extension of extensions) filter.add_pattern(anyCase(extension));
      chooser.add_filter(filter);
    }
    keepOnScreen(above);
    open.add(chooser);
    return new Promise<string[] | null>(resolve => {
      chooser.connect('response', (_, response) => {
        const paths = response === Gtk.ResponseType.ACCEPT ? chooser.get_filenames() : [];
        resolve(paths.length > 0 ? paths : null);
        open.delete(chooser);
        chooser.destroy();
      });
      chooser.show();
    });
  });
}

/**
 * GTK makes them for large screens: on one of 768 pixels, the lowest rows lay below its edge, and the buttons under the pet in its
 * corner. Where the desktop brings a dialog of its own, there is none of GTK's to be seen.
 */
function keepOnScreen(above: Gtk.Window | undefined): void {
  const [x, y] = above?.get_position() ?? [];
  const place = x === undefined || y === undefined ? pointerPlace() : { x, y };
  const { width, height } = monitorAt(place).get_workarea();
  const most = new Gdk.Geometry({ max_width: width, max_height: height - frameHeight });
  for (const dialog of Gtk.Window.list_toplevels()) {
    if (!(dialog instanceof Gtk.FileChooserDialog)) continue;
    dialog.set_geometry_hints(null, most, Gdk.WindowHints.MAX_SIZE);
    // It takes the size that GTK remembers only now.
    dialog.connect('map', () => {
      const [usualWidth, usualHeight] = dialog.get_size();
      dialog.resize(Math.min(usualWidth, width * usualShare), Math.min(usualHeight, height * usualShare));
    });
  }
}

/** Patterns tell capitals apart, people don't. */
const anyCase = (extension: string) =>
  extension === '*'
    ? '*'
    : `*.${extension.replace(/[a-z]/gi, letter => `[${letter.toLowerCase()}${letter.toUpperCase()}]`)}`;
