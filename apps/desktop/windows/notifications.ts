/*
 * Shows the host's notices through the desktop's notification service and tells the host of
 * clicks. The signals are subscribed to before a notice is sent. Its answer is true once the
 * service has taken the notice, false without a bus or when a call fails.
 */
import GLib from 'gi://GLib';
import { notificationClicked, showNotification } from '../protocol/window-process';
import { type Bus, call, onSignal, sessionBus } from './bus';
import type { Host } from './host';

const iface = 'org.freedesktop.Notifications';
const service = { name: iface, path: '/org/freedesktop/Notifications', iface };
const clicked = 'default';

export function serveNotifications(host: Host, name: string): void {
  /** The service's numbers of notices that can be clicked, with the host's. */
  const clickable = new Map<number, number>();
  let listeningTo: Bus | undefined;

  function listen(bus: Bus): void {
    // A second subscription on the same bus would report each click twice.
    if (listeningTo === bus) return;
    listeningTo = bus;
    onSignal(bus, iface, 'ActionInvoked', ([id, action]) => {
      // Ids that were never stored as clickable, or are closed already, find no number here and
      // are ignored.
      const number = clickable.get(id as number);
      if (number !== undefined && action === clicked) host.tell(notificationClicked, number);
    });
    onSignal(bus, iface, 'NotificationClosed', ([id]) => clickable.delete(id as number));
  }

  host.answer(showNotification, async (number, { title, body, clickable: canBeClicked, audible }) => {
    const bus = await sessionBus();
    if (!bus) return false;
    listen(bus);
    try {
      const [abilities] = (await call(bus, service, 'GetCapabilities', null)).deepUnpack() as [string[]];
      // Where the service reads markup, a body such as "1 < 2" has to be escaped; elsewhere the
      // escape itself would be seen. The 0 replaces no earlier notice, and -1 leaves the duration
      // to the service.
      const notice = new GLib.Variant('(susssasa{sv}i)', [
        name,
        0,
        name.toLowerCase(),
        title,
        abilities.includes('body-markup') ? GLib.markup_escape_text(body, -1) : body,
        canBeClicked ? [clicked, title] : [],
        audible
          ? { 'sound-name': new GLib.Variant('s', 'message-new-instant') }
          : { 'suppress-sound': new GLib.Variant('b', true) },
        -1,
      ]);
      const [id] = (await call(bus, service, 'Notify', notice)).deepUnpack() as [number];
      if (canBeClicked) clickable.set(id, number);
      return true;
    } catch {
      return false;
    }
  });
}
