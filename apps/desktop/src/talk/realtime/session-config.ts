/** What the vendor is told of a call before it begins. */
import type { PetAssistantRealtimeSession } from '../../assistant';

/**
 * Describes a call as one plain object: the vendor transcribes what it hears, notices by itself
 * when speech starts and stops, answers in sound and lets itself be interrupted. With an empty
 * list of tools the choice is 'none', otherwise 'auto'.
 */
export const buildOpenAIRealtimeSessionConfig = (
  model: string,
  { instructions, tools }: Pick<PetAssistantRealtimeSession, 'instructions' | 'tools'>,
) => ({
  type: 'realtime',
  model,
  instructions,
  output_modalities: ['audio'],
  audio: {
    input: {
      transcription: { model: 'gpt-realtime-whisper' },
      turn_detection: { type: 'server_vad', create_response: true, interrupt_response: true },
    },
    output: {},
  },
  tools: tools.map(({ name, description, inputSchema: parameters }) => ({
    type: 'function',
    name,
    description,
    parameters,
  })),
  tool_choice: tools.length > 0 ? 'auto' : 'none',
});
