/** The dialog after an update. Each release brings its own texts. */
import type { whatsNew as english } from '../en/whats-new';

/**
 * Provides the Brazilian Portuguese texts of the dialog shown after an update: shared labels
 * first, then the texts of one release. Release keys carry the version with underscores, as in
 * v4_1_0, because dots already separate the parts of a key. The key set comes from the English
 * table, so adding or dropping a release there fails type checking here until this object follows.
 * The {version} slot must survive translation, as a plain string type can't guard it. The alt text
 * names the default look plus five others, and the five chips cover the same five, so they change
 * together.
 */
export const whatsNew: Record<keyof typeof english, string> = {
  'whatsNew.eyebrow': 'Novidades',
  'whatsNew.closeAria': 'Fechar as novidades',
  'whatsNew.dismiss': 'Legal',
  'whatsNew.version': 'Versão {version}',
  'whatsNew.showcaseLabel': 'Quillby acenando',
  'whatsNew.chipsLabel': 'Exemplos de looks',
  'whatsNew.releaseNotes': 'Notas da versão',
  'whatsNew.v4_1_0.headline': 'Looks e guarda-roupas',
  'whatsNew.v4_1_0.summary':
    'Agora os pets trocam de look na hora certa: pijama à noite, roupa de fim de semana e looks para cada estação e feriado.',
  'whatsNew.v4_1_0.artAlt':
    'Quillby no look padrão e em outros cinco: pijama, fim de semana, Halloween, festas de fim de ano e verão',
  'whatsNew.v4_1_0.contextMenu.title': 'Clique com o botão direito no pet → Look',
  'whatsNew.v4_1_0.contextMenu.body': 'Escolha um look para usar agora, ou Automático para seguir a agenda.',
  'whatsNew.v4_1_0.wardrobe.title': 'Central de controle → Pets → Guarda-roupa',
  'whatsNew.v4_1_0.wardrobe.body': 'Escolha o que seu pet veste e quando cada look entra em cena.',
  'whatsNew.v4_1_0.chip.pajamas': 'Pijama',
  'whatsNew.v4_1_0.chip.weekend': 'Fim de semana',
  'whatsNew.v4_1_0.chip.halloween': 'Halloween',
  'whatsNew.v4_1_0.chip.winterHolidays': 'Fim de ano',
  'whatsNew.v4_1_0.chip.summer': 'Verão',
  'whatsNew.v4_1_0.cta.quillby': 'Conhecer o guarda-roupa do Quillby',
};
