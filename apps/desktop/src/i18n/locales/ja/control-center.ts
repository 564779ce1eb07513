/** What frames every screen of the Control Center: shared words, tabs, headers. */
import type { controlCenter as english } from '../en/control-center';

/**
 * Japanese wording for the frame around the Control Center's screens. Each tab has a `nav` label
 * and a `route` title with the same text, so rename both together or the tab and its heading
 * disagree. Other catalogs quote these words too: `letter.waits` in the host texts names 「ホーム」,
 * and the assistant's error texts name コントロールセンター. The `common` and `teams` prefixes are shared
 * with other catalogs, and the index spreads them all into one flat object where a later duplicate
 * silently replaces an earlier one, so a new key must be unique across the whole language.
 */
export const controlCenter: Record<keyof typeof english, string> = {
  'common.retry': '再試行',
  'common.close': '閉じる',
  'common.save': '保存',
  'common.to': '〜',

  'nav.dashboard': 'ホーム',
  'nav.conversation': '会話',
  'nav.pets': 'ペット',
  'nav.assistant': 'アシスタント',
  'nav.settings': '設定',
  'nav.plugins': 'プラグイン',
  'nav.integrations': '連携',
  'nav.teams': 'Teams',

  'route.dashboard.title': 'ホーム',
  'route.dashboard.description': '相棒たちの今とこれまでを、ひと目で。',
  'route.conversation.title': '会話',
  'route.conversation.description': 'ペットとおしゃべり。前回の続きからどうぞ。',
  'route.pets.title': 'ペット',
  'route.pets.description': '気になる子を迎えて、デスクトップの相棒を選びましょう。',
  'route.assistant.title': 'アシスタント',
  'route.assistant.description': '相棒の性格、プロバイダー、会話の記録をまとめて管理します。',
  'route.settings.title': '設定',
  'route.settings.description': '起動のしかた、大きさ、アニメーションを好みに合わせます。',
  'route.plugins.title': 'プラグイン',
  'route.plugins.description': 'ペットとデスクトップに、新しい特技を。',
  'route.integrations.title': '連携',
  'route.integrations.description': '相棒を Claude Code、VS Code、Cursor などとつなぎます。',
  'route.teams.title': 'Teams',
  'route.teams.description': '所属する組織、チームのペット、配布されたプラグインを管理します。',
  'teams.empty.marketing.kicker': '組織とペットチーム',
  'teams.empty.marketing.title': 'あなたのチーム。あなたのペット。あなたのサーバー。',
  'teams.empty.marketing.description':
    '会社専用の Burrowly サーバーを立ち上げて、チームだけのペットと社内プラグインを届けましょう。コードレビュー、朝会、誕生日、休暇の承認、お知らせ。大事なことはペットが知らせてくれます。',
  'teams.empty.marketing.privateFleet': 'チーム専用のペット',
  'teams.empty.marketing.internalPlugins': '社内プラグイン',
  'teams.empty.marketing.isolatedWorkspaces': '独立したワークスペース',
  'teams.empty.marketing.explore': '組織向け機能を見る',

  'app.controlCenter': 'コントロールセンター',
  'app.logo.alt': 'Burrowly',

  'placeholder.comingSoon': 'このページはもうすぐ登場します。',

  'controlCenter.stopped': 'コントロールセンターが停止しました。',
  'controlCenter.stopped.text': 'もう一度読み込めば、続けられます。保存していなかった内容は失われました。',
  'controlCenter.stopped.loadAgain': 'もう一度読み込む',
};
