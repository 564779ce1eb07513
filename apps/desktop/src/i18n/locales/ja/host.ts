/** What the host shows by itself: tray, pet windows, desktop notifications. */
import type { host as english } from '../en/host';

/**
 * Japanese wording for what appears outside the Control Center: tray menu, pet menu and status
 * bubbles, letters, and the messages shown when the program can't start. Names in braces are
 * filled in and must stay unchanged, whereas `<installed-pet-id>` in `unavailableBody` is part of
 * a command the user completes by hand, so the command around it stays untranslated as well. The
 * `start` texts separate cases with different remedies: a silent running copy calls for waiting
 * and then logging in again, one on another desktop or computer must be quit there, and one still
 * starting elsewhere only needs a minute. Merging them would give wrong advice.
 */
export const host: Record<keyof typeof english, string> = {
  'tray.updateAvailable': 'アップデートがあります: {version}...',
  'tray.defaultPet': 'メインのペット: {name}',
  'tray.showDefaultPet': 'メインのペットを表示',
  'tray.hideDefaultPet': 'メインのペットを隠す',
  'tray.pauseAllPets': 'すべてのペットをひと休み',
  'tray.resumeAllPets': 'すべてのペットを再開',
  'tray.managePets': 'ペットを管理...',
  'tray.controlCenter': 'コントロールセンター...',
  'tray.website': 'Web サイト...',
  'tray.integrations': '連携...',
  'tray.plugins': 'プラグイン...',
  'tray.settings': '設定...',
  'tray.talk': 'ペットと話す',
  'tray.endTalk': '会話を終える',
  'tray.cancelVoiceListening': '聞き取りを止める',
  'tray.cancelVoiceTranscription': '文字起こしを取り消す',
  'tray.openLogsFolder': 'ログフォルダーを開く...',
  'tray.quit': 'Burrowly を終了',
  'tray.hiddenForNow': '知らせがあると戻ってきます',
  'tray.cleanScreen': 'それまで画面には何も出ません',

  'common.latest': '最新版',
  'common.builtInPet': 'はじめからいるペット',
  'common.cancel': 'キャンセル',

  'pet.paused': 'ひと休み中',
  'pet.status.thinking': '考え中',
  'pet.status.working': '作業中',
  'pet.status.editing': '編集中',
  'pet.status.testing': 'テスト中',
  'pet.status.waiting': '返事待ち',
  'pet.status.done': 'できた',
  'pet.status.oops': 'あれれ',
  'pet.status.hi': 'やあ',
  'pet.menu.hidePet': 'ペットを隠す',
  'pet.menu.closePet': 'ペットをしまう',
  'pet.menu.size': '大きさ',
  'pet.menu.sizeOfAll': 'すべてのペット',
  'pet.menu.flipHorizontally': '左右反転',
  'pet.menu.outfit': '衣装',
  'pet.menu.outfitAuto': '自動 · {outfit}',
  'pet.menu.outfitDefault': 'いつもの姿',
  'pet.menu.editWardrobe': 'クローゼットを整理…',
  'pet.menu.openControlCenter': 'コントロールセンターを開く',
  'pet.menu.talk': 'ペットと話す',
  'pet.menu.focusSessionWindow': 'セッションのウィンドウへ移動',
  'pet.menu.focusSessionWindowNoA11y': 'セッションのウィンドウへ移動（アクセシビリティの許可が必要）',
  'pet.menu.chat': 'ペットとチャット',
  'pet.fallback.unavailableTitle': 'ペット「{petId}」が見つかりません',
  'pet.fallback.unavailableBody':
    '{petId} はインストールされていないので、メインのペットが代わりを務めます。ウィンドウの中で過ごせるのは、インストール済みのペットだけです。次を実行してください: burrowly mcp --pet <installed-pet-id>',
  'pet.pictureLeftOut': 'この画像は表示できません。',
  'pet.hidden': '知らせがあると戻ってきます。何も出したくないときは、みんなひと休みに。',
  'pet.gotIt': '了解',
  'pet.due': '予定：{time}',
  'pet.pointerOnly':
    'それにはキーボードともっと広い場所がいりますが、このデスクトップではどちらもありません。',
  'confinement.screenPermission.title': '画面収録の許可が必要です',
  'confinement.screenPermission.body':
    'ペットをウィンドウの中に留めるには、画面収録の許可が必要です。クリックするとシステム設定が開きます。',

  'letter.sealed': 'クリックすると読めます',
  'letter.new': '新しい手紙',
  'letter.waits': 'コントロールセンターの「ホーム」にあります。',
  'letter.all': '手紙',
  'letter.read': '読む',
  'letter.putAway': '片付ける',

  'start.failed': 'Burrowly を起動できません。',
  'start.folder': 'ファイルの保存場所: {folder}',
  'start.close': '閉じる',
  'start.silent':
    'Burrowly はすでに動いていますが、応答がありません。1 分ほど待ってからもう一度お試しください。だめなときは、ログアウトしてログインし直してください。',
  'start.onOtherDesktop':
    'Burrowly は、このコンピューターの別のデスクトップですでに動いています。ここでペットと過ごすには、そちらで終了してください。',
  'start.onOtherComputer':
    'Burrowly は、同じホームフォルダーを使うコンピューター {host} ですでに動いています。ここでペットと過ごすには、そちらで終了してください。そのコンピューターが突然止まった場合は、先に起動し直してください。',
  'start.elsewhere':
    '同じホームフォルダーを使う別のコンピューターで、Burrowly がまだ起動中です。1 分ほど待ってから、ここでもう一度開いてください。',
};
