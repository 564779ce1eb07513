/** The dialog after an update. Each release brings its own texts. */
import type { whatsNew as english } from '../en/whats-new';

/**
 * Provides the Simplified Chinese texts of the update dialog, with exactly the English keys.
 * General texts come first, then those of one release under its own prefix, v4_1_0. The five chips
 * name the same outfits, in the same order, as the picture's alternative text, so a renamed outfit
 * changes in both.
 */
export const whatsNew: Record<keyof typeof english, string> = {
  'whatsNew.eyebrow': '新鲜事',
  'whatsNew.closeAria': '关闭更新介绍',
  'whatsNew.dismiss': '知道了',
  'whatsNew.version': '版本 {version}',
  'whatsNew.showcaseLabel': 'Quillby 在招手',
  'whatsNew.chipsLabel': '装扮示例',
  'whatsNew.releaseNotes': '更新说明',
  'whatsNew.v4_1_0.headline': '装扮和衣橱',
  'whatsNew.v4_1_0.summary': '宠物现在会按时间表换装了：晚上穿睡衣，周末换便装，换季和过节也各有一身。',
  'whatsNew.v4_1_0.artAlt': 'Quillby 平时的样子和五套装扮：睡衣、周末、万圣节、冬日节庆、夏天',
  'whatsNew.v4_1_0.contextMenu.title': '右键点宠物 → 装扮',
  'whatsNew.v4_1_0.contextMenu.body': '挑一套现在就穿上，或者选“自动”，让它按时间表换。',
  'whatsNew.v4_1_0.wardrobe.title': '控制中心 → 宠物 → 衣橱',
  'whatsNew.v4_1_0.wardrobe.body': '宠物穿什么、什么时候穿，都由你定。',
  'whatsNew.v4_1_0.chip.pajamas': '睡衣',
  'whatsNew.v4_1_0.chip.weekend': '周末',
  'whatsNew.v4_1_0.chip.halloween': '万圣节',
  'whatsNew.v4_1_0.chip.winterHolidays': '冬日节庆',
  'whatsNew.v4_1_0.chip.summer': '夏天',
  'whatsNew.v4_1_0.cta.quillby': '看看 Quillby 的衣橱',
};
