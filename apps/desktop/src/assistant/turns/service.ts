/** Runs turns, and tells whoever listens what happens in them. */
import { PET_ASSISTANT_CONVERSATION_ID } from '../../../protocol/conversation';
import type { Log } from '../../log';
import { createEmitter, type Stop } from '../../platform';
import type { PetAssistantMemory } from '../history';
import type { PetAssistantEvent, PetAssistantNews, PetAssistantTurnResult } from './messages';
import { runTurn, type TurnDeps } from './turn';

export interface PetAssistantService {
  /** Each event is heard in the middle of what causes it. */
  subscribe(listener: (event: PetAssistantEvent) => void): Stop;
  /** Until then, turns are refused. */
  start(): void;
  /** Fails only when it can't begin; everything else is how the turn ended. */
  startTurn(text: string, signal: AbortSignal): Promise<PetAssistantTurnResult>;
  /** Cancels what runs, for good. */
  stop(): void;
}

export interface PetAssistantServiceDeps extends TurnDeps {
  log: Log;
  memory: PetAssistantMemory;
}

export function createPetAssistantService(deps: PetAssistantServiceDeps): PetAssistantService {
  const { log, memory } = deps;
  const { on, emit } = createEmitter<{ event: [PetAssistantEvent] }>((what, error) =>
    log.error('app', what, error),
  );
  const stopping = new AbortController();
  let isStarted = false;
  let events = 0;
  let turns = 0;

  const tell = (news: PetAssistantNews) => emit('event', { sequence: ++events, ...news });

  return {
    subscribe: listener => on('event', listener),
    start() {
      isStarted = true;
    },
    async startTurn(text, signal) {
      if (!isStarted) throw new Error('Pet Assistant is still starting.');
      if (stopping.signal.aborted) throw new Error('Pet Assistant service is stopped.');
      return runTurn(deps, {
        conversationId: PET_ASSISTANT_CONVERSATION_ID,
        turnId: `turn-${++turns}`,
        text,
        earlier: memory.getPromptContext(),
        signal: AbortSignal.any([signal, stopping.signal]),
        tell,
        remember: memory.commitCompletedTurn,
      });
    },
    stop() {
      if (stopping.signal.aborted) return;
      tell({ type: 'lifecycle', lifecycle: 'closing' });
      stopping.abort();
    },
  };
}
