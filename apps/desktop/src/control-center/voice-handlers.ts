/** Microphone, speaker and voices, for the page. */
import { readVoiceDevicePreferences, type Voice } from '../voice';
import type { Handlers } from './handlers';

/**
 * Functions passed on by name are detached from `devices` and `preview`, so they can't find these
 * through `this`.
 */
export const createVoiceHandlers = ({ devices, preview }: Voice) =>
  ({
    getVoiceDevices: devices.refresh,
    refreshVoiceDevices: devices.refresh,
    saveVoiceDevicePreferences: wanted => devices.savePreferences(readVoiceDevicePreferences(wanted)),
    playProviderPreview: preview.play,
    stopProviderPreview: preview.stop,
    getSystemVoices: preview.voices,
    // A voice that is no string is replaced rather than refused, so this line throws no error for
    // it.
    speakSystemVoicePreview: voice => preview.speak(typeof voice === 'string' ? voice : ''),
  }) satisfies Partial<Handlers>;
