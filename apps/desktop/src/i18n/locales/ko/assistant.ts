/** How the pet speaks as an assistant, what it remembers, and why it has no answer. */
import type { assistant as english } from '../en/assistant';

/**
 * Provides the Korean text for the personality and history settings, and for the pet's own replies
 * when it cannot hear, think or answer. Settings and archive texts use the formal style, while the
 * assistant, talk and model replies use the softer "요" style, so new lines should follow their
 * group. The limits of 200 messages, 30 days, 512 KiB and 24 context messages are plain prose
 * here, and 200 is repeated in both archive counts, so a changed limit has to be edited by hand in
 * each place. In 'assistant.archive.found' the total comes first: 3 matches out of 200 read "메시지
 * 200개 중 3개". Double quotes wrap texts that themselves contain single quotes.
 */
export const assistant: Record<keyof typeof english, string> = {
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
  'assistant.archive.one': '메시지 {count}개(최대 200개)',
  'assistant.archive.count': '메시지 {count}개(최대 200개)',
  'assistant.archive.loading': '기록을 불러오는 중...',
  'assistant.archive.clearing': '지우는 중...',
  'assistant.archive.found': '메시지 {total}개 중 {count}개',
  'assistant.archive.deleteFrom': '{time} 메시지 삭제',
  'assistant.archive.deleted':
    '메시지를 삭제했습니다. Burrowly를 다시 시작할 때까지는 펫이 아직 기억하고 있을 수 있습니다.',
  'assistant.archive.notDeleted': '기록에서 이 메시지를 삭제하지 못했습니다.',
  'assistant.archive.bringBack': '되돌리기',
  'assistant.archive.noMatch': '일치하는 메시지가 없습니다',
  'assistant.archive.showAll': '모두 보기',
  'assistant.archive.searchOther': '검색어를 바꾸면 다른 메시지를 볼 수 있습니다.',

  'assistant.failed': '해내지 못했어요.',
  'assistant.interrupted': '아직 답을 드리지 못했어요.',
  'assistant.needsInformation': '끝내려면 정보가 더 필요해요.',
  'assistant.missed': '이건 잘되지 않았어요: {actions}',
  'assistant.maybeMissed': '이게 잘됐는지 모르겠어요: {actions}',
  'assistant.needsModel': "모델이 없으면 생각할 수 없어요. 컨트롤 센터의 '제공업체'에서 골라 주세요.",

  'talk.needsModel': "모델이 없으면 들을 수 없어요. 컨트롤 센터의 '제공업체'에서 골라 주세요.",
  'talk.heardNothing': '아무것도 못 들었어요. 한 번 더 말해 줄래요?',
  'talk.voiceFails': '골라 준 목소리를 쓸 수 없어요. {advice}',
  'talk.stillAnswering': '아직 지난 메시지에 답하고 있어요. 끝나면 다시 말을 걸어 주세요.',
  'talk.microphoneBusy': '지금은 다른 곳에서 마이크를 쓰고 있어요. 잠시 후 다시 해 보세요.',
  'talk.voiceStuck': '목소리가 막혔어요. 대답은 채팅에서 읽거나 다시 물어봐 주세요.',
  'talk.cutOff': '대화가 끊겼어요. 다시 해 볼까요?',

  'model.keyRefused':
    "대답할 수 없어요. 모델 제공업체가 API 키를 받아 주지 않아요. 컨트롤 센터의 '제공업체'에서 확인해 주세요.",
  'model.noCredit': '대답할 수 없어요. 모델 제공업체 계정에 잔액이 없어요. 충전한 뒤 다시 시도해 주세요.',
  'model.unknown':
    "대답할 수 없어요. 제공업체에 이 모델이 없어요. 컨트롤 센터의 '제공업체'에서 모델 이름을 확인해 주세요.",
  'model.busy': '모델이 지금 너무 바빠요. 1분 뒤에 다시 시도해 주세요.',
  'model.slow':
    "모델이 대답하는 데 너무 오래 걸렸어요. 다시 시도하거나 컨트롤 센터의 '제공업체'에서 더 빠른 모델을 골라 주세요.",
  'model.unreachable':
    '모델에 연결할 수 없어요. 인터넷 연결을 확인해 주세요. 내 컴퓨터에서 돌아가는 모델이라면 그 프로그램을 먼저 시작하고 다시 시도해 주세요.',
  'model.elsewhere':
    "모델 주소에서 대답하는 것이 모델이 아니에요. 컨트롤 센터의 '제공업체'에서 주소를 확인해 주세요.",
  'model.failed':
    "모델이 제대로 대답하지 못했어요. 다시 시도하거나 컨트롤 센터의 '제공업체'에서 다른 모델을 골라 주세요.",
};
