/** Puts the assistant together, and runs it from the program's start to its end. */
import { join } from 'node:path';
import { type AppStateStore, nameOfDefaultPet } from '../app';
import { type Log, messageOf } from '../log';
import type { PluginService } from '../plugins';
import { beginTextOperation, type Providers } from '../providers';
import {
  createConversation,
  createModalityCoordinator,
  type PetAssistantConversation,
  type PetAssistantModalityCoordinator,
} from './conversation';
import { createFeedback, type Feedback, type FeedbackPet } from './feedback';
import { type ConversationArchive, createConversationArchive, createPetAssistantMemory } from './history';
import { createPetAssistantService, type PetAssistantService } from './turns';

export interface PetAssistant {
  /** Once plugins run, since they are what it acts through. */
  startPetAssistantHost(): Promise<void>;
  stopPetAssistantHost(): Promise<void>;
  readonly conversation: PetAssistantConversation;
  /** What the disk keeps. The running conversation goes on as if nothing had changed there. */
  readonly archive: Pick<ConversationArchive, 'list' | 'delete' | 'restore' | 'clear'>;

  // For whoever lets people talk instead of typing

  readonly turns: Pick<PetAssistantService, 'startTurn' | 'subscribe' | 'openRealtimeSession'>;
  readonly modalities: PetAssistantModalityCoordinator;
  /** What the pet shows of it. */
  readonly feedback: Pick<Feedback, 'hearTalk'>;
}

export interface PetAssistantDeps {
  log: Log;
  state: Pick<AppStateStore, 'getAppStateSnapshot'>;
  userDataPath: string;
  providers: Pick<Providers, 'operations' | 'onRecovery'>;
  plugins: Pick<PluginService, 'assistantCapabilities'>;
  defaultPet: FeedbackPet;
}

const archiveFileName = 'burrowly-conversation-history.json';

export function createPetAssistant(deps: PetAssistantDeps): PetAssistant {
  const { log, state, providers, plugins, defaultPet } = deps;
  const archive = createConversationArchive({ path: join(deps.userDataPath, archiveFileName), log });
  const archiveFailed = (error: unknown) =>
    log.warn('app', 'Pet Assistant conversation archive write failed', { reason: messageOf(error) });
  const memory = createPetAssistantMemory({ archive, archiveFailed });
  const service = createPetAssistantService({
    log,
    beginOperation: () => beginTextOperation(providers.operations),
    capabilities: plugins.assistantCapabilities,
    getPersonality() {
      const appState = state.getAppStateSnapshot();
      return { ...appState.preferences.personality, petName: nameOfDefaultPet(appState) };
    },
    memory,
  });
  const modalities = createModalityCoordinator();
  const conversation = createConversation({ log, service, modalities, memory });
  const feedback = createFeedback(defaultPet);
  providers.onRecovery(feedback.modelRecovered);

  service.subscribe(event => {
    feedback.hearAssistant(event);
    // Nobody else is told why.
    if (event.type === 'terminal' && event.result.status === 'failed')
      log.warn('app', 'Pet Assistant turn failed', { reason: event.result.error });
  });

  return {
    async startPetAssistantHost() {
      try {
        // What is too old goes even if nobody talks.
        archive.list();
      } catch (error) {
        archiveFailed(error);
      }
      conversation.start();
      service.start();
      log.info('app', 'Pet Assistant host ready');
    },
    async stopPetAssistantHost() {
      service.stop();
      conversation.stop();
      log.info('app', 'Pet Assistant host stopped');
    },
    conversation,
    archive,
    turns: service,
    modalities,
    feedback,
  };
}
