/** What frames every screen of the Control Center: shared words, tabs, headers. */
import type { controlCenter as english } from '../en/control-center';

/**
 * Supplies the Korean words for the Control Center's frame, which index.ts spreads into the single
 * flat `ko` object. The Record type takes its keys from the English object, so a missing or
 * misspelled key fails to compile; the wording itself is checked only as a string. A key's prefix
 * does not tell which file holds it: `common.retry` and `common.close` are here while
 * `common.cancel` is in host.ts, and the `teams.empty.marketing` texts are here although a teams
 * module exists. Look through the neighbouring catalogs before adding a key, because a later
 * spread silently replaces an earlier value under the same key.
 */
export const controlCenter: Record<keyof typeof english, string> = {
  'common.retry': '다시 시도',
  'common.close': '닫기',
  'common.save': '저장',
  'common.to': '~',

  'nav.dashboard': '홈',
  'nav.conversation': '대화',
  'nav.pets': '펫',
  'nav.assistant': '어시스턴트',
  'nav.settings': '설정',
  'nav.plugins': '플러그인',
  'nav.integrations': '연동',
  'nav.teams': 'Teams',

  'route.dashboard.title': '홈',
  'route.dashboard.description': '단짝들이 어떻게 지내는지 한눈에 봅니다.',
  'route.conversation.title': '대화',
  'route.conversation.description': '펫과 이야기하고, 하던 이야기도 이어 갑니다.',
  'route.pets.title': '펫',
  'route.pets.description': '마음에 드는 펫을 데려와 데스크톱 단짝으로 삼으세요.',
  'route.assistant.title': '어시스턴트',
  'route.assistant.description': '단짝의 성격, 제공업체, 대화 기록을 한곳에서 관리합니다.',
  'route.settings.title': '설정',
  'route.settings.description': '시작 방법, 크기, 애니메이션을 취향대로 맞춥니다.',
  'route.plugins.title': '플러그인',
  'route.plugins.description': '펫과 데스크톱에 새로운 재주를 더합니다.',
  'route.integrations.title': '연동',
  'route.integrations.description': '단짝을 Claude Code, VS Code, Cursor 등과 이어 줍니다.',
  'route.teams.title': 'Teams',
  'route.teams.description': '소속 조직, 팀 펫, 배포된 플러그인을 관리합니다.',
  'teams.empty.marketing.kicker': '조직과 펫 군단',
  'teams.empty.marketing.title': '우리 팀. 우리 펫. 우리 서버.',
  'teams.empty.marketing.description':
    '회사 전용 Burrowly 서버를 띄우고, 우리 팀만의 펫과 사내 플러그인을 나누세요. 코드 리뷰, 스탠드업, 생일, 휴가 승인, 공지까지 중요한 소식은 펫이 전해 줍니다.',
  'teams.empty.marketing.privateFleet': '우리 팀만의 펫',
  'teams.empty.marketing.internalPlugins': '사내 플러그인',
  'teams.empty.marketing.isolatedWorkspaces': '분리된 작업 공간',
  'teams.empty.marketing.explore': '조직용 기능 살펴보기',

  'app.controlCenter': '컨트롤 센터',
  'app.logo.alt': 'Burrowly',

  'placeholder.comingSoon': '이 페이지는 곧 열립니다.',

  'controlCenter.stopped': '컨트롤 센터가 멈췄습니다.',
  'controlCenter.stopped.text': '다시 불러오면 계속할 수 있습니다. 저장하지 않은 내용은 사라졌습니다.',
  'controlCenter.stopped.loadAgain': '다시 불러오기',
};
