/** What the pet assistant remembers of past conversations. */
import type { Translation } from '../translation';

/**
 * Gives the Simplified Chinese wording for the conversation archive, as one flat table whose
 * dotted keys are plain strings. "satisfies Translation" refuses a key that English lacks but lets
 * one be absent. The limits (200 messages, 30 days, 512 KiB, 24 messages for context) are typed
 * into the sentence, so new limits need a new text.
 */
export const assistant = {
  'settings.archive.eyebrow': '对话',
  'settings.archive.title': '对话记录',
  'settings.archive.description': '管理保存在这台电脑上的聊天历史。',
  'settings.archive.clear': '清空记录',
  'settings.archive.delete': '删除',
  'settings.archive.refresh': '刷新',
  'settings.archive.searchPlaceholder': '在聊天记录里找...',
  'settings.archive.user': '你',
  'settings.archive.assistant': '助手',
  'settings.archive.boundary.title': '聊天记录只存在本机',
  'settings.archive.boundary.description':
    '聊过的内容存在本机的 burrowly-conversation-history.json 里（最多 200 条消息 / 30 天 / 512 KiB）。接着聊时，会参考最近的 24 条以内。宠物聊天窗里的内容只属于当前会话，不算在这份记录里。查看和删除记录都不经过云同步，也不会联系服务商。',
  'settings.archive.empty.title': '还没有聊天记录',
  'settings.archive.empty.description': '你和伙伴说完的话，会自动存到这里。',
  'settings.archive.clearConfirm.title': '清空对话记录？',
  'settings.archive.clearConfirm.description':
    '磁盘上的全部聊天历史会被永久删除。眼下正在进行的聊天不受影响。',
  'settings.archive.toast.deleted': '这条消息已删除。',
  'settings.archive.toast.cleared': '对话记录已清空。',
} as const satisfies Translation;
