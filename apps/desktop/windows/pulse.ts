/** Finds pages that hang. WebKit doesn't tell of them: only a script that gets no answer does. */
import GLib from 'gi://GLib';
import type WebKit from 'gi://WebKit2?version=4.1';
import { bridgeWorld } from '../protocol/page-world';

const everySeconds = 5;
/** So many of these rounds a busy machine may keep a healthy page from answering. */
const longestSilence = 2;

/** From the page's load to the end of its process. Answers what ends it. */
export function watchPulse(view: WebKit.WebView, hangs: () => void): () => void {
  let isAsked = false;
  let silence = 0;
  // In whole seconds GLib wakes for all of them at once.
  const timer = GLib.timeout_add_seconds(GLib.PRIORITY_DEFAULT, everySeconds, () => {
    if (isAsked && ++silence === longestSilence) hangs();
    if (isAsked) return true;
    isAsked = true;
    silence = 0;
    view.evaluate_javascript('0', -1, bridgeWorld, null, null, () => {
      isAsked = false;
    });
    return true;
  });
  return () => GLib.source_remove(timer);
}
