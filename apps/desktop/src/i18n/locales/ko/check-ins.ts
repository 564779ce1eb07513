/** Manager check-ins on the Teams screen, and the pet's offer of one. */
import type { checkIns as english } from '../en/check-ins';

/**
 * Contains the Korean text for the whole check-in flow: syncing, the weekly invitation, the form,
 * the history and the errors. Weekday keys count from 0 for Sunday to 6 for Saturday, the
 * numbering of JavaScript's getDay(), so reordering the values would name the wrong day; with 월요일
 * filled in, the banner title reads "월요일 돌아보기". 'relativeDate.daysAgo' turns 3 into "3일 전", while
 * today and yesterday have words of their own. Two texts promise that pausing is not reported to
 * the organisation, so they hold only while the pause stays on the device. The paused description
 * also quotes '지금 체크인', the label of 'action.checkInNow', and must follow it if that changes.
 */
export const checkIns: Record<keyof typeof english, string> = {
  'teams.checkIn.title': '매니저 체크인',
  'teams.checkIn.description': '원할 때 남기는 돌아보기입니다. 조직의 Teams 대시보드에 공유됩니다.',
  'teams.checkIn.loading': '체크인 불러오는 중...',
  'teams.checkIn.action.sync': '동기화',
  'teams.checkIn.action.syncNow': '지금 동기화',
  'teams.checkIn.action.syncTooltip': '체크인 동기화',
  'teams.checkIn.action.checkInNow': '지금 체크인',
  'teams.checkIn.action.retry': '다시 시도',

  'teams.checkIn.unavailable.title': '지금은 체크인을 쓸 수 없습니다',
  'teams.checkIn.unavailable.secureStorage':
    '이 기기의 보안 저장소를 쓸 수 없어 돌아보기를 안전하게 불러오거나 저장할 수 없습니다.',
  'teams.checkIn.unavailable.employeeIdentityRequired':
    '조직의 Teams 대시보드에 돌아보기를 보내려면 먼저 직원으로 등록해야 합니다.',
  'teams.checkIn.unavailable.generic': '지금 이 기기에서는 체크인을 쓸 수 없습니다.',
  'teams.checkIn.syncing.title': '체크인 설정 동기화 중',
  'teams.checkIn.syncing.body':
    '체크인 설정과 공개 범위 안내를 조직의 Teams 대시보드와 동기화하고 있습니다. 끝나는 대로 체크인과 초대를 쓸 수 있습니다.',
  'teams.checkIn.toast.submitted': '체크인을 공유했습니다.',
  'teams.checkIn.toast.paused': '이 기기에서 체크인 초대를 멈췄습니다.',
  'teams.checkIn.toast.resumed': '체크인 초대를 다시 시작했습니다.',
  'teams.checkIn.acknowledgement.title': '고맙습니다',
  'teams.checkIn.acknowledgement.default': '체크인을 조직에 공유했습니다.',

  'teams.checkIn.error.syncTitle': '체크인 동기화 오류',
  'teams.checkIn.error.failedToLoad': '체크인을 불러오지 못했습니다.',
  'teams.checkIn.error.submitNotAvailable':
    '지금 이 기기에서는 체크인을 공유할 수 없습니다. 동기화한 뒤 다시 시도하세요.',
  'teams.checkIn.error.submitFailed': '체크인을 공유하지 못했습니다. 다시 시도하세요.',
  'teams.checkIn.error.pauseNotAvailable':
    '지금은 체크인 초대를 멈출 수 없습니다. 동기화한 뒤 다시 시도하세요.',
  'teams.checkIn.error.pauseFailed': '체크인 초대 설정을 바꾸지 못했습니다.',
  'teams.checkIn.error.historyLoadFailed': '돌아보기 기록을 불러오지 못했습니다.',
  'teams.checkIn.error.historyLoadOlderFailed': '이전 돌아보기를 불러오지 못했습니다.',
  'teams.checkIn.aria.dismissMessage': '메시지 닫기',
  'teams.checkIn.aria.dismissAcknowledgement': '감사 메시지 닫기',
  'teams.checkIn.aria.dismissError': '오류 닫기',

  'teams.checkIn.banner.weeklyReflection': '{weekday} 돌아보기',
  'teams.checkIn.banner.subtitle': '이번 주는 어땠나요? 잠깐 들려주세요.',
  'teams.checkIn.banner.dismissAria': '이번 주 돌아보기 닫기',
  'teams.checkIn.banner.dismissTitle': '닫기',
  'teams.checkIn.banner.later': '나중에',

  'teams.checkIn.pause.title': '체크인 초대',
  'teams.checkIn.pause.pausedDescription':
    "이 기기에서는 체크인 초대가 멈춰 있습니다. '지금 체크인'은 언제든 쓸 수 있습니다. 멈춰도 조직의 Teams 대시보드에는 아무것도 전해지지 않습니다.",
  'teams.checkIn.pause.activeDescription':
    '팀이 정한 날에 Burrowly가 열려 있으면 펫이 체크인을 권합니다. 멈추면 이 초대만 나오지 않습니다.',
  'teams.checkIn.pause.resume': '체크인 초대 다시 받기',
  'teams.checkIn.pause.pause': '체크인 초대 멈추기',

  'teams.checkIn.form.badge': '자유 체크인',
  'teams.checkIn.form.revision': '{revision}번째 수정본',
  'teams.checkIn.form.feelingQuestion': '요즘 어떠세요?',
  'teams.checkIn.form.supportBadge': '도움 요청',
  'teams.checkIn.form.noteLabel': '메모(선택)',
  'teams.checkIn.form.errorSelectFeeling': '먼저 요즘 기분을 고르세요.',
  'teams.checkIn.form.errorSettingsRequired': '체크인 설정을 동기화하고 있습니다. 잠시 뒤 다시 시도하세요.',
  'teams.checkIn.form.submit': '공유',
  'teams.checkIn.form.submitting': '공유 중...',

  'teams.checkIn.feeling.good': '좋아요',
  'teams.checkIn.feeling.steady': '무난해요',
  'teams.checkIn.feeling.stretched': '벅차요',
  'teams.checkIn.feeling.struggling': '힘들어요',
  'teams.checkIn.feeling.need_support': '도움이 필요해요',

  'teams.checkIn.timeline.title': '나의 돌아보기',
  'teams.checkIn.timeline.subtitle': '읽기 전용, 수정 불가',
  'teams.checkIn.timeline.errorTitle': '돌아보기 기록을 불러오지 못했습니다',
  'teams.checkIn.timeline.retryHistory': '기록 다시 불러오기',

  'teams.checkIn.history.emptyTitle': '아직 돌아보기가 없습니다',
  'teams.checkIn.history.emptyDescription':
    '마음이 내킬 때 체크인해 보세요. 고칠 수 없는 기록으로 여기에 남고, 조직의 Teams 대시보드에도 보입니다.',
  'teams.checkIn.history.noNote': '메모 없음',
  'teams.checkIn.history.loadOlder': '이전 돌아보기 보기',
  'teams.checkIn.history.loadingOlder': '이전 돌아보기 불러오는 중...',
  'teams.checkIn.history.revBadge': '리비전 {revision}',

  'teams.checkIn.weekday.0': '일요일',
  'teams.checkIn.weekday.1': '월요일',
  'teams.checkIn.weekday.2': '화요일',
  'teams.checkIn.weekday.3': '수요일',
  'teams.checkIn.weekday.4': '목요일',
  'teams.checkIn.weekday.5': '금요일',
  'teams.checkIn.weekday.6': '토요일',
  'teams.checkIn.relativeDate.today': '오늘',
  'teams.checkIn.relativeDate.yesterday': '어제',
  'teams.checkIn.relativeDate.daysAgo': '{count}일 전',
  'teams.checkIn.kept': '답변은 여기에 보관되어 있습니다. 조직에 연결되는 대로 공유됩니다.',
  'teams.checkIn.late': '지난번 답변이 너무 늦게 도착했어요',
  'teams.checkIn.lateWhy': '그사이 조직에서 질문을 바꿔서 답변을 공유하지 못했습니다.',
  'teams.checkIn.lateNote': '메모는 다음 질문을 위해 보관해 두었습니다.',
  'teams.checkIn.over': '이 체크인은 이미 끝났습니다.',
  'teams.checkIn.changed': '조직에서 방금 이 체크인을 바꿨습니다. 다시 살펴본 뒤 답변을 공유하세요.',
  'teams.checkIn.unreadable': '조직의 체크인을 읽을 수 없습니다. Burrowly를 업데이트하면 해결될 수 있습니다.',
  'teams.checkIn.paused':
    '지금은 이 기기에서 펫이 묻지 않습니다. 멈춘 사실은 조직의 누구에게도 전해지지 않습니다.',
};
