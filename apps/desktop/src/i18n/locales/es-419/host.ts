/** What the host shows by itself: tray, pet windows, desktop notifications. */
import type { host as english } from '../en/host';

/**
 * Gives the tray, the pet windows, the letters and the startup failures their Spanish text,
 * checked key by key against the English object and spread into es419. Names in braces, such as
 * {petId} or {host}, are markers to keep unchanged, whereas <installed-pet-id> in the fallback
 * text is literal and shows users what to type after the command, which must stay untranslated
 * too. Some sentences quote labels defined elsewhere: letter.waits sends people to “Inicio”, the
 * text of nav.dashboard in control-center.ts, so renaming that tab means editing this line as
 * well. The start.* messages each name a different cause and remedy, so they can't be merged into
 * one.
 */
export const host: Record<keyof typeof english, string> = {
  'tray.updateAvailable': 'Actualizar a la versión {version}...',
  'tray.defaultPet': 'Mascota principal: {name}',
  'tray.showDefaultPet': 'Mostrar la mascota principal',
  'tray.hideDefaultPet': 'Ocultar la mascota principal',
  'tray.pauseAllPets': 'Pausar todas las mascotas',
  'tray.resumeAllPets': 'Quitar la pausa a todas las mascotas',
  'tray.managePets': 'Administrar mascotas...',
  'tray.controlCenter': 'Centro de control...',
  'tray.website': 'Sitio web...',
  'tray.integrations': 'Integraciones...',
  'tray.plugins': 'Complementos...',
  'tray.settings': 'Configuración...',
  'tray.talk': 'Hablar con tu mascota',
  'tray.endTalk': 'Terminar la conversación',
  'tray.cancelVoiceListening': 'Dejar de escuchar',
  'tray.cancelVoiceTranscription': 'Cancelar la transcripción',
  'tray.openLogsFolder': 'Abrir la carpeta de registros...',
  'tray.quit': 'Salir de Burrowly',
  'tray.hiddenForNow': 'Vuelve cuando hay novedades',
  'tray.cleanScreen': 'Hasta entonces, tu pantalla queda limpia',

  'common.latest': 'más reciente',
  'common.builtInPet': 'Mascota de la casa',
  'common.cancel': 'Cancelar',

  'pet.paused': 'En pausa',
  'pet.status.thinking': 'Pensando',
  'pet.status.working': 'Trabajando',
  'pet.status.editing': 'Editando',
  'pet.status.testing': 'Probando',
  'pet.status.waiting': 'Esperando',
  'pet.status.done': 'Listo',
  'pet.status.oops': 'Ups',
  'pet.status.hi': 'Hola',
  'pet.menu.hidePet': 'Ocultar la mascota',
  'pet.menu.closePet': 'Cerrar la mascota',
  'pet.menu.size': 'Tamaño',
  'pet.menu.sizeOfAll': 'Todas las mascotas',
  'pet.menu.flipHorizontally': 'Voltear hacia el otro lado',
  'pet.menu.outfit': 'Atuendo',
  'pet.menu.outfitAuto': 'Automático · {outfit}',
  'pet.menu.outfitDefault': 'Clásico',
  'pet.menu.editWardrobe': 'Ordenar el guardarropa…',
  'pet.menu.openControlCenter': 'Abrir el Centro de control',
  'pet.menu.talk': 'Hablar con tu mascota',
  'pet.menu.focusSessionWindow': 'Ir a la ventana de la sesión',
  'pet.menu.focusSessionWindowNoA11y': 'Ir a la ventana de la sesión (necesita el permiso de Accesibilidad)',
  'pet.menu.chat': 'Chatear con tu mascota',
  'pet.fallback.unavailableTitle': 'La mascota “{petId}” no está aquí',
  'pet.fallback.unavailableBody':
    '{petId} no está instalada, así que la mascota principal tomó su lugar. Solo una mascota instalada sabe quedarse dentro de su ventana. Ejecuta: burrowly mcp --pet <installed-pet-id>',
  'pet.pictureLeftOut': 'Esta imagen no se puede mostrar.',
  'pet.hidden': 'Vuelve si hay novedades. Para una pantalla limpia, pausa todas las mascotas.',
  'pet.gotIt': 'Entendido',
  'pet.due': 'Previsto: {time}',
  'pet.pointerOnly':
    'Para eso necesito un teclado y más espacio, y en este escritorio no tengo ninguno de los dos.',
  'confinement.screenPermission.title': 'Se necesita el permiso de Grabación de pantalla',
  'confinement.screenPermission.body':
    'Para mantener a tu mascota en su ventana, Burrowly necesita la Grabación de pantalla. Haz clic para abrir Configuración del Sistema.',

  'letter.sealed': 'Haz clic para leer',
  'letter.new': 'Carta nueva',
  'letter.waits': 'Te espera en el Centro de control, en “Inicio”.',
  'letter.all': 'Cartas',
  'letter.read': 'Leer',
  'letter.putAway': 'Descartar',

  'start.failed': 'Burrowly no se puede abrir.',
  'start.folder': 'Guarda sus archivos en {folder}',
  'start.close': 'Cerrar',
  'start.silent':
    'Burrowly ya está abierto, pero no responde. Inténtalo de nuevo en un minuto. Si no sirve, cierra la sesión y vuelve a entrar.',
  'start.onOtherDesktop':
    'Burrowly ya está abierto en tu otro escritorio de este dispositivo. Ciérralo ahí para tener tus mascotas aquí.',
  'start.onOtherComputer':
    'Burrowly ya está abierto en el dispositivo {host}, que comparte tu carpeta personal. Ciérralo ahí para tener tus mascotas aquí. Si ese dispositivo se apagó de golpe, enciéndelo primero.',
  'start.elsewhere':
    'Burrowly todavía se está abriendo en otro dispositivo que comparte tu carpeta personal. Espera un minuto y ábrelo aquí de nuevo.',
};
