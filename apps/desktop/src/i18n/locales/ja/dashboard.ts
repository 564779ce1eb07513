/** The Control Center's start screen. */
import type { dashboard as english } from '../en/dashboard';

/**
 * Japanese wording for the start screen: current companion, activity figures, reaction chart and
 * system state. The colon and space that end `dashboard.lastActive.label` are part of the text;
 * trimming them would make whatever is appended run into the label.
 * `dashboard.reactionMix.reactions` and `dashboard.oneReaction` are both 件, since the Japanese
 * counter is the same for one and for many, but the English key set demands both. Counters depend
 * on what is counted: 12 reactions read "全 12 件", while 12 pets in the catalog read "ペット 12 個".
 */
export const dashboard: Record<keyof typeof english, string> = {
  'dashboard.loading': '相棒たちの様子を集計中...',
  'dashboard.hero.eyebrow': 'いまの相棒',
  'dashboard.hero.desc': '次のコーディング、いつでもお供します。',
  'dashboard.hero.changePet': 'ペットを変える',
  'dashboard.lastActive.none': 'まだありません',
  'dashboard.lastActive.label': '最後の活動: ',

  'dashboard.update.available': '更新あり',
  'dashboard.update.error': '確認できません',
  'dashboard.update.checking': '確認中',
  'dashboard.update.current': '最新',
  'dashboard.update.notChecked': '未確認',
  'dashboard.update.none': 'まだありません',

  'dashboard.stat.messages': 'メッセージ',
  'dashboard.stat.reactions': 'リアクション',
  'dashboard.stat.topCompanion': 'いちばんの相棒',
  'dashboard.stat.messages.footer': 'エージェントが送ったことば',
  'dashboard.stat.reactions.footer': 'これまでに見せた動きの数',
  'dashboard.stat.topCompanion.footer': '最近よく動いているペット',
  'dashboard.activity.title': '活動のようす',
  'dashboard.activity.topReactions': '多かったリアクション',
  'dashboard.activity.noReactions': 'リアクションはまだありません。コーディングを始めましょう！',

  'dashboard.reactionMix.title': 'リアクションの内訳',
  'dashboard.reactionMix.total': '全 {count} 件',
  'dashboard.reactionMix.waiting': '活動待ち',
  'dashboard.reactionMix.chartLabel': 'リアクションの内訳グラフ',
  'dashboard.reactionMix.reactions': '件',
  'dashboard.reactionMix.empty': 'まだなし',
  'dashboard.companions.title': '活躍した相棒',
  'dashboard.companions.subtitle': 'よく動いた順',
  'dashboard.companions.empty': '相棒の活動はまだありません。',

  'dashboard.system.title': 'システムの状態',
  'dashboard.system.pets': 'ペット',
  'dashboard.system.plugins': 'プラグイン',
  'dashboard.system.catalog': 'カタログ',
  'dashboard.system.updates': 'アップデート',
  'dashboard.system.version': 'バージョン',
  'dashboard.system.pets.value': '{count} 個インストール済み',
  'dashboard.system.plugins.enabled': '{count} 個が有効',
  'dashboard.system.catalog.offline': 'オフライン',
  'dashboard.system.catalog.pets': 'ペット {count} 個',
  'dashboard.system.catalog.ready': '準備完了',

  'dashboard.oneReaction': '件',
};
