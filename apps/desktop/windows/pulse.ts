/** Finds pages that hang. WebKit doesn't tell of them: only a script that gets no answer does. */
import GLib from 'gi://GLib';
import type WebKit from 'gi://WebKit2?version=4.1';
import { bridgeWorld } from '../protocol/page-world';

const everySeconds = 5;
/** So many more rounds a busy machine may keep a healthy page from answering. */
const longestSilence = 2;

type Patient = { view: WebKit.WebView; hangs: () => void };

/** By the process that its pages share. They all stand still together, so asking one is enough. */
const wards = new Map<string, Set<Patient>>();

/** Answers what ends it. */
export function watchPulse(process: string, patient: Patient): () => void {
  const ward = wards.get(process) ?? open(process);
  ward.add(patient);
  return () => void ward.delete(patient);
}

function open(process: string): Set<Patient> {
  const ward = new Set<Patient>();
  wards.set(process, ward);
  let asked: Patient | undefined;
  let silence = 0;
  // In whole seconds GLib wakes for all of them at once.
  GLib.timeout_add_seconds(GLib.PRIORITY_DEFAULT, everySeconds, () => {
    const [first] = ward;
    if (!first) {
      wards.delete(process);
      return false;
    }
    if (asked && ward.has(asked)) {
      if (++silence === longestSilence) for (const { hangs } of [...ward]) hangs();
      return true;
    }
    silence = 0;
    asked = first;
    first.view.evaluate_javascript('0', -1, bridgeWorld, null, null, () => {
      if (asked === first) asked = undefined;
    });
    return true;
  });
  return ward;
}
