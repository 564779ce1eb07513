/** Manager check-ins on the Teams screen, and the pet's offer of one. */
import type { checkIns as english } from '../en/check-ins';

/**
 * Japanese wording for a check-in from invitation to history: syncing the settings, picking a
 * feeling, sharing, then reading past answers. Weekday keys run from 0 for Sunday to 6 for
 * Saturday, the numbering of JavaScript's `Date.getDay()`, so reordering the names would shift
 * each date's label; day 5 in the banner gives "金曜日のふりかえり". `pausedDescription` quotes the label
 * of `action.checkInNow` and must change with it. It and `teams.checkIn.paused` both promise that
 * the organization isn't told about a pause, so these texts hold only as long as the program
 * behaves that way. `need_support` keeps its underscore because keys must match the English ones
 * exactly.
 */
export const checkIns: Record<keyof typeof english, string> = {
  'teams.checkIn.title': 'マネージャーとのチェックイン',
  'teams.checkIn.description': '好きなときに書けるふりかえりです。組織のTeamsダッシュボードで共有されます。',
  'teams.checkIn.loading': 'チェックインを読み込み中...',
  'teams.checkIn.action.sync': '同期',
  'teams.checkIn.action.syncNow': '今すぐ同期',
  'teams.checkIn.action.syncTooltip': 'チェックインを同期',
  'teams.checkIn.action.checkInNow': '今すぐチェックイン',
  'teams.checkIn.action.retry': '再試行',

  'teams.checkIn.unavailable.title': 'チェックインは一時的に使えません',
  'teams.checkIn.unavailable.secureStorage':
    'このデバイスの安全な保管場所を使えません。そのため、ふりかえりを安全に読み込むことも保存することもできません。',
  'teams.checkIn.unavailable.employeeIdentityRequired':
    '組織のTeamsダッシュボードにふりかえりを送るには、社員としての登録が必要です。',
  'teams.checkIn.unavailable.generic': 'いま、このデバイスではチェックインを使えません。',
  'teams.checkIn.syncing.title': 'チェックインの設定を同期中',
  'teams.checkIn.syncing.body':
    'チェックインの設定と公開範囲の案内を、組織のTeamsダッシュボードと同期しています。終わりしだい、チェックインとお誘いが使えるようになります。',
  'teams.checkIn.toast.submitted': 'チェックインを共有しました。',
  'teams.checkIn.toast.paused': 'このデバイスでのお誘いを止めました。',
  'teams.checkIn.toast.resumed': 'お誘いを再開しました。',
  'teams.checkIn.acknowledgement.title': 'ありがとうございます',
  'teams.checkIn.acknowledgement.default': 'チェックインを組織に共有しました。',

  'teams.checkIn.error.syncTitle': 'チェックインの同期エラー',
  'teams.checkIn.error.failedToLoad': 'チェックインを読み込めませんでした。',
  'teams.checkIn.error.submitNotAvailable':
    'いま、このデバイスからは共有できません。同期してから、もう一度試してください。',
  'teams.checkIn.error.submitFailed': 'チェックインを共有できませんでした。もう一度試してください。',
  'teams.checkIn.error.pauseNotAvailable':
    'いま、お誘いを止められません。同期してから、もう一度試してください。',
  'teams.checkIn.error.pauseFailed': 'お誘いの設定を変更できませんでした。',
  'teams.checkIn.error.historyLoadFailed': 'ふりかえりの履歴を読み込めませんでした。',
  'teams.checkIn.error.historyLoadOlderFailed': '以前のふりかえりを読み込めませんでした。',
  'teams.checkIn.aria.dismissMessage': 'メッセージを閉じる',
  'teams.checkIn.aria.dismissAcknowledgement': 'お礼のメッセージを閉じる',
  'teams.checkIn.aria.dismissError': 'エラーを閉じる',

  'teams.checkIn.banner.weeklyReflection': '{weekday}のふりかえり',
  'teams.checkIn.banner.subtitle': '今週はどうでしたか？ 少しだけ聞かせてください。',
  'teams.checkIn.banner.dismissAria': '今週のふりかえりを閉じる',
  'teams.checkIn.banner.dismissTitle': '閉じる',
  'teams.checkIn.banner.later': 'あとで',

  'teams.checkIn.pause.title': 'ペットからのお誘い',
  'teams.checkIn.pause.pausedDescription':
    'このデバイスでは、お誘いを止めています。「今すぐチェックイン」はいつでも使えます。止めていることは、組織のTeamsダッシュボードには伝わりません。',
  'teams.checkIn.pause.activeDescription':
    'チームで決めた日にBurrowlyを開いていると、ペットがチェックインに誘います。止めても、なくなるのはこのお誘いだけです。',
  'teams.checkIn.pause.resume': 'お誘いを再開',
  'teams.checkIn.pause.pause': 'お誘いを止める',

  'teams.checkIn.form.badge': '任意のチェックイン',
  'teams.checkIn.form.revision': '第{revision}版',
  'teams.checkIn.form.feelingQuestion': '調子はいかがですか？',
  'teams.checkIn.form.supportBadge': 'サポートの希望',
  'teams.checkIn.form.noteLabel': 'メモ（任意）',
  'teams.checkIn.form.errorSelectFeeling': '先に、いまの調子を選んでください。',
  'teams.checkIn.form.errorSettingsRequired':
    'チェックインの設定を同期しています。少し待ってから、もう一度試してください。',
  'teams.checkIn.form.submit': '共有',
  'teams.checkIn.form.submitting': '共有中...',

  'teams.checkIn.feeling.good': '好調',
  'teams.checkIn.feeling.steady': 'まずまず',
  'teams.checkIn.feeling.stretched': 'いっぱいいっぱい',
  'teams.checkIn.feeling.struggling': 'しんどい',
  'teams.checkIn.feeling.need_support': '助けがほしい',

  'teams.checkIn.timeline.title': 'これまでのふりかえり',
  'teams.checkIn.timeline.subtitle': '閲覧のみ・変更不可',
  'teams.checkIn.timeline.errorTitle': 'ふりかえりの履歴を読み込めませんでした',
  'teams.checkIn.timeline.retryHistory': '履歴を再読み込み',

  'teams.checkIn.history.emptyTitle': 'ふりかえりはまだありません',
  'teams.checkIn.history.emptyDescription':
    '気が向いたら、チェックインしてみましょう。内容は変更できない履歴としてここに残り、組織のTeamsダッシュボードにも表示されます。',
  'teams.checkIn.history.noNote': 'メモなし',
  'teams.checkIn.history.loadOlder': '以前のふりかえりを見る',
  'teams.checkIn.history.loadingOlder': '以前のふりかえりを読み込み中...',
  'teams.checkIn.history.revBadge': 'リビジョン {revision}',

  'teams.checkIn.weekday.0': '日曜日',
  'teams.checkIn.weekday.1': '月曜日',
  'teams.checkIn.weekday.2': '火曜日',
  'teams.checkIn.weekday.3': '水曜日',
  'teams.checkIn.weekday.4': '木曜日',
  'teams.checkIn.weekday.5': '金曜日',
  'teams.checkIn.weekday.6': '土曜日',
  'teams.checkIn.relativeDate.today': '今日',
  'teams.checkIn.relativeDate.yesterday': '昨日',
  'teams.checkIn.relativeDate.daysAgo': '{count}日前',
  'teams.checkIn.kept': '回答はここに保存してあります。組織につながりしだい共有されます。',
  'teams.checkIn.late': '前回の回答は間に合いませんでした',
  'teams.checkIn.lateWhy': 'その間に組織が質問を変更したため、回答を共有できませんでした。',
  'teams.checkIn.lateNote': 'メモは次の質問のために残してあります。',
  'teams.checkIn.over': 'このチェックインはもう終わっています。',
  'teams.checkIn.changed':
    '組織がこのチェックインを変更しました。もう一度確かめてから、回答を共有してください。',
  'teams.checkIn.unreadable':
    '組織のチェックインを読み取れません。Burrowly を更新すると読めることがあります。',
  'teams.checkIn.paused':
    'いま、このデバイスではペットからのお誘いを止めています。止めていることは、組織の誰にも伝わりません。',
};
