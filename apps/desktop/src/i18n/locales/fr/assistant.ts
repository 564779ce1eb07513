/** How the pet speaks as an assistant, what it remembers, and why it has no answer. */
import type { assistant as english } from '../en/assistant';

/**
 * Maps assistant keys to French text, from personality settings and the conversation archive to
 * the replies given when an answer fails. Settings use a neutral voice, whereas assistant.failed,
 * talk.* and model.* mostly speak as the pet in the first person, addressing the user as "vous".
 * The archive count has separate singular and plural keys, both with {count}: 1 gives "1 message",
 * 12 gives "12 messages". The 200-message cap is written out in both and again in the archive
 * description, so a changed limit means editing three strings. {advice} follows a full stop and
 * must therefore be a whole sentence, while {actions} sits inside one.
 */
export const assistant: Record<keyof typeof english, string> = {
  'settings.personality.eyebrow': 'Conversation',
  'settings.personality.title': 'Personnalité de la mascotte',
  'settings.personality.description':
    'Donnez à votre compagnon une voix bien à lui, sans changer ce qu’il sait faire.',
  'settings.personality.saveHint':
    'Les changements sont enregistrés dans votre profil et valent dès la prochaine réponse de l’assistant.',
  'settings.personality.save': 'Enregistrer la personnalité',
  'settings.personality.boundary.title': 'Seulement une façon de parler',
  'settings.personality.boundary.description':
    'Ces réglages changent le ton et les formules. Les règles de l’hôte, les autorisations, les capacités disponibles et leurs résultats font toujours autorité.',
  'settings.personality.petName.title': 'Nom de la mascotte',
  'settings.personality.petName.description': 'Le nom auquel répond votre mascotte.',
  'settings.personality.tone.title': 'Ton',
  'settings.personality.tone.description': 'L’humeur de ses réponses : calme, joueuse ou pince-sans-rire.',
  'settings.personality.style.title': 'Consignes de style',
  'settings.personality.style.description': 'Tout le reste de sa façon d’écrire et de parler.',
  'settings.personality.ownerAddress.title': 'M’appeler',
  'settings.personality.ownerAddress.description': 'Le nom que votre mascotte vous donne.',
  'settings.personality.responseLength.title': 'Longueur des réponses',
  'settings.personality.responseLength.description': 'Ce que votre mascotte dit en une fois.',
  'settings.personality.responseLength.concise': 'Concise',
  'settings.personality.responseLength.balanced': 'Équilibrée',
  'settings.personality.responseLength.detailed': 'Détaillée',

  'settings.archive.eyebrow': 'Conversation',
  'settings.archive.title': 'Archive des conversations',
  'settings.archive.description': 'Gérez l’historique des conversations gardé sur cet ordinateur.',
  'settings.archive.clear': 'Vider l’archive',
  'settings.archive.delete': 'Supprimer',
  'settings.archive.refresh': 'Actualiser',
  'settings.archive.searchPlaceholder': 'Filtrer les messages archivés...',
  'settings.archive.user': 'Vous',
  'settings.archive.assistant': 'Assistant',
  'settings.archive.boundary.title': 'Une archive qui reste chez vous',
  'settings.archive.boundary.description':
    'Les échanges sont enregistrés sur cet ordinateur dans burrowly-conversation-history.json (jusqu’à 200 messages / 30 jours / 512 Kio). Jusqu’à 24 messages récents servent de contexte aux suivants. La mascotte n’affiche que la conversation en cours ; cette archive garde aussi les précédentes. La lire ou la supprimer ne passe ni par le cloud, ni par un fournisseur.',
  'settings.archive.empty.title': 'Aucun message archivé',
  'settings.archive.empty.description':
    'Vos messages et les réponses de votre compagnon seront gardés ici automatiquement.',
  'settings.archive.clearConfirm.title': 'Vider l’archive des conversations ?',
  'settings.archive.clearConfirm.description':
    'Tout l’historique des conversations sera définitivement supprimé du disque. La session en cours avec votre compagnon n’est pas touchée.',
  'settings.archive.toast.deleted': 'Message archivé supprimé.',
  'settings.archive.toast.cleared': 'Archive des conversations vidée.',
  'assistant.archive.one': '{count} message (200 au plus)',
  'assistant.archive.count': '{count} messages (200 au plus)',
  'assistant.archive.loading': 'Chargement de l’archive...',
  'assistant.archive.clearing': 'Suppression...',
  'assistant.archive.found': '{count} sur {total} messages',
  'assistant.archive.deleteFrom': 'Supprimer le message du {time}',
  'assistant.archive.deleted':
    'Message archivé supprimé. Votre mascotte peut l’avoir encore en tête jusqu’au prochain démarrage de Burrowly.',
  'assistant.archive.notDeleted': 'Ce message n’a pas pu être supprimé de l’archive.',
  'assistant.archive.bringBack': 'Le récupérer',
  'assistant.archive.noMatch': 'Aucun message ne correspond',
  'assistant.archive.showAll': 'Tout afficher',
  'assistant.archive.searchOther': 'Changez votre recherche pour voir d’autres messages archivés.',

  'assistant.failed': 'Je n’ai pas réussi à faire ça.',
  'assistant.interrupted': 'Je vous dois encore une réponse.',
  'assistant.needsInformation': 'Il me manque une information pour finir.',
  'assistant.missed': 'Ceci n’a pas fonctionné : {actions}.',
  'assistant.maybeMissed': 'Je ne sais pas si ceci a fonctionné : {actions}.',
  'assistant.needsModel':
    'Sans modèle, je ne peux pas réfléchir. Choisissez-en un dans le Centre de contrôle, sous « Fournisseurs ».',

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
};
