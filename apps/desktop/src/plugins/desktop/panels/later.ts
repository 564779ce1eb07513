/**
 * A panel for which there is no room yet. Nobody has asked for it, so its plugin doesn't wait either, least of all with its
 * start: what it does with the panel is done when that opens.
 */
import type { PluginPanelHandle, PluginPanelOptions } from '../../capabilities';
import type { Door } from './door';

type Errand = (panel: PluginPanelHandle) => void;

/** Of those that wait; the latest count. */
const mostErrands = 100;

export function openLater(
  door: Door,
  { signal, onClosed }: Pick<PluginPanelOptions, 'signal' | 'onClosed'>,
  open: (isWanted: boolean, leave: () => void) => Promise<PluginPanelHandle>,
): PluginPanelHandle {
  let panel: PluginPanelHandle | undefined;
  const errands: Errand[] = [];

  function ask(errand: Errand): void {
    if (panel) errand(panel);
    else errands.push(errand);
    if (errands.length > mostErrands) errands.shift();
  }

  async function begin(isWanted: boolean, leave: () => void): Promise<void> {
    signal.removeEventListener('abort', stopWaiting);
    try {
      panel = await open(isWanted, leave);
      for (const errand of errands.splice(0)) errand(panel);
    } catch {
      // The log has the reason.
      onClosed();
    }
  }

  const stopWaiting = door.wait(leave => void begin(false, leave));
  signal.addEventListener('abort', stopWaiting, { once: true });

  return {
    show(isWanted) {
      if (isWanted && stopWaiting()) void begin(true, () => {});
      else ask(({ show }) => show(isWanted));
    },
    hide: () => ask(({ hide }) => hide()),
    postMessage: message => ask(({ postMessage }) => postMessage(message)),
    close() {
      if (stopWaiting()) onClosed();
      else ask(({ close }) => close());
    },
  };
}
