/** The dialog after an update. Each release brings its own texts. */
import type { whatsNew as english } from '../en/whats-new';

/**
 * Provides the Traditional Chinese texts of the update dialog, matched key for key to English.
 * {version} takes the number, so 4.1.0 gives "版本 4.1.0". The wardrobe title spells out a path
 * through the Control Center, and its first two steps repeat the names in the control-center
 * table, so renaming either means changing it here too.
 */
export const whatsNew: Record<keyof typeof english, string> = {
  'whatsNew.eyebrow': '有什麼新玩意',
  'whatsNew.closeAria': '關閉新功能介紹',
  'whatsNew.dismiss': '好喔',
  'whatsNew.version': '版本 {version}',
  'whatsNew.showcaseLabel': 'Quillby 揮手打招呼',
  'whatsNew.chipsLabel': '造型範例',
  'whatsNew.releaseNotes': '版本資訊',
  'whatsNew.v4_1_0.headline': '造型與衣櫃',
  'whatsNew.v4_1_0.summary': '寵物現在會照排程換裝：晚上穿睡衣，週末換輕鬆打扮，換季和過節也有應景的造型。',
  'whatsNew.v4_1_0.artAlt': 'Quillby 的預設模樣和五套造型：睡衣、週末、萬聖節、冬季節慶、夏天',
  'whatsNew.v4_1_0.contextMenu.title': '在寵物上按右鍵 → 造型',
  'whatsNew.v4_1_0.contextMenu.body': '選一套馬上換上，或選「自動」照排程換。',
  'whatsNew.v4_1_0.wardrobe.title': '控制中心 → 寵物 → 衣櫃',
  'whatsNew.v4_1_0.wardrobe.body': '寵物穿哪一套、什麼時候換，都由你安排。',
  'whatsNew.v4_1_0.chip.pajamas': '睡衣',
  'whatsNew.v4_1_0.chip.weekend': '週末',
  'whatsNew.v4_1_0.chip.halloween': '萬聖節',
  'whatsNew.v4_1_0.chip.winterHolidays': '冬季節慶',
  'whatsNew.v4_1_0.chip.summer': '夏天',
  'whatsNew.v4_1_0.cta.quillby': '逛逛 Quillby 的衣櫃',
};
