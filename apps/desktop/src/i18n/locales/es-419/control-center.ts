/** What frames every screen of the Control Center: shared words, tabs, headers. */
import type { controlCenter as english } from '../en/control-center';

/**
 * Holds the Spanish wording for the Control Center's frame as a flat map from dotted key to text,
 * which index.ts spreads into the es419 catalog. The type takes its keys from the English object
 * through a type-only import, so a key left out or added here alone fails type checking, while the
 * wording itself is only checked to be a string. The prefix is no boundary between files: common.*
 * keys also live in host.ts, which index.ts spreads later, so a key defined in both would silently
 * take the text from there. Each nav.* entry has a matching route.* title with the same word;
 * change them together.
 */
export const controlCenter: Record<keyof typeof english, string> = {
  'common.retry': 'Reintentar',
  'common.close': 'Cerrar',
  'common.save': 'Guardar',
  'common.to': 'a',

  'nav.dashboard': 'Inicio',
  'nav.conversation': 'Conversación',
  'nav.pets': 'Mascotas',
  'nav.assistant': 'Asistente',
  'nav.settings': 'Configuración',
  'nav.plugins': 'Complementos',
  'nav.integrations': 'Integraciones',
  'nav.teams': 'Teams',

  'route.dashboard.title': 'Inicio',
  'route.dashboard.description': 'Tus mascotas, en qué andan y cómo va el sistema.',
  'route.conversation.title': 'Conversación',
  'route.conversation.description': 'Conversa con tu mascota y retoma lo que quedó pendiente.',
  'route.pets.title': 'Mascotas',
  'route.pets.description': 'Instala, importa, curiosea y elige quién te acompaña en el escritorio.',
  'route.assistant.title': 'Asistente',
  'route.assistant.description':
    'Dale personalidad a tu mascota, administra los proveedores y revisa conversaciones pasadas.',
  'route.settings.title': 'Configuración',
  'route.settings.description': 'Elige cómo se abre Burrowly, el tamaño de las mascotas y sus animaciones.',
  'route.plugins.title': 'Complementos',
  'route.plugins.description': 'Enséñales trucos nuevos a tus mascotas.',
  'route.integrations.title': 'Integraciones',
  'route.integrations.description': 'Conecta tus mascotas con Claude Code, VS Code, Cursor y más.',
  'route.teams.title': 'Teams',
  'route.teams.description':
    'Administra tu lugar en la organización, las mascotas del equipo y sus complementos.',
  'teams.empty.marketing.kicker': 'Organizaciones y equipos',
  'teams.empty.marketing.title': 'Tu equipo. Tus mascotas. Tu servidor.',
  'teams.empty.marketing.description':
    'Ten un servidor de Burrowly solo para tu empresa. Dale a tu equipo sus propias mascotas, reparte complementos internos y deja que las mascotas lleven lo importante: revisiones de código, reuniones diarias, cumpleaños, vacaciones aprobadas y anuncios.',
  'teams.empty.marketing.privateFleet': 'Mascotas solo del equipo',
  'teams.empty.marketing.internalPlugins': 'Complementos internos',
  'teams.empty.marketing.isolatedWorkspaces': 'Espacios separados',
  'teams.empty.marketing.explore': 'Conocer las organizaciones',

  'app.controlCenter': 'Centro de control',
  'app.logo.alt': 'Burrowly',

  'placeholder.comingSoon': 'Esta página llega pronto.',

  'controlCenter.stopped': 'El Centro de control se detuvo.',
  'controlCenter.stopped.text': 'Vuelve a cargarlo para continuar. Lo que no habías guardado ahí se perdió.',
  'controlCenter.stopped.loadAgain': 'Cargar de nuevo',
};
