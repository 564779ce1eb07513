/** The Control Center's start screen. */
import type { dashboard as english } from '../en/dashboard';

/**
 * Supplies the Korean texts of the start screen, with numbers filled in through `{count}`. The
 * counter 개 follows the placeholder directly, so one text fits every amount: a count of 3 gives 총
 * 3개 for the total and 3개 설치됨 for the pets. Korean nouns do not change for number, which is why
 * `dashboard.oneReaction` can use the same word as the label for many reactions. The space at the
 * end of `dashboard.lastActive.label` is part of the text; without it, a value placed right after
 * the label would touch the colon. Placeholder names must stay exactly as written, since the type
 * checks keys and not the contents of strings.
 */
export const dashboard: Record<keyof typeof english, string> = {
  'dashboard.loading': '단짝들의 활동 모으는 중...',
  'dashboard.hero.eyebrow': '지금의 단짝',
  'dashboard.hero.desc': '다음 코딩도 함께할 준비가 됐습니다.',
  'dashboard.hero.changePet': '펫 바꾸기',
  'dashboard.lastActive.none': '아직 없음',
  'dashboard.lastActive.label': '마지막 활동: ',

  'dashboard.update.available': '업데이트 있음',
  'dashboard.update.error': '확인 실패',
  'dashboard.update.checking': '확인 중',
  'dashboard.update.current': '최신',
  'dashboard.update.notChecked': '확인 전',
  'dashboard.update.none': '아직 없음',

  'dashboard.stat.messages': '메시지',
  'dashboard.stat.reactions': '반응',
  'dashboard.stat.topCompanion': '최고의 단짝',
  'dashboard.stat.messages.footer': '에이전트가 보낸 말',
  'dashboard.stat.reactions.footer': '지금까지 보여 준 동작',
  'dashboard.stat.topCompanion.footer': '요즘 가장 활발한 펫',
  'dashboard.activity.title': '활동 한눈에 보기',
  'dashboard.activity.topReactions': '가장 많은 반응',
  'dashboard.activity.noReactions': '아직 반응이 없습니다. 코딩을 시작해 보세요!',

  'dashboard.reactionMix.title': '반응 비율',
  'dashboard.reactionMix.total': '총 {count}개',
  'dashboard.reactionMix.waiting': '활동 대기 중',
  'dashboard.reactionMix.chartLabel': '반응 비율 차트',
  'dashboard.reactionMix.reactions': '반응',
  'dashboard.reactionMix.empty': '아직 없습니다.',
  'dashboard.companions.title': '활약한 단짝',
  'dashboard.companions.subtitle': '활발한 순',
  'dashboard.companions.empty': '아직 단짝의 활동이 없습니다.',

  'dashboard.system.title': '시스템 상태',
  'dashboard.system.pets': '펫',
  'dashboard.system.plugins': '플러그인',
  'dashboard.system.catalog': '카탈로그',
  'dashboard.system.updates': '업데이트',
  'dashboard.system.version': '버전',
  'dashboard.system.pets.value': '{count}개 설치됨',
  'dashboard.system.plugins.enabled': '{count}개 켜짐',
  'dashboard.system.catalog.offline': '오프라인',
  'dashboard.system.catalog.pets': '펫 {count}개',
  'dashboard.system.catalog.ready': '준비됨',

  'dashboard.oneReaction': '반응',
};
