/**
 * Whatever would open a window over an off-screen page, or drag something out of it, ends this process with all its windows.
 * So here it is all stopped.
 */
import GLib from 'gi://GLib';
import WebKit from 'gi://WebKit2?version=4.1';
import { bridgeWorld } from '../protocol/page-world';
import { turnOff } from './features';

/** Fields that would open a list or a dialog, and are plain ones without. */
const opening = ['DataListElement', 'InputTypeColor'];

/** Nobody can have listened before it. */
const keepEverything = `addEventListener('dragstart', event => event.preventDefault(), true);`;

export function stayInside(view: WebKit.WebView, content: WebKit.UserContentManager): void {
  for (const feature of opening) turnOff(view.get_settings(), feature);
  content.add_script(
    WebKit.UserScript.new_for_world(
      keepEverything,
      WebKit.UserContentInjectedFrames.ALL_FRAMES,
      WebKit.UserScriptInjectionTime.START,
      bridgeWorld,
      null,
      null,
    ),
  );
  // Behind the handler that tells the host.
  view.connect('context-menu', () => true);
  view.connect('show-option-menu', (_, menu) => {
    chooseNext(menu);
    return true;
  });
}

/** Each press on a list chooses the one behind. */
function chooseNext(menu: WebKit.OptionMenu): void {
  const places = Array.from({ length: menu.get_n_items() }, (_, at) => at);
  const selected = places.findIndex(at => menu.get_item(at).is_selected());
  const next = [...places.slice(selected + 1), ...places.slice(0, selected + 1)].find(at => {
    const item = menu.get_item(at);
    return item.is_enabled() && !item.is_group_label();
  });
  GLib.idle_add(GLib.PRIORITY_DEFAULT, () => {
    if (next !== undefined) menu.activate_item(next);
    menu.close();
    return false;
  });
}
