/** A file of its own beside the command: few want it, and it takes long to load. */
import '@burrowly/mcp';
