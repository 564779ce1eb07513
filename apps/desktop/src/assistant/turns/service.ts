/** Runs turns, and tells whoever listens what happens in them. */
import { PET_ASSISTANT_CONVERSATION_ID } from '../../../protocol/conversation';
import type { Log } from '../../log';
import { createEmitter, type Stop } from '../../platform';
import type { PetAssistantMemory } from '../history';
import type { PetAssistantEvent, PetAssistantNews, PetAssistantTurnResult } from './messages';
import { openRealtimeSession, type PetAssistantRealtimeSession } from './realtime';
import { runTurn, type TurnDeps } from './turn';

export interface PetAssistantService {
  /** Each event is heard in the middle of what causes it. */
  subscribe(listener: (event: PetAssistantEvent) => void): Stop;
  /**
   * Fails only when it can't begin; everything else is how the turn ended. The signal cancels it. A turn that is spoken brings its
   * own id.
   */
  startTurn(text: string, signal: AbortSignal, turnId?: string): Promise<PetAssistantTurnResult>;
  /** For one call to a vendor's model. */
  openRealtimeSession(): PetAssistantRealtimeSession;
  /** Before it and after `stop`, turns are refused. */
  start(): void;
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
  let refusal: string | undefined = 'Pet Assistant is still starting.';
  let events = 0;
  let turns = 0;

  const conversation = {
    conversationId: PET_ASSISTANT_CONVERSATION_ID,
    tell: (news: PetAssistantNews) => emit('event', { sequence: ++events, ...news }),
    remember: memory.commitCompletedTurn,
  };

  function refuse(): void {
    if (refusal) throw new Error(refusal);
  }

  return {
    subscribe: listener => on('event', listener),
    async startTurn(text, signal, turnId = `turn-${++turns}`) {
      refuse();
      const earlier = memory.getPromptContext();
      return runTurn(deps, { ...conversation, turnId, text, earlier, signal });
    },
    openRealtimeSession() {
      refuse();
      return openRealtimeSession(deps, conversation);
    },
    start() {
      refusal = undefined;
    },
    stop() {
      refusal = 'Pet Assistant service is stopped.';
      conversation.tell({ type: 'lifecycle', lifecycle: 'closing' });
    },
  };
}
