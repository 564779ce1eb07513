/** What owners change in a loaded page without rendering it anew. */
import {
  type PetAudioPayload,
  petReactionState,
  petSpriteOverride,
  playAudio,
  stopAudio,
} from '../../protocol/pet-page';
import type { PetSpriteState } from '../../protocol/reactions';
import type { DesktopWindow } from '../platform';
import type { PetGaze } from './gaze';
import { pictureUrl } from './page';

/** A plugin's strip of frames, which are squares where no size is given. */
export interface PetSpriteOverride {
  filePath: string;
  frameWidth?: number;
  frameHeight?: number;
  fps: number;
  loop: boolean;
}

export interface PetPagePushes {
  /** Changes the animation alone. */
  setPetReactionState(window: DesktopWindow, state: PetSpriteState): void;
  /** None brings the pet back. */
  setPetSpriteOverride(window: DesktopWindow, override: PetSpriteOverride | undefined): void;
  playPetWindowAudio(window: DesktopWindow, audio: PetAudioPayload): void;
  stopPetWindowAudio(window: DesktopWindow): void;
}

export const createPetPagePushes = (gaze: PetGaze): PetPagePushes => ({
  setPetReactionState(window, state) {
    gaze.updatePetGaze(window, { reactionState: state });
    window.page.keep(petReactionState, state);
  },
  setPetSpriteOverride(window, override) {
    gaze.updatePetGaze(window, { pluginSpriteOverride: override !== undefined });
    if (!override) return window.page.keep(petSpriteOverride, null);
    const { filePath, ...strip } = override;
    window.page.keep(petSpriteOverride, { fileUrl: pictureUrl(filePath), ...strip });
  },
  playPetWindowAudio: (window, audio) => window.page.send(playAudio, audio),
  stopPetWindowAudio: window => window.page.send(stopAudio),
});
