/** Manager check-ins on the Teams screen, and the pet's offer of one. */
import type { checkIns as english } from '../en/check-ins';

/**
 * Holds the Latin American Spanish wording for check-ins, from loading and weekly invitations to
 * the form, the history and late answers. Its keys must match the English table exactly or
 * compilation fails, but nothing checks the placeholders inside the strings. Weekday keys count
 * from Sunday as 0, as JavaScript's `getDay()` does, so 3 gives “miércoles”; the names are
 * lowercase because Spanish writes them so, and the banner puts one after a colon: “Reflexión de
 * la semana: miércoles”. The paused description quotes the label of `action.checkInNow` word for
 * word, so change both together. Today and yesterday have their own texts, leaving `daysAgo` its
 * plural: 3 gives “Hace 3 días”.
 */
export const checkIns: Record<keyof typeof english, string> = {
  'teams.checkIn.title': 'Check-ins con la gerencia',
  'teams.checkIn.description':
    'Reflexiones opcionales, a tu ritmo, que llegan al panel de Teams de tu organización.',
  'teams.checkIn.loading': 'Cargando los check-ins...',
  'teams.checkIn.action.sync': 'Sincronizar',
  'teams.checkIn.action.syncNow': 'Sincronizar ahora',
  'teams.checkIn.action.syncTooltip': 'Sincronizar los check-ins',
  'teams.checkIn.action.checkInNow': 'Hacer un check-in ahora',
  'teams.checkIn.action.retry': 'Reintentar',

  'teams.checkIn.unavailable.title': 'Check-ins no disponibles por ahora',
  'teams.checkIn.unavailable.secureStorage':
    'No se puede usar el almacenamiento seguro de este dispositivo. Sin él, tus reflexiones no se pueden abrir ni guardar con seguridad.',
  'teams.checkIn.unavailable.employeeIdentityRequired':
    'Para enviar reflexiones al panel de Teams de tu organización, primero hay que registrar tu identidad en la empresa.',
  'teams.checkIn.unavailable.generic': 'Los check-ins no están disponibles en este dispositivo por ahora.',
  'teams.checkIn.syncing.title': 'Sincronizando la configuración de los check-ins',
  'teams.checkIn.syncing.body':
    'La configuración de los check-ins y el aviso de quién puede verlos están llegando del panel de Teams de tu organización. En cuanto terminen, podrás enviar check-ins y recibir las invitaciones semanales.',
  'teams.checkIn.toast.submitted': 'Check-in compartido.',
  'teams.checkIn.toast.paused': 'Invitaciones semanales en pausa en este dispositivo.',
  'teams.checkIn.toast.resumed': 'Las invitaciones semanales están de vuelta.',
  'teams.checkIn.acknowledgement.title': 'Gracias',
  'teams.checkIn.acknowledgement.default': 'Tu check-in se compartió con tu organización.',

  'teams.checkIn.error.syncTitle': 'Error al sincronizar los check-ins',
  'teams.checkIn.error.failedToLoad': 'No se pudieron cargar los check-ins.',
  'teams.checkIn.error.submitNotAvailable':
    'Este dispositivo no puede compartir check-ins ahora. Sincroniza e inténtalo de nuevo.',
  'teams.checkIn.error.submitFailed': 'No se pudo compartir tu check-in. Inténtalo de nuevo.',
  'teams.checkIn.error.pauseNotAvailable':
    'Ahora no se pueden pausar las invitaciones semanales. Sincroniza e inténtalo de nuevo.',
  'teams.checkIn.error.pauseFailed': 'No se pudo guardar la preferencia de las invitaciones.',
  'teams.checkIn.error.historyLoadFailed': 'No se pudieron cargar tus reflexiones.',
  'teams.checkIn.error.historyLoadOlderFailed': 'No se pudieron cargar las reflexiones anteriores.',
  'teams.checkIn.aria.dismissMessage': 'Cerrar el mensaje',
  'teams.checkIn.aria.dismissAcknowledgement': 'Cerrar el agradecimiento',
  'teams.checkIn.aria.dismissError': 'Cerrar el error',

  'teams.checkIn.banner.weeklyReflection': 'Reflexión de la semana: {weekday}',
  'teams.checkIn.banner.subtitle': '¿Nos cuentas cómo va tu semana?',
  'teams.checkIn.banner.dismissAria': 'Descartar la reflexión de la semana',
  'teams.checkIn.banner.dismissTitle': 'Descartar',
  'teams.checkIn.banner.later': 'Más tarde',

  'teams.checkIn.pause.title': 'Invitaciones semanales',
  'teams.checkIn.pause.pausedDescription':
    'Las invitaciones semanales están en pausa en este dispositivo. Puedes seguir usando Hacer un check-in ahora cuando quieras. La pausa no genera ningún informe ni aviso en el panel de Teams de tu organización.',
  'teams.checkIn.pause.activeDescription':
    'La mascota ofrece el check-in semanal de tu organización cuando Burrowly está abierto el día que eligió tu equipo. La pausa solo vale para esa invitación.',
  'teams.checkIn.pause.resume': 'Volver a recibir invitaciones',
  'teams.checkIn.pause.pause': 'Pausar las invitaciones',

  'teams.checkIn.form.badge': 'Check-in opcional',
  'teams.checkIn.form.revision': 'Revisión {revision}',
  'teams.checkIn.form.feelingQuestion': '¿Cómo estás?',
  'teams.checkIn.form.supportBadge': 'Solicitud de apoyo',
  'teams.checkIn.form.noteLabel': 'Comentario (opcional)',
  'teams.checkIn.form.errorSelectFeeling': 'Primero cuéntanos cómo estás.',
  'teams.checkIn.form.errorSettingsRequired':
    'La configuración de los check-ins todavía se está sincronizando. Inténtalo de nuevo en un momento.',
  'teams.checkIn.form.submit': 'Compartir',
  'teams.checkIn.form.submitting': 'Compartiendo...',

  'teams.checkIn.feeling.good': 'Bien',
  'teams.checkIn.feeling.steady': 'Todo en orden',
  'teams.checkIn.feeling.stretched': 'Al límite',
  'teams.checkIn.feeling.struggling': 'Me está costando',
  'teams.checkIn.feeling.need_support': 'Necesito apoyo',

  'teams.checkIn.timeline.title': 'Tus reflexiones hasta ahora',
  'teams.checkIn.timeline.subtitle': 'Solo para leer, sin cambios',
  'teams.checkIn.timeline.errorTitle': 'No se pudieron cargar tus reflexiones',
  'teams.checkIn.timeline.retryHistory': 'Cargar de nuevo',

  'teams.checkIn.history.emptyTitle': 'Todavía no has enviado reflexiones',
  'teams.checkIn.history.emptyDescription':
    'Cuando hagas un check-in opcional, quedará registrado aquí, sin que se pueda cambiar, y se verá en el panel de Teams de tu organización.',
  'teams.checkIn.history.noNote': 'Sin comentario',
  'teams.checkIn.history.loadOlder': 'Cargar reflexiones anteriores',
  'teams.checkIn.history.loadingOlder': 'Cargando reflexiones anteriores...',
  'teams.checkIn.history.revBadge': 'rev {revision}',

  'teams.checkIn.weekday.0': 'domingo',
  'teams.checkIn.weekday.1': 'lunes',
  'teams.checkIn.weekday.2': 'martes',
  'teams.checkIn.weekday.3': 'miércoles',
  'teams.checkIn.weekday.4': 'jueves',
  'teams.checkIn.weekday.5': 'viernes',
  'teams.checkIn.weekday.6': 'sábado',
  'teams.checkIn.relativeDate.today': 'Hoy',
  'teams.checkIn.relativeDate.yesterday': 'Ayer',
  'teams.checkIn.relativeDate.daysAgo': 'Hace {count} días',
  'teams.checkIn.kept':
    'Tu respuesta quedó guardada aquí y se compartirá en cuanto haya conexión con tu organización.',
  'teams.checkIn.late': 'Tu última respuesta llegó demasiado tarde',
  'teams.checkIn.lateWhy':
    'Tu organización cambió la pregunta entretanto, así que la respuesta no se pudo compartir.',
  'teams.checkIn.lateNote': 'Tu nota queda guardada para la próxima vez que pregunte.',
  'teams.checkIn.over': 'Este check-in ya no está pendiente.',
  'teams.checkIn.changed':
    'Tu organización acaba de cambiar este check-in. Míralo de nuevo y comparte tu respuesta.',
  'teams.checkIn.unreadable':
    'Burrowly no entiende los check-ins de tu organización. Una actualización de Burrowly podría ayudar.',
  'teams.checkIn.paused':
    'Por ahora, la mascota no te pregunta nada en este dispositivo. Nadie en tu organización se entera de la pausa.',
};
