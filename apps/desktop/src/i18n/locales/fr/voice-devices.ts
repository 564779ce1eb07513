/** Microphone and speaker. */
import type { voiceDevices as english } from '../en/voice-devices';

/**
 * French wording for choosing a microphone and speaker, and for the moments when recording or
 * playback fails. The mapped type makes the compiler reject a missing or extra key, but each value
 * is a plain string, so nothing checks that `{details}` in `voice.nothingHeard` survives an edit.
 * The refresh label is quoted word for word in `inputUnavailableBody` and `outputUnavailableBody`;
 * reword all three together, or users look for a button that isn't there. Unsupported choice,
 * unknown support and a failed listing have separate texts, though each says the system's default
 * device is used. Keep the typographic apostrophe: a straight one would end the single-quoted
 * literal.
 */
export const voiceDevices: Record<keyof typeof english, string> = {
  'settings.voiceDevices.sectionTitle': 'Audio',
  'settings.voiceDevices.eyebrow': 'Entrée et sortie audio',
  'settings.voiceDevices.title': 'Appareils audio',
  'settings.voiceDevices.subtitle':
    'Choisissez le micro qui vous écoute et le haut-parleur d’où parle votre compagnon.',
  'settings.voiceDevices.refresh': 'Actualiser les appareils',
  'settings.voiceDevices.refreshing': 'Actualisation...',
  'settings.voiceDevices.inputTitle': 'Micro',
  'settings.voiceDevices.inputSubtitle': 'Votre voix, et sa transcription',
  'settings.voiceDevices.inputLabel': 'Choisir un micro',
  'settings.voiceDevices.outputTitle': 'Haut-parleur',
  'settings.voiceDevices.outputSubtitle': 'La voix et les sons du compagnon',
  'settings.voiceDevices.outputLabel': 'Choisir un haut-parleur',
  'settings.voiceDevices.microphone': 'Micro',
  'settings.voiceDevices.speaker': 'Haut-parleur',
  'settings.voiceDevices.systemDefaultOption': 'Comme le système',
  'settings.voiceDevices.disconnectedOption': 'Déconnecté',
  'settings.voiceDevices.inputLoading': 'Recherche des micros...',
  'settings.voiceDevices.outputLoading': 'Recherche des sorties audio...',
  'settings.voiceDevices.inputUnavailableTitle': 'Micro indisponible',
  'settings.voiceDevices.inputUnavailableBody':
    'Impossible de trouver les entrées audio. Cliquez sur « Actualiser les appareils » pour réessayer.',
  'settings.voiceDevices.inputDisconnectedNotice':
    'Le micro choisi est déconnecté. En attendant, Burrowly utilise celui du système.',
  'settings.voiceDevices.outputDisconnectedNotice':
    'Le haut-parleur choisi est déconnecté. En attendant, Burrowly utilise celui du système.',
  'settings.voiceDevices.outputUnsupportedTitle': 'Choix du haut-parleur non pris en charge',
  'settings.voiceDevices.outputUnsupportedBody':
    'Ce système ne permet pas de choisir la sortie audio. Votre compagnon parle par l’appareil par défaut du système.',
  'settings.voiceDevices.outputUnavailableTitle': 'Haut-parleur indisponible',
  'settings.voiceDevices.outputUnavailableBody':
    'Impossible de trouver les sorties audio. Cliquez sur « Actualiser les appareils » pour réessayer.',
  'settings.voiceDevices.outputCapabilityUnavailableTitle': 'Choix du haut-parleur indisponible',
  'settings.voiceDevices.outputCapabilityUnavailableBody':
    'Impossible de savoir si la sortie audio peut être choisie. Votre compagnon parle par l’appareil par défaut du système.',
  'settings.voiceDevices.outputEnumerationUnavailable':
    'Impossible de lister les sorties audio. Votre compagnon parle par l’appareil par défaut du système.',
  'settings.voiceDevices.inputPermissionNotice':
    'Votre système demande l’accès au micro pour montrer le nom des appareils.',
  'settings.voiceDevices.inputEmpty': 'Aucun micro détecté.',
  'settings.voiceDevices.outputEmpty': 'Aucun haut-parleur détecté.',
  'settings.voiceDevices.inputNote':
    'Le changement vaut dès la prochaine conversation ou le prochain test de transcription. Un enregistrement en cours n’est jamais interrompu.',
  'settings.voiceDevices.outputNote':
    'Ce choix vaut pour la voix générée par Burrowly, l’audio en temps réel et les aperçus. La voix TTS du système suit la sortie audio de l’OS.',
  'settings.voiceDevices.footerNote':
    'Ces préférences sont enregistrées sur cet ordinateur et valent pour les prochaines conversations vocales.',

  'settings.voiceDevices.status.systemDefault': 'Comme le système',
  'settings.voiceDevices.status.custom': 'Actif',
  'settings.voiceDevices.status.disconnectedFallback': 'Déconnecté · Appareil par défaut',
  'settings.voiceDevices.status.osDefaultOnly': 'Réglage de l’OS uniquement',
  'settings.voiceDevices.status.unavailable': 'Indisponible',
  'settings.voiceDevices.status.loading': 'Chargement...',
  'settings.voiceDevices.busy.saving': 'Enregistrement de l’appareil audio...',

  'settings.voiceDevices.toast.inputSaved': 'Micro enregistré.',
  'settings.voiceDevices.toast.outputSaved': 'Haut-parleur enregistré.',
  'settings.voiceDevices.toast.refreshed': 'Appareils audio actualisés.',
  'settings.voiceDevices.toast.refreshFailed': 'Impossible d’actualiser les appareils audio.',
  'settings.voiceDevices.toast.saveFailed': 'Impossible d’enregistrer l’appareil audio.',

  'voice.noMicrophone': 'Aucun micro trouvé. Branchez-en un ou activez-le, puis réessayez.',
  'voice.microphoneGone':
    'Le micro a été débranché : l’enregistrement est terminé. Rebranchez-le, puis réessayez.',
  'voice.nothingHeard':
    'Rien n’a été entendu. Vérifiez que le micro est allumé et que le son n’est pas coupé, puis parlez à nouveau. ({details})',
  'voice.taken': 'Burrowly écoute ou parle déjà. Terminez d’abord cela.',
  'voice.microphoneStuck': 'Le micro n’a pas répondu à temps. Rebranchez-le, puis réessayez.',
  'voice.microphoneBroken': 'Impossible d’ouvrir le micro. Un autre programme le garde peut-être pour lui.',
  'voice.notPlayed': 'Impossible de jouer le son. Vérifiez qu’un haut-parleur est branché.',
  'voice.noVoice': 'Votre bureau n’a pas encore de voix. Installez « speech-dispatcher », puis réessayez.',
};
