/** Other machines: pets that visit over the LAN, agents that reach the pet from afar. */
import type { network as english } from '../en/network';

/**
 * Covers the LAN mode panel, remote control by agents and the lines a visiting pet says, with keys
 * bound to the English object and values merged into es419. Environment variables, file names,
 * shell commands and the scope words status, react and say are literal and must not be translated.
 * Markers may stand side by side: with neighbor "b", reverse "left" and host "a",
 * topologyMissingReverse reads "Añade b.left = a", so its dot and equals sign are part of the
 * syntax shown. Some texts lean on others: clients.none quotes the pairNew label, and
 * remote.sharedHow counts on the order of the displayed lines, so change them together.
 */
export const network: Record<keyof typeof english, string> = {
  'settings.lan.eyebrow': 'Mascota de la oficina',
  'settings.lan.title': 'Modo LAN',
  'settings.lan.description': 'Cómo va el coordinador de la mascota que comparte la oficina (experimental).',
  'settings.lan.refresh': 'Actualizar',
  'settings.lan.mode': 'Modo',
  'settings.lan.host': 'Este dispositivo',
  'settings.lan.server': 'Servidor',
  'settings.lan.auth': 'Autenticación',
  'settings.lan.authToken': 'Token',
  'settings.lan.authEnv': 'Token del entorno',
  'settings.lan.authStored': 'Token guardado',
  'settings.lan.authGenerated': 'Token generado',
  'settings.lan.authInsecure': 'Sin seguridad',
  'settings.lan.authNone': 'Ninguna',
  'settings.lan.tokenHint': 'Pista del token',
  'settings.lan.tokenHintValue': 'Termina en {hint}',
  'settings.lan.currentOwner': 'Con quién está',
  'settings.lan.persistedOwner': 'Con quién quedó guardada',
  'settings.lan.clients': 'Clientes',
  'settings.lan.topology': 'Disposición',
  'settings.lan.topologyConfigured': '{hosts} dispositivos / {links} enlaces',
  'settings.lan.topologyFallback': 'Por orden de nombre',
  'settings.lan.topologyWarnings': 'Avisos de la disposición',
  'settings.lan.topologyWarningsDescription': 'Estos enlaces pueden mandar a la mascota al lugar equivocado.',
  'settings.lan.topologySelfReference': 'Un dispositivo no puede mandarse la mascota a sí mismo.',
  'settings.lan.topologyMissingReverse':
    'Añade {neighbor}.{reverse} = {host} para que la mascota pueda ir y volver.',
  'settings.lan.warning': 'Aviso',
  'settings.lan.none': 'Ninguno',
  'settings.lan.connectedHosts': 'Dispositivos conectados',
  'settings.lan.connectedHostsDescription': 'Los que están unidos al servidor ahora.',
  'settings.lan.noPosition': 'Sin posición informada',
  'settings.lan.owner': 'Tiene la mascota',
  'settings.lan.connected': 'Conectada',
  'settings.lan.noClients': 'Aún no hay dispositivos',
  'settings.lan.noClientsDescription':
    'Inicia el modo LAN en los otros dispositivos para que aparezcan aquí.',
  'settings.lan.problem.token':
    'Este dispositivo no tiene el token del servidor. Sal de Burrowly, pon en BURROWLY_LAN_TOKEN lo que dice allí el archivo lan-token y abre Burrowly de nuevo.',
  'settings.lan.problem.name':
    'Otro dispositivo de aquí también se llama {host}. Sal de Burrowly, dale otro nombre a este con BURROWLY_LAN_HOSTNAME y abre Burrowly de nuevo.',
  'settings.lan.problem.port':
    'Otro programa de este dispositivo usa el puerto {port}, así que ninguna mascota puede ir de visita. Cierra ese programa o elige otro puerto para todos los dispositivos con BURROWLY_LAN_PORT.',
  'settings.lan.problem.server':
    '{server} no responde. Revisa que Burrowly esté abierto allí como servidor y que BURROWLY_LAN_SERVER nombre el dispositivo correcto.',
  'settings.lan.now.off':
    'Las mascotas pueden visitar a colegas de la misma red. La guía explica cómo prepararlo, en “Visits”.',
  'settings.lan.now.server':
    'Los dispositivos de tus colegas se conectan a este. Arrastra una mascota a un borde de la pantalla y correrá a la siguiente.',
  'settings.lan.now.joining': 'Este dispositivo se está conectando a la oficina…',
  'settings.lan.now.client':
    'Este dispositivo ya está en la oficina. Arrastra una mascota a un borde de la pantalla y correrá a la siguiente.',
  'settings.lan.listElsewhere': 'La lista está en el servidor',
  'settings.lan.listElsewhereDescription': '{server} sabe qué dispositivos están.',

  'settings.remote.eyebrow': 'Integración por red',
  'settings.remote.title': 'Control remoto por agentes',
  'settings.remote.description':
    'Deja que agentes de confianza, en redes privadas, vean el estado de tu mascota principal y le pidan reacciones o globos de texto.',
  'settings.remote.saveConfig': 'Guardar la configuración',
  'settings.remote.notice.eyebrow': 'Alcance y seguridad',
  'settings.remote.notice.body':
    'El control remoto solo llega a la mascota principal (reacciones y habla). Quien se conecta no tiene acceso a archivos, contenido multimedia, historial de prompts, resultados de herramientas, credenciales ni al estado del sistema.',

  'settings.remote.status.label': 'Estado de la escucha',
  'settings.remote.status.listening': 'Escuchando en {address}:{port}',
  'settings.remote.status.disabled': 'Desactivada',
  'settings.remote.status.error': 'Detenida / con error',
  'settings.remote.enable.label': 'Activar el control remoto',
  'settings.remote.enable.description':
    'Recibe conexiones TCP sin cifrar de clientes vinculados, en redes privadas.',
  'settings.remote.bindAddress.label': 'Dirección',
  'settings.remote.bindAddress.placeholder': 'p. ej., 127.0.0.1 o 192.168.1.50',
  'settings.remote.bindAddress.description':
    'Tiene que ser este mismo dispositivo (127.0.0.1) o una dirección IPv4 privada. Las direcciones comodín (0.0.0.0) no se aceptan.',
  'settings.remote.port.label': 'Puerto',
  'settings.remote.port.placeholder': 'p. ej., 18420',
  'settings.remote.port.description': 'El puerto TCP por donde llegan los agentes (1–65535).',

  'settings.remote.warning.title': 'Atención: la conexión TCP no está cifrada',
  'settings.remote.warning.body':
    'El control remoto v1 usa TCP puro, sin cifrar. Actívalo SOLO en una red privada de confianza o en una red privada cifrada (como Tailscale o WireGuard). Nunca expongas este puerto a internet, a la redirección de puertos ni a un Wi-Fi compartido o desconocido.',
  'settings.remote.warning.ack':
    'Entiendo que la v1 usa TCP sin cifrar y confirmo que esta red es privada y de confianza.',
  'settings.remote.warning.confirm': 'Activar el control remoto',
  'settings.remote.warning.cancel': 'Cancelar',

  'settings.remote.clients.title': 'Clientes vinculados',
  'settings.remote.clients.description': 'Los agentes que vinculaste y lo que cada uno puede hacer.',
  'settings.remote.clients.pairNew': 'Vincular cliente nuevo',
  'settings.remote.clients.none':
    'No hay clientes vinculados. Haz clic en “Vincular cliente nuevo” para darle acceso a un agente.',
  'settings.remote.clients.name': 'Nombre',
  'settings.remote.clients.scopes': 'Permisos',
  'settings.remote.clients.lastActivity': 'Última actividad',
  'settings.remote.clients.status': 'Estado',
  'settings.remote.clients.actions': 'Acciones',
  'settings.remote.clients.active': 'Activo',
  'settings.remote.clients.revoked': 'Revocado',
  'settings.remote.clients.rotate': 'Cambiar token',
  'settings.remote.clients.revoke': 'Revocar',
  'settings.remote.clients.confirmRotateTitle': '¿Cambiar el token de vinculación?',
  'settings.remote.clients.confirmRotateBody':
    'El token actual de “{name}” deja de servir de inmediato. El nuevo se muestra una sola vez.',
  'settings.remote.clients.confirmRevokeTitle': '¿Revocar el acceso del cliente?',
  'settings.remote.clients.confirmRevokeBody':
    '“{name}” pierde el acceso de inmediato y ya no podrá pedir nada.',
  'settings.remote.clients.idLabel': 'ID: {id}',
  'settings.remote.clients.lastActive': 'Última actividad: {time}',
  'settings.remote.clients.neverActive': 'Nunca',

  'settings.remote.pairModal.title': 'Vincular un agente nuevo',
  'settings.remote.pairModal.nameLabel': 'Nombre del cliente o agente',
  'settings.remote.pairModal.namePlaceholder': 'p. ej., Claude Code, Cursor, servidor del trabajo',
  'settings.remote.pairModal.scopesLabel': 'Permisos de acceso',
  'settings.remote.pairModal.scopeStatus': 'status (ver el estado de la mascota principal)',
  'settings.remote.pairModal.scopeReact': 'react (pedirle reacciones a la mascota)',
  'settings.remote.pairModal.scopeSay': 'say (mostrar globos de texto en la mascota principal)',
  'settings.remote.pairModal.submit': 'Generar token',

  'settings.remote.tokenModal.title': 'Token de vinculación: se muestra una sola vez',
  'settings.remote.tokenModal.warning':
    'Este token se muestra UNA SOLA VEZ y nunca se guarda en texto plano ni en los registros. Cópialo ahora.',
  'settings.remote.tokenModal.clientIdLabel': 'ID del cliente',
  'settings.remote.tokenModal.tokenLabel': 'Token Bearer',
  'settings.remote.tokenModal.guidanceTitle': 'Cómo configurar el agente',
  'settings.remote.tokenModal.noEndpointGuidance':
    'La escucha remota no está activa. Configura y activa arriba una dirección y un puerto válidos para tener el endpoint tcp://<address>:<port>.',
  'settings.remote.tokenModal.copyToken': 'Copiar',
  'settings.remote.tokenModal.copied': '¡Copiado!',
  'settings.remote.tokenModal.done': 'Listo',
  'settings.remote.tokenModal.posixLabel': 'Entorno POSIX / Bash',
  'settings.remote.tokenModal.powerShellLabel': 'Entorno PowerShell',
  'settings.remote.tokenModal.cliCheckLabel': 'Prueba de conexión con la CLI',
  'settings.remote.tokenModal.cliCheckExplanation':
    'Comprueba la conexión vinculada con una sola consulta de estado.',

  'settings.remote.error.configInvalid': 'La configuración del control remoto no es válida.',
  'settings.remote.error.pairFailed': 'No se pudo vincular el cliente remoto.',
  'settings.remote.error.rotateFailed': 'No se pudo cambiar el token del cliente.',
  'settings.remote.error.revokeFailed': 'No se pudo revocar el cliente.',

  'settings.toast.remoteConfigSaved': 'Configuración de la escucha remota guardada.',
  'settings.toast.remoteClientPaired': 'Agente nuevo vinculado.',
  'settings.toast.remoteClientRotated': 'Token del agente cambiado.',
  'settings.toast.remoteClientRevoked': 'Acceso del agente revocado.',

  'lan.unknownThere':
    'Ya volví: {host} todavía no me conoce. Cuando también me instalen allí, podré ir de visita.',
  'lan.unseenThere': 'Ya volví: en {host} no quieren ver mascotas por ahora. Iré de visita en otro momento.',
  'lan.backToWork': '¡Uy, tengo que volver al trabajo!',

  'remote.addresses': 'Este dispositivo:',
  'remote.placeFirst': 'Primero elige una dirección y un puerto.',
  'remote.install': 'Instala el comando, una sola vez',
  'remote.installHow':
    'Ejecuta estas líneas en este dispositivo, con el nombre de tu servidor. Allí hace falta Node.js.',
  'remote.environment':
    'Añade estas líneas al final de ~/.profile en el servidor y vuelve a iniciar sesión ahí. Si otras personas también lo usan, ejecuta antes “chmod 600 ~/.profile” para que no puedan leer el token.',
  'remote.copy': 'Copiar',
  'remote.shared': 'Si otras personas también usan el servidor',
  'remote.sharedHow':
    'Quien ocupe allí el puerto antes que tú oye todo lo que es para tu mascota. Un archivo en tu carpeta personal del servidor es solo tuyo: conéctate con las dos primeras líneas y pon la tercera en lugar de la primera de arriba.',
  'remote.agents':
    'Pon esto en ~/.claude/settings.json en el servidor. Otros agentes ejecutan allí “burrowly hook” en sus hooks.',

  'remote.steps.place': 'Elige abajo una dirección y un puerto',
  'remote.steps.listen': 'Activa la escucha: así se guardan ambos',
  'remote.steps.pair': 'Vincula tu servidor y copia ahí lo que muestra la ventana',
};
