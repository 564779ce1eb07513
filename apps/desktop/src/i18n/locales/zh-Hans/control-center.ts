/** What frames every screen of the Control Center: shared words, tabs, headers. */
import type { controlCenter as english } from '../en/control-center';

/**
 * Supplies the Simplified Chinese words around the screens: shared buttons, tab names, page
 * headers, the Teams introduction and the notice for a stopped Control Center. The Record type
 * demands exactly the English keys, so a key added there must be added here before the program
 * compiles. Keys are flat: "controlCenter.stopped" is a text of its own beside
 * "controlCenter.stopped.text", so the dots can't be turned into nested objects. The index spreads
 * this table before teams, and a key repeated there would silently win.
 */
export const controlCenter: Record<keyof typeof english, string> = {
  'common.retry': '重试',
  'common.close': '关闭',
  'common.save': '保存',
  'common.to': '至',

  'nav.dashboard': '概览',
  'nav.conversation': '对话',
  'nav.pets': '宠物',
  'nav.assistant': '助手',
  'nav.settings': '设置',
  'nav.plugins': '插件',
  'nav.integrations': '集成',
  'nav.teams': 'Teams',

  'route.dashboard.title': '概览',
  'route.dashboard.description': '看看伙伴们在忙什么，一切是否正常。',
  'route.conversation.title': '对话',
  'route.conversation.description': '和宠物聊聊天，接着上次的话题说。',
  'route.pets.title': '宠物',
  'route.pets.description': '安装、导入、预览，挑一只来陪你。',
  'route.assistant.title': '助手',
  'route.assistant.description': '调教性格，管理服务商，翻翻聊过的话。',
  'route.settings.title': '设置',
  'route.settings.description': '开机启动、宠物大小、动画，都在这里调。',
  'route.plugins.title': '插件',
  'route.plugins.description': '给桌面添点新工具，教宠物几招新本事。',
  'route.integrations.title': '集成',
  'route.integrations.description': '让伙伴连上 Claude Code、Cursor、VS Code 等工具。',
  'route.teams.title': 'Teams',
  'route.teams.description': '管理您的组织成员身份、团队宠物，以及下发给伙伴的插件。',
  'teams.empty.marketing.kicker': '组织与宠物队',
  'teams.empty.marketing.title': '自己的团队。自己的宠物。自己的服务器。',
  'teams.empty.marketing.description':
    '为公司部署一台私有的 Burrowly 服务器。让团队拥有自己的宠物，发布内部插件，重要的事由宠物送到：代码评审、站会、生日、休假审批和公告。',
  'teams.empty.marketing.privateFleet': '专属宠物队',
  'teams.empty.marketing.internalPlugins': '内部插件',
  'teams.empty.marketing.isolatedWorkspaces': '相互隔离的工作区',
  'teams.empty.marketing.explore': '了解组织功能',

  'app.controlCenter': '控制中心',
  'app.logo.alt': 'Burrowly',

  'placeholder.comingSoon': '这一页还在路上。',

  'controlCenter.stopped': '控制中心停止了。',
  'controlCenter.stopped.text': '重新加载就能继续。还没保存的内容已经丢失。',
  'controlCenter.stopped.loadAgain': '重新加载',
};
