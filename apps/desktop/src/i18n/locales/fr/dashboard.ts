/** The Control Center's start screen. */
import type { dashboard as english } from '../en/dashboard';

/**
 * Lists the French text of the start screen: main companion, update state, statistics, reaction
 * breakdown and system status. The trailing space in dashboard.lastActive.label is part of the
 * text, letting a value follow directly, as in "Dernière activité : aucune pour l’instant";
 * trimming it would run the two together. That is also why the "none" value starts in lower case.
 * Update states such as "Non vérifiée" are feminine to agree with "Mise à jour". The words
 * "réaction" and "réactions" carry no {count}, unlike reactionMix.total, so the number has to be
 * placed beside them separately.
 */
export const dashboard: Record<keyof typeof english, string> = {
  'dashboard.loading': 'Des nouvelles de vos compagnons...',
  'dashboard.hero.eyebrow': 'Compagnon principal',
  'dashboard.hero.desc': 'D’attaque pour votre prochaine session de code.',
  'dashboard.hero.changePet': 'Changer de mascotte',
  'dashboard.lastActive.none': 'aucune pour l’instant',
  'dashboard.lastActive.label': 'Dernière activité : ',

  'dashboard.update.available': 'Disponible',
  'dashboard.update.error': 'Échec du contrôle',
  'dashboard.update.checking': 'Vérification',
  'dashboard.update.current': 'À jour',
  'dashboard.update.notChecked': 'Non vérifiée',
  'dashboard.update.none': 'Aucune pour l’instant',

  'dashboard.stat.messages': 'Messages',
  'dashboard.stat.reactions': 'Réactions',
  'dashboard.stat.topCompanion': 'Compagnon vedette',
  'dashboard.stat.messages.footer': 'Bulles envoyées par vos agents',
  'dashboard.stat.reactions.footer': 'Animations jouées en tout',
  'dashboard.stat.topCompanion.footer': 'Le plus actif ces temps-ci',
  'dashboard.activity.title': 'Activité',
  'dashboard.activity.topReactions': 'Réactions les plus fréquentes',
  'dashboard.activity.noReactions': 'Aucune réaction pour l’instant. À vos claviers !',

  'dashboard.reactionMix.title': 'Répartition',
  'dashboard.reactionMix.total': '{count} au total',
  'dashboard.reactionMix.waiting': 'En attente d’activité',
  'dashboard.reactionMix.chartLabel': 'Graphique de la répartition des réactions',
  'dashboard.reactionMix.reactions': 'réactions',
  'dashboard.reactionMix.empty': 'Rien à répartir pour l’instant.',
  'dashboard.companions.title': 'Compagnons vedettes',
  'dashboard.companions.subtitle': 'Les plus actifs',
  'dashboard.companions.empty': 'Aucune activité pour l’instant.',

  'dashboard.system.title': 'État du système',
  'dashboard.system.pets': 'Mascottes',
  'dashboard.system.plugins': 'Plugins',
  'dashboard.system.catalog': 'Catalogue',
  'dashboard.system.updates': 'Mise à jour',
  'dashboard.system.version': 'Version',
  'dashboard.system.pets.value': '{count} à la maison',
  'dashboard.system.plugins.enabled': '{count} en action',
  'dashboard.system.catalog.offline': 'Hors ligne',
  'dashboard.system.catalog.pets': 'Mascottes : {count}',
  'dashboard.system.catalog.ready': 'Prêt',

  'dashboard.oneReaction': 'réaction',
};
