/** What the host shows by itself: tray, pet windows, desktop notifications. */
import type { host as english } from '../en/host';

/**
 * Supplies the Korean texts for the tray, pet windows, notifications, letters and startup
 * failures. A noun after a name carries the particle, so the grammar holds for whatever is filled
 * in: a `petId` of fox gives "fox" 펫을, where 을 depends on 펫 and not on fox. Keep that noun when
 * rewording. In `pet.fallback.unavailableBody`, `{petId}` is a placeholder, but
 * `<installed-pet-id>` belongs to the command shown to the reader and stays as it is, like the
 * command itself. The `start.failed`, `start.folder` and `start.close` texts also stand in
 * notices.ts with the same wording, so change both together.
 */
export const host: Record<keyof typeof english, string> = {
  'tray.updateAvailable': '업데이트 있음: {version}...',
  'tray.defaultPet': '기본 펫: {name}',
  'tray.showDefaultPet': '기본 펫 보이기',
  'tray.hideDefaultPet': '기본 펫 숨기기',
  'tray.pauseAllPets': '모든 펫 쉬게 하기',
  'tray.resumeAllPets': '모든 펫 깨우기',
  'tray.managePets': '펫 관리...',
  'tray.controlCenter': '컨트롤 센터...',
  'tray.website': '웹사이트...',
  'tray.integrations': '연동...',
  'tray.plugins': '플러그인...',
  'tray.settings': '설정...',
  'tray.talk': '펫과 대화하기',
  'tray.endTalk': '대화 끝내기',
  'tray.cancelVoiceListening': '듣기 멈추기',
  'tray.cancelVoiceTranscription': '받아쓰기 취소',
  'tray.openLogsFolder': '로그 폴더 열기...',
  'tray.quit': 'Burrowly 종료',
  'tray.hiddenForNow': '소식이 있으면 돌아와요',
  'tray.cleanScreen': '그때까지 화면에 아무것도 뜨지 않아요',

  'common.latest': '최신 버전',
  'common.builtInPet': '처음부터 있던 펫',
  'common.cancel': '취소',

  'pet.paused': '쉬는 중',
  'pet.status.thinking': '생각 중',
  'pet.status.working': '작업 중',
  'pet.status.editing': '편집 중',
  'pet.status.testing': '테스트 중',
  'pet.status.waiting': '답변 대기',
  'pet.status.done': '해냄',
  'pet.status.oops': '앗',
  'pet.status.hi': '안녕',
  'pet.menu.hidePet': '펫 숨기기',
  'pet.menu.closePet': '펫 돌려보내기',
  'pet.menu.size': '크기',
  'pet.menu.flipHorizontally': '좌우 뒤집기',
  'pet.menu.outfit': '옷',
  'pet.menu.outfitAuto': '자동 · {outfit}',
  'pet.menu.outfitDefault': '평소 모습',
  'pet.menu.editWardrobe': '옷장 정리…',
  'pet.menu.openControlCenter': '컨트롤 센터 열기',
  'pet.menu.talk': '펫과 대화하기',
  'pet.menu.focusSessionWindow': '세션 창으로 이동',
  'pet.menu.focusSessionWindowNoA11y': '세션 창으로 이동(접근성 권한 필요)',
  'pet.menu.chat': '펫과 채팅하기',
  'pet.fallback.unavailableTitle': '"{petId}" 펫을 찾을 수 없음',
  'pet.fallback.unavailableBody':
    '{petId} 펫이 설치되어 있지 않아 기본 펫이 대신 나왔습니다. 설치된 펫만 창 안에서 지낼 수 있습니다. 다음을 실행하세요: burrowly mcp --pet <installed-pet-id>',
  'pet.pictureLeftOut': '이 그림은 표시할 수 없습니다.',
  'pet.hidden': '소식이 있으면 돌아와요. 화면을 비워 두려면 모든 펫을 쉬게 하세요.',
  'pet.due': '예정: {time}',
  'pet.pointerOnly': '그러려면 키보드와 더 넓은 자리가 필요한데, 이 데스크톱에서는 둘 다 없어요.',
  'confinement.screenPermission.title': '화면 기록 권한이 필요합니다',
  'confinement.screenPermission.body':
    '펫을 창 안에 머물게 하려면 화면 기록 권한이 필요합니다. 클릭하면 시스템 설정이 열립니다.',

  'letter.sealed': '클릭하면 읽을 수 있어요',
  'letter.all': '편지',
  'letter.read': '읽기',
  'letter.putAway': '치우기',

  'start.failed': 'Burrowly를 시작할 수 없습니다.',
  'start.folder': '파일을 보관하는 폴더: {folder}',
  'start.close': '닫기',
  'start.silent':
    'Burrowly가 이미 실행 중이지만 응답하지 않습니다. 잠시 뒤 다시 시도해 보세요. 그래도 안 되면 로그아웃했다가 다시 로그인하세요.',
  'start.onOtherDesktop':
    'Burrowly가 이 컴퓨터의 다른 데스크톱에서 이미 실행 중입니다. 여기서 펫과 함께하려면 그쪽에서 종료하세요.',
  'start.onOtherComputer':
    '홈 폴더를 함께 쓰는 컴퓨터 {host}에서 Burrowly가 이미 실행 중입니다. 여기서 펫과 함께하려면 그쪽에서 종료하세요. 그 컴퓨터가 갑자기 꺼졌다면 먼저 다시 켜세요.',
  'start.elsewhere':
    '홈 폴더를 함께 쓰는 다른 컴퓨터에서 Burrowly가 아직 시작하는 중입니다. 1분쯤 기다렸다가 여기서 다시 여세요.',
};
