/** The Control Center's start screen. */
import type { dashboard as english } from '../en/dashboard';

/**
 * Holds the Simplified Chinese texts of the start screen: the main companion, update states,
 * counts, reaction shares and system status. Its keys must match the English ones exactly, but the
 * type checks no placeholder, so a lost {count} would go unnoticed. Measure words are part of the
 * texts: a count of 3 gives "已安装 3 只" for pets and "已启用 3 个" for plugins. "次反应" is a fragment that
 * reads well only after a number, and it serves one and many alike, since Chinese has no plural
 * here.
 */
export const dashboard: Record<keyof typeof english, string> = {
  'dashboard.loading': '正在打听伙伴们的近况...',
  'dashboard.hero.eyebrow': '头号伙伴',
  'dashboard.hero.desc': '随时陪你写下一段代码。',
  'dashboard.hero.changePet': '换一只',
  'dashboard.lastActive.none': '还没有动静',
  'dashboard.lastActive.label': '上次活动：',

  'dashboard.update.available': '有新版本',
  'dashboard.update.error': '检查失败',
  'dashboard.update.checking': '检查中',
  'dashboard.update.current': '已是最新',
  'dashboard.update.notChecked': '未检查',
  'dashboard.update.none': '暂无',

  'dashboard.stat.messages': '消息',
  'dashboard.stat.reactions': '反应',
  'dashboard.stat.topCompanion': '最忙的伙伴',
  'dashboard.stat.messages.footer': '智能体发来的话',
  'dashboard.stat.reactions.footer': '一共做了多少动作',
  'dashboard.stat.topCompanion.footer': '最近最活跃的宠物',
  'dashboard.activity.title': '活动概览',
  'dashboard.activity.topReactions': '最常见的反应',
  'dashboard.activity.noReactions': '还没有反应记录。写点代码试试！',

  'dashboard.reactionMix.title': '反应分布',
  'dashboard.reactionMix.total': '共 {count} 次',
  'dashboard.reactionMix.waiting': '等着开工',
  'dashboard.reactionMix.chartLabel': '反应分布图',
  'dashboard.reactionMix.reactions': '次反应',
  'dashboard.reactionMix.empty': '还没有反应。',
  'dashboard.companions.title': '伙伴排行',
  'dashboard.companions.subtitle': '最活跃的宠物',
  'dashboard.companions.empty': '伙伴们还没动起来。',

  'dashboard.system.title': '运行状况',
  'dashboard.system.pets': '宠物',
  'dashboard.system.plugins': '插件',
  'dashboard.system.catalog': '宠物库',
  'dashboard.system.updates': '更新',
  'dashboard.system.version': '版本',
  'dashboard.system.pets.value': '已安装 {count} 只',
  'dashboard.system.plugins.enabled': '已启用 {count} 个',
  'dashboard.system.catalog.offline': '离线',
  'dashboard.system.catalog.pets': '{count} 只宠物',
  'dashboard.system.catalog.ready': '就绪',

  'dashboard.oneReaction': '次反应',
};
