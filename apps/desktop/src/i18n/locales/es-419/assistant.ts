/** How the pet assistant speaks, and what it remembers of past conversations. */
import type { Translation } from '../translation';

export const assistant = {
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
