/** The dialog after an update. Each release brings its own texts. */
import type { whatsNew as english } from '../en/whats-new';

/**
 * Holds the Japanese text of the update dialog in two layers: general keys for its frame, and keys
 * under 'v4_1_0' for one release. The version is written with underscores because dots separate
 * the parts of a key. The English table decides which keys must exist, so a release's texts are
 * added or removed in both. 'whatsNew.v4_1_0.artAlt' counts and names five outfits, matching the
 * five chip labels, so a change to the chips calls for a change to that sentence as well.
 */
export const whatsNew: Record<keyof typeof english, string> = {
  'whatsNew.eyebrow': '新しくなりました',
  'whatsNew.closeAria': '新着情報を閉じる',
  'whatsNew.dismiss': '了解',
  'whatsNew.version': 'バージョン {version}',
  'whatsNew.showcaseLabel': '手をふる Quillby',
  'whatsNew.chipsLabel': '衣装の例',
  'whatsNew.releaseNotes': 'リリースノート',
  'whatsNew.v4_1_0.headline': '衣装とクローゼット',
  'whatsNew.v4_1_0.summary':
    'ペットがスケジュールに合わせて着替えるようになりました。夜はパジャマ、週末はラフな装い、季節や祝日の衣装もあります。',
  'whatsNew.v4_1_0.artAlt':
    'いつもの姿の Quillby と 5 つの衣装: パジャマ、週末、ハロウィン、冬のホリデー、夏',
  'whatsNew.v4_1_0.contextMenu.title': 'ペットを右クリック → 衣装',
  'whatsNew.v4_1_0.contextMenu.body': 'いま着せたい衣装を選ぶか、「自動」でスケジュールにおまかせ。',
  'whatsNew.v4_1_0.wardrobe.title': 'コントロールセンター → ペット → クローゼット',
  'whatsNew.v4_1_0.wardrobe.body': '何をいつ着るか、自由に決められます。',
  'whatsNew.v4_1_0.chip.pajamas': 'パジャマ',
  'whatsNew.v4_1_0.chip.weekend': '週末',
  'whatsNew.v4_1_0.chip.halloween': 'ハロウィン',
  'whatsNew.v4_1_0.chip.winterHolidays': '冬のホリデー',
  'whatsNew.v4_1_0.chip.summer': '夏',
  'whatsNew.v4_1_0.cta.quillby': 'Quillby のクローゼットを見る',
};
