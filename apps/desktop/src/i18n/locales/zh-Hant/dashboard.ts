/** The Control Center's start screen. */
import type { dashboard as english } from '../en/dashboard';

/**
 * Holds the Traditional Chinese texts of the start screen, one for each English key. Numbers go in
 * at {count}, with the measure word written into the text: 3 pets give "已安裝 3 隻", 3 plugins "已啟用 3
 * 個", and 3 reactions "共 3 個". The type sees only strings, so it can't tell when a placeholder is
 * misspelled. The texts for one reaction and for several are the same, "個反應", because Chinese
 * doesn't inflect the noun; both keys must stay, since English has both.
 */
export const dashboard: Record<keyof typeof english, string> = {
  'dashboard.loading': '正在收集夥伴的動態...',
  'dashboard.hero.eyebrow': '主要夥伴',
  'dashboard.hero.desc': '下次寫程式，我也在。',
  'dashboard.hero.changePet': '換寵物',
  'dashboard.lastActive.none': '目前沒有動靜',
  'dashboard.lastActive.label': '最近活動：',

  'dashboard.update.available': '可以更新',
  'dashboard.update.error': '檢查失敗',
  'dashboard.update.checking': '檢查中',
  'dashboard.update.current': '最新版本',
  'dashboard.update.notChecked': '尚未檢查',
  'dashboard.update.none': '暫無',

  'dashboard.stat.messages': '訊息',
  'dashboard.stat.reactions': '反應',
  'dashboard.stat.topCompanion': '最佳夥伴',
  'dashboard.stat.messages.footer': '代理程式傳來的話',
  'dashboard.stat.reactions.footer': '播過的動畫總數',
  'dashboard.stat.topCompanion.footer': '最近最愛動的寵物',
  'dashboard.activity.title': '活動總覽',
  'dashboard.activity.topReactions': '常見反應',
  'dashboard.activity.noReactions': '還沒有任何反應。開始寫程式吧！',

  'dashboard.reactionMix.title': '反應比例',
  'dashboard.reactionMix.total': '共 {count} 個',
  'dashboard.reactionMix.waiting': '等待活動中',
  'dashboard.reactionMix.chartLabel': '反應比例圖',
  'dashboard.reactionMix.reactions': '個反應',
  'dashboard.reactionMix.empty': '還沒有反應。',
  'dashboard.companions.title': '夥伴排行榜',
  'dashboard.companions.subtitle': '最活躍的寵物',
  'dashboard.companions.empty': '夥伴都還沒有動靜。',

  'dashboard.system.title': '系統狀況',
  'dashboard.system.pets': '寵物',
  'dashboard.system.plugins': '外掛',
  'dashboard.system.catalog': '圖鑑',
  'dashboard.system.updates': '更新',
  'dashboard.system.version': '版本',
  'dashboard.system.pets.value': '已安裝 {count} 隻',
  'dashboard.system.plugins.enabled': '已啟用 {count} 個',
  'dashboard.system.catalog.offline': '離線',
  'dashboard.system.catalog.pets': '{count} 隻寵物',
  'dashboard.system.catalog.ready': '準備好了',

  'dashboard.oneReaction': '個反應',
};
