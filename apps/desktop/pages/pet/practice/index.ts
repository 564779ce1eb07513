/** Practices in the window of the default pet, as the host opens and ends them. */
import type { PageHost } from '../../../protocol/bridge';
import { defaultPetScreen, petContentState } from '../../../protocol/pet-page';
import { sessionOverlay, sessionOverlayControl } from '../../../protocol/practice';
import { type Overlay, openOverlay } from './overlay';

/** `changed` hears whenever the page looks different. */
export function installDefaultPetSession(host: PageHost, changed: () => void): void {
  let open: Overlay | undefined;
  host.on(sessionOverlay, payload => {
    if (payload && open) open.apply(payload);
    else if (payload) open = openOverlay(host, payload, changed);
    else {
      open?.close();
      open = undefined;
    }
  });
  host.on(sessionOverlayControl, wanted => open?.control(wanted));
  host.on(defaultPetScreen, _screen => open?.place());
  // The pet may have another size.
  host.on(petContentState, _content => open?.place());
}
