/** What frames every screen of the Control Center: shared words, tabs, headers. */
import type { controlCenter as english } from '../en/control-center';

/**
 * Supplies the Traditional Chinese words that surround the screens, from shared buttons and tabs
 * to page headers and the notice for a stopped Control Center. The type asks for exactly the
 * English keys, so a missing or surplus one fails to compile. Each tab has its name twice, under
 * "nav" and as a "route" title, and both need the same change when a screen is renamed. The Teams
 * introduction is here too, although its keys begin with "teams"; the index spreads teams later,
 * so a key repeated there would replace this one.
 */
export const controlCenter: Record<keyof typeof english, string> = {
  'common.retry': '再試一次',
  'common.close': '關閉',
  'common.save': '儲存',
  'common.to': '到',

  'nav.dashboard': '儀表板',
  'nav.conversation': '對話',
  'nav.pets': '寵物',
  'nav.assistant': '助理',
  'nav.settings': '設定',
  'nav.plugins': '外掛',
  'nav.integrations': '整合',
  'nav.teams': 'Teams',

  'route.dashboard.title': '儀表板',
  'route.dashboard.description': '夥伴在忙什麼、系統好不好，一眼看完。',
  'route.conversation.title': '對話',
  'route.conversation.description': '跟寵物聊聊，從上次停下的地方接著說。',
  'route.pets.title': '寵物',
  'route.pets.description': '安裝、匯入、試看，挑一隻來陪你。',
  'route.assistant.title': '助理',
  'route.assistant.description': '調整個性、管理供應商、翻翻舊對話。',
  'route.settings.title': '設定',
  'route.settings.description': '啟動、大小和動畫，都照你的習慣。',
  'route.plugins.title': '外掛',
  'route.plugins.description': '替桌面加些新工具，也讓寵物多學幾招。',
  'route.integrations.title': '整合',
  'route.integrations.description': '把夥伴介紹給 Claude Code、VS Code、Cursor 和其他工具。',
  'route.teams.title': 'Teams',
  'route.teams.description': '管理您在組織中的成員資格、團隊寵物，以及派發給夥伴的外掛。',
  'teams.empty.marketing.kicker': '組織與寵物隊伍',
  'teams.empty.marketing.title': '自己的團隊。自己的寵物。自己的伺服器。',
  'teams.empty.marketing.description':
    '替公司架一台專用的 Burrowly 伺服器。團隊有自己的寵物，也能派發內部外掛，要緊的事就讓寵物送到面前：程式碼審查、站立會議、生日、休假簽核和公告。',
  'teams.empty.marketing.privateFleet': '專屬寵物隊伍',
  'teams.empty.marketing.internalPlugins': '內部外掛',
  'teams.empty.marketing.isolatedWorkspaces': '各自獨立的工作區',
  'teams.empty.marketing.explore': '看看組織方案',

  'app.controlCenter': '控制中心',
  'app.logo.alt': 'Burrowly',

  'placeholder.comingSoon': '這一頁還在準備中。',

  'controlCenter.stopped': '控制中心停止了。',
  'controlCenter.stopped.text': '重新載入就能繼續。還沒儲存的內容已經遺失。',
  'controlCenter.stopped.loadAgain': '重新載入',
};
