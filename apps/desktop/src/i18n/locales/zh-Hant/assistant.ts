/** What the pet assistant remembers of past conversations. */
import type { Translation } from '../translation';

/**
 * Gives the Traditional Chinese wording for the conversation archive. "as const satisfies
 * Translation" checks the keys against English and still records which ones are present; annotated
 * as Translation, each would count as optional when the index checks the whole catalog. The
 * storage limits are written out in the description and don't follow the code.
 */
export const assistant = {
  'settings.archive.eyebrow': '對話',
  'settings.archive.title': '對話紀錄',
  'settings.archive.description': '管理存在這台電腦上的對話。',
  'settings.archive.clear': '清空紀錄',
  'settings.archive.delete': '刪除',
  'settings.archive.refresh': '重新整理',
  'settings.archive.searchPlaceholder': '篩選對話紀錄...',
  'settings.archive.user': '你',
  'settings.archive.assistant': '助理',
  'settings.archive.boundary.title': '對話紀錄只留在這台電腦',
  'settings.archive.boundary.description':
    '聊過的內容會存在這台電腦的 burrowly-conversation-history.json（最多 200 則訊息 / 30 天 / 512 KiB）。接下來聊天時，最多會參考最近 24 則訊息。寵物聊天視窗裡的內容只屬於這次的工作階段，跟這份紀錄是分開的。查看或刪除紀錄時，不會同步到雲端，也不會連到供應商。',
  'settings.archive.empty.title': '還沒有對話紀錄',
  'settings.archive.empty.description': '你和夥伴聊完的訊息，會自動收進這裡。',
  'settings.archive.clearConfirm.title': '要清空對話紀錄嗎？',
  'settings.archive.clearConfirm.description': '這會把磁碟上的對話紀錄全部永久刪除。正在進行的對話不受影響。',
  'settings.archive.toast.deleted': '已刪除這則訊息。',
  'settings.archive.toast.cleared': '已清空對話紀錄。',
} as const satisfies Translation;
