/** Manager check-ins on the Teams screen, and the pet's offer of one. */
import type { checkIns as english } from '../en/check-ins';

/**
 * Gives the French wording for check-ins, covering sync, sharing, the weekly offer, its pause and
 * the history. Weekday keys run from 0 for dimanche to 6 for samedi, the numbering of JavaScript's
 * getDay, so reordering them to start on Monday would show wrong days. Today and yesterday have
 * their own keys because daysAgo is fixed in the plural and fits counts from 2: "Il y a 2 jours".
 * The paused description quotes the checkInNow label, so both change together. Several strings
 * make promises about privacy, such as a pause leaving no trace with the organisation; they must
 * stay true when behaviour changes.
 */
export const checkIns: Record<keyof typeof english, string> = {
  'teams.checkIn.title': 'Points de suivi',
  'teams.checkIn.description':
    'Des bilans facultatifs, à votre rythme, partagés avec le tableau de bord Teams de votre organisation.',
  'teams.checkIn.loading': 'Chargement des points de suivi...',
  'teams.checkIn.action.sync': 'Synchroniser',
  'teams.checkIn.action.syncNow': 'Synchroniser maintenant',
  'teams.checkIn.action.syncTooltip': 'Synchroniser les points de suivi',
  'teams.checkIn.action.checkInNow': 'Faire le point maintenant',
  'teams.checkIn.action.retry': 'Réessayer',

  'teams.checkIn.unavailable.title': 'Points de suivi momentanément indisponibles',
  'teams.checkIn.unavailable.secureStorage':
    'Le stockage sécurisé de cet appareil n’est pas accessible. Vos bilans ne peuvent être ni lus ni enregistrés en sécurité.',
  'teams.checkIn.unavailable.employeeIdentityRequired':
    'Pour partager des bilans avec le tableau de bord Teams de votre organisation, inscrivez d’abord votre identité professionnelle.',
  'teams.checkIn.unavailable.generic':
    'Les points de suivi ne sont pas disponibles sur cet appareil pour le moment.',
  'teams.checkIn.syncing.title': 'Synchronisation des points de suivi',
  'teams.checkIn.syncing.body':
    'Les paramètres de votre organisation et l’avis de visibilité sont en cours de synchronisation avec son tableau de bord Teams. Dès que ce sera fait, vous pourrez partager vos bilans et recevoir les propositions prévues.',
  'teams.checkIn.toast.submitted': 'Bilan partagé.',
  'teams.checkIn.toast.paused': 'Propositions hebdomadaires suspendues sur cet appareil.',
  'teams.checkIn.toast.resumed': 'Propositions hebdomadaires réactivées.',
  'teams.checkIn.acknowledgement.title': 'Merci',
  'teams.checkIn.acknowledgement.default': 'Votre bilan a été partagé avec votre organisation.',

  'teams.checkIn.error.syncTitle': 'Échec de la synchronisation',
  'teams.checkIn.error.failedToLoad': 'Impossible de charger les points de suivi.',
  'teams.checkIn.error.submitNotAvailable':
    'Impossible de partager un bilan depuis cet appareil pour le moment. Synchronisez, puis réessayez.',
  'teams.checkIn.error.submitFailed': 'Impossible de partager votre bilan. Réessayez.',
  'teams.checkIn.error.pauseNotAvailable':
    'Impossible de suspendre les propositions hebdomadaires pour le moment. Synchronisez, puis réessayez.',
  'teams.checkIn.error.pauseFailed': 'Impossible d’enregistrer votre choix pour les propositions.',
  'teams.checkIn.error.historyLoadFailed': 'Impossible de charger vos bilans.',
  'teams.checkIn.error.historyLoadOlderFailed': 'Impossible de charger les bilans plus anciens.',
  'teams.checkIn.aria.dismissMessage': 'Fermer le message',
  'teams.checkIn.aria.dismissAcknowledgement': 'Fermer le remerciement',
  'teams.checkIn.aria.dismissError': 'Fermer l’erreur',

  'teams.checkIn.banner.weeklyReflection': 'Bilan de la semaine : {weekday}',
  'teams.checkIn.banner.subtitle': 'Prenez un instant pour dire comment se passe votre semaine.',
  'teams.checkIn.banner.dismissAria': 'Fermer le bilan de la semaine',
  'teams.checkIn.banner.dismissTitle': 'Fermer',
  'teams.checkIn.banner.later': 'Plus tard',

  'teams.checkIn.pause.title': 'Propositions hebdomadaires',
  'teams.checkIn.pause.pausedDescription':
    'Les propositions hebdomadaires sont suspendues sur cet appareil. « Faire le point maintenant » reste possible à tout moment. Cette pause ne laisse aucune trace dans le tableau de bord Teams de votre organisation.',
  'teams.checkIn.pause.activeDescription':
    'Le jour choisi par votre équipe, la mascotte vous propose le point de suivi de la semaine si Burrowly est ouvert. Une pause ne supprime que cette proposition.',
  'teams.checkIn.pause.resume': 'Réactiver les propositions',
  'teams.checkIn.pause.pause': 'Suspendre les propositions',

  'teams.checkIn.form.badge': 'Point de suivi facultatif',
  'teams.checkIn.form.revision': 'Révision {revision}',
  'teams.checkIn.form.feelingQuestion': 'Comment vous sentez-vous ?',
  'teams.checkIn.form.supportBadge': 'Demande de soutien',
  'teams.checkIn.form.noteLabel': 'Note (facultative)',
  'teams.checkIn.form.errorSelectFeeling': 'Dites d’abord comment vous vous sentez.',
  'teams.checkIn.form.errorSettingsRequired':
    'Les paramètres se synchronisent encore. Réessayez dans un instant.',
  'teams.checkIn.form.submit': 'Partager',
  'teams.checkIn.form.submitting': 'Partage...',

  'teams.checkIn.feeling.good': 'Bien',
  'teams.checkIn.feeling.steady': 'Ça va',
  'teams.checkIn.feeling.stretched': 'Sous pression',
  'teams.checkIn.feeling.struggling': 'En difficulté',
  'teams.checkIn.feeling.need_support': 'Besoin de soutien',

  'teams.checkIn.timeline.title': 'Le fil de vos bilans',
  'teams.checkIn.timeline.subtitle': 'En lecture seule',
  'teams.checkIn.timeline.errorTitle': 'Impossible de charger vos bilans',
  'teams.checkIn.timeline.retryHistory': 'Recharger les bilans',

  'teams.checkIn.history.emptyTitle': 'Aucun bilan partagé pour l’instant',
  'teams.checkIn.history.emptyDescription':
    'Chaque point de suivi que vous ferez sera gardé ici, sans pouvoir être modifié, et visible dans le tableau de bord Teams de votre organisation.',
  'teams.checkIn.history.noNote': 'Sans note',
  'teams.checkIn.history.loadOlder': 'Voir les bilans plus anciens',
  'teams.checkIn.history.loadingOlder': 'Chargement des bilans plus anciens...',
  'teams.checkIn.history.revBadge': 'rév. {revision}',

  'teams.checkIn.weekday.0': 'dimanche',
  'teams.checkIn.weekday.1': 'lundi',
  'teams.checkIn.weekday.2': 'mardi',
  'teams.checkIn.weekday.3': 'mercredi',
  'teams.checkIn.weekday.4': 'jeudi',
  'teams.checkIn.weekday.5': 'vendredi',
  'teams.checkIn.weekday.6': 'samedi',
  'teams.checkIn.relativeDate.today': 'Aujourd’hui',
  'teams.checkIn.relativeDate.yesterday': 'Hier',
  'teams.checkIn.relativeDate.daysAgo': 'Il y a {count} jours',
  'teams.checkIn.kept':
    'Votre réponse est conservée ici. Elle sera partagée dès que votre organisation sera joignable.',
  'teams.checkIn.late': 'Votre dernière réponse est arrivée trop tard',
  'teams.checkIn.lateWhy':
    'Votre organisation a changé sa question entre-temps : la réponse n’a pas pu être partagée.',
  'teams.checkIn.lateNote': 'Votre note est gardée pour la prochaine question.',
  'teams.checkIn.over': 'Ce point de suivi n’est plus à faire.',
  'teams.checkIn.changed':
    'Votre organisation vient de modifier ce point de suivi. Relisez-le, puis partagez votre réponse.',
  'teams.checkIn.unreadable':
    'Burrowly ne comprend pas les points de suivi de votre organisation. Une mise à jour de Burrowly peut aider.',
  'teams.checkIn.paused':
    'Pour l’instant, la mascotte ne vous demande rien sur cet appareil. Personne dans votre organisation ne sait que vous avez fait une pause.',
};
