/** What tells people what happened, and what they can do about it. */
import type { Translation } from '../translation';

/**
 * Holds the French wording for problems, status labels, questions and the pet's own remarks, each
 * under a flat key. Ending in "as const satisfies Translation" checks the object against that type
 * while keeping its exact keys and literal texts, which a plain annotation would widen; it also
 * makes the entries readonly to the type checker. Placeholders in braces carry the variable parts
 * and must keep their spelling: with {min} 1 and {max} 5, 'plugins.config.between' reads
 * "Saisissez un nombre de 1 à 5." In 'talk.voiceFails', {advice} follows a full stop, so its text
 * has to be a sentence of its own. Texts quoting « Fournisseurs » or « Mettre à jour » depend on
 * those labels keeping the same wording.
 */
export const notices = {
  'problem.offline':
    'Burrowly n’arrive pas à joindre le serveur. Vérifiez votre connexion à Internet, puis réessayez.',
  'problem.insecure':
    'Burrowly ne peut pas vérifier que c’est le vrai serveur. Vérifiez la date et l’heure de votre ordinateur, puis réessayez.',
  'problem.missing': 'Le fichier ou le dossier n’est plus là.',
  'problem.forbidden':
    'Burrowly n’a pas accès à ce fichier ou à ce dossier. Vérifiez qui a le droit de le lire et de le modifier.',
  'problem.notPrivate':
    'D’autres personnes ont accès au dossier de vos mascottes, et Burrowly ne peut pas le fermer. Demandez à l’administrateur de cet ordinateur un dossier personnel où vous décidez qui lit vos fichiers.',
  'problem.quota':
    'Votre part de ce disque est pleine. Supprimez quelques-uns de vos fichiers, ou demandez plus de place à l’administrateur de cet ordinateur.',
  'problem.diskFull': 'Le disque est plein. Faites un peu de place, puis réessayez.',
  'pet.pictureLeftOut': 'Cette image ne peut pas être affichée.',
  'problem.tooHeavyFile': 'L’image {file} est trop lourde à dessiner.',
  'problem.tooHeavy': 'Cette image est trop lourde à dessiner.',
  'controlCenter.stopped': 'Le Centre de contrôle s’est arrêté.',
  'controlCenter.stopped.text':
    'Rechargez-le pour continuer. Ce que vous n’y aviez pas enregistré est perdu.',
  'controlCenter.stopped.loadAgain': 'Recharger',
  'problem.readOnly': 'Ce disque est en lecture seule : rien ne peut y être enregistré.',
  'problem.portInUse': 'Un autre programme utilise ce port. Choisissez-en un autre.',
  'problem.addressNotHere':
    'Cet ordinateur n’a pas cette adresse en ce moment. Choisissez l’une des siennes.',
  'problem.portForbidden':
    'Les ports en dessous de 1024 sont réservés au système. Choisissez-en un plus élevé.',
  'problem.unknown': 'Ça n’a pas marché. Le dossier des journaux en dit plus.',
  'pets.status.away': 'Ses fichiers ne sont pas là. Elle revient avec eux.',
  'pets.status.unreadable': 'Ses fichiers sont illisibles pour le moment.',
  'pets.status.damaged': 'Ses fichiers sont endommagés. Réinstallez-la.',
  'pet.menu.chat': 'Écrire à votre mascotte',
  'tray.hiddenForNow': 'Elle revient s’il y a du nouveau',
  'tray.cleanScreen': 'D’ici là, votre écran reste dégagé',
  'letter.sealed': 'Cliquez pour lire',
  'pet.hidden': 'Elle revient s’il y a du nouveau. Pour un écran dégagé, mettez aussi tout en pause.',
  'start.failed': 'Burrowly n’arrive pas à démarrer.',
  'start.folder': 'Ses fichiers se trouvent dans {folder}',
  'start.close': 'Fermer',
  'problem.dismiss': 'Fermer ce message',
  'pets.wardrobe.undoReset': 'Rétablir mes règles',
  'pets.noneThere':
    'Burrowly ne trouve pas de mascotte à cet endroit. Il lui faut un dossier ou un ZIP avec un pet.json, les images de la mascotte et rien d’autre.',
  'pets.zip.redirected':
    'Le lien mène à une autre adresse, que Burrowly ne suit pas. Demandez-en un qui mène tout droit au ZIP. À l’hôtel ou dans le train, connectez-vous d’abord au réseau.',
  'pets.zip.intruder':
    'Le ZIP contient un élément qui n’appartient à aucune mascotte : {file}. Retirez-le, puis réessayez.',
  'pets.unsound':
    'Burrowly ne peut pas utiliser cette mascotte. Dites à la personne qui l’a faite : « {details} »',
  'pets.zip.mixed':
    'Le ZIP contient autre chose que le dossier de la mascotte. Les Mac y ajoutent par exemple un dossier __MACOSX. Retirez ce qui se trouve à côté de la mascotte, puis réessayez.',
  'pets.catalog.offline':
    'Impossible de joindre le catalogue des mascottes. Vérifiez votre connexion à Internet, puis réessayez.',
  'pets.catalog.loading': 'À la recherche d’autres mascottes…',
  'pets.none.title': 'Personne à la maison pour l’instant',
  'pets.none.description': 'Les mascottes de ce genre apparaîtront ici.',
  'pets.none.showAll': 'Voir toutes les mascottes',
  'pets.done.installed': '{name} s’installe chez vous.',
  'pets.done.default': '{name} vous tient désormais compagnie.',
  'pets.done.removed': '{name} a fait ses valises.',
  'settings.showOnLaunch':
    'Sinon, Burrowly attend dans la zone de notification, et votre mascotte vient quand vous l’appelez.',
  'settings.online':
    'À chaque démarrage, Burrowly demande à GitHub s’il existe une nouvelle version. Les nouvelles mascottes et les nouveaux plugins viendront de son catalogue, dès qu’il sera en ligne.',
  'settings.shortcut.ours': 'Ces touches servent déjà à « {title} ».',
  'settings.shortcut.wayland':
    'Sous Wayland, la plupart des programmes gardent ces touches pour eux tant que vous les utilisez.',
  'settings.lan.problem.token':
    'Cet ordinateur n’a pas le jeton du serveur. Quittez Burrowly, mettez dans BURROWLY_LAN_TOKEN le contenu du fichier lan-token du serveur, puis relancez Burrowly.',
  'settings.lan.problem.name':
    'Un autre ordinateur s’appelle aussi {host}. Quittez Burrowly, donnez un autre nom à celui-ci avec BURROWLY_LAN_HOSTNAME, puis relancez Burrowly.',
  'settings.lan.problem.port':
    'Un autre programme de cet ordinateur utilise le port {port} : aucune mascotte ne peut venir en visite. Fermez-le, ou choisissez un autre port pour tous les ordinateurs avec BURROWLY_LAN_PORT.',
  'settings.lan.now.off':
    'Les mascottes peuvent rendre visite à des collègues du même réseau. Le guide explique comment faire, sous « Visits ».',
  'settings.lan.now.server':
    'Les ordinateurs de vos collègues rejoignent celui-ci. Faites glisser une mascotte vers un bord de l’écran : elle court jusqu’au suivant.',
  'settings.lan.now.joining': 'Cet ordinateur rejoint le bureau…',
  'settings.lan.now.client':
    'Cet ordinateur a rejoint le bureau. Faites glisser une mascotte vers un bord de l’écran : elle court jusqu’au suivant.',
  'settings.lan.listElsewhere': 'La liste est sur le serveur',
  'settings.lan.listElsewhereDescription': '{server} sait quels ordinateurs sont là.',
  'settings.lan.problem.server':
    '{server} ne répond pas. Vérifiez que Burrowly y tourne comme serveur et que BURROWLY_LAN_SERVER désigne le bon ordinateur.',
  'settings.notKept':
    'Burrowly n’arrive pas à lire ses paramètres et repart de zéro. Ce que vous changez maintenant sera oublié à la fermeture. Vérifiez qui a le droit de lire le fichier burrowly-state.json, puis relancez Burrowly.',
  'integrations.enable': 'Activer',
  'integrations.asking': 'Vérification…',
  'integrations.update': 'Mettre à jour',
  'integrations.busy.updating': 'Mise à jour',
  'integrations.petNow':
    'Sa mascotte actuelle : {pet}. « Mettre à jour » lui donne celle que vous avez choisie.',
  'integrations.petForAll':
    'Le prochain agent que vous installez ou mettez à jour, quel qu’il soit, aura cette mascotte.',
  'integrations.petGone': '{pet} (n’est plus là)',
  'integrations.part.installed': 'Installé',
  'integrations.part.missing': 'Non installé',
  'integrations.part.outdated': 'À mettre à jour',
  'integrations.part.unreadable': 'Modification impossible',
  'integrations.claude.permission.entry':
    'Claude Code demande chaque fois si votre mascotte peut parler. Pour l’autoriser une fois pour toutes, ajoutez ceci à la liste « allow » sous « permissions » dans ~/.claude/settings.json',
  'integrations.claude.permission.block':
    'Claude Code demande chaque fois si votre mascotte peut parler. Pour l’autoriser une fois pour toutes, ajoutez cette ligne juste après la première accolade dans ~/.claude/settings.json',
  'integrations.claude.untold':
    'Claude Code ne sait pas quand laisser parler sa mascotte : Burrowly ne touche pas à un CLAUDE.md qui est un lien, protégé ou très gros. Tout le reste fonctionne.',
  'integrations.openclaw.chat':
    'Votre mascotte ne peut pas suivre « openclaw chat », qui ne charge pas le plugin de Burrowly. Elle suit « openclaw tui ».',
  'integrations.openclaw.nixFolder':
    'Ajoutez le plugin de Burrowly à votre configuration Nix. Il se trouve dans ce dossier :',
  'integrations.connected': '{name} est relié. Votre mascotte sera de la partie dès son prochain démarrage.',
  'integrations.label.notDetected': 'Non détecté',
  'integrations.label.nodeRequired': 'Node.js requis',
  'integrations.label.error': 'Erreur à corriger',
  'integrations.label.commandsUnavailable': 'Commandes de Burrowly introuvables',
  'integrations.label.needsSetup': 'À configurer',
  'integrations.label.unverified': 'Installé, non vérifié',
  'integrations.label.custom': 'Installé, personnalisé',
  'integrations.label.configured': 'Configuré',
  'integrations.label.needsAttention': 'À vérifier',
  'integrations.label.ready': 'Prêt',
  'integrations.label.notConfigured': 'Non configuré',
  'integrations.label.disabled': 'Désactivé',
  'integrations.label.conflict': 'Conflit',
  'integrations.label.configError': 'Erreur de configuration',
  'integrations.label.readError': 'Erreur de lecture',
  'integrations.label.managedExternally': 'Géré en dehors',
  'integrations.label.statusUnavailable': 'État inconnu',
  'integrations.label.unsupported': 'Non pris en charge',
  'integrations.label.invalid': 'Non valide',
  'integrations.devin.untried':
    'Burrowly n’a pas encore été essayé avec Devin : il garde donc une copie de vos paramètres à côté des originaux.',
  'integrations.hooksStay':
    'L’entrée MCP a disparu, mais grâce à ces hooks, votre mascotte suit toujours le travail. « Supprimer les hooks » y met fin.',
  'plugins.lost':
    'Burrowly n’arrive pas à lire sa liste de plugins et en a commencé une nouvelle. Réinstallez ce qui manque ici.',
  'plugins.outOfReach':
    'Burrowly ne peut pas lire sa liste de plugins pour le moment : aucun ne fonctionne. Ils démarreront dès que ce sera possible. Vérifiez qui peut lire le fichier burrowly-plugin-state.json.',
  'plugins.none.title': 'Aucun plugin pour l’instant',
  'plugins.none.description':
    'Les plugins apprennent de nouveaux tours à vos mascottes. Pour commencer, chargez le dossier de l’un d’eux.',
  'plugins.catalog.loading': 'À la recherche d’autres plugins…',
  'plugins.catalog.slow': 'Le serveur met trop de temps à répondre. Réessayez dans une minute.',
  'plugins.catalog.offline':
    'Impossible de joindre le catalogue de plugins. Vérifiez votre connexion à Internet, puis réessayez.',
  'plugins.catalog.damaged':
    'Le téléchargement ne correspond pas à ce que promet le catalogue, donc rien n’a été installé. Réessayez plus tard.',
  'plugins.uninstall.goes': 'Ses réglages et tout ce qu’il a enregistré disparaissent avec lui.',
  'plugins.refreshDeclined': 'Le plugin reste comme il était.',
  'plugins.config.choose': 'Choisir…',
  'plugins.config.unsaved': 'Pas encore enregistré',
  'plugins.config.between': 'Saisissez un nombre de {min} à {max}.',
  'plugins.config.atLeast': 'Saisissez {min} ou plus.',
  'plugins.config.atMost': 'Saisissez {max} ou moins.',
  'plugins.config.unfit':
    'Cette version du plugin ne peut pas utiliser ce que vous aviez choisi pour : {fields}. Voici ci-dessous ce qu’elle utilise à la place.',
  'plugins.command.set': 'Valider',
  'plugins.command.onePerLine': 'Un élément par ligne.',
  'plugins.command.date': 'AAAA-MM-JJ',
  'plugins.noManifest':
    'Le dossier « {folder} » ne contient pas de plugin : il y manque le fichier burrowly.plugin.json.',
  'plugins.panelClosed': 'Une fenêtre de « {name} » ne répondait plus, Burrowly l’a fermée.',
  'plugins.problem.hangs': 'Ce plugin ne répondait plus, Burrowly l’a arrêté.',
  'plugins.problem.memory': 'Ce plugin prenait trop de mémoire, Burrowly l’a arrêté.',
  'plugins.problem.crashed': 'Ce plugin a planté. Burrowly essaie régulièrement de le relancer.',
  'plugins.problem.late': 'Ce plugin a mis trop de temps à démarrer.',
  'plugins.namedLikeUs': 'Plugin « {name} »',
  'plugins.missed':
    'Je n’arrive pas à relancer {names}. Quelque chose que vous attendiez n’est peut-être pas venu.',
  'plugins.missed.why': 'Voir pourquoi',
  'plugins.practices': 'Exercices',
  'plugins.chooseSound': 'Choisir un son',
  'plugins.chooseFile': 'Choisir un fichier pour un plugin',
  'plugins.chooseFiles': 'Choisir des fichiers pour un plugin',
  'plugins.saveFile': 'Enregistrer ce qu’un plugin a créé',
  'start.silent':
    'Burrowly est déjà ouvert, mais ne répond pas. Réessayez dans une minute. Sinon, fermez votre session et rouvrez-la.',
  'start.onOtherDesktop':
    'Burrowly est déjà ouvert sur votre autre bureau, sur cet ordinateur. Quittez-le là-bas pour avoir vos mascottes ici.',
  'start.onOtherComputer':
    'Burrowly est déjà ouvert sur l’ordinateur {host}, qui partage votre dossier personnel. Quittez-le là-bas pour avoir vos mascottes ici. S’il s’est arrêté brutalement, rallumez-le d’abord.',
  'start.elsewhere':
    'Burrowly est encore en train de s’ouvrir sur un autre ordinateur qui partage votre dossier personnel. Attendez une minute, puis ouvrez-le de nouveau ici.',
  'problem.keyring':
    'Vos clés sont dans le trousseau du bureau, que Burrowly n’arrive pas à ouvrir. Déverrouillez-le, ou installez-en un comme GNOME Keyring ou KWallet, puis réessayez.',
  'providers.defaultVoice': 'par défaut',
  'providers.systemVoice': 'Voix du système ({voice})',
  'providers.noKey': 'Sans clé API',
  'providers.newServer':
    'C’est un autre serveur. Ce qui est enregistré pour l’ancien n’y est pas envoyé : saisissez de nouveau la clé, et les valeurs de vos propres en-têtes.',
  'providers.whatGoes':
    'Ce modèle reçoit ce que vous dites à votre mascotte et vos dernières conversations, même celles d’avant ce choix. Il reçoit aussi votre heure locale, la personnalité de la mascotte et ce que trouvent les plugins.',
  'providers.openingMicrophone': 'On ouvre le micro…',
  'providers.testing': 'On interroge le modèle…',
  'providers.voiceHeard': 'La voix fonctionne.',
  'providers.readyToTalk': 'Il est prêt à vous parler.',
  'providers.testFirst': 'Testez avant d’enregistrer : le modèle répond d’un mot.',
  'providers.callFirst': 'Testez avant d’enregistrer : le modèle dit s’il veut bien vous parler.',
  'providers.speakFirst': 'Enregistrez un court essai avant de sauvegarder et lisez ce qui a été compris.',
  'providers.hearFirst': 'Écoutez la voix avant de sauvegarder.',
  'providers.testTimedOut':
    'Le modèle n’a pas encore répondu. S’il tourne sur votre ordinateur, il se charge peut-être encore : réessayez dans une minute.',
  'providers.nobodyThere':
    'Aucun modèle ne répond à cette adresse. Vérifiez-la, ainsi que votre connexion à Internet. Si le modèle tourne sur votre ordinateur, lancez son programme. Puis réessayez.',
  'providers.tryHttp':
    'Quelque chose répond à cette adresse, mais pas en « https:// ». Si le modèle tourne sur votre ordinateur, commencez l’adresse par « http:// ».',
  'providers.noModelThere':
    'Quelque chose répond à cette adresse, mais ce n’est pas un modèle. Vérifiez-la : la plupart finissent par « /v1 ».',
  'providers.checkKey': 'Le fournisseur refuse cette clé API. Vérifiez-la.',
  'providers.topUp': 'Votre compte n’y a plus de crédit. Rechargez-le, puis réessayez.',
  'providers.checkModel': 'Le fournisseur ne connaît pas ce modèle. Vérifiez son nom et l’adresse.',
  'providers.tryLater': 'Le modèle a trop à faire en ce moment. Réessayez dans une minute.',
  'providers.tryAnother': 'Le modèle ne répond rien que Burrowly puisse utiliser. Essayez-en un autre.',
  'providers.brokenKey': 'La clé API n’est pas entière. Copiez-la à nouveau, puis collez-la ici.',
  'providers.authHeader': 'Nom de l’en-tête',
  'providers.removeHeader': 'Supprimer cet en-tête',
  'providers.authForm': 'Valeur de l’en-tête',
  'providers.pasteKey': 'Collez d’abord votre clé API.',
  'plugins.problem.exportsNothing':
    'Le script de ce plugin n’exporte aucune fonction que Burrowly puisse lancer.',
  'pets.source.title': 'Installer une mascotte',
  'pets.source.question': 'Depuis un fichier ZIP ou un dossier ?',
  'pets.source.hint': 'Vous choisirez ensuite lequel.',
  'pets.source.zip': 'Fichier ZIP',
  'pets.source.folder': 'Dossier',
  'pets.source.fromZip': 'Installer une mascotte depuis un fichier ZIP',
  'pets.source.fromFolder': 'Installer une mascotte depuis un dossier',
  'pets.link.title': 'Ajouter une mascotte à Burrowly',
  'pets.link.askNamed': 'Ajouter « {name} » à Burrowly ?',
  'pets.link.ask': 'Ajouter cette mascotte à Burrowly ?',
  'pets.link.detail':
    'Elle sera téléchargée depuis {host}. N’installez que des mascottes de sites auxquels vous faites confiance.',
  'pets.link.failed': 'Impossible d’ajouter la mascotte',
  'pets.link.invalid': 'Ce lien d’installation Burrowly n’est pas valide.',
  'pets.link.notAddedNamed': 'Impossible d’ajouter « {name} » à Burrowly.',
  'pets.link.notAdded': 'Impossible d’ajouter cette mascotte à Burrowly.',
  'plugins.consent.title': 'Charger un plugin Burrowly ?',
  'plugins.consent.question': 'Charger {name} ?',
  'plugins.consent.agree': 'Charger le plugin',
  'plugins.consent.permissions': 'Autorisations : {permissions}',
  'plugins.consent.endpoints': 'Adresses sur le réseau : {hosts}',
  'plugins.consent.noEndpoints': 'aucune déclarée',
  'plugins.consent.localNetwork':
    'Accès au réseau local : permet de joindre les services de cet ordinateur et du réseau local.',
  'assistant.failed': 'Je n’ai pas réussi à faire ça.',
  'assistant.interrupted': 'Je vous dois encore une réponse.',
  'assistant.needsInformation': 'Il me manque une information pour finir.',
  'assistant.missed': 'Ceci n’a pas fonctionné : {actions}.',
  'assistant.maybeMissed': 'Je ne sais pas si ceci a fonctionné : {actions}.',
  'assistant.needsModel':
    'Sans modèle, je ne peux pas réfléchir. Choisissez-en un dans le Centre de contrôle, sous « Fournisseurs ».',
  'voice.noMicrophone': 'Aucun micro trouvé. Branchez-en un ou activez-le, puis réessayez.',
  'voice.microphoneGone':
    'Le micro a été débranché : l’enregistrement est terminé. Rebranchez-le, puis réessayez.',
  'voice.nothingHeard':
    'Rien n’a été entendu. Vérifiez que le micro est allumé et que le son n’est pas coupé, puis parlez à nouveau. ({details})',
  'voice.microphoneStuck': 'Le micro n’a pas répondu à temps. Rebranchez-le, puis réessayez.',
  'voice.microphoneBroken': 'Impossible d’ouvrir le micro. Un autre programme le garde peut-être pour lui.',
  'voice.notPlayed': 'Impossible de jouer le son. Vérifiez qu’un haut-parleur est branché.',
  'voice.noVoice': 'Votre bureau n’a pas encore de voix. Installez « speech-dispatcher », puis réessayez.',
  'talk.needsModel':
    'Sans modèle, je ne peux pas vous entendre. Choisissez-en un dans le Centre de contrôle, sous « Fournisseurs ».',
  'talk.heardNothing': 'Je n’ai rien entendu. Vous me le redites ?',
  'talk.voiceFails': 'La voix que vous m’avez choisie ne marche pas. {advice}',
  'talk.stillAnswering': 'Je réponds encore à votre dernier message. Reparlez-moi quand j’aurai fini.',
  'talk.microphoneBusy': 'Le micro est déjà pris. Réessayez dans un instant.',
  'talk.voiceStuck': 'Ma voix s’est bloquée. Vous pouvez lire ma réponse dans le chat, ou me redemander.',
  'talk.cutOff': 'Nous avons été coupés. On réessaie ?',
  'model.keyRefused':
    'Je ne peux pas répondre : le fournisseur du modèle refuse votre clé API. Vérifiez-la dans le Centre de contrôle, sous « Fournisseurs ».',
  'model.noCredit':
    'Je ne peux pas répondre : votre compte chez le fournisseur du modèle n’a plus de crédit. Rechargez-le, puis réessayez.',
  'model.unknown':
    'Je ne peux pas répondre : le fournisseur ne connaît pas ce modèle. Vérifiez son nom dans le Centre de contrôle, sous « Fournisseurs ».',
  'model.busy': 'Mon modèle a trop à faire en ce moment. Réessayez dans une minute.',
  'model.slow':
    'Mon modèle a mis trop de temps à répondre. Réessayez, ou choisissez-en un plus rapide dans le Centre de contrôle, sous « Fournisseurs ».',
  'model.unreachable':
    'Je n’arrive pas à joindre mon modèle. Vérifiez votre connexion à Internet. Si le modèle tourne sur votre ordinateur, lancez son programme. Puis réessayez.',
  'model.elsewhere':
    'Quelque chose répond à l’adresse de mon modèle, mais ce n’est pas un modèle. Vérifiez l’adresse dans le Centre de contrôle, sous « Fournisseurs ».',
  'model.failed':
    'Mon modèle n’a pas répondu comme il faut. Réessayez, ou choisissez-en un autre dans le Centre de contrôle, sous « Fournisseurs ».',
  'assistant.archive.one': '{count} message (200 au plus)',
  'assistant.archive.count': '{count} messages (200 au plus)',
  'assistant.archive.loading': 'Chargement de l’archive...',
  'assistant.archive.clearing': 'Suppression...',
  'assistant.archive.found': '{count} messages sur {total}',
  'assistant.archive.deleteFrom': 'Supprimer le message du {time}',
  'assistant.archive.deleted':
    'Message archivé supprimé. Votre mascotte peut l’avoir encore en tête jusqu’au prochain démarrage de Burrowly.',
  'assistant.archive.notDeleted': 'Ce message n’a pas pu être supprimé de l’archive.',
  'assistant.archive.noMatch': 'Aucun message ne correspond',
  'assistant.archive.showAll': 'Tout afficher',
  'assistant.archive.searchOther': 'Changez votre recherche pour voir d’autres messages archivés.',
  'lan.unknownThere':
    'Me revoilà : {host} ne me connaît pas encore. Une fois installé là-bas aussi, je pourrai y aller.',
  'lan.unseenThere':
    'Me revoilà : {host} a rangé toutes les mascottes pour le moment. J’irai une autre fois.',
  'lan.backToWork': 'Oh, il faut que je retourne travailler !',
  'pet.due': 'Prévu : {time}',
  'pet.pointerOnly':
    'Pour ça, il me faut un clavier et plus de place, et sur ce bureau je n’ai ni l’un ni l’autre.',
  'remote.addresses': 'Cet ordinateur :',
  'remote.steps.place': 'Choisissez une adresse et un port ci-dessous',
  'remote.placeFirst': 'Choisissez d’abord une adresse et un port.',
  'remote.steps.listen': 'Activez l’écoute',
  'remote.steps.pair': 'Appairez votre serveur et copiez-y ce que montre la fenêtre',
  'remote.install': 'Installer la commande, une fois',
  'remote.installHow':
    'Lancez ces lignes sur cet ordinateur, en y mettant le nom de votre serveur. Il lui faut Node.js.',
  'remote.environment': 'Ajoutez ces lignes à la fin de ~/.profile sur le serveur, puis reconnectez-vous.',
  'remote.shared': 'Si d’autres personnes utilisent aussi le serveur',
  'remote.sharedHow':
    'Qui prend le port avant vous sur le serveur entend tout ce qui est destiné à votre mascotte. Un fichier de votre dossier personnel là-bas n’est qu’à vous : connectez-vous avec les deux premières lignes, et mettez la troisième à la place de la première ligne ci-dessus.',
  'remote.agents':
    'Mettez ceci dans ~/.claude/settings.json sur le serveur. Les autres agents y lancent « burrowly hook » dans leurs hooks.',
  'teams.checkIn.kept':
    'Votre réponse est conservée ici. Elle sera partagée dès que votre organisation sera joignable.',
  'teams.checkIn.late': 'Votre dernière réponse est arrivée trop tard',
  'teams.checkIn.lateWhy':
    'Votre organisation a changé sa question entre-temps : la réponse n’a pas pu être partagée.',
  'teams.checkIn.lateNote': 'Votre note est gardée pour la prochaine question.',
  'teams.issue.taken':
    'Vous avez déjà {name} de votre côté, donc celui de votre organisation n’a pas de place. Supprimez le vôtre, puis synchronisez à nouveau.',
  'teams.checkIn.over': 'Ce point de suivi n’est plus à faire.',
  'teams.checkIn.changed':
    'Votre organisation vient de modifier ce point de suivi. Relisez-le, puis partagez votre réponse.',
  'teams.checkIn.unreadable':
    'Burrowly ne comprend pas les points de suivi de votre organisation. Une mise à jour de Burrowly peut aider.',
  'teams.checkIn.paused':
    'Pour l’instant, la mascotte ne vous demande rien sur cet appareil. Personne dans votre organisation ne sait que vous avez fait une pause.',
  'dashboard.oneReaction': 'réaction',
  'pets.wardrobe.month': 'Mois',
  'pets.wardrobe.day': 'Jour',
  'plugins.answer.missing': 'Il manque une réponse à « {field} ».',
  'plugins.answer.noNumber': '« {field} » demande un nombre.',
  'plugins.answer.tooSmall': 'Le nombre de « {field} » est trop petit.',
  'plugins.answer.tooLarge': 'Le nombre de « {field} » est trop grand.',
  'plugins.answer.tooLong': 'Le texte de « {field} » est trop long.',
  'pets.outfit.pajamas': 'Pyjama',
  'pets.outfit.weekend': 'Week-end',
  'pets.outfit.halloween': 'Halloween',
  'pets.outfit.holidays': 'Fêtes d’hiver',
  'pets.outfit.summer': 'Été',
} as const satisfies Translation;
