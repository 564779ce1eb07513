/** Lets a developer drive and photograph a throwaway instance, over a socket in a folder of its own. */
import type { PetWindows } from '../pet-window';
import { type CaptureMethodsDeps, createCaptureMethods } from './methods';
import { listenForRequests } from './socket';

export interface CaptureSessionDeps extends Omit<CaptureMethodsDeps, 'startup'> {
  sessionDir: string;
  petWindows: Pick<PetWindows, 'refreshPetGazePreference'>;
}

export function createCaptureSession(deps: CaptureSessionDeps) {
  const { sessionDir, platform, log, state, petWindows } = deps;
  return {
    startCaptureSession(pluginStartup: Promise<void>): void {
      const startup: { ready: boolean; failure?: string } = { ready: false };
      pluginStartup.then(
        () => (startup.ready = true),
        error => (startup.failure = error instanceof Error ? error.message : String(error)),
      );
      // The pet would look at the pointer, which stands wherever the last trial left it.
      state.updatePreferences({ idleCursorGazeEnabled: false });
      petWindows.refreshPetGazePreference();
      const stop = listenForRequests({
        sessionDir,
        log,
        methods: createCaptureMethods({ ...deps, startup }),
      });
      platform.app.onBeforeQuit(stop);
    },
  };
}
