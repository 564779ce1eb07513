/** Other machines: pets that visit over the LAN, agents that reach the pet from afar. */
import type { network as english } from '../en/network';

/**
 * Supplies the French wording for visits between machines and for remote control by agents, as a
 * flat map from message key to text. The Record type takes its keys from the English map, so a key
 * missing here, or one English lacks, fails type checking. The values are plain strings, so the
 * type does not notice a lost or renamed placeholder. Names in braces must stay untranslated:
 * 'settings.lan.topologyMissingReverse' needs {neighbor}, {reverse} and {host}, in whatever order
 * French wants. Environment variables, file names and commands inside the sentences are literal
 * too, since readers type them as shown. Some keys, such as 'lan.backToWork', also stand in
 * notices, and editing one copy leaves the other unchanged.
 */
export const network: Record<keyof typeof english, string> = {
  'settings.lan.eyebrow': 'Mascotte du bureau',
  'settings.lan.title': 'Mode LAN',
  'settings.lan.description':
    'L’état, en lecture seule, de la mascotte que vos machines se partagent. Fonction expérimentale.',
  'settings.lan.refresh': 'Actualiser',
  'settings.lan.mode': 'Mode',
  'settings.lan.host': 'Hôte local',
  'settings.lan.server': 'Serveur',
  'settings.lan.auth': 'Authentification',
  'settings.lan.authToken': 'Jeton',
  'settings.lan.authEnv': 'Jeton d’environnement',
  'settings.lan.authStored': 'Jeton enregistré',
  'settings.lan.authGenerated': 'Jeton généré',
  'settings.lan.authInsecure': 'Non sécurisée',
  'settings.lan.authNone': 'Aucune',
  'settings.lan.tokenHint': 'Indice du jeton',
  'settings.lan.tokenHintValue': 'Finit par {hint}',
  'settings.lan.currentOwner': 'Hôte actuel de la mascotte',
  'settings.lan.persistedOwner': 'Hôte enregistré',
  'settings.lan.clients': 'Clients',
  'settings.lan.topology': 'Topologie',
  'settings.lan.topologyConfigured': '{hosts} hôtes / {links} liens',
  'settings.lan.topologyFallback': 'Par ordre de nom',
  'settings.lan.topologyWarnings': 'Alertes de topologie',
  'settings.lan.topologyWarningsDescription':
    'Vérifiez les liens qui peuvent envoyer la mascotte au mauvais endroit.',
  'settings.lan.topologySelfReference': 'Un hôte ne peut pas se passer la mascotte à lui-même.',
  'settings.lan.topologyMissingReverse':
    'Ajoutez {neighbor}.{reverse} = {host} pour que le passage marche dans les deux sens.',
  'settings.lan.warning': 'Alerte',
  'settings.lan.none': 'Aucun',
  'settings.lan.connectedHosts': 'Hôtes connectés',
  'settings.lan.connectedHostsDescription': 'Les machines inscrites en ce moment auprès du coordinateur.',
  'settings.lan.noPosition': 'Aucune position connue',
  'settings.lan.owner': 'A la mascotte',
  'settings.lan.connected': 'Connecté',
  'settings.lan.noClients': 'Aucun client LAN',
  'settings.lan.noClientsDescription': 'Lancez le mode LAN serveur ou client pour remplir cette liste.',
  'settings.lan.problem.token':
    'Cet ordinateur n’a pas le jeton du serveur. Quittez Burrowly, mettez dans BURROWLY_LAN_TOKEN le contenu du fichier lan-token du serveur, puis relancez Burrowly.',
  'settings.lan.problem.name':
    'Un autre ordinateur s’appelle aussi {host}. Quittez Burrowly, donnez un autre nom à celui-ci avec BURROWLY_LAN_HOSTNAME, puis relancez Burrowly.',
  'settings.lan.problem.port':
    'Un autre programme de cet ordinateur utilise le port {port} : aucune mascotte ne peut venir en visite. Fermez-le, ou choisissez un autre port pour tous les ordinateurs avec BURROWLY_LAN_PORT.',
  'settings.lan.problem.server':
    '{server} ne répond pas. Vérifiez que Burrowly y tourne comme serveur et que BURROWLY_LAN_SERVER désigne le bon ordinateur.',
  'settings.lan.now.off':
    'Les mascottes peuvent rendre visite à des collègues du même réseau. Le guide explique comment faire, sous « Visits ».',
  'settings.lan.now.server':
    'Les ordinateurs de vos collègues rejoignent celui-ci. Faites glisser une mascotte vers un bord de l’écran : elle court jusqu’au suivant.',
  'settings.lan.now.joining': 'Cet ordinateur rejoint le bureau…',
  'settings.lan.now.client':
    'Cet ordinateur a rejoint le bureau. Faites glisser une mascotte vers un bord de l’écran : elle court jusqu’au suivant.',
  'settings.lan.listElsewhere': 'La liste est sur le serveur',
  'settings.lan.listElsewhereDescription': '{server} sait quels ordinateurs sont là.',

  'settings.remote.eyebrow': 'Réseau',
  'settings.remote.title': 'Contrôle à distance par des agents',
  'settings.remote.description':
    'Laissez des agents de code de confiance, sur vos réseaux privés, consulter l’état de votre mascotte par défaut, la faire réagir ou parler.',
  'settings.remote.saveConfig': 'Enregistrer les réglages',
  'settings.remote.notice.eyebrow': 'Portée et limites',
  'settings.remote.notice.body':
    'Le contrôle à distance ne concerne que la mascotte par défaut, ses réactions et ses paroles. Les clients distants n’ont accès ni à vos fichiers, ni à vos médias, ni à l’historique des prompts, ni aux résultats des outils, ni aux identifiants de découverte, ni à l’état du système.',

  'settings.remote.status.label': 'État de l’écoute',
  'settings.remote.status.listening': 'À l’écoute sur {address}:{port}',
  'settings.remote.status.disabled': 'Désactivée',
  'settings.remote.status.error': 'Arrêtée / Erreur',
  'settings.remote.enable.label': 'Activer le contrôle à distance',
  'settings.remote.enable.description':
    'Ouvre une écoute TCP brute aux clients appairés de vos réseaux privés.',
  'settings.remote.bindAddress.label': 'Adresse d’écoute',
  'settings.remote.bindAddress.placeholder': 'p. ex. 127.0.0.1 ou 192.168.1.50',
  'settings.remote.bindAddress.description':
    'Une adresse précise : de bouclage (127.0.0.1) ou IPv4 privée. Les adresses génériques (0.0.0.0) sont refusées.',
  'settings.remote.port.label': 'Port',
  'settings.remote.port.placeholder': 'p. ex. 18420',
  'settings.remote.port.description': 'Le port TCP des demandes des agents (1–65535).',

  'settings.remote.warning.title': 'Attention : transport TCP non chiffré',
  'settings.remote.warning.body':
    'Le contrôle à distance v1 passe par du TCP brut, non chiffré. Activez-le UNIQUEMENT sur un réseau privé de confiance ou sur un réseau privé virtuel chiffré (comme Tailscale ou WireGuard). N’exposez jamais ce port à Internet, à une redirection de port ou à un Wi-Fi partagé ou douteux.',
  'settings.remote.warning.ack':
    'Je comprends que le trafic v1 est du TCP brut non chiffré et je confirme que ce réseau privé est de confiance.',
  'settings.remote.warning.confirm': 'Activer le contrôle à distance',
  'settings.remote.warning.cancel': 'Annuler',

  'settings.remote.clients.title': 'Clients appairés',
  'settings.remote.clients.description': 'Gérez les agents de code appairés et leurs autorisations.',
  'settings.remote.clients.pairNew': 'Appairer un nouveau client',
  'settings.remote.clients.none':
    'Aucun client appairé. Cliquez sur « Appairer un nouveau client » pour donner un accès à un agent.',
  'settings.remote.clients.name': 'Nom',
  'settings.remote.clients.scopes': 'Autorisations',
  'settings.remote.clients.lastActivity': 'Dernière activité',
  'settings.remote.clients.status': 'État',
  'settings.remote.clients.actions': 'Actions',
  'settings.remote.clients.active': 'Actif',
  'settings.remote.clients.revoked': 'Révoqué',
  'settings.remote.clients.rotate': 'Renouveler le jeton',
  'settings.remote.clients.revoke': 'Révoquer',
  'settings.remote.clients.confirmRotateTitle': 'Renouveler le jeton d’appairage ?',
  'settings.remote.clients.confirmRotateBody':
    'Le jeton actuel de « {name} » cessera aussitôt d’être valable. Le nouveau ne vous sera montré qu’une fois.',
  'settings.remote.clients.confirmRevokeTitle': 'Révoquer l’accès du client ?',
  'settings.remote.clients.confirmRevokeBody':
    'Toutes les demandes à distance de « {name} » seront aussitôt bloquées.',
  'settings.remote.clients.idLabel': 'ID : {id}',
  'settings.remote.clients.lastActive': 'Dernière activité : {time}',
  'settings.remote.clients.neverActive': 'Jamais',

  'settings.remote.pairModal.title': 'Appairer un nouvel agent',
  'settings.remote.pairModal.nameLabel': 'Nom du client ou de l’agent',
  'settings.remote.pairModal.namePlaceholder': 'ex. Claude Code, Cursor, poste de développement',
  'settings.remote.pairModal.scopesLabel': 'Autorisations',
  'settings.remote.pairModal.scopeStatus': 'status (lire l’état de la mascotte par défaut)',
  'settings.remote.pairModal.scopeReact': 'react (faire réagir la mascotte)',
  'settings.remote.pairModal.scopeSay': 'say (afficher des bulles sur la mascotte par défaut)',
  'settings.remote.pairModal.submit': 'Générer un jeton',

  'settings.remote.tokenModal.title': 'Jeton d’appairage, affiché une seule fois',
  'settings.remote.tokenModal.warning':
    'Ce jeton d’appairage ne s’affiche qu’UNE SEULE FOIS. Il n’est jamais enregistré en clair ni écrit dans les journaux. Copiez-le maintenant.',
  'settings.remote.tokenModal.clientIdLabel': 'ID du client',
  'settings.remote.tokenModal.tokenLabel': 'Jeton Bearer',
  'settings.remote.tokenModal.guidanceTitle': 'Configuration de l’agent',
  'settings.remote.tokenModal.noEndpointGuidance':
    'L’écoute n’est pas active. Réglez et activez ci-dessus une adresse et un port valides pour obtenir le point de terminaison tcp://<address>:<port>.',
  'settings.remote.tokenModal.copyToken': 'Copier',
  'settings.remote.tokenModal.copied': 'Copié !',
  'settings.remote.tokenModal.done': 'Terminé',
  'settings.remote.tokenModal.posixLabel': 'Environnement POSIX / Bash',
  'settings.remote.tokenModal.powerShellLabel': 'Environnement PowerShell',
  'settings.remote.tokenModal.cliCheckLabel': 'Test de connexion avec la CLI',
  'settings.remote.tokenModal.cliCheckExplanation':
    'Vérifie la connexion à distance en demandant l’état une seule fois.',

  'settings.remote.error.configInvalid': 'La configuration du contrôle à distance n’est pas valide.',
  'settings.remote.error.pairFailed': 'Impossible d’appairer le client distant.',
  'settings.remote.error.rotateFailed': 'Impossible de renouveler le jeton du client.',
  'settings.remote.error.revokeFailed': 'Impossible de révoquer le client.',

  'settings.toast.remoteConfigSaved': 'Paramètres d’écoute enregistrés.',
  'settings.toast.remoteClientPaired': 'Nouvel agent appairé.',
  'settings.toast.remoteClientRotated': 'Jeton de l’agent renouvelé.',
  'settings.toast.remoteClientRevoked': 'Agent révoqué.',

  'lan.unknownThere':
    'Me revoilà : {host} ne me connaît pas encore. Une fois installé là-bas aussi, je pourrai y aller.',
  'lan.unseenThere':
    'Me revoilà : {host} a rangé toutes les mascottes pour le moment. J’irai une autre fois.',
  'lan.backToWork': 'Oh, il faut que je retourne travailler !',

  'remote.addresses': 'Cet ordinateur :',
  'remote.placeFirst': 'Choisissez d’abord une adresse et un port.',
  'remote.install': 'Installer la commande, une fois',
  'remote.installHow':
    'Lancez ces lignes sur cet ordinateur, en y mettant le nom de votre serveur. Il lui faut Node.js.',
  'remote.environment':
    'Ajoutez ces lignes à la fin de ~/.profile sur le serveur, puis reconnectez-vous. Si d’autres personnes l’utilisent aussi, lancez d’abord « chmod 600 ~/.profile », sinon elles pourront lire le jeton.',
  'remote.copy': 'Copier',
  'remote.shared': 'Si d’autres personnes utilisent aussi le serveur',
  'remote.sharedHow':
    'Qui prend le port avant vous sur le serveur entend tout ce qui est destiné à votre mascotte. Un fichier de votre dossier personnel là-bas n’est qu’à vous : connectez-vous avec les deux premières lignes, et mettez la troisième à la place de la première ligne ci-dessus.',
  'remote.agents':
    'Mettez ceci dans ~/.claude/settings.json sur le serveur. Les autres agents y lancent « burrowly hook » dans leurs hooks.',

  'remote.steps.place': 'Choisissez une adresse et un port ci-dessous',
  'remote.steps.listen': 'Activez l’écoute, ce qui enregistre les deux',
  'remote.steps.pair': 'Appairez votre serveur et copiez-y ce que montre la fenêtre',
};
