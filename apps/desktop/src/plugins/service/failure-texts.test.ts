/*
 * Feeds raw error messages to the three explainers and compares what people would read, from
 * translated plugin texts to hidden paths.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { safeCommandError, safeError, safeSoundError } from './failure-texts';

const translate = (text: string) => (text === '$t:noTea' ? 'No tea left' : text);

// The translator goes to all three, though just safeCommandError takes it. The EIO row holds a
// path too, but a home folder out of reach is exempt from the rule that hides such messages.
for (const [explain, message, shown] of [
  [safeCommandError, '$t:noTea, go out!', 'No tea left, go out!'],
  [safeCommandError, "No 'ENOENT' here", 'Plugin command failed. Check logs for details.'],
  [safeCommandError, 'Look into /home/ada/notes', 'Plugin command failed. Check logs for details.'],
  [
    safeCommandError,
    "EIO: i/o error, open '/home/ada/tea'",
    "Your home folder can't be reached now, so nothing can be saved. Try again when it's back.",
  ],
  [safeCommandError, '', 'Plugin command failed.'],
  [safeError, "Not in '/home/ada/my notes', nor in /srv/notes", 'Not in [path], nor in [path]'],
  [safeSoundError, 'EACCES: /home/ada/bell.ogg', 'Plugin sound file cannot be read.'],
  [safeSoundError, 'Odd thing at /home/ada/bell.ogg', 'Plugin sound import failed.'],
] as [(error: Error, translate: (text: string) => string) => string, string, string][])
  test(`of "${message}" people read "${shown}"`, () =>
    assert.equal(explain(new Error(message), translate), shown));
