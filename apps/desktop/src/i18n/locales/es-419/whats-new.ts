/** The dialog after an update. Each release brings its own texts. */
import type { whatsNew as english } from '../en/whats-new';

/**
 * Holds the Spanish text of the update dialog, with general labels first and then texts whose keys
 * carry a release, where v4_1_0 stands for 4.1.0 because dots already separate key parts. The key
 * set comes from the English catalog, so a new release's keys must exist there before they
 * type-check here. With version 4.1.0, whatsNew.version reads "Versión 4.1.0"; the placeholder
 * name must survive translation. The five chip labels match the five outfits listed in artAlt, so
 * change them together. The two titles with arrows spell out menu paths and have to agree with the
 * labels users see there.
 */
export const whatsNew: Record<keyof typeof english, string> = {
  'whatsNew.eyebrow': 'Novedades',
  'whatsNew.closeAria': 'Cerrar las novedades',
  'whatsNew.dismiss': 'Qué bien',
  'whatsNew.version': 'Versión {version}',
  'whatsNew.showcaseLabel': 'Quillby saluda con la mano',
  'whatsNew.chipsLabel': 'Ejemplos de atuendos',
  'whatsNew.releaseNotes': 'Notas de la versión',
  'whatsNew.v4_1_0.headline': 'Atuendos y guardarropas',
  'whatsNew.v4_1_0.summary':
    'Ahora las mascotas se cambian de ropa a su hora: piyama en la noche, algo cómodo el fin de semana y atuendos para cada temporada y fiesta.',
  'whatsNew.v4_1_0.artAlt':
    'Quillby como siempre y con cinco atuendos: piyama, fin de semana, Halloween, fiestas de fin de año y verano',
  'whatsNew.v4_1_0.contextMenu.title': 'Clic derecho en la mascota → Atuendo',
  'whatsNew.v4_1_0.contextMenu.body':
    'Elige un atuendo para llevar ahora mismo, o Automático para seguir el horario.',
  'whatsNew.v4_1_0.wardrobe.title': 'Centro de control → Mascotas → Guardarropa',
  'whatsNew.v4_1_0.wardrobe.body': 'Elige qué se pone tu mascota y cuándo entra en escena cada atuendo.',
  'whatsNew.v4_1_0.chip.pajamas': 'Piyama',
  'whatsNew.v4_1_0.chip.weekend': 'Fin de semana',
  'whatsNew.v4_1_0.chip.halloween': 'Halloween',
  'whatsNew.v4_1_0.chip.winterHolidays': 'Fin de año',
  'whatsNew.v4_1_0.chip.summer': 'Verano',
  'whatsNew.v4_1_0.cta.quillby': 'Conocer el guardarropa de Quillby',
};
