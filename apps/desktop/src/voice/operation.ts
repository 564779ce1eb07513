/** The one thing that listens for somebody else than the pet itself. The tray shows it, and can cancel it. */

export type VoicePhase = 'acquiring' | 'recording' | 'transcribing';

export interface VoiceOperationSnapshot {
  phase: VoicePhase;
  cancel(): Promise<unknown>;
}

/** Keeps others from listening, from the first moment to `settle`. */
export interface SharedVoiceOperation {
  begin(cancel: VoiceOperationSnapshot['cancel']): void;
  setPhase(phase: VoicePhase): void;
  /** However far it has come. */
  settle(): void;
}

export interface VoiceOperationState {
  reserve(): SharedVoiceOperation;
  snapshot(): VoiceOperationSnapshot | null;
  /** Hears of the beginning, each phase and the end. */
  subscribe(listener: () => void): () => void;
}

export function createVoiceOperationState(): VoiceOperationState {
  const listeners = new Set<() => void>();
  let held: SharedVoiceOperation | undefined;
  let running: VoiceOperationSnapshot | undefined;

  function change(now: VoiceOperationSnapshot | undefined): void {
    running = now;
    for (const listener of [...listeners]) listener();
  }

  return {
    reserve() {
      if (held) throw new Error('A voice operation is already in progress.');
      const operation: SharedVoiceOperation = {
        begin(cancel) {
          if (held === operation) change({ phase: 'acquiring', cancel });
        },
        setPhase(phase) {
          if (held === operation && running && running.phase !== phase) change({ ...running, phase });
        },
        settle() {
          if (held !== operation) return;
          held = undefined;
          if (running) change(undefined);
        },
      };
      held = operation;
      return operation;
    },
    snapshot: () => running ?? null,
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}
