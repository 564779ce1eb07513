/** The Teams screen: joining an organization, what it gives, and leaving it. */
import type { teams as english } from '../en/teams';

/**
 * The key type ties this table to the English one, but the compiler doesn't compare placeholders,
 * so `{organization}`, `{name}`, `{link}`, `{revision}`, `{count}`, `{pets}` and `{plugins}` must
 * stay untranslated. Number agreement is handled by wording: `teams.approvals.one` has its 1
 * written in, while `teams.approvals.many` with a count of 3 gives "3 complementos del equipo
 * esperan tus permisos". Forms such as "Mascotas: {pets}" or "({plugins})" keep the number outside
 * the grammar, so 0, 1 and 5 all read correctly. Colons in permission keys, as in
 * `pet:speak:dynamic`, belong to the key; `pet:speak` is a separate entry with its own meaning.
 */
export const teams: Record<keyof typeof english, string> = {
  'teams.loading': 'Cargando Teams...',
  'teams.invalidSnapshot': 'La respuesta de Teams llegó incompleta.',

  'teams.done.enrolled': '¡Listo, ya eres parte de {organization}!',
  'teams.done.discarded': 'Invitación rechazada. Para continuar, abre un enlace de invitación nuevo.',
  'teams.done.synced': 'El paquete del equipo está sincronizado.',
  'teams.done.approved': 'Permisos concedidos a {name}.',
  'teams.done.approvedActive': 'Permisos concedidos a {name}. El complemento ya está activo.',
  'teams.done.enabled': 'Complemento {name} activado.',
  'teams.done.disabled': 'Complemento {name} desactivado.',
  'teams.done.left': 'Saliste de la organización.',

  'teams.issue.permission.title': 'Hay permisos por aprobar',
  'teams.issue.permission.text':
    'Uno o más complementos del equipo esperan tu aprobación. Revisa abajo los permisos que piden y apruébalos para activarlos en este dispositivo.',
  'teams.issue.secureStorage.title': 'Almacenamiento seguro no disponible',
  'teams.issue.secureStorage.text':
    'Para identificarse ante Teams, este dispositivo necesita el almacenamiento seguro del sistema (un llavero o Secret Service), que ahora no está disponible.',
  'teams.issue.stage.title': 'Falló la descarga o la verificación',
  'teams.issue.stage.text':
    'No se pudo descargar o verificar el último paquete del equipo. Revisa tu conexión de red e inténtalo de nuevo.',
  'teams.issue.apply.title': 'Falló la activación',
  'teams.issue.apply.text':
    'No se pudieron activar las mascotas o los complementos del equipo en este dispositivo. Tal vez lo impide un archivo existente o un ID que ya está en uso.',
  'teams.issue.remove.title': 'Falló la eliminación',
  'teams.issue.remove.text':
    'No se pudieron quitar del todo las mascotas o los complementos que el equipo retiró.',
  'teams.issue.sync.title': 'Falló la sincronización',
  'teams.issue.sync.text':
    'No se pudo contactar al servidor de Teams para conocer lo último de la organización.',
  'teams.issue.forgotten.title': 'Ya no estás en la organización',
  'teams.issue.forgotten.text':
    'Tu organización ya no reconoce este dispositivo. Sal de ella aquí también y pídele una invitación nueva al administrador de tu equipo.',
  'teams.issue.leave.title': 'No se pudo salir',
  'teams.issue.leave.text':
    'No se pudo avisar a tu organización de que este dispositivo se va, así que todo sigue como estaba. Revisa tu conexión de red y vuelve a salir.',
  'teams.issue.unknownDevice':
    'Tu organización ya no reconoce este dispositivo. Sal de ella aquí y pide una invitación nueva.',
  'teams.issue.other.title': 'Problema de sincronización',
  'teams.issue.retry': 'Sincronizar otra vez',
  'teams.issue.taken':
    'Ya tienes {name} por tu cuenta, así que no hay lugar para el de tu organización. Quita el tuyo y sincroniza de nuevo.',

  'teams.join.eyebrow': 'Unirte a una organización',
  'teams.join.title': '¿Tu equipo te invitó?',
  'teams.join.description':
    'Si en tu trabajo ya usan Burrowly Teams, tu administrador puede darte un enlace para inscribir este dispositivo.',
  'teams.join.step1.title': '1. Pide la invitación',
  'teams.join.step1.text': 'Pídele un enlace de invitación al administrador de tu equipo.',
  'teams.join.step2.title': '2. Abre el enlace',
  'teams.join.step2.text': 'Haz clic en el enlace ({link}) en este dispositivo.',
  'teams.join.step3.title': '3. Y listo',
  'teams.join.step3.text': 'Las mascotas y los complementos de tu organización llegan aquí solos.',
  'teams.join.waiting': 'Esperando un enlace de invitación...',
  'teams.join.refresh': 'Actualizar',
  'teams.join.isolation.title': 'Lo tuyo sigue siendo tuyo',
  'teams.join.isolation.text':
    'Tus mascotas del catálogo público, las de Codex y tus complementos de desarrollo viven aparte. Unirte a una organización nunca reemplaza, cambia ni borra nada tuyo.',

  'teams.invitation.eyebrow': 'Invitación recibida',
  'teams.invitation.title': 'Únete al equipo',
  'teams.invitation.description':
    'Te llegó una invitación a una organización. Ponle a este dispositivo un nombre claro para que tu administrador lo reconozca.',
  'teams.invitation.organization': 'Organización',
  'teams.invitation.expires': 'Vence',
  'teams.invitation.expired': 'Esta invitación ya venció. Pídele una nueva al administrador de tu equipo.',
  'teams.invitation.used': 'Esta invitación ya se usó. Pídele una nueva al administrador de tu equipo.',
  'teams.invitation.broken':
    'Este enlace no es una invitación completa. Cópialo entero del mensaje en el que llegó o pídele uno nuevo al administrador de tu equipo.',
  'teams.invitation.gone': 'Esta invitación ya no existe. Pídele una nueva al administrador de tu equipo.',
  'teams.invitation.notFree':
    'Este dispositivo ya es parte de {organization}. Para aceptar otra invitación, primero sal de la organización y luego ábrela de nuevo.',
  'teams.invitation.unknown':
    'Burrowly todavía no pudo consultar esta invitación. Revisa tu conexión a internet y actualízala.',
  'teams.invitation.name': 'Nombre de este dispositivo',
  'teams.invitation.nameExample': 'p. ej., Laptop del trabajo, Devbox o MacBook Pro',
  'teams.invitation.note':
    'Esto conecta tu dispositivo al catálogo privado de tu equipo. Tus mascotas y complementos personales quedan totalmente aparte.',
  'teams.invitation.accept': 'Aceptar y unirme',
  'teams.invitation.accepting': 'Inscribiendo...',
  'teams.invitation.discard': 'Rechazar invitación',
  'teams.invitation.refresh': 'Actualizar invitación',

  'teams.summary.enrolled': 'Miembro',
  'teams.summary.revision': 'Revisión {revision}',
  'teams.summary.pending': 'Actualización pendiente (rev. {revision})',
  'teams.summary.sync': 'Sincronizar',
  'teams.summary.syncing': 'Sincronizando...',
  'teams.summary.leave': 'Salir de la organización',
  'teams.summary.organizationId': 'Organización',
  'teams.summary.installationId': 'Instalación',
  'teams.summary.lastSync': 'Última sincronización',
  'teams.summary.never': 'Nunca',
  'teams.summary.assets': 'Del equipo',
  'teams.summary.assetCounts': 'Mascotas: {pets} · Complementos: {plugins}',
  'teams.approvals.one': '1 complemento del equipo espera tus permisos',
  'teams.approvals.many': '{count} complementos del equipo esperan tus permisos',
  'teams.approvals.text':
    'Tu organización preparó complementos para tu equipo. Pero en Burrowly, una organización nunca puede conceder permisos en tu dispositivo. Revisa abajo lo que pide cada uno y apruébalo para activarlo.',

  'teams.pets.title': 'Mascotas del equipo',
  'teams.pets.description': 'Compañeros elegidos por tu empresa, que llegaron con el paquete del equipo.',
  'teams.pets.none': 'El paquete de tu organización no trae mascotas por ahora.',
  'teams.managed': 'Del equipo',
  'teams.managedNote': 'Tu organización administra este complemento. Lo encuentras en “Teams”.',

  'teams.plugins.title': 'Complementos del equipo',
  'teams.plugins.description': 'Herramientas de trabajo que tu organización entrega y configura.',
  'teams.plugins.none': 'El paquete de tu organización no trae complementos por ahora.',
  'teams.plugins.awaiting': 'Por aprobar: {count}',
  'teams.plugin.required': 'Obligatorio',
  'teams.plugin.optional': 'Opcional',
  'teams.plugin.blocked': 'Por aprobar',
  'teams.plugin.active': 'Activo',
  'teams.plugin.disabled': 'Desactivado',
  'teams.plugin.enable': 'Activar',
  'teams.plugin.enabling': 'Activando...',
  'teams.plugin.disable': 'Desactivar',
  'teams.plugin.disabling': 'Desactivando...',
  'teams.plugin.managed': 'Lo configura tu organización',
  'teams.plugin.noPermissions': 'No pide permisos',
  'teams.plugin.approved': 'Permisos aprobados en este dispositivo',
  'teams.plugin.view': 'Ver permisos ({count})',
  'teams.plugin.hide': 'Ocultar detalles',
  'teams.plugin.hosts': 'Direcciones en la red',

  'teams.approval.title': 'Falta tu aprobación.',
  'teams.approval.required':
    'Tu organización exige este complemento, pero nunca puede conceder permisos por ti. Revísalos y apruébalos en este dispositivo para que pueda funcionar.',
  'teams.approval.offered':
    'Tu organización ofrece este complemento, pero nunca puede conceder permisos por ti. Revísalos y apruébalos en este dispositivo para que pueda funcionar.',
  'teams.approval.permissions': 'Lo que pide ({count})',
  'teams.approval.noPermissions': 'No pide ningún permiso.',
  'teams.approval.sensitive': 'Delicado',
  'teams.approval.hosts': 'Direcciones permitidas en la red ({count})',
  'teams.approval.thisDevice': 'Tu aprobación vale solo para este dispositivo.',
  'teams.approval.activate': 'Aprobar y activar',
  'teams.approval.approve': 'Aprobar permisos',
  'teams.approval.approving': 'Aprobando...',

  'teams.isolation.title': 'Lo tuyo sigue siendo tuyo',
  'teams.isolation.text':
    'Tus mascotas del catálogo, las de Codex y tus complementos locales siguen intactos en este dispositivo. La organización solo sincroniza lo que es del equipo.',

  'teams.leave.title': '¿Salir de la organización?',
  'teams.leave.question': '¿Seguro que quieres desconectar este dispositivo de {organization}?',
  'teams.leave.goes':
    'Todas las mascotas ({pets}) y todos los complementos ({plugins}) del equipo se quitarán por completo de este dispositivo.',
  'teams.leave.stays': 'Tus mascotas del catálogo, las de Codex y tus complementos de desarrollo no cambian.',
  'teams.leave.return': 'Puedes volver cuando quieras con un enlace de invitación nuevo.',
  'teams.leave.confirm': 'Sí, salir de la organización',
  'teams.leave.leaving': 'Saliendo...',

  'teams.permission.pet:speak': 'Muestra globos y hace hablar a tu mascota',
  'teams.permission.pet:reaction': 'Activa las reacciones y emociones de la mascota',
  'teams.permission.pet:move': 'Mueve a la mascota por tus pantallas',
  'teams.permission.timer': 'Pone temporizadores y recordatorios',
  'teams.permission.schedule': 'Ejecuta tareas programadas o repetidas',
  'teams.permission.storage': 'Guarda su configuración en este dispositivo',
  'teams.permission.status': 'Muestra iconos e insignias de estado',
  'teams.permission.commands': 'Añade acciones propias al menú',
  'teams.permission.network': 'Hace solicitudes por la red',
  'teams.permission.pet:interact': 'Añade botones dentro de los globos',
  'teams.permission.pet:pin': 'Fija globos para que sigan a la vista',
  'teams.permission.pet:animate': 'Reproduce animaciones propias',
  'teams.permission.pet:speak:dynamic': 'Hace que la mascota diga textos escritos por una IA',
  'teams.permission.pet:drop': 'Recibe los archivos y textos que sueltas',
  'teams.permission.pets:read': 'Ve qué mascotas hay y cómo están',
  'teams.permission.pets:manage': 'Trae mascotas o las despide',
  'teams.permission.audio': 'Reproduce efectos de sonido y audios',
  'teams.permission.events': 'Se entera de lo que pasa en la aplicación y en el sistema',
  'teams.permission.ui:toast': 'Muestra avisos breves en el escritorio',
  'teams.permission.ui:panel': 'Abre paneles',
  'teams.permission.ui:delivery': 'Entrega tarjetas y paquetes con un mensajero',
  'teams.permission.ui:session': 'Te guía en prácticas con tu mascota',
  'teams.permission.notify': 'Envía notificaciones del sistema',
  'teams.permission.bus': 'Se comunica con otros complementos',
  'teams.permission.ai': 'Consulta modelos de IA, locales o en línea',
  'teams.permission.secrets': 'Accede a credenciales y secretos cifrados',
  'teams.permission.voice:speak': 'Habla con una voz sintética',
  'teams.permission.voice:listen': 'Escucha el micrófono para recibir comandos de voz',
  'teams.permission.auth': 'Inicia sesión en servicios y administra sus tokens',
  'teams.permission.files': 'Lee o escribe archivos en tu disco',
  'teams.permission.system:openExternal': 'Abre enlaces en tu navegador',
  'teams.permission.system:metrics': 'Lee el uso del procesador y otras mediciones',
  'teams.permission.clipboard': 'Lee y escribe en tu portapapeles',
  'teams.permission.network:write': 'Envía solicitudes POST, PUT y DELETE a servidores',
  'teams.permission.network:local': 'Se conecta a tu red local y a servicios de este dispositivo',
};
