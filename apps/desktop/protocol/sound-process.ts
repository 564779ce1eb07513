/** What a sound process tells the host, each as a line of JSON: which devices there are, or how its one clip or call is doing. */
import { boolean, type Checked, list, oneOf, optional, record, text } from './check';

const soundDevice = record({
  /** The sound server's name for it. */
  id: text(),
  kind: oneOf('microphone', 'speaker'),
  label: text(),
  isDefault: boolean,
});
export type SoundDevice = Checked<typeof soundDevice>;

export const soundReport = record({
  devices: optional(list(soundDevice)),
  /** Its device is open. What was wanted may be another one. */
  opened: optional(record({ isPreferred: boolean })),
  /** Sound flows. */
  begun: optional(boolean),
  /** False for a recording in which nobody spoke. */
  mayHoldWords: optional(boolean),
  /** `none`: there is no microphone. `unheard`: there is no speaker. `gone`: it was taken away. */
  failure: optional(record({ reason: oneOf('none', 'gone', 'broken', 'unheard'), detail: optional(text()) })),
});
export type SoundReport = Checked<typeof soundReport>;
