/*
 * Holds the text that the command prints for `--help`, and also when it is started without a word.
 * The reactions are filled in from the protocol's own list when the module loads, so that names
 * and help can't drift apart.
 */
import { allowedReactions } from '@burrowly/client/protocol';

/**
 * The first six reactions fill one line and the rest go to the next, however many there are.
 */
export const help = `burrowly: tell your desktop pet what is going on

  burrowly react REACTION      let the pet act something out
  burrowly say "TEXT"          let it say a line; --react REACTION goes with it
  burrowly status              is Burrowly running, and who is on the desktop?
  burrowly pets                which pets are installed?

For coding agents:

  burrowly mcp [--pet ID]      an MCP server that gives each session a pet
  burrowly hook                takes a hook's event from standard input

Reactions: ${allowedReactions.slice(0, 6).join(', ')},
           ${allowedReactions.slice(6).join(', ')}

On a server, first set the variables that Burrowly shows when you pair it:
Control Center, "Settings", "Remote Control".

When Burrowly isn't running, react, say and hook never fail a script or an agent.`;
