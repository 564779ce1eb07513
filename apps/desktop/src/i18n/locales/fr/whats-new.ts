/** The dialog after an update. Each release brings its own texts. */
import type { whatsNew as english } from '../en/whats-new';

/**
 * French texts for the dialog that presents a release, in two layers: keys without a version are
 * the dialog's frame, and those under `v4_1_0` belong to one release. A new release therefore
 * needs its own group of keys, added in the English catalog too, because the type takes its key
 * set from there. The five outfits are named twice, in `artAlt` for readers who can't see the
 * picture and in the `chip` labels, so a change to one list must reach the other. `{version}` must
 * stay as written: with 4.1.0 filled in, the line reads "Version 4.1.0".
 */
export const whatsNew: Record<keyof typeof english, string> = {
  'whatsNew.eyebrow': 'Nouveautés',
  'whatsNew.closeAria': 'Fermer les nouveautés',
  'whatsNew.dismiss': 'Compris',
  'whatsNew.version': 'Version {version}',
  'whatsNew.showcaseLabel': 'Quillby fait coucou',
  'whatsNew.chipsLabel': 'Exemples de tenues',
  'whatsNew.releaseNotes': 'Notes de version',
  'whatsNew.v4_1_0.headline': 'Tenues et garde-robes',
  'whatsNew.v4_1_0.summary':
    'Les mascottes se changent selon un programme : pyjama la nuit, tenue du week-end, costumes de saison et de fête.',
  'whatsNew.v4_1_0.artAlt':
    'Quillby au naturel et dans cinq tenues : pyjama, week-end, Halloween, fêtes de fin d’année et été',
  'whatsNew.v4_1_0.contextMenu.title': 'Clic droit sur une mascotte → Tenue',
  'whatsNew.v4_1_0.contextMenu.body':
    'Choisissez une tenue à porter tout de suite, ou « Automatique » pour suivre le programme.',
  'whatsNew.v4_1_0.wardrobe.title': 'Centre de contrôle → Mascottes → Garde-robe',
  'whatsNew.v4_1_0.wardrobe.body': 'Choisissez ce que porte votre mascotte, et à quel moment.',
  'whatsNew.v4_1_0.chip.pajamas': 'Pyjama',
  'whatsNew.v4_1_0.chip.weekend': 'Week-end',
  'whatsNew.v4_1_0.chip.halloween': 'Halloween',
  'whatsNew.v4_1_0.chip.winterHolidays': 'Fêtes de fin d’année',
  'whatsNew.v4_1_0.chip.summer': 'Été',
  'whatsNew.v4_1_0.cta.quillby': 'Voir la garde-robe de Quillby',
};
