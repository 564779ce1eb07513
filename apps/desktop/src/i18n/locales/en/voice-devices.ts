/** Microphone and speaker. */
export const voiceDevices = {
  'settings.voiceDevices.sectionTitle': 'Audio',
  'settings.voiceDevices.eyebrow': 'Audio Routing',
  'settings.voiceDevices.title': 'Voice Devices',
  'settings.voiceDevices.subtitle':
    'Configure microphone input for voice interactions and speaker output for companion audio.',
  'settings.voiceDevices.refresh': 'Refresh devices',
  'settings.voiceDevices.refreshing': 'Refreshing...',
  'settings.voiceDevices.inputTitle': 'Microphone Input',
  'settings.voiceDevices.inputSubtitle': 'Voice capture & speech-to-text',
  'settings.voiceDevices.inputLabel': 'Select microphone',
  'settings.voiceDevices.outputTitle': 'Speaker Output',
  'settings.voiceDevices.outputSubtitle': 'Companion audio & voice playback',
  'settings.voiceDevices.outputLabel': 'Select speaker',
  'settings.voiceDevices.microphone': 'Microphone',
  'settings.voiceDevices.speaker': 'Speaker',
  'settings.voiceDevices.systemDefaultOption': 'System default (OS configured)',
  'settings.voiceDevices.disconnectedOption': 'Disconnected',
  'settings.voiceDevices.inputLoading': 'Detecting microphone inputs...',
  'settings.voiceDevices.outputLoading': 'Detecting audio output devices...',
  'settings.voiceDevices.inputUnavailableTitle': 'Microphone input unavailable',
  'settings.voiceDevices.inputUnavailableBody':
    'Audio input devices could not be loaded. Click Refresh devices to retry detection.',
  'settings.voiceDevices.inputDisconnectedNotice':
    'Your selected microphone is disconnected. Burrowly is temporarily routing audio via your system default.',
  'settings.voiceDevices.outputDisconnectedNotice':
    'Your selected speaker is disconnected. Burrowly is temporarily playing audio via your system default.',
  'settings.voiceDevices.outputUnsupportedTitle': 'Custom speaker selection unsupported',
  'settings.voiceDevices.outputUnsupportedBody':
    'This platform or runtime environment does not support custom audio output routing. Companion audio plays through your operating system default device.',
  'settings.voiceDevices.outputUnavailableTitle': 'Speaker output unavailable',
  'settings.voiceDevices.outputUnavailableBody':
    'Audio output routing could not be loaded. Click Refresh devices to retry detection.',
  'settings.voiceDevices.outputCapabilityUnavailableTitle': 'Speaker selection unavailable',
  'settings.voiceDevices.outputCapabilityUnavailableBody':
    'Audio output routing capability could not be determined. Companion audio plays through your operating system default device.',
  'settings.voiceDevices.outputEnumerationUnavailable':
    'Audio output devices could not be enumerated. Companion audio plays through your operating system default device.',
  'settings.voiceDevices.inputPermissionNotice':
    'Microphone permission is required by your operating system to view device names.',
  'settings.voiceDevices.inputEmpty': 'No microphone inputs detected.',
  'settings.voiceDevices.outputEmpty': 'No speaker outputs detected.',
  'settings.voiceDevices.inputNote':
    'Changes apply to the next Talk session or transcription test. Active recordings are never interrupted.',
  'settings.voiceDevices.outputNote':
    'Selected output applies to generated Burrowly voice, realtime audio, and previews. System TTS follows the operating-system output device.',
  'settings.voiceDevices.footerNote':
    'Audio device preferences are saved on this computer and applied automatically to subsequent voice sessions.',

  'settings.voiceDevices.status.systemDefault': 'System Default',
  'settings.voiceDevices.status.custom': 'Active',
  'settings.voiceDevices.status.disconnectedFallback': 'Disconnected · Using Default',
  'settings.voiceDevices.status.osDefaultOnly': 'OS Default Only',
  'settings.voiceDevices.status.unavailable': 'Unavailable',
  'settings.voiceDevices.status.loading': 'Loading...',
  'settings.voiceDevices.busy.saving': 'Saving audio device preference...',

  'settings.voiceDevices.toast.inputSaved': 'Microphone preference saved.',
  'settings.voiceDevices.toast.outputSaved': 'Speaker output preference saved.',
  'settings.voiceDevices.toast.refreshed': 'Audio devices refreshed.',
  'settings.voiceDevices.toast.refreshFailed': 'Failed to refresh audio devices.',
  'settings.voiceDevices.toast.saveFailed': 'Failed to save audio device preference.',

  'voice.noMicrophone': 'No microphone was found. Connect one, or switch it on, and try again.',
  'voice.microphoneGone':
    'The microphone was disconnected, so the recording has ended. Connect it again, then try once more.',
  'voice.nothingHeard':
    'Nothing was heard. Check that your microphone is switched on and not muted, then speak again. ({details})',
  'voice.taken': 'Burrowly already listens or speaks. End that first.',
  'voice.microphoneStuck': "The microphone didn't answer in time. Connect it anew, then try again.",
  'voice.microphoneBroken': "The microphone can't be opened. Another program may be using it alone.",
  'voice.noVoice': 'Your desktop has no voice yet. Install “speech-dispatcher”, and try again.',
  'voice.notPlayed': "The sound can't be played. Check that a speaker is connected.",
} as const;
