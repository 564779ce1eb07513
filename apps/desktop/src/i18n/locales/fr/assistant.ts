/** How the pet assistant speaks, and what it remembers of past conversations. */
import type { Translation } from '../translation';

export const assistant = {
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
    'Les échanges sont enregistrés sur cet ordinateur dans burrowly-conversation-history.json (jusqu’à 200 messages / 30 jours / 512 Kio). Jusqu’à 24 messages récents servent de contexte aux suivants. Le fil affiché sur la mascotte ne dure que le temps de la session et ne fait pas partie de cette archive. La lire ou la supprimer ne passe ni par le cloud, ni par un fournisseur.',
  'settings.archive.empty.title': 'Aucun message archivé',
  'settings.archive.empty.description':
    'Vos messages et les réponses de votre compagnon seront gardés ici automatiquement.',
  'settings.archive.clearConfirm.title': 'Vider l’archive des conversations ?',
  'settings.archive.clearConfirm.description':
    'Tout l’historique des conversations sera définitivement supprimé du disque. La session en cours avec votre compagnon n’est pas touchée.',
  'settings.archive.toast.deleted': 'Message archivé supprimé.',
  'settings.archive.toast.cleared': 'Archive des conversations vidée.',
} as const satisfies Translation;
