/**
 * Finds pages that hang: they work without a pause, and a script that is sent there gets no answer. WebKit doesn't tell of
 * them. What counts is the time that their process had on a processor, for on a busy machine everybody may be late.
 */
import GLib from 'gi://GLib';
import type WebKit from 'gi://WebKit2?version=4.1';
import { bridgeWorld } from '../protocol/page-world';

const everySeconds = 2;
/** Milliseconds of work. */
const longestSilence = 5_000;
/** Who has done less since the last look doesn't hang, and may sleep on. */
const leastWork = 100;

type Patient = { view: WebKit.WebView; hangs: () => void };

/** By the process that its pages share. They all stand still together, so asking one is enough. */
const wards = new Map<string, Set<Patient>>();
/** What began with a group's pages and still runs: their process, and what the engine needs for it, in any order. */
const begun = new Map<string, string[]>();

/** What it does may begin the group's process. */
export function noteProcess<T>(group: string, begin: () => T): T {
  const before = childrenOf('thread-self');
  const result = begin();
  const started = childrenOf('thread-self').filter(child => !before.includes(child));
  const earlier = (begun.get(group) ?? []).filter(child => before.includes(child));
  if (started.length > 0) begun.set(group, [...earlier, ...started]);
  return result;
}

/** No page of the group is left. */
export const forgetProcess = (group: string) => void begun.delete(group);

/** Answers what ends it. */
export function watchPulse(group: string, patient: Patient): () => void {
  const ward = wards.get(group) ?? open(group);
  ward.add(patient);
  return () => {
    ward.delete(patient);
    // The next page of the group may have another process.
    if (ward.size === 0 && wards.get(group) === ward) wards.delete(group);
  };
}

function open(group: string): Set<Patient> {
  const ward = new Set<Patient>();
  wards.set(group, ward);
  const process = pageProcessOf(group);
  let asked: Patient | undefined;
  let workedUntilAsked = 0;
  let worked = 0;
  // In whole seconds GLib wakes for all of them at once.
  GLib.timeout_add_seconds(GLib.PRIORITY_DEFAULT, everySeconds, () => {
    const [first] = ward;
    if (!first) return false;
    const before = worked;
    worked = workOf(process);
    if (asked && ward.has(asked)) {
      // As it was at the last look: since then, answers have come through that this process itself had kept waiting.
      if (before - workedUntilAsked >= longestSilence) for (const { hangs } of [...ward]) hangs();
      return true;
    }
    asked = undefined;
    if (worked - before < leastWork) return true;
    workedUntilAsked = worked;
    asked = first;
    first.view.evaluate_javascript('0', -1, bridgeWorld, null, null, () => {
      if (asked === first) asked = undefined;
    });
    return true;
  });
  return ward;
}

/** Not before a page is there: until then its processes don't go by their own names. */
export const pageProcessOf = (group: string): string =>
  [...(begun.get(group) ?? [])]
    .reverse()
    .map(lastBelow)
    .find(process => read(`${process}/comm`).startsWith('WebKitWeb')) ?? '';

/** A sandbox is a chain of processes, and the page lives in the last one. */
function lastBelow(process: string): string {
  const [child] = childrenOf(`${process}/task/${process}`);
  return child ? lastBelow(child) : process;
}

const childrenOf = (task: string): string[] => read(`${task}/children`).split(' ').filter(Boolean);

/** Milliseconds in which the thread of its pages was on a processor. */
const workOf = (process: string): number => Number(read(`${process}/schedstat`).split(' ')[0]) / 1_000_000;

/** Empty for a process that has ended meanwhile. */
function read(path: string): string {
  try {
    return new TextDecoder().decode(GLib.file_get_contents(`/proc/${path}`)[1]);
  } catch {
    return '';
  }
}
