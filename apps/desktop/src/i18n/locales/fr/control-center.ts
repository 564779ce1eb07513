/** What frames every screen of the Control Center: shared words, tabs, headers. */
import type { controlCenter as english } from '../en/control-center';

/**
 * Provides the French words around the Control Center's screens: shared buttons, tab names, route
 * headers, the Teams introduction and the notice shown when it stops. Each nav.* label equals its
 * route.*.title, for instance "Accueil" for dashboard, so a renamed tab needs both edits, plus the
 * messages in other French catalogs that quote it, such as letter.waits in host. Keys are flat
 * strings, not paths: controlCenter.stopped has its own text and is also the prefix of
 * controlCenter.stopped.text, which a nested object could not express. The common.* prefix is
 * shared with the host catalog, which defines different words under it.
 */
export const controlCenter: Record<keyof typeof english, string> = {
  'common.retry': 'Réessayer',
  'common.close': 'Fermer',
  'common.save': 'Enregistrer',
  'common.to': 'à',

  'nav.dashboard': 'Accueil',
  'nav.conversation': 'Conversation',
  'nav.pets': 'Mascottes',
  'nav.assistant': 'Assistant',
  'nav.settings': 'Paramètres',
  'nav.plugins': 'Plugins',
  'nav.integrations': 'Intégrations',
  'nav.teams': 'Teams',

  'route.dashboard.title': 'Accueil',
  'route.dashboard.description': 'Vos compagnons et leur activité en un coup d’œil.',
  'route.conversation.title': 'Conversation',
  'route.conversation.description': 'Discutez avec votre mascotte et reprenez là où vous en étiez.',
  'route.pets.title': 'Mascottes',
  'route.pets.description': 'Installez, importez, essayez : à vous de choisir votre compagnon.',
  'route.assistant.title': 'Assistant',
  'route.assistant.description':
    'Façonnez la personnalité de votre compagnon, gérez les fournisseurs et relisez vos conversations.',
  'route.settings.title': 'Paramètres',
  'route.settings.description': 'Réglez le démarrage, les tailles et les animations.',
  'route.plugins.title': 'Plugins',
  'route.plugins.description': 'Offrez à votre bureau de nouveaux outils et de nouveaux talents.',
  'route.integrations.title': 'Intégrations',
  'route.integrations.description': 'Reliez vos compagnons à Claude Code, VS Code, Cursor et d’autres.',
  'route.teams.title': 'Teams',
  'route.teams.description': 'Gérez votre organisation, les mascottes de l’équipe et les plugins déployés.',
  'teams.empty.marketing.kicker': 'Organisations et troupes',
  'teams.empty.marketing.title': 'Votre équipe. Vos mascottes. Votre serveur.',
  'teams.empty.marketing.description':
    'Déployez un serveur Burrowly privé pour votre entreprise. Donnez à votre équipe ses propres mascottes, diffusez vos plugins internes et laissez les mascottes apporter ce qui compte : revues de code, points d’équipe, anniversaires, congés à valider et annonces.',
  'teams.empty.marketing.privateFleet': 'Troupe de mascottes privée',
  'teams.empty.marketing.internalPlugins': 'Plugins internes',
  'teams.empty.marketing.isolatedWorkspaces': 'Espaces de travail isolés',
  'teams.empty.marketing.explore': 'Découvrir les organisations',

  'app.controlCenter': 'Centre de contrôle',
  'app.logo.alt': 'Burrowly',

  'placeholder.comingSoon': 'Cette page arrive bientôt.',

  'controlCenter.stopped': 'Le Centre de contrôle s’est arrêté.',
  'controlCenter.stopped.text':
    'Rechargez-le pour continuer. Ce que vous n’y aviez pas enregistré est perdu.',
  'controlCenter.stopped.loadAgain': 'Recharger',
};
