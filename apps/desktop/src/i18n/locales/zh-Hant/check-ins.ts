/** Manager check-ins on the Teams screen, and the pet's offer of one. */
import type { checkIns as english } from '../en/check-ins';

/**
 * Words the check-in in Traditional Chinese, including what becomes of an answer that can't be
 * shared at once. The Record type requires every English key, so none can be left for later. An
 * answer may be kept until the organization can be reached, or come too late because the questions
 * changed, in which case the note is kept for next time. Other texts cover a check-in that has
 * ended, has just been changed or can't be read. Weekday 0 is Sunday, as in Date.getDay(). Two
 * texts promise that the organization doesn't learn of a pause, so reporting one would make both
 * untrue.
 */
export const checkIns: Record<keyof typeof english, string> = {
  'teams.checkIn.title': '近況回報',
  'teams.checkIn.description': '想寫再寫、不趕時間的心得，會分享到貴組織的 Teams 儀表板。',
  'teams.checkIn.loading': '正在載入近況回報...',
  'teams.checkIn.action.sync': '同步',
  'teams.checkIn.action.syncNow': '立即同步',
  'teams.checkIn.action.syncTooltip': '同步近況回報的最新內容',
  'teams.checkIn.action.checkInNow': '現在就回報',
  'teams.checkIn.action.retry': '再試一次',

  'teams.checkIn.unavailable.title': '近況回報暫時無法使用',
  'teams.checkIn.unavailable.secureStorage':
    '這台裝置無法使用安全儲存空間，因此不能安全地載入或儲存您的心得。',
  'teams.checkIn.unavailable.employeeIdentityRequired':
    '要把心得送到貴組織的 Teams 儀表板，需要先登錄員工身分。',
  'teams.checkIn.unavailable.generic': '這台裝置目前無法使用近況回報。',
  'teams.checkIn.syncing.title': '正在同步近況回報設定',
  'teams.checkIn.syncing.body':
    '正在與貴組織的 Teams 儀表板同步近況回報設定和公開範圍說明。同步完成後，您就能送出近況，寵物的邀請也會開始出現。',
  'teams.checkIn.toast.submitted': '已分享近況。',
  'teams.checkIn.toast.paused': '這台裝置的近況邀請已暫停。',
  'teams.checkIn.toast.resumed': '近況邀請已恢復。',
  'teams.checkIn.acknowledgement.title': '謝謝您',
  'teams.checkIn.acknowledgement.default': '您的近況已經分享給組織了。',

  'teams.checkIn.error.syncTitle': '近況回報同步失敗',
  'teams.checkIn.error.failedToLoad': '無法載入近況回報。',
  'teams.checkIn.error.submitNotAvailable': '這台裝置現在無法分享近況。請同步後再試一次。',
  'teams.checkIn.error.submitFailed': '無法分享您的近況。請再試一次。',
  'teams.checkIn.error.pauseNotAvailable': '現在無法暫停近況邀請。請同步後再試一次。',
  'teams.checkIn.error.pauseFailed': '無法更新近況邀請的設定。',
  'teams.checkIn.error.historyLoadFailed': '無法載入過去的心得。',
  'teams.checkIn.error.historyLoadOlderFailed': '無法載入更早的心得。',
  'teams.checkIn.aria.dismissMessage': '關閉訊息',
  'teams.checkIn.aria.dismissAcknowledgement': '關閉感謝訊息',
  'teams.checkIn.aria.dismissError': '關閉錯誤訊息',

  'teams.checkIn.banner.weeklyReflection': '每週心得 · {weekday}',
  'teams.checkIn.banner.subtitle': '花點時間，聊聊您這週過得如何。',
  'teams.checkIn.banner.dismissAria': '關閉每週心得',
  'teams.checkIn.banner.dismissTitle': '關閉',
  'teams.checkIn.banner.later': '晚點再說',

  'teams.checkIn.pause.title': '近況邀請',
  'teams.checkIn.pause.pausedDescription':
    '這台裝置的近況邀請已暫停。您隨時都能按「現在就回報」。暫停這件事不會在貴組織的 Teams 儀表板留下任何報告或訊號。',
  'teams.checkIn.pause.activeDescription':
    '到了團隊約好的那天，只要 Burrowly 開著，寵物就會請您回報近況。暫停後，只有這個邀請不再出現。',
  'teams.checkIn.pause.resume': '恢復近況邀請',
  'teams.checkIn.pause.pause': '暫停近況邀請',

  'teams.checkIn.form.badge': '自由參加的近況回報',
  'teams.checkIn.form.revision': '第 {revision} 版',
  'teams.checkIn.form.feelingQuestion': '您最近還好嗎？',
  'teams.checkIn.form.supportBadge': '希望有人幫忙',
  'teams.checkIn.form.noteLabel': '備註（選填）',
  'teams.checkIn.form.errorSelectFeeling': '請先選擇您的感受。',
  'teams.checkIn.form.errorSettingsRequired': '近況回報設定還在同步。請稍等一下再試。',
  'teams.checkIn.form.submit': '分享',
  'teams.checkIn.form.submitting': '分享中...',

  'teams.checkIn.feeling.good': '很好',
  'teams.checkIn.feeling.steady': '平穩',
  'teams.checkIn.feeling.stretched': '有點緊繃',
  'teams.checkIn.feeling.struggling': '很辛苦',
  'teams.checkIn.feeling.need_support': '需要幫忙',

  'teams.checkIn.timeline.title': '我的心得紀錄',
  'teams.checkIn.timeline.subtitle': '只能查看，不能更改',
  'teams.checkIn.timeline.errorTitle': '無法載入過去的心得',
  'teams.checkIn.timeline.retryHistory': '重新載入',

  'teams.checkIn.history.emptyTitle': '還沒有送出過心得',
  'teams.checkIn.history.emptyDescription':
    '您回報近況後，紀錄會留在這裡，無法更改，在貴組織的 Teams 儀表板也看得到。',
  'teams.checkIn.history.noNote': '沒有備註',
  'teams.checkIn.history.loadOlder': '載入更早的心得',
  'teams.checkIn.history.loadingOlder': '正在載入更早的心得...',
  'teams.checkIn.history.revBadge': '第 {revision} 版',

  'teams.checkIn.weekday.0': '星期日',
  'teams.checkIn.weekday.1': '星期一',
  'teams.checkIn.weekday.2': '星期二',
  'teams.checkIn.weekday.3': '星期三',
  'teams.checkIn.weekday.4': '星期四',
  'teams.checkIn.weekday.5': '星期五',
  'teams.checkIn.weekday.6': '星期六',
  'teams.checkIn.relativeDate.today': '今天',
  'teams.checkIn.relativeDate.yesterday': '昨天',
  'teams.checkIn.relativeDate.daysAgo': '{count} 天前',
  'teams.checkIn.kept': '您的回答已保留在這裡，能連上組織時就會分享。',
  'teams.checkIn.late': '你上次的回答來晚了',
  'teams.checkIn.lateWhy': '你的組織在這期間更改了問題，因此該回答未能分享。',
  'teams.checkIn.lateNote': '你的備註已保留，下次提問時可以使用。',
  'teams.checkIn.over': '這次近況回報已經結束了。',
  'teams.checkIn.changed': '組織剛剛修改了這次近況回報。請再看一次，然後分享您的回答。',
  'teams.checkIn.unreadable': 'Burrowly 看不懂組織傳來的近況回報。更新 Burrowly 也許會有幫助。',
  'teams.checkIn.paused': '寵物暫時不會在這台裝置上詢問您的近況。貴組織裡沒有人會知道您暫停了。',
};
