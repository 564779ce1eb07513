/** Manager check-ins on the Teams screen, and the pet's offer of one. */
import type { Translation } from '../translation';

/**
 * Words the voluntary check-in in Simplified Chinese, from the invitation and the form to the
 * read-only history and its errors. "satisfies Translation" rejects a key unknown to English, yet
 * a missing one still compiles. Weekdays run from 0 for Sunday to 6 for Saturday, as Date.getDay()
 * counts, so 3 finds 星期三 and the banner can read "每周小结 · 星期三". The paused description quotes the
 * label of the checkInNow button, so the two must change together. It also promises that a pause
 * leaves no trace on the organization's dashboard, which holds only while nothing reports one.
 */
export const checkIns = {
  'teams.checkIn.title': '近况分享',
  'teams.checkIn.description': '自愿填写、不限时间的小结，会分享到贵组织的 Teams 面板。',
  'teams.checkIn.loading': '正在加载近况分享...',
  'teams.checkIn.action.sync': '同步',
  'teams.checkIn.action.syncNow': '立即同步',
  'teams.checkIn.action.syncTooltip': '同步近况分享的最新内容',
  'teams.checkIn.action.checkInNow': '现在就分享',
  'teams.checkIn.action.retry': '重试',

  'teams.checkIn.unavailable.title': '近况分享暂时不可用',
  'teams.checkIn.unavailable.secureStorage': '这台设备无法使用安全存储，因此不能安全地读取或保存您的小结。',
  'teams.checkIn.unavailable.employeeIdentityRequired':
    '要把小结提交到贵组织的 Teams 面板，需要先登记员工身份。',
  'teams.checkIn.unavailable.generic': '这台设备目前无法使用近况分享。',
  'teams.checkIn.syncing.title': '正在同步近况分享的设置',
  'teams.checkIn.syncing.body':
    '正在与贵组织的 Teams 面板同步近况分享的设置和可见范围说明。同步完成后，您就可以提交，宠物的邀请也会按时出现。',
  'teams.checkIn.toast.submitted': '近况已分享。',
  'teams.checkIn.toast.paused': '这台设备上的近况邀请已暂停。',
  'teams.checkIn.toast.resumed': '近况邀请已恢复。',
  'teams.checkIn.acknowledgement.title': '谢谢您',
  'teams.checkIn.acknowledgement.default': '您的近况已分享给所在组织。',

  'teams.checkIn.error.syncTitle': '近况分享同步出错',
  'teams.checkIn.error.failedToLoad': '没能加载近况分享。',
  'teams.checkIn.error.submitNotAvailable': '这台设备现在无法分享近况。请同步后再试。',
  'teams.checkIn.error.submitFailed': '没能分享您的近况。请再试一次。',
  'teams.checkIn.error.pauseNotAvailable': '现在无法暂停近况邀请。请同步后再试。',
  'teams.checkIn.error.pauseFailed': '没能更新近况邀请的设置。',
  'teams.checkIn.error.historyLoadFailed': '没能加载过往小结。',
  'teams.checkIn.error.historyLoadOlderFailed': '没能加载更早的小结。',
  'teams.checkIn.aria.dismissMessage': '关闭消息',
  'teams.checkIn.aria.dismissAcknowledgement': '关闭致谢消息',
  'teams.checkIn.aria.dismissError': '关闭错误提示',

  'teams.checkIn.banner.weeklyReflection': '每周小结 · {weekday}',
  'teams.checkIn.banner.subtitle': '花一点时间，说说您这周过得怎么样。',
  'teams.checkIn.banner.dismissAria': '关闭每周小结',
  'teams.checkIn.banner.dismissTitle': '关闭',
  'teams.checkIn.banner.later': '稍后',

  'teams.checkIn.pause.title': '近况邀请',
  'teams.checkIn.pause.pausedDescription':
    '这台设备上的近况邀请已暂停。您随时可以点“现在就分享”。暂停不会在贵组织的 Teams 面板上留下任何报告或痕迹。',
  'teams.checkIn.pause.activeDescription':
    '到了团队约定的日子，只要 Burrowly 开着，宠物就会邀请您分享近况。暂停后，只是宠物不再邀请。',
  'teams.checkIn.pause.resume': '恢复近况邀请',
  'teams.checkIn.pause.pause': '暂停近况邀请',

  'teams.checkIn.form.badge': '自愿分享近况',
  'teams.checkIn.form.revision': '第 {revision} 版',
  'teams.checkIn.form.feelingQuestion': '您最近感觉怎么样？',
  'teams.checkIn.form.supportBadge': '希望得到支持',
  'teams.checkIn.form.noteLabel': '备注（可选）',
  'teams.checkIn.form.errorSelectFeeling': '请先选择您的感受。',
  'teams.checkIn.form.errorSettingsRequired': '近况分享的设置还在同步。请稍后再试。',
  'teams.checkIn.form.submit': '分享',
  'teams.checkIn.form.submitting': '正在分享...',

  'teams.checkIn.feeling.good': '不错',
  'teams.checkIn.feeling.steady': '平稳',
  'teams.checkIn.feeling.stretched': '有点累',
  'teams.checkIn.feeling.struggling': '很吃力',
  'teams.checkIn.feeling.need_support': '需要支持',

  'teams.checkIn.timeline.title': '我的小结',
  'teams.checkIn.timeline.subtitle': '只能查看，不能修改',
  'teams.checkIn.timeline.errorTitle': '没能加载过往小结',
  'teams.checkIn.timeline.retryHistory': '重新加载',

  'teams.checkIn.history.emptyTitle': '还没有提交过小结',
  'teams.checkIn.history.emptyDescription':
    '您自愿分享近况后，记录会留在这里，不能修改，贵组织的 Teams 面板上也能看到。',
  'teams.checkIn.history.noNote': '没有备注',
  'teams.checkIn.history.loadOlder': '加载更早的小结',
  'teams.checkIn.history.loadingOlder': '正在加载更早的小结...',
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
} as const satisfies Translation;
