/** The Control Center's start screen. */
import type { dashboard as english } from '../en/dashboard';

/**
 * Supplies the start screen's labels, empty states and counters as plain strings, keyed exactly
 * like the English object and merged into es419 by index.ts. The {count} marker must survive
 * translation letter for letter, and because values are typed only as string, a lost or renamed
 * marker still compiles. Counter texts avoid agreeing with the number: filling in 1 or 5 gives
 * "Mascotas: 1" or "Mascotas: 5", both correct without a plural rule. Where the noun stands alone,
 * singular and plural have their own keys, dashboard.oneReaction and
 * dashboard.reactionMix.reactions. The last-activity label ends in a space on purpose to part it
 * from what follows, so don't trim it.
 */
export const dashboard: Record<keyof typeof english, string> = {
  'dashboard.loading': 'Buscando noticias de tus mascotas...',
  'dashboard.hero.eyebrow': 'Compañera principal',
  'dashboard.hero.desc': 'Todo listo para tu próxima sesión de código.',
  'dashboard.hero.changePet': 'Cambiar de mascota',
  'dashboard.lastActive.none': 'Nada todavía',
  'dashboard.lastActive.label': 'Última actividad: ',

  'dashboard.update.available': 'Hay una nueva',
  'dashboard.update.error': 'Sin respuesta',
  'dashboard.update.checking': 'Buscando',
  'dashboard.update.current': 'Al día',
  'dashboard.update.notChecked': 'Sin revisar',
  'dashboard.update.none': 'Aún ninguna',

  'dashboard.stat.messages': 'Mensajes',
  'dashboard.stat.reactions': 'Reacciones',
  'dashboard.stat.topCompanion': 'La estrella',
  'dashboard.stat.messages.footer': 'Globos que envían tus agentes',
  'dashboard.stat.reactions.footer': 'Animaciones hasta hoy',
  'dashboard.stat.topCompanion.footer': 'La mascota más activa últimamente',
  'dashboard.activity.title': 'Actividad',
  'dashboard.activity.topReactions': 'Reacciones más frecuentes',
  'dashboard.activity.noReactions': 'Ninguna reacción todavía. ¡A programar!',

  'dashboard.reactionMix.title': 'Mezcla de reacciones',
  'dashboard.reactionMix.total': '{count} en total',
  'dashboard.reactionMix.waiting': 'Esperando actividad',
  'dashboard.reactionMix.chartLabel': 'Gráfica de la mezcla de reacciones',
  'dashboard.reactionMix.reactions': 'reacciones',
  'dashboard.reactionMix.empty': 'Nada que mezclar aún.',
  'dashboard.companions.title': 'Mascotas estrella',
  'dashboard.companions.subtitle': 'Las más activas',
  'dashboard.companions.empty': 'Ninguna mascota se ha movido todavía.',

  'dashboard.system.title': 'Salud del sistema',
  'dashboard.system.pets': 'Mascotas',
  'dashboard.system.plugins': 'Complementos',
  'dashboard.system.catalog': 'Catálogo',
  'dashboard.system.updates': 'Actualizaciones',
  'dashboard.system.version': 'Versión',
  'dashboard.system.pets.value': '{count} en casa',
  'dashboard.system.plugins.enabled': '{count} en acción',
  'dashboard.system.catalog.offline': 'Sin conexión',
  'dashboard.system.catalog.pets': 'Mascotas: {count}',
  'dashboard.system.catalog.ready': 'Listo',

  'dashboard.oneReaction': 'reacción',
};
