/** What the pet assistant remembers of past conversations. */
import type { Translation } from '../translation';

export const assistant = {
  'settings.archive.eyebrow': '会話',
  'settings.archive.title': '会話の記録',
  'settings.archive.description': 'このパソコンに残っている会話を管理します。',
  'settings.archive.clear': '記録を消去',
  'settings.archive.delete': '削除',
  'settings.archive.refresh': '更新',
  'settings.archive.searchPlaceholder': '記録をしぼり込む...',
  'settings.archive.user': 'あなた',
  'settings.archive.assistant': 'アシスタント',
  'settings.archive.boundary.title': '会話の記録はこのパソコンの中だけ',
  'settings.archive.boundary.description':
    '会話は burrowly-conversation-history.json に保存されます（最大 200 件 / 30 日 / 512 KiB）。次の会話では、新しいものから最大 24 件をペットが読み返します。ペットのそばに出る会話はそのときだけのもので、この記録とは別です。記録を読むときも消すときも、クラウドやプロバイダーには何も送りません。',
  'settings.archive.empty.title': '記録はまだありません',
  'settings.archive.empty.description':
    '相棒に話しかけてみましょう。あなたのメッセージと返事が、ここに自動で残ります。',
  'settings.archive.clearConfirm.title': '会話の記録を消去しますか？',
  'settings.archive.clearConfirm.description':
    '保存された会話をディスクからすべて消します。元には戻せません。いま続いている会話はそのままです。',
  'settings.archive.toast.deleted': 'メッセージを削除しました。',
  'settings.archive.toast.cleared': '会話の記録を消去しました。',
} as const satisfies Translation;
