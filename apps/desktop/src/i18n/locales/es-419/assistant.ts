/** How the pet speaks as an assistant, what it remembers, and why it has no answer. */
import type { assistant as english } from '../en/assistant';

/**
 * Supplies the Latin American Spanish wording for the assistant's personality settings, saved
 * conversations, talk mode and model errors, looked up by the same keys as the English table. The
 * `Record` over the English keys makes the compiler reject a missing or an extra key, and the
 * type-only import leaves no English text in the running code. Values are plain `string`, so a
 * misspelled placeholder such as `{count}` or `{advice}` still compiles; keep those names
 * untranslated. The 200-message limit is written out in the archive's boundary description and in
 * both count texts, so a new limit means editing all three.
 */
export const assistant: Record<keyof typeof english, string> = {
  'settings.personality.eyebrow': 'Conversación',
  'settings.personality.title': 'Personalidad de la mascota',
  'settings.personality.description':
    'Dale a tu mascota una forma propia de hablar, sin cambiar lo que sabe hacer.',
  'settings.personality.saveHint': 'Queda guardado en este dispositivo y vale desde la próxima respuesta.',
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
  'settings.personality.ownerAddress.title': 'Cómo llamarte',
  'settings.personality.ownerAddress.description': 'El nombre con el que te llama tu mascota.',
  'settings.personality.responseLength.title': 'Largo de las respuestas',
  'settings.personality.responseLength.description': 'Cuánto dice tu mascota de una vez.',
  'settings.personality.responseLength.concise': 'Cortas',
  'settings.personality.responseLength.balanced': 'Medianas',
  'settings.personality.responseLength.detailed': 'Detalladas',
  'settings.archive.eyebrow': 'Conversación',
  'settings.archive.title': 'Conversaciones guardadas',
  'settings.archive.description': 'Las conversaciones que quedaron guardadas en este dispositivo.',
  'settings.archive.clear': 'Borrar todo',
  'settings.archive.delete': 'Eliminar',
  'settings.archive.refresh': 'Actualizar',
  'settings.archive.searchPlaceholder': 'Buscar en los mensajes guardados...',
  'settings.archive.user': 'Tú',
  'settings.archive.assistant': 'Asistente',
  'settings.archive.boundary.title': 'Conversaciones guardadas solo en este dispositivo',
  'settings.archive.boundary.description':
    'Tus conversaciones con la mascota se guardan en burrowly-conversation-history.json, en este dispositivo (hasta 200 mensajes / 30 días / 512 KiB). Hasta 24 mensajes recientes sirven de contexto para los siguientes. En la mascota solo ves la conversación de ahora; aquí quedan también las anteriores. Nada pasa por la nube ni por proveedores cuando lees o borras estas conversaciones.',
  'settings.archive.empty.title': 'No hay mensajes guardados',
  'settings.archive.empty.description':
    'Cuando converses con tu mascota, los mensajes de ambos se guardarán aquí.',
  'settings.archive.clearConfirm.title': '¿Borrar todas las conversaciones guardadas?',
  'settings.archive.clearConfirm.description':
    'Todo el historial guardado en este dispositivo se borrará para siempre. La conversación de ahora sigue como si nada.',
  'settings.archive.toast.deleted': 'Mensaje eliminado.',
  'settings.archive.toast.cleared': 'Conversaciones borradas.',
  'assistant.archive.one': '{count} mensaje (máx. 200)',
  'assistant.archive.count': '{count} mensajes (máx. 200)',
  'assistant.archive.loading': 'Cargando las conversaciones...',
  'assistant.archive.clearing': 'Borrando...',
  'assistant.archive.found': '{count} de {total} mensajes',
  'assistant.archive.deleteFrom': 'Eliminar el mensaje del {time}',
  'assistant.archive.deleted':
    'Mensaje eliminado. Tu mascota puede recordarlo hasta que Burrowly se inicie de nuevo.',
  'assistant.archive.notDeleted': 'No se pudo eliminar este mensaje.',
  'assistant.archive.bringBack': 'Recuperarlo',
  'assistant.archive.noMatch': 'Ningún mensaje coincide',
  'assistant.archive.showAll': 'Mostrar todo',
  'assistant.archive.searchOther': 'Cambia la búsqueda para ver otros mensajes archivados.',

  'assistant.failed': 'No pude hacerlo.',
  'assistant.interrupted': 'Todavía te debo una respuesta.',
  'assistant.needsInformation': 'Me falta información para terminarlo.',
  'assistant.missed': 'Esto no funcionó: {actions}.',
  'assistant.maybeMissed': 'No sé si esto funcionó: {actions}.',
  'assistant.needsModel':
    'Sin un modelo no puedo pensar. Elige uno en el Centro de control, en “Proveedores”.',

  'talk.needsModel': 'Sin un modelo no puedo oírte. Elige uno en el Centro de control, en “Proveedores”.',
  'talk.heardNothing': 'No oí nada. ¿Me lo dices otra vez?',
  'talk.voiceFails': 'La voz que elegiste para mí no funciona. {advice}',
  'talk.stillAnswering': 'Sigo con tu último mensaje. Pregúntame de nuevo cuando termine.',
  'talk.microphoneBusy': 'El micrófono está ocupado. Inténtalo de nuevo en un momento.',
  'talk.voiceStuck': 'Se me fue la voz. Puedes leer mi respuesta en el chat o volver a preguntarme.',
  'talk.cutOff': 'Se cortó la llamada. ¿Probamos otra vez?',

  'model.keyRefused':
    'No puedo responder: el proveedor del modelo no acepta tu clave de API. Revísala en el Centro de control, en “Proveedores”.',
  'model.noCredit':
    'No puedo responder: tu cuenta con el proveedor del modelo se quedó sin saldo. Recárgala e inténtalo de nuevo.',
  'model.unknown':
    'No puedo responder: el proveedor no conoce este modelo. Revisa su nombre en el Centro de control, en “Proveedores”.',
  'model.busy': 'Mi modelo tiene demasiado trabajo ahora. Inténtalo de nuevo en un minuto.',
  'model.slow':
    'Mi modelo tardó demasiado en responder. Inténtalo de nuevo o elige uno más rápido en el Centro de control, en “Proveedores”.',
  'model.unreachable':
    'No puedo comunicarme con mi modelo. Revisa tu conexión a internet. Si el modelo está en tu propio dispositivo, abre su programa. Luego inténtalo de nuevo.',
  'model.elsewhere':
    'Algo responde en la dirección de mi modelo, pero no es un modelo. Revisa la dirección en el Centro de control, en “Proveedores”.',
  'model.failed':
    'Mi modelo no respondió como debía. Inténtalo de nuevo o elige otro en el Centro de control, en “Proveedores”.',
};
