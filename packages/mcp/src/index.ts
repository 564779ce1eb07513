#!/usr/bin/env node
/** An MCP server over standard input and output. The session's pet stands by as long as it runs. */
import { closeSync } from 'node:fs';
import { StdioServerTransport } from '@modelcontextprotocol/sdk/server/stdio.js';
import { version } from '../package.json';
import { holdSessionPet } from './session-pet';
import { createMcpServer } from './tools';

const help = `burrowly-mcp [--pet ID]

Gives a coding agent a Burrowly pet. Agents start it themselves, through their MCP settings.

  --pet ID   an installed pet for this session; without it, the next free one of the pool
`;

const args = process.argv.slice(2);
const petId = readPetId();

if (args.includes('--version')) process.stdout.write(`${version}\n`);
else if (args.includes('--help')) process.stdout.write(help);
else await serve();

function readPetId(): string | undefined {
  const at = args.findIndex(arg => arg === '--pet' || arg.startsWith('--pet='));
  return at === -1 ? undefined : args[at] === '--pet' ? args[at + 1] : args[at]?.slice('--pet='.length);
}

async function serve(): Promise<void> {
  const pet = holdSessionPet(petId);
  const end = async () => {
    await pet.release();
    // Node.js restores its terminal at the end, and crashes when that is gone. What is closed it leaves alone.
    for (const stream of [0, 1, 2]) closeSync(stream);
    process.exit();
  };
  process.on('SIGTERM', end).on('SIGINT', end).on('SIGHUP', end);
  // The agent closes the pipe when its session ends.
  process.stdin.on('close', end);
  // It may also be gone before it has read an answer.
  process.stdout.on('error', end);
  if (process.stdin.isTTY)
    process.stderr.write('Waiting for an agent on standard input. Ctrl+C ends it and sends the pet home.\n');
  await createMcpServer(pet, version).connect(new StdioServerTransport());
}
