/** What others have the pet's window do, without holding it. While there is none, nothing happens. */
import type { PetAudioPayload } from '../../protocol/pet-page';
import type { PetTtsOptions, PetWindows } from '../pet-window';
import type { DesktopWindow, Page, Rect } from '../platform';

export interface DefaultPetBody {
  getDefaultPetBounds(): Rect | undefined;
  getDefaultPetPage(): Page | undefined;
  /** With the system's own voice. A newer text takes the place of the older one. */
  speakAsDefaultPet(text: string, options: PetTtsOptions): void;
  /** Whatever it is saying, without an id. */
  silenceDefaultPet(requestId?: string): void;
  /** Answers whether there is a pet to play it. */
  playOnDefaultPet(audio: PetAudioPayload): boolean;
  stopPlayingOnDefaultPet(): void;
}

export function createDefaultPetBody(
  petWindows: PetWindows,
  getWindow: () => DesktopWindow | undefined,
): DefaultPetBody {
  function withWindow(act: (window: DesktopWindow) => void): boolean {
    const window = getWindow();
    if (window) act(window);
    return window !== undefined;
  }
  return {
    getDefaultPetBounds: () => getWindow()?.getBounds(),
    getDefaultPetPage: () => getWindow()?.page,
    speakAsDefaultPet: (text, options) =>
      void withWindow(window => petWindows.speakPetWindowTts(window, text, options)),
    silenceDefaultPet: requestId => void withWindow(window => petWindows.stopPetWindowTts(window, requestId)),
    playOnDefaultPet: audio => withWindow(window => petWindows.playPetWindowAudio(window, audio)),
    stopPlayingOnDefaultPet: () => void withWindow(petWindows.stopPetWindowAudio),
  };
}
