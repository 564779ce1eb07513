/** What the pet assistant remembers of past conversations. */
import type { Translation } from '../translation';

export const assistant = {
  'settings.personality.eyebrow': '대화',
  'settings.personality.title': '펫의 성격',
  'settings.personality.description': '할 수 있는 일은 그대로 두고, 단짝만의 말투를 만들어 주세요.',
  'settings.personality.saveHint': '이 컴퓨터에 저장되며, 다음 대답부터 달라집니다.',
  'settings.personality.save': '성격 저장',
  'settings.personality.boundary.title': '바뀌는 것은 말투뿐입니다',
  'settings.personality.boundary.description':
    '여기서는 말투와 호칭을 정합니다. 앱의 규칙과 권한, 쓸 수 있는 기능과 그 결과가 언제나 우선합니다.',
  'settings.personality.petName.title': '펫 이름',
  'settings.personality.petName.description': '이 이름으로 부르면 펫이 대답합니다.',
  'settings.personality.tone.title': '말투',
  'settings.personality.tone.description':
    '대답의 분위기입니다. 차분하게, 장난스럽게, 무심하게처럼 적으세요.',
  'settings.personality.style.title': '말하는 방식',
  'settings.personality.style.description': '그 밖에 펫이 글을 쓰고 말하는 방식에 바라는 점입니다.',
  'settings.personality.ownerAddress.title': '나를 부르는 말',
  'settings.personality.ownerAddress.description': '펫이 나를 이렇게 부릅니다.',
  'settings.personality.responseLength.title': '대답 길이',
  'settings.personality.responseLength.description': '펫이 한 번에 말하는 양입니다.',
  'settings.personality.responseLength.concise': '짧게',
  'settings.personality.responseLength.balanced': '적당히',
  'settings.personality.responseLength.detailed': '자세히',
  'settings.archive.eyebrow': '대화',
  'settings.archive.title': '대화 기록',
  'settings.archive.description': '이 컴퓨터에 남아 있는 대화를 관리합니다.',
  'settings.archive.clear': '기록 지우기',
  'settings.archive.delete': '삭제',
  'settings.archive.refresh': '새로 고침',
  'settings.archive.searchPlaceholder': '기록에서 찾기...',
  'settings.archive.user': '나',
  'settings.archive.assistant': '어시스턴트',
  'settings.archive.boundary.title': '대화 기록은 이 컴퓨터에만',
  'settings.archive.boundary.description':
    '대화는 burrowly-conversation-history.json 파일에 저장됩니다(최대 메시지 200개 / 30일 / 512 KiB). 다음 대화에는 최근 메시지가 최대 24개까지 맥락으로 쓰입니다. 펫 옆에 나오는 대화는 그때뿐이며 이 기록과는 별개입니다. 기록을 읽거나 지울 때 클라우드나 제공업체로 아무것도 보내지 않습니다.',
  'settings.archive.empty.title': '아직 기록이 없습니다',
  'settings.archive.empty.description':
    '단짝에게 말을 걸어 보세요. 주고받은 메시지가 여기에 저절로 남습니다.',
  'settings.archive.clearConfirm.title': '대화 기록을 지우시겠습니까?',
  'settings.archive.clearConfirm.description':
    '저장된 대화를 디스크에서 모두 지웁니다. 되돌릴 수 없습니다. 지금 나누는 대화는 그대로 남습니다.',
  'settings.archive.toast.deleted': '메시지를 삭제했습니다.',
  'settings.archive.toast.cleared': '대화 기록을 지웠습니다.',
} as const satisfies Translation;
