/** Microphone and speaker. */
import type { voiceDevices as english } from '../en/voice-devices';

/**
 * Supplies the Latin American Spanish text for choosing audio devices and for voice failures, as a
 * flat map from key to string. The type import takes its keys from the English catalog, so a
 * missing or extra key fails type checking, while wording and placeholders go unchecked. Keep
 * {details} in voice.nothingHeard exactly as spelled. Both "unavailable" bodies quote the refresh
 * label, "Actualizar dispositivos", so rename all three together. The output messages keep three
 * cases apart: choosing is unsupported, support could not be determined, or listing failed; each
 * says sound still uses the system output. The package name speech-dispatcher stays untranslated.
 */
export const voiceDevices: Record<keyof typeof english, string> = {
  'settings.voiceDevices.sectionTitle': 'Audio',
  'settings.voiceDevices.eyebrow': 'Entrada y salida de sonido',
  'settings.voiceDevices.title': 'Micrófono y altavoz',
  'settings.voiceDevices.subtitle': 'Por dónde te oye tu mascota, y por dónde la oyes tú.',
  'settings.voiceDevices.refresh': 'Actualizar dispositivos',
  'settings.voiceDevices.refreshing': 'Actualizando...',
  'settings.voiceDevices.inputTitle': 'Entrada: micrófono',
  'settings.voiceDevices.inputSubtitle': 'Escucha tu voz y la convierte en texto',
  'settings.voiceDevices.inputLabel': 'Elegir el micrófono',
  'settings.voiceDevices.outputTitle': 'Salida: altavoz',
  'settings.voiceDevices.outputSubtitle': 'Reproduce la voz y los sonidos de tu mascota',
  'settings.voiceDevices.outputLabel': 'Elegir el altavoz',
  'settings.voiceDevices.microphone': 'Micrófono',
  'settings.voiceDevices.speaker': 'Altavoz',
  'settings.voiceDevices.systemDefaultOption': 'El del sistema',
  'settings.voiceDevices.disconnectedOption': 'Sin conectar',
  'settings.voiceDevices.inputLoading': 'Buscando micrófonos...',
  'settings.voiceDevices.outputLoading': 'Buscando salidas de audio...',
  'settings.voiceDevices.inputUnavailableTitle': 'Micrófono no disponible',
  'settings.voiceDevices.inputUnavailableBody':
    'No se pudieron cargar los micrófonos. Haz clic en Actualizar dispositivos para buscar de nuevo.',
  'settings.voiceDevices.inputDisconnectedNotice':
    'El micrófono que elegiste está desconectado. Por ahora, Burrowly usa el del sistema.',
  'settings.voiceDevices.outputDisconnectedNotice':
    'El altavoz que elegiste está desconectado. Por ahora, Burrowly usa el del sistema.',
  'settings.voiceDevices.outputUnsupportedTitle': 'Aquí no se puede elegir el altavoz',
  'settings.voiceDevices.outputUnsupportedBody':
    'Este sistema no permite elegir la salida de audio. Tu mascota se oye por la salida del sistema.',
  'settings.voiceDevices.outputUnavailableTitle': 'Altavoz no disponible',
  'settings.voiceDevices.outputUnavailableBody':
    'No se pudieron cargar las salidas de audio. Haz clic en Actualizar dispositivos para buscar de nuevo.',
  'settings.voiceDevices.outputCapabilityUnavailableTitle': 'Por ahora no se puede elegir el altavoz',
  'settings.voiceDevices.outputCapabilityUnavailableBody':
    'No se pudo saber si este sistema permite elegir la salida de audio. Tu mascota se oye por la salida del sistema.',
  'settings.voiceDevices.outputEnumerationUnavailable':
    'No se pudo hacer la lista de salidas de audio. Tu mascota se oye por la salida del sistema.',
  'settings.voiceDevices.inputPermissionNotice':
    'Tu sistema operativo solo muestra el nombre de los dispositivos si permites usar el micrófono.',
  'settings.voiceDevices.inputEmpty': 'No se encontró ningún micrófono.',
  'settings.voiceDevices.outputEmpty': 'No se encontró ningún altavoz.',
  'settings.voiceDevices.inputNote':
    'El cambio vale desde la próxima conversación por voz o la próxima prueba. Las grabaciones en curso nunca se interrumpen.',
  'settings.voiceDevices.outputNote':
    'Vale para la voz que genera Burrowly, el audio en tiempo real y las pruebas. La voz del sistema usa la salida del sistema operativo.',
  'settings.voiceDevices.footerNote':
    'Lo que elijas queda guardado aquí y vale para las próximas conversaciones por voz.',

  'settings.voiceDevices.status.systemDefault': 'El del sistema',
  'settings.voiceDevices.status.custom': 'Activo',
  'settings.voiceDevices.status.disconnectedFallback': 'Sin conectar · se usa el del sistema',
  'settings.voiceDevices.status.osDefaultOnly': 'Solo el del sistema',
  'settings.voiceDevices.status.unavailable': 'No disponible',
  'settings.voiceDevices.status.loading': 'Cargando...',
  'settings.voiceDevices.busy.saving': 'Guardando el dispositivo de audio...',

  'settings.voiceDevices.toast.inputSaved': 'Micrófono guardado.',
  'settings.voiceDevices.toast.outputSaved': 'Altavoz guardado.',
  'settings.voiceDevices.toast.refreshed': 'Dispositivos de audio actualizados.',
  'settings.voiceDevices.toast.refreshFailed': 'No se pudieron actualizar los dispositivos de audio.',
  'settings.voiceDevices.toast.saveFailed': 'No se pudo guardar el dispositivo de audio.',

  'voice.noMicrophone': 'No se encontró ningún micrófono. Conecta o enciende uno e inténtalo de nuevo.',
  'voice.microphoneGone':
    'El micrófono se desconectó, así que la grabación terminó. Vuelve a conectarlo e inténtalo de nuevo.',
  'voice.nothingHeard':
    'No se oyó nada. Revisa que el micrófono esté encendido y no silenciado, y habla de nuevo. ({details})',
  'voice.taken': 'Burrowly ya está escuchando o hablando. Termina eso primero.',
  'voice.microphoneStuck': 'El micrófono no respondió a tiempo. Vuelve a conectarlo e inténtalo de nuevo.',
  'voice.microphoneBroken': 'No se puede abrir el micrófono. Tal vez otro programa lo tiene ocupado.',
  'voice.notPlayed': 'No se puede reproducir el sonido. Revisa que haya un altavoz conectado.',
  'voice.noVoice': 'Tu escritorio todavía no tiene voz. Instala “speech-dispatcher” y vuelve a intentarlo.',
};
