/** How the pet assistant speaks, and what it remembers of past conversations. */
import type { Translation } from '../translation';

export const assistant = {
  'settings.personality.eyebrow': 'Conversación',
  'settings.personality.title': 'Personalidad de la mascota',
  'settings.personality.description':
    'Dale a tu mascota una forma propia de hablar, sin cambiar lo que sabe hacer.',
  'settings.personality.saveHint': 'Queda guardado en esta computadora y vale desde la próxima respuesta.',
  'settings.personality.save': 'Guardar personalidad',
  'settings.personality.boundary.title': 'Solo cambia la forma de hablar',
  'settings.personality.boundary.description':
    'Aquí eliges las palabras y el trato. Las reglas de la aplicación, los permisos, las funciones disponibles y sus resultados siempre mandan.',
  'settings.personality.petName.title': 'Nombre de la mascota',
  'settings.personality.petName.description': 'El nombre al que responde tu mascota.',
  'settings.personality.tone.title': 'Tono',
  'settings.personality.tone.description': 'El ánimo de sus respuestas: tranquilo, juguetón o seco.',
  'settings.personality.style.title': 'Estilo',
  'settings.personality.style.description': 'Todo lo demás sobre cómo debe escribir y hablar tu mascota.',
  'settings.personality.ownerAddress.title': 'Llamarme',
  'settings.personality.ownerAddress.description': 'Cómo te dice tu mascota.',
  'settings.personality.responseLength.title': 'Largo de las respuestas',
  'settings.personality.responseLength.description': 'Cuánto dice tu mascota de una vez.',
  'settings.personality.responseLength.concise': 'Cortas',
  'settings.personality.responseLength.balanced': 'Medianas',
  'settings.personality.responseLength.detailed': 'Detalladas',
  'settings.archive.eyebrow': 'Conversación',
  'settings.archive.title': 'Conversaciones guardadas',
  'settings.archive.description': 'Las conversaciones que quedaron guardadas en esta computadora.',
  'settings.archive.clear': 'Borrar todo',
  'settings.archive.delete': 'Eliminar',
  'settings.archive.refresh': 'Actualizar',
  'settings.archive.searchPlaceholder': 'Buscar en los mensajes guardados...',
  'settings.archive.user': 'Tú',
  'settings.archive.assistant': 'Asistente',
  'settings.archive.boundary.title': 'Conversaciones guardadas solo en esta computadora',
  'settings.archive.boundary.description':
    'Lo que conversan se guarda en burrowly-conversation-history.json, aquí en tu computadora (hasta 200 mensajes / 30 días / 512 KiB). Hasta 24 mensajes recientes sirven de contexto para los siguientes. Lo que ves en la mascota es solo la conversación de ahora, y no forma parte de lo guardado. Nada pasa por la nube ni por proveedores cuando lees o borras estas conversaciones.',
  'settings.archive.empty.title': 'No hay mensajes guardados',
  'settings.archive.empty.description':
    'Cuando converses con tu mascota, los mensajes de ambos se guardarán aquí.',
  'settings.archive.clearConfirm.title': '¿Borrar todas las conversaciones guardadas?',
  'settings.archive.clearConfirm.description':
    'Todo el historial guardado en esta computadora se borrará para siempre. La conversación de ahora sigue como si nada.',
  'settings.archive.toast.deleted': 'Mensaje eliminado.',
  'settings.archive.toast.cleared': 'Conversaciones borradas.',
} as const satisfies Translation;
