/** The Teams screen: joining an organization, what it gives, and leaving it. */
import type { teams as english } from '../en/teams';

/**
 * Provides the French text for an organization's whole course on a computer: invitation, joining,
 * syncing, granting plugin permissions and leaving. Keys must match the English table's type
 * exactly, but slots like {organization}, {pets} and {count} are unchecked and must survive edits
 * unchanged. Waiting approvals have two whole sentences because noun and verb both change: one has
 * a literal 1, the other turns a count of 3 into "3 plugins d’équipe attendent vos autorisations".
 * Counts placed after a colon, as in "Mascottes : 1", need no such pair. In permission keys,
 * everything after "teams.permission." belongs to the name, colons included, as in
 * pet:speak:dynamic.
 */
export const teams: Record<keyof typeof english, string> = {
  'teams.loading': 'Chargement de Teams...',
  'teams.invalidSnapshot': 'La réponse de Teams est incomplète.',

  'teams.done.enrolled': 'Bienvenue chez {organization} !',
  'teams.done.discarded': 'Invitation refusée. Pour continuer, ouvrez un nouveau lien d’invitation.',
  'teams.done.synced': 'Le pack d’équipe est synchronisé.',
  'teams.done.approved': 'Autorisations accordées à {name}.',
  'teams.done.approvedActive': 'Autorisations accordées à {name}. Le plugin est maintenant actif.',
  'teams.done.enabled': 'Plugin {name} activé.',
  'teams.done.disabled': 'Plugin {name} désactivé.',
  'teams.done.left': 'Vous avez quitté l’organisation.',

  'teams.issue.permission.title': 'Autorisations à accorder',
  'teams.issue.permission.text':
    'Un ou plusieurs plugins d’équipe attendent votre accord. Vérifiez les autorisations demandées ci-dessous et accordez-les pour les activer sur cet ordinateur.',
  'teams.issue.secureStorage.title': 'Stockage sécurisé indisponible',
  'teams.issue.secureStorage.text':
    'Pour s’identifier auprès de Teams, cet appareil a besoin du stockage sécurisé du système (un trousseau ou Secret Service), indisponible pour le moment.',
  'teams.issue.stage.title': 'Échec du téléchargement ou de la vérification',
  'teams.issue.stage.text':
    'Impossible de télécharger ou de vérifier le dernier pack d’équipe. Vérifiez votre connexion au réseau, puis réessayez.',
  'teams.issue.apply.title': 'Échec de l’activation',
  'teams.issue.apply.text':
    'Impossible d’activer les mascottes ou les plugins de l’équipe sur cet ordinateur. Un fichier existant ou un identifiant déjà pris en est peut-être la cause.',
  'teams.issue.remove.title': 'Échec du retrait',
  'teams.issue.remove.text':
    'Certaines mascottes ou certains plugins que l’équipe a retirés n’ont pas pu être supprimés proprement.',
  'teams.issue.sync.title': 'Échec de la synchronisation',
  'teams.issue.sync.text':
    'Impossible de joindre le serveur Teams pour connaître les derniers choix de l’organisation.',
  'teams.issue.forgotten.title': 'Appareil retiré de l’organisation',
  'teams.issue.forgotten.text':
    'Votre organisation ne connaît plus cet ordinateur. Quittez-la ici aussi, puis demandez une nouvelle invitation à l’administrateur de votre équipe.',
  'teams.issue.leave.title': 'Départ impossible',
  'teams.issue.leave.text':
    'Votre organisation n’a pas pu être prévenue du départ de cet ordinateur : tout est resté en place. Vérifiez votre connexion au réseau, puis quittez-la de nouveau.',
  'teams.issue.unknownDevice':
    'Votre organisation ne connaît plus cet ordinateur. Quittez-la ici, puis demandez une nouvelle invitation.',
  'teams.issue.other.title': 'Problème de synchronisation',
  'teams.issue.retry': 'Relancer la synchronisation',
  'teams.issue.taken':
    'Vous avez déjà {name} de votre côté, donc celui de votre organisation n’a pas de place. Supprimez le vôtre, puis synchronisez à nouveau.',

  'teams.join.eyebrow': 'Rejoindre une organisation',
  'teams.join.title': 'Votre équipe vous invite ?',
  'teams.join.description':
    'Si votre entreprise utilise déjà Burrowly Teams, votre administrateur peut vous envoyer un lien pour y inscrire cet ordinateur.',
  'teams.join.step1.title': '1. Demander l’invitation',
  'teams.join.step1.text': 'Demandez un lien d’invitation à l’administrateur de votre équipe.',
  'teams.join.step2.title': '2. Ouvrir le lien',
  'teams.join.step2.text': 'Cliquez sur le lien ({link}) sur cet ordinateur.',
  'teams.join.step3.title': '3. Et c’est tout',
  'teams.join.step3.text': 'Les mascottes et les plugins de votre organisation arrivent ici tout seuls.',
  'teams.join.waiting': 'En attente d’un lien d’invitation...',
  'teams.join.refresh': 'Actualiser',
  'teams.join.isolation.title': 'Ce qui est à vous reste à vous',
  'teams.join.isolation.text':
    'Vos mascottes du catalogue public, vos mascottes Codex et vos plugins de développement vivent à part. Rejoindre une organisation ne les remplace, ne les modifie ni ne les supprime jamais.',

  'teams.invitation.eyebrow': 'Invitation reçue',
  'teams.invitation.title': 'Rejoindre l’équipe',
  'teams.invitation.description':
    'Une invitation à rejoindre une organisation a été ouverte sur cet ordinateur. Donnez-lui un nom parlant pour que votre administrateur le reconnaisse.',
  'teams.invitation.organization': 'Organisation',
  'teams.invitation.expires': 'Expire le',
  'teams.invitation.expired':
    'Cette invitation a expiré. Demandez-en une nouvelle à l’administrateur de votre équipe.',
  'teams.invitation.used':
    'Cette invitation a déjà servi. Demandez-en une nouvelle à l’administrateur de votre équipe.',
  'teams.invitation.broken':
    'Ce lien n’est pas une invitation complète. Copiez-le en entier depuis le message reçu, ou demandez-en un nouveau à l’administrateur de votre équipe.',
  'teams.invitation.gone':
    'Cette invitation n’existe plus. Demandez-en une nouvelle à l’administrateur de votre équipe.',
  'teams.invitation.notFree':
    'Cet ordinateur fait déjà partie de {organization}. Pour accepter une autre invitation, quittez d’abord l’organisation, puis rouvrez-la.',
  'teams.invitation.unknown':
    'Burrowly n’a pas encore pu se renseigner sur cette invitation. Vérifiez votre connexion à Internet, puis actualisez-la.',
  'teams.invitation.name': 'Nom de l’appareil',
  'teams.invitation.nameExample': 'p. ex. PC du bureau, Devbox ou MacBook Pro',
  'teams.invitation.note':
    'Ceci relie votre appareil au catalogue privé de votre équipe. Vos mascottes et plugins personnels restent entièrement à part.',
  'teams.invitation.accept': 'Accepter et rejoindre',
  'teams.invitation.accepting': 'Inscription...',
  'teams.invitation.discard': 'Refuser l’invitation',
  'teams.invitation.refresh': 'Actualiser l’invitation',

  'teams.summary.enrolled': 'Membre',
  'teams.summary.revision': 'Révision {revision}',
  'teams.summary.pending': 'Mise à jour en attente (rév. {revision})',
  'teams.summary.sync': 'Synchroniser',
  'teams.summary.syncing': 'Synchronisation...',
  'teams.summary.leave': 'Quitter l’organisation',
  'teams.summary.organizationId': 'Organisation',
  'teams.summary.installationId': 'Installation',
  'teams.summary.lastSync': 'Dernière synchro',
  'teams.summary.never': 'Jamais',
  'teams.summary.assets': 'Éléments gérés',
  'teams.summary.assetCounts': 'Mascottes : {pets} · Plugins : {plugins}',
  'teams.approvals.one': '1 plugin d’équipe attend vos autorisations',
  'teams.approvals.many': '{count} plugins d’équipe attendent vos autorisations',
  'teams.approvals.text':
    'Votre organisation a prévu des plugins pour votre équipe. Mais Burrowly ne laisse jamais une organisation accorder d’autorisations sur votre appareil. Vérifiez ci-dessous ce que chacun demande, puis donnez votre accord pour l’activer.',

  'teams.pets.title': 'Mascottes de l’équipe',
  'teams.pets.description': 'Des compagnons choisis par votre entreprise, installés avec le pack d’équipe.',
  'teams.pets.none': 'Le pack de votre organisation ne contient aucune mascotte pour le moment.',
  'teams.managed': 'De l’équipe',
  'teams.managedNote': 'Votre organisation gère ce plugin. Vous le trouverez sous « Teams ».',

  'teams.plugins.title': 'Plugins de l’équipe',
  'teams.plugins.description': 'Des outils de travail fournis et configurés par votre organisation.',
  'teams.plugins.none': 'Le pack de votre organisation ne contient aucun plugin pour le moment.',
  'teams.plugins.awaiting': 'À autoriser : {count}',
  'teams.plugin.required': 'Obligatoire',
  'teams.plugin.optional': 'Facultatif',
  'teams.plugin.blocked': 'À autoriser',
  'teams.plugin.active': 'Actif',
  'teams.plugin.disabled': 'Désactivé',
  'teams.plugin.enable': 'Activer',
  'teams.plugin.enabling': 'Activation...',
  'teams.plugin.disable': 'Désactiver',
  'teams.plugin.disabling': 'Désactivation...',
  'teams.plugin.managed': 'Configuré par l’organisation',
  'teams.plugin.noPermissions': 'Aucune autorisation requise',
  'teams.plugin.approved': 'Autorisations accordées sur cet appareil',
  'teams.plugin.view': 'Voir les autorisations ({count})',
  'teams.plugin.hide': 'Masquer les détails',
  'teams.plugin.hosts': 'Adresses sur le réseau',

  'teams.approval.title': 'Votre accord est nécessaire.',
  'teams.approval.required':
    'Votre organisation exige ce plugin, mais elle ne peut jamais accorder d’autorisations à votre place. Vérifiez-les et accordez-les sur cet ordinateur pour qu’il puisse fonctionner.',
  'teams.approval.offered':
    'Votre organisation propose ce plugin, mais elle ne peut jamais accorder d’autorisations à votre place. Vérifiez-les et accordez-les sur cet ordinateur pour qu’il puisse fonctionner.',
  'teams.approval.permissions': 'Ce que le plugin demande ({count})',
  'teams.approval.noPermissions': 'Aucune autorisation demandée.',
  'teams.approval.sensitive': 'Sensible',
  'teams.approval.hosts': 'Adresses autorisées sur le réseau ({count})',
  'teams.approval.thisDevice': 'Votre accord ne vaut que pour cet appareil.',
  'teams.approval.activate': 'Autoriser et activer',
  'teams.approval.approve': 'Autoriser',
  'teams.approval.approving': 'Autorisation...',

  'teams.isolation.title': 'Ce qui est à vous reste à vous',
  'teams.isolation.text':
    'Vos mascottes du catalogue, vos mascottes Codex et vos plugins locaux restent intacts sur cet ordinateur. L’organisation ne synchronise que les éléments de l’équipe.',

  'teams.leave.title': 'Quitter l’organisation ?',
  'teams.leave.question': 'Voulez-vous vraiment détacher cet ordinateur de {organization} ?',
  'teams.leave.goes':
    'Les mascottes ({pets}) et les plugins ({plugins}) de l’équipe seront tous retirés proprement de cet ordinateur.',
  'teams.leave.stays':
    'Vos mascottes du catalogue, vos mascottes Codex et vos plugins de développement ne changent pas.',
  'teams.leave.return': 'Vous pourrez revenir à tout moment avec un nouveau lien d’invitation.',
  'teams.leave.confirm': 'Oui, quitter l’organisation',
  'teams.leave.leaving': 'Départ...',

  'teams.permission.pet:speak': 'Affiche des bulles et fait parler votre mascotte',
  'teams.permission.pet:reaction': 'Déclenche les réactions et les émotions de la mascotte',
  'teams.permission.pet:move': 'Déplace la mascotte sur vos écrans',
  'teams.permission.timer': 'Lance des minuteurs et des rappels',
  'teams.permission.schedule': 'Exécute des tâches à heures fixes ou répétées',
  'teams.permission.storage': 'Enregistre ses réglages sur cet ordinateur',
  'teams.permission.status': 'Affiche des icônes et des badges d’état',
  'teams.permission.commands': 'Ajoute ses propres actions au menu',
  'teams.permission.network': 'Envoie des requêtes sur le réseau',
  'teams.permission.pet:interact': 'Ajoute des boutons dans les bulles',
  'teams.permission.pet:pin': 'Épingle des bulles pour qu’elles restent visibles',
  'teams.permission.pet:animate': 'Joue ses propres animations',
  'teams.permission.pet:speak:dynamic': 'Fait dire à la mascotte des textes écrits par une IA',
  'teams.permission.pet:drop': 'Reçoit les fichiers et les textes que vous déposez',
  'teams.permission.pets:read': 'Voit les mascottes présentes et leur état',
  'teams.permission.pets:manage': 'Fait venir des mascottes ou les renvoie',
  'teams.permission.audio': 'Joue des effets sonores et des extraits audio',
  'teams.permission.events': 'Est informé de ce qui se passe dans l’application et le système',
  'teams.permission.ui:toast': 'Affiche de courts messages sur le bureau',
  'teams.permission.ui:panel': 'Ouvre des panneaux',
  'teams.permission.ui:delivery': 'Fait livrer des cartes et du courrier',
  'teams.permission.ui:session': 'Vous guide dans des exercices avec votre mascotte',
  'teams.permission.notify': 'Envoie des notifications du système',
  'teams.permission.bus': 'Communique avec les autres plugins',
  'teams.permission.ai': 'Interroge des modèles d’IA, locaux ou en ligne',
  'teams.permission.secrets': 'Accède à des identifiants et à des secrets chiffrés',
  'teams.permission.voice:speak': 'Parle avec une voix de synthèse',
  'teams.permission.voice:listen': 'Écoute le microphone pour des commandes vocales',
  'teams.permission.auth': 'Gère sa connexion à des comptes et les jetons d’accès',
  'teams.permission.files': 'Lit ou écrit des fichiers sur votre disque',
  'teams.permission.system:openExternal': 'Ouvre des liens dans votre navigateur',
  'teams.permission.system:metrics': 'Lit la charge du processeur et d’autres mesures',
  'teams.permission.clipboard': 'Lit et écrit dans votre presse-papiers',
  'teams.permission.network:write': 'Envoie des requêtes POST, PUT et DELETE à des serveurs',
  'teams.permission.network:local': 'Se connecte aux appareils du réseau local et à cet ordinateur',
};
