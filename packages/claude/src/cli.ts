#!/usr/bin/env node
/** Claude Code runs this at every step, as `burrowly-claude hook --burrowly-managed`, with the event on standard input. */
import { tellOfHook } from '@burrowly/agent-events';

if (process.argv[2] === 'hook') void tellOfHook(process.stdin);
else {
  process.stderr.write(
    'burrowly-claude hook takes the events of Claude Code. The Burrowly app sets it up.\n',
  );
  process.exitCode = 1;
}
