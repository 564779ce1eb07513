/** Microphone and speaker, as the user has chosen them and as they are there. */

export interface VoiceDevice {
  /** The sound server's name for it. */
  deviceId: string;
  label: string;
}

export interface VoiceDeviceList {
  status: 'available' | 'unavailable';
  devices: VoiceDevice[];
}

/** What an operation that begins now gets. */
export type VoiceDeviceResolution = 'preferred' | 'system-default' | 'preferred-unavailable';

export interface VoiceDeviceSnapshot {
  input: VoiceDeviceList;
  output: VoiceDeviceList;
  preferredInputDeviceId: string | null;
  preferredOutputDeviceId: string | null;
  inputResolution: VoiceDeviceResolution;
  outputResolution: VoiceDeviceResolution;
}

/** What is left out stays; null leaves it to the system. */
export interface VoiceDevicePreferences {
  preferredInputDeviceId?: string | null;
  preferredOutputDeviceId?: string | null;
}

export interface VoicePlaybackOutcome {
  output: 'selected' | 'system-default';
  /** `rejected`: the chosen speaker isn't there. */
  reason?: 'rejected' | 'no-selection';
}
