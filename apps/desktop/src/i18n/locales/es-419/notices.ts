/** What tells people what happened, and what they can do about it. */
import type { Translation } from '../translation';

/**
 * Collects messages that say what happened and what to do next, across pets, plugins,
 * integrations, providers and voice. Here `as const satisfies Translation` checks the object yet
 * keeps its exact keys and literal texts, where a Record annotation would widen values to string.
 * Keys such as start.silent also occur in host.ts; each object has its own string, so editing one
 * leaves the other alone. The assistant, talk and model texts mostly speak as the pet, in first
 * person. {advice} in talk.voiceFails follows a full stop, so it needs a whole sentence. The limit
 * 200 is written into both assistant.archive.one and assistant.archive.count, so update both.
 */
export const notices = {
  'problem.offline':
    'Burrowly no logra comunicarse con el servidor. Revisa tu conexión a internet e inténtalo de nuevo.',
  'problem.insecure':
    'Burrowly no puede comprobar que este sea el servidor verdadero. Revisa la fecha y la hora de tu computadora e inténtalo de nuevo.',
  'problem.missing': 'El archivo o la carpeta ya no está ahí.',
  'problem.forbidden':
    'Burrowly no puede usar este archivo o esta carpeta. Revisa quién tiene permiso para leer y modificar.',
  'problem.notPrivate':
    'Otras personas pueden entrar en la carpeta de tus mascotas, y Burrowly no puede cerrarla. Pide a quien administra esta computadora una carpeta personal en la que puedas decidir quién lee tus archivos.',
  'problem.quota':
    'Ya usaste todo tu espacio en este disco. Borra algunos de tus archivos o pide más espacio a quien administra esta computadora.',
  'problem.diskFull': 'El disco está lleno. Libera un poco de espacio e inténtalo de nuevo.',
  'pet.pictureLeftOut': 'Esta imagen no se puede mostrar.',
  'problem.tooHeavyFile': 'La imagen {file} es demasiado pesada para dibujarla.',
  'problem.tooHeavy': 'Esta imagen es demasiado pesada para dibujarla.',
  'controlCenter.stopped': 'El Centro de control se detuvo.',
  'controlCenter.stopped.text': 'Vuelve a cargarlo para continuar. Lo que no habías guardado ahí se perdió.',
  'controlCenter.stopped.loadAgain': 'Cargar de nuevo',
  'problem.readOnly': 'Este disco es de solo lectura, así que no se puede guardar nada ahí.',
  'problem.portInUse': 'Otro programa usa este puerto. Elige otro.',
  'problem.addressNotHere': 'Esta computadora no tiene esa dirección ahora. Elige una de las suyas.',
  'problem.portForbidden': 'Los puertos menores que 1024 son del sistema. Elige uno más alto.',
  'problem.unknown': 'Eso no funcionó. En la carpeta de registros hay más detalles.',
  'pets.status.away': 'Sus archivos no están. Vuelve en cuanto aparezcan.',
  'pets.status.unreadable': 'Ahora no se pueden leer sus archivos.',
  'pets.status.damaged': 'Sus archivos están dañados. Instálala de nuevo.',
  'pet.menu.chat': 'Chatear con tu mascota',
  'tray.hiddenForNow': 'Vuelve cuando hay novedades',
  'tray.cleanScreen': 'Hasta entonces, tu pantalla queda limpia',
  'letter.sealed': 'Haz clic para leer',
  'pet.hidden': 'Vuelve si hay novedades. Para una pantalla limpia, pausa todas las mascotas.',
  'start.failed': 'Burrowly no se puede abrir.',
  'start.folder': 'Guarda sus archivos en {folder}',
  'start.close': 'Cerrar',
  'problem.dismiss': 'Cerrar este mensaje',
  'pets.wardrobe.undoReset': 'Recuperar mis reglas',
  'pets.noneThere':
    'Burrowly no encuentra ninguna mascota ahí. Necesita una carpeta o un ZIP con un pet.json, las imágenes de la mascota y nada más.',
  'pets.zip.redirected':
    'El enlace lleva a otra dirección, y Burrowly no la sigue. Pide uno que lleve directo al ZIP. En un hotel o en un tren, primero inicia sesión en la red.',
  'pets.zip.intruder':
    'El ZIP contiene algo que no es de ninguna mascota: {file}. Sácalo y vuelve a intentarlo.',
  'pets.unsound': 'Burrowly no puede usar esta mascota. Dile a quien la hizo: “{details}”',
  'pets.zip.mixed':
    'El ZIP contiene más que la carpeta de la mascota. Las Mac, por ejemplo, agregan una llamada __MACOSX. Saca lo que esté junto a la mascota y vuelve a intentarlo.',
  'pets.catalog.offline':
    'No se puede abrir el catálogo de mascotas. Revisa tu conexión a internet e inténtalo de nuevo.',
  'pets.catalog.loading': 'Buscando más mascotas…',
  'pets.none.title': 'Todavía no hay nadie en casa',
  'pets.none.description': 'Las mascotas de este tipo aparecerán aquí.',
  'pets.none.showAll': 'Ver todas las mascotas',
  'pets.done.installed': '{name} ya es de la casa.',
  'pets.done.default': '{name} ahora te hace compañía.',
  'pets.done.removed': '{name} se mudó.',
  'settings.showOnLaunch':
    'Si está desactivado, Burrowly espera en la bandeja y tu mascota aparece cuando la llames.',
  'settings.online':
    'En cada inicio, Burrowly pregunta a GitHub si hay una versión nueva. Las mascotas y los plugins nuevos vendrán de su catálogo cuando esté en línea.',
  'settings.shortcut.ours': 'Esas teclas ya las usa “{title}”.',
  'settings.shortcut.wayland':
    'En Wayland, la mayoría de los programas se quedan con estas teclas mientras los usas.',
  'settings.lan.problem.token':
    'Esta computadora no tiene el token del servidor. Sal de Burrowly, pon en BURROWLY_LAN_TOKEN lo que dice allí el archivo lan-token y abre Burrowly de nuevo.',
  'settings.lan.problem.name':
    'Otra computadora de aquí también se llama {host}. Sal de Burrowly, dale otro nombre a esta con BURROWLY_LAN_HOSTNAME y abre Burrowly de nuevo.',
  'settings.lan.problem.port':
    'Otro programa de esta computadora usa el puerto {port}, así que ninguna mascota puede ir de visita. Cierra ese programa o elige otro puerto para todas las computadoras con BURROWLY_LAN_PORT.',
  'settings.lan.now.off':
    'Las mascotas pueden visitar a colegas de la misma red. La guía explica cómo prepararlo, en “Visits”.',
  'settings.lan.now.server':
    'Las computadoras de tus colegas se conectan a esta. Arrastra una mascota a un borde de la pantalla y correrá a la siguiente.',
  'settings.lan.now.joining': 'Esta computadora se está conectando a la oficina…',
  'settings.lan.now.client':
    'Esta computadora ya está en la oficina. Arrastra una mascota a un borde de la pantalla y correrá a la siguiente.',
  'settings.lan.listElsewhere': 'La lista está en el servidor',
  'settings.lan.listElsewhereDescription': '{server} sabe qué computadoras están.',
  'settings.lan.problem.server':
    '{server} no responde. Revisa que Burrowly esté abierto allí como servidor y que BURROWLY_LAN_SERVER nombre la computadora correcta.',
  'settings.notKept':
    'Burrowly no pudo leer su configuración guardada y empezó de cero. Lo que cambies ahora se perderá cuando se cierre. Revisa quién puede leer el archivo burrowly-state.json y abre Burrowly de nuevo.',
  'integrations.enable': 'Activar',
  'integrations.asking': 'Preguntando…',
  'integrations.update': 'Actualizar',
  'integrations.busy.updating': 'Actualizando',
  'integrations.petNow': 'Su mascota ahora: {pet}. Presiona “Actualizar” para darle la que elegiste.',
  'integrations.petForAll': 'El próximo agente que instales o actualices, sea cual sea, tendrá esta mascota.',
  'integrations.petGone': '{pet} (ya no está aquí)',
  'integrations.part.installed': 'Instalado',
  'integrations.part.missing': 'No instalado',
  'integrations.part.outdated': 'Hay que actualizarlo',
  'integrations.part.unreadable': 'No se puede cambiar',
  'integrations.claude.permission.entry':
    'Claude Code pregunta cada vez si tu mascota puede hablar. Para permitirlo siempre, agrega esto a la lista “allow” dentro de “permissions” en ~/.claude/settings.json',
  'integrations.claude.permission.block':
    'Claude Code pregunta cada vez si tu mascota puede hablar. Para permitirlo siempre, agrega esta línea justo después de la primera llave en ~/.claude/settings.json',
  'integrations.claude.untold':
    'Claude Code no sabe cuándo dejar hablar a su mascota: Burrowly no toca un CLAUDE.md que sea un enlace, esté protegido o sea muy grande. Todo lo demás funciona.',
  'integrations.openclaw.chat':
    'Tu mascota no puede seguir “openclaw chat”, que no carga el plugin de Burrowly. Sí sigue “openclaw tui”.',
  'integrations.openclaw.nixFolder':
    'Agrega el plugin de Burrowly a tu configuración de Nix. Está en esta carpeta:',
  'integrations.connected': '{name} está conectado. Tu mascota se suma la próxima vez que lo abras.',
  'integrations.label.notDetected': 'No detectado',
  'integrations.label.nodeRequired': 'Necesita Node.js',
  'integrations.label.error': 'Error: requiere atención',
  'integrations.label.commandsUnavailable': 'Faltan comandos de Burrowly',
  'integrations.label.needsSetup': 'Por configurar',
  'integrations.label.unverified': 'Instalado, sin verificar',
  'integrations.label.custom': 'Instalado, con cambios tuyos',
  'integrations.label.configured': 'Configurado',
  'integrations.label.needsAttention': 'Requiere atención',
  'integrations.label.ready': 'Listo',
  'integrations.label.notConfigured': 'Sin configurar',
  'integrations.label.disabled': 'Desactivado',
  'integrations.label.conflict': 'Conflicto',
  'integrations.label.configError': 'Error de configuración',
  'integrations.label.readError': 'Error de lectura',
  'integrations.label.managedExternally': 'Se administra en otro lugar',
  'integrations.label.statusUnavailable': 'Estado desconocido',
  'integrations.label.unsupported': 'No compatible',
  'integrations.label.invalid': 'No válido',
  'integrations.devin.untried':
    'Burrowly todavía no se ha probado con Devin, así que deja una copia de tu configuración junto a la original.',
  'integrations.hooksStay':
    'La entrada MCP ya no está, pero con estos hooks tu mascota todavía sigue el trabajo. Eso termina con “Quitar hooks”.',
  'plugins.lost':
    'Burrowly no pudo leer su lista de complementos y empezó una nueva. Vuelve a instalar lo que falte aquí.',
  'plugins.outOfReach':
    'Burrowly no puede leer ahora su lista de complementos, así que ninguno funciona. Arrancan en cuanto pueda. Revisa quién puede leer el archivo burrowly-plugin-state.json.',
  'plugins.none.title': 'Todavía no hay complementos',
  'plugins.none.description':
    'Los complementos les enseñan trucos nuevos a tus mascotas. Para empezar, carga la carpeta de uno.',
  'plugins.catalog.loading': 'Buscando más complementos…',
  'plugins.catalog.slow': 'El servidor tardó demasiado en responder. Inténtalo de nuevo en un minuto.',
  'plugins.catalog.offline':
    'No se puede abrir el catálogo de complementos. Revisa tu conexión a internet e inténtalo de nuevo.',
  'plugins.catalog.damaged':
    'La descarga no es lo que promete el catálogo, así que no se instaló nada. Inténtalo más tarde.',
  'plugins.uninstall.goes': 'También se borran sus ajustes y todo lo que guardó.',
  'plugins.refreshDeclined': 'El complemento se queda como estaba.',
  'plugins.config.choose': 'Elegir…',
  'plugins.config.unsaved': 'Sin guardar',
  'plugins.config.between': 'Aquí va un número de {min} a {max}.',
  'plugins.config.atLeast': 'Lo mínimo aquí es {min}.',
  'plugins.config.atMost': 'Lo máximo aquí es {max}.',
  'plugins.config.unfit':
    'Esta versión del complemento no puede usar lo que habías elegido en: {fields}. Abajo está lo que usa ahora.',
  'plugins.command.set': 'Definir',
  'plugins.command.onePerLine': 'Uno por línea.',
  'plugins.command.date': 'AAAA-MM-DD',
  'plugins.noManifest':
    'En la carpeta “{folder}” no hay ningún complemento: falta el archivo burrowly.plugin.json.',
  'plugins.panelClosed': 'Una ventana de “{name}” dejó de responder, así que Burrowly la cerró.',
  'plugins.problem.hangs': 'Este complemento dejó de responder, así que Burrowly lo cerró.',
  'plugins.problem.memory': 'Este complemento usó demasiada memoria, así que Burrowly lo cerró.',
  'plugins.problem.crashed':
    'Este complemento se cerró de golpe. Burrowly sigue intentando abrirlo de nuevo.',
  'plugins.problem.late': 'Este complemento tardó demasiado en abrirse.',
  'plugins.problem.exportsNothing':
    'El script de este complemento no exporta ninguna función que Burrowly pueda iniciar.',
  'plugins.namedLikeUs': 'Complemento “{name}”',
  'plugins.missed': 'No logro que {names} vuelva a funcionar. Puede que no haya llegado algo que esperabas.',
  'plugins.missed.why': 'Ver por qué',
  'plugins.practices': 'Prácticas',
  'plugins.chooseSound': 'Elige un sonido',
  'plugins.chooseFile': 'Elige un archivo para un complemento',
  'plugins.chooseFiles': 'Elige archivos para un complemento',
  'plugins.saveFile': 'Guarda lo que hizo un complemento',
  'start.silent':
    'Burrowly ya está abierto, pero no responde. Inténtalo de nuevo en un minuto. Si no sirve, cierra la sesión y vuelve a entrar.',
  'start.onOtherDesktop':
    'Burrowly ya está abierto en tu otro escritorio de esta computadora. Ciérralo ahí para tener tus mascotas aquí.',
  'start.onOtherComputer':
    'Burrowly ya está abierto en la computadora {host}, que comparte tu carpeta personal. Ciérralo ahí para tener tus mascotas aquí. Si esa computadora se apagó de golpe, enciéndela primero.',
  'start.elsewhere':
    'Burrowly todavía se está abriendo en otra computadora que comparte tu carpeta personal. Espera un minuto y ábrelo aquí de nuevo.',
  'problem.keyring':
    'Tus claves están en el llavero del sistema, y ahora Burrowly no puede abrirlo. Desbloquéalo, o instala uno como GNOME Keyring o KWallet, e inténtalo de nuevo.',
  'providers.defaultVoice': 'predeterminada',
  'providers.systemVoice': 'Voz del sistema ({voice})',
  'providers.noKey': 'Sin clave de API',
  'providers.newServer':
    'Este es otro servidor. Lo guardado para el anterior no se envía ahí: escribe de nuevo la clave y los valores de tus propios encabezados.',
  'providers.whatGoes':
    'Este modelo recibe lo que le dices a tu mascota y sus últimas conversaciones, incluso las de antes de elegirlo. También recibe tu hora local, la personalidad de la mascota y lo que averiguan los plugins.',
  'providers.openingMicrophone': 'Abriendo el micrófono…',
  'providers.testing': 'Preguntándole al modelo…',
  'providers.voiceHeard': 'La voz funciona.',
  'providers.readyToTalk': 'Ya puede hablar contigo.',
  'providers.testFirst': 'Pruébalo antes de guardar: el modelo responde con una palabra.',
  'providers.callFirst': 'Pruébalo antes de guardar: el modelo dice si quiere hablar contigo.',
  'providers.speakFirst': 'Graba una muestra corta antes de guardar y lee lo que se entendió.',
  'providers.hearFirst': 'Escucha la voz antes de guardar.',
  'providers.testTimedOut':
    'El modelo todavía no responde. Si está en tu propia computadora, tal vez sigue cargando: inténtalo de nuevo en un minuto.',
  'providers.nobodyThere':
    'Ningún modelo responde en esta dirección. Revísala, y también tu conexión a internet. Si el modelo está en tu propia computadora, abre su programa. Luego inténtalo de nuevo.',
  'providers.tryHttp':
    'Algo responde en esta dirección, pero no con “https://”. Si el modelo está en tu propia computadora, empieza la dirección con “http://”.',
  'providers.noModelThere':
    'Algo responde en esta dirección, pero no es un modelo. Revísala: la mayoría termina en “/v1”.',
  'providers.checkKey': 'El proveedor no acepta esta clave de API. Revísala.',
  'providers.topUp': 'Tu cuenta ahí se quedó sin saldo. Recárgala e inténtalo de nuevo.',
  'providers.pasteKey': 'Primero pega tu clave de API.',
  'providers.checkModel': 'El proveedor no conoce este modelo. Revisa su nombre y la dirección.',
  'providers.tryLater': 'El modelo tiene demasiado trabajo ahora. Inténtalo de nuevo en un minuto.',
  'providers.tryAnother': 'El modelo no responde nada que Burrowly pueda usar. Prueba con otro.',
  'providers.brokenKey': 'Esta clave de API no está completa. Cópiala otra vez y pégala aquí.',
  'providers.authHeader': 'Nombre del encabezado',
  'providers.removeHeader': 'Quitar este encabezado',
  'providers.authForm': 'Valor del encabezado',
  'pets.source.title': 'Instalar mascota',
  'pets.source.question': '¿Instalar la mascota desde un ZIP o una carpeta?',
  'pets.source.hint': 'Primero elige de dónde viene, luego el archivo o la carpeta.',
  'pets.source.zip': 'ZIP',
  'pets.source.folder': 'Carpeta',
  'pets.source.fromZip': 'Instalar mascota desde un ZIP',
  'pets.source.fromFolder': 'Instalar mascota desde una carpeta',
  'pets.link.title': 'Agregar mascota a Burrowly',
  'pets.link.askNamed': '¿Agregar a “{name}” a Burrowly?',
  'pets.link.ask': '¿Agregar esta mascota a Burrowly?',
  'pets.link.detail': 'Se descargará de {host}. Instala solo mascotas de sitios en los que confíes.',
  'pets.link.failed': 'No se pudo agregar la mascota',
  'pets.link.invalid': 'Este enlace de instalación de Burrowly no es válido.',
  'pets.link.notAddedNamed': 'No se pudo agregar a “{name}” a Burrowly.',
  'pets.link.notAdded': 'No se pudo agregar esta mascota a Burrowly.',
  'plugins.consent.title': '¿Cargar complemento de Burrowly?',
  'plugins.consent.question': '¿Cargar {name}?',
  'plugins.consent.agree': 'Cargar complemento',
  'plugins.consent.permissions': 'Permisos: {permissions}',
  'plugins.consent.endpoints': 'Direcciones en la red: {hosts}',
  'plugins.consent.noEndpoints': 'Ninguna declarada',
  'plugins.consent.localNetwork':
    'Acceso a la red local: puede conectarse a servicios de esta computadora y de tu red.',
  'assistant.failed': 'No pude hacerlo.',
  'assistant.interrupted': 'Todavía te debo una respuesta.',
  'assistant.needsInformation': 'Me falta información para terminarlo.',
  'assistant.missed': 'Esto no funcionó: {actions}.',
  'assistant.maybeMissed': 'No sé si esto funcionó: {actions}.',
  'assistant.needsModel':
    'Sin un modelo no puedo pensar. Elige uno en el Centro de control, en “Proveedores”.',
  'voice.noMicrophone': 'No se encontró ningún micrófono. Conecta o enciende uno e inténtalo de nuevo.',
  'voice.microphoneGone':
    'El micrófono se desconectó, así que la grabación terminó. Vuelve a conectarlo e inténtalo de nuevo.',
  'voice.nothingHeard':
    'No se oyó nada. Revisa que el micrófono esté encendido y no silenciado, y habla de nuevo. ({details})',
  'voice.microphoneStuck': 'El micrófono no respondió a tiempo. Vuelve a conectarlo e inténtalo de nuevo.',
  'voice.microphoneBroken': 'No se puede abrir el micrófono. Tal vez otro programa lo tiene ocupado.',
  'voice.notPlayed': 'No se puede reproducir el sonido. Revisa que haya una bocina conectada.',
  'voice.noVoice': 'Tu escritorio todavía no tiene voz. Instala “speech-dispatcher” y vuelve a intentarlo.',
  'talk.needsModel': 'Sin un modelo no puedo oírte. Elige uno en el Centro de control, en “Proveedores”.',
  'talk.heardNothing': 'No oí nada. ¿Me lo dices otra vez?',
  'talk.voiceFails': 'La voz que elegiste para mí no funciona. {advice}',
  'talk.stillAnswering': 'Sigo con tu último mensaje. Pregúntame de nuevo cuando termine.',
  'talk.microphoneBusy': 'El micrófono está ocupado. Inténtalo de nuevo en un momento.',
  'talk.voiceStuck': 'Se me trabó la voz. Puedes leer mi respuesta en el chat o volver a preguntarme.',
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
    'No puedo comunicarme con mi modelo. Revisa tu conexión a internet. Si el modelo está en tu propia computadora, abre su programa. Luego inténtalo de nuevo.',
  'model.elsewhere':
    'Algo responde en la dirección de mi modelo, pero no es un modelo. Revisa la dirección en el Centro de control, en “Proveedores”.',
  'model.failed':
    'Mi modelo no respondió como debía. Inténtalo de nuevo o elige otro en el Centro de control, en “Proveedores”.',
  'assistant.archive.one': '{count} mensaje (máx. 200)',
  'assistant.archive.count': '{count} mensajes (máx. 200)',
  'assistant.archive.loading': 'Cargando las conversaciones...',
  'assistant.archive.clearing': 'Borrando...',
  'assistant.archive.found': '{count} de {total} mensajes',
  'assistant.archive.deleteFrom': 'Eliminar el mensaje del {time}',
  'assistant.archive.deleted':
    'Mensaje eliminado. Tu mascota puede recordarlo hasta que Burrowly se inicie de nuevo.',
  'assistant.archive.notDeleted': 'No se pudo eliminar este mensaje.',
  'assistant.archive.noMatch': 'Ningún mensaje coincide',
  'assistant.archive.showAll': 'Mostrar todo',
  'assistant.archive.searchOther': 'Cambia la búsqueda para ver otros mensajes archivados.',
  'lan.unknownThere':
    'Ya volví: {host} todavía no me conoce. Cuando también me instalen allí, podré ir de visita.',
  'lan.unseenThere': 'Ya volví: en {host} no quieren ver mascotas por ahora. Iré de visita en otro momento.',
  'lan.backToWork': '¡Uy, tengo que volver al trabajo!',
  'pet.due': 'Previsto: {time}',
  'pet.pointerOnly':
    'Para eso necesito un teclado y más espacio, y en este escritorio no tengo ninguno de los dos.',
  'remote.addresses': 'Esta computadora:',
  'remote.steps.place': 'Elige abajo una dirección y un puerto',
  'remote.placeFirst': 'Primero elige una dirección y un puerto.',
  'remote.steps.listen': 'Activa la escucha',
  'remote.steps.pair': 'Vincula tu servidor y copia ahí lo que muestra la ventana',
  'remote.install': 'Instala el comando, una sola vez',
  'remote.installHow':
    'Ejecuta estas líneas en esta computadora, con el nombre de tu servidor. Allí hace falta Node.js.',
  'remote.environment':
    'Agrega estas líneas al final de ~/.profile en el servidor y vuelve a iniciar sesión ahí.',
  'remote.shared': 'Si otras personas también usan el servidor',
  'remote.sharedHow':
    'Quien ocupe allí el puerto antes que tú oye todo lo que es para tu mascota. Un archivo en tu carpeta personal del servidor es solo tuyo: conéctate con las dos primeras líneas y pon la tercera en lugar de la primera de arriba.',
  'remote.agents':
    'Pon esto en ~/.claude/settings.json en el servidor. Otros agentes ejecutan allí “burrowly hook” en sus hooks.',
  'teams.checkIn.kept':
    'Tu respuesta quedó guardada aquí y se compartirá en cuanto haya conexión con tu organización.',
  'teams.checkIn.late': 'Tu última respuesta llegó demasiado tarde',
  'teams.checkIn.lateWhy':
    'Tu organización cambió la pregunta entretanto, así que la respuesta no se pudo compartir.',
  'teams.checkIn.lateNote': 'Tu nota queda guardada para la próxima vez que pregunte.',
  'teams.issue.taken':
    'Ya tienes {name} por tu cuenta, así que no hay lugar para el de tu organización. Quita el tuyo y sincroniza de nuevo.',
  'teams.checkIn.over': 'Este check-in ya no está pendiente.',
  'teams.checkIn.changed':
    'Tu organización acaba de cambiar este check-in. Míralo de nuevo y comparte tu respuesta.',
  'teams.checkIn.unreadable':
    'Burrowly no entiende los check-ins de tu organización. Una actualización de Burrowly podría ayudar.',
  'teams.checkIn.paused':
    'Por ahora, la mascota no te pregunta nada en esta computadora. Nadie en tu organización se entera de la pausa.',
  'dashboard.oneReaction': 'reacción',
  'pets.wardrobe.month': 'Mes',
  'pets.wardrobe.day': 'Día',
  'plugins.answer.missing': 'Falta responder “{field}”.',
  'plugins.answer.noNumber': '“{field}” pide un número.',
  'plugins.answer.tooSmall': 'El número de “{field}” es demasiado chico.',
  'plugins.answer.tooLarge': 'El número de “{field}” es demasiado grande.',
  'plugins.answer.tooLong': 'El texto de “{field}” es demasiado largo.',
  'pets.outfit.pajamas': 'Pijama',
  'pets.outfit.weekend': 'Fin de semana',
  'pets.outfit.halloween': 'Halloween',
  'pets.outfit.holidays': 'Fiestas de invierno',
  'pets.outfit.summer': 'Verano',
} as const satisfies Translation;
