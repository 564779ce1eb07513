/** What an agent can do with its pet, in words that a model understands. */
import {
  allowedReactions,
  BurrowlyRemoteError,
  IpcProtocolError,
  maxSayMessageLength,
  type PetShown,
} from '@burrowly/client';
import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import { z } from 'zod';
import { isUnavailable, type SessionPet } from './session-pet';

/**
 * Goes to the client with the handshake, before any tool is called, so what holds for all the
 * tools stands here once.
 */
const instructions = `Burrowly shows the user a small animated pet that stands for you. Use it as a short, visible sign of meaningful progress, not for every step. Keep lines brief and friendly, without code, logs, secrets, URLs or file paths.`;

/**
 * Built from the list of the client package, so a reaction that is not in it is turned away before
 * the handler runs.
 */
const reaction = z
  .enum(allowedReactions)
  .describe('What the pet acts out, such as "testing" while tests run or "success" when the work is done');

/**
 * Neither connects the server nor asks for the pet. The caller does the connecting, and stays
 * responsible for releasing the pet.
 */
export function createMcpServer(pet: SessionPet, version: string): McpServer {
  const server = new McpServer({ name: 'burrowly', title: 'Burrowly', version }, { instructions });
  const annotations = { readOnlyHint: false, destructiveHint: false, openWorldHint: false };

  server.registerTool(
    'burrowly_react',
    {
      title: 'Let the pet react',
      description: "Shows what you are doing, or how it went, through the pet's animation.",
      inputSchema: { reaction },
      annotations: { ...annotations, idempotentHint: true },
    },
    params => answer(async () => whatWasSeen(await pet.ask('pet.react', params))),
  );

  // The length limit stands only in the description, so the schema lets a longer line through to
  // the desktop. A refusal with invalid_params comes back as an error that the agent can act on.
  server.registerTool(
    'burrowly_say',
    {
      title: 'Let the pet speak',
      description:
        'Shows one short line in a speech bubble: when you start or finish something bigger, are stuck, or need the user.',
      inputSchema: {
        message: z
          .string()
          .describe(
            `One plain line of at most ${maxSayMessageLength} characters, without code, secrets, URLs or file paths`,
          ),
        reaction: reaction.optional(),
      },
      annotations,
    },
    params => answer(async () => whatWasSeen(await pet.ask('pet.say', params))),
  );

  server.registerTool(
    'burrowly_status',
    {
      title: 'Ask for the pet',
      description: 'Tells whether Burrowly is running and which pet stands for you.',
      inputSchema: {},
      annotations: { readOnlyHint: true, openWorldHint: false },
    },
    () =>
      answer(async () => {
        // Asks anew rather than trusting a lease from before, so a desktop that has stopped makes
        // this throw, and answer puts that into words. Undefined means that a paired machine did
        // reply.
        const lease = await pet.getLease();
        if (!lease)
          return "Burrowly is running on the user's own machine. This session shares the user's own pet.";
        const { usingDefaultPet, actualTargetPetName, requestedPetId, fallbackReason } = lease;
        // Whoever made the pet has named it, and may have written anything.
        const name = JSON.stringify(actualTargetPetName);
        if (!usingDefaultPet) return `Burrowly is running. The pet named ${name} stands for this session.`;
        // Both fields are needed: "otto" with the reason "pet_not_installed" gives 'The pet "otto"
        // is not available. ', while either one alone gives nothing. The reason itself is not
        // passed on.
        const excuse =
          requestedPetId && fallbackReason ? `The pet "${requestedPetId}" is not available. ` : '';
        return `Burrowly is running. ${excuse}This session shares the user's own pet, named ${name}.`;
      }),
  );
  return server;
}

/**
 * Keyed by the reason the desktop gives. One that is not listed here falls back to the general
 * sentences below.
 */
const whyNot: Record<string, string> = {
  paused: 'Done, but the user has paused the pets, so nothing was shown.',
  dismissed: 'Done, but the user has closed this pet, so nothing was shown.',
};

/**
 * A listed reason decides before shown is looked at. So "paused" gives its own sentence, { shown:
 * true } gives "Shown.", and { shown: false } alone gives the general one.
 */
const whatWasSeen = ({ shown, reason }: PetShown) =>
  (reason && whyNot[reason]) ??
  (shown ? 'Shown.' : "Done, but the pet can't be seen now, so nothing was shown.");

/** Only what the agent can put right is an error. A pet that is away must not hold up its work. */
async function answer(action: () => Promise<string>) {
  const said = (text: string, isError = false) => ({ content: [{ type: 'text' as const, text }], isError });
  try {
    return said(await action());
  } catch (error) {
    // Not an error for the agent: the text tells it to go on, where an error might make it try
    // again.
    if (isUnavailable(error))
      return said('Burrowly is not running, so nothing was shown. Carry on without it.');
    // The desktop's own message is handed on whatever the code, but only invalid_params is marked
    // as an error, since other input could help there.
    if (error instanceof IpcProtocolError) return said(error.message, error.code === 'invalid_params');
    if (error instanceof BurrowlyRemoteError) return said(error.message);
    // Anything unexpected is left to the MCP server instead of being passed off as an answer.
    throw error;
  }
}
