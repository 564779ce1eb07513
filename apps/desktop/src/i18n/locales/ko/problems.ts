/** What tells people what went wrong, and what they can do about it. */
import type { problems as english } from '../en/problems';

/**
 * Supplies Korean explanations of failures, naming the cause and, where the reader can act, the
 * next step. Similar causes stay separate because the remedy differs: `problem.quota` means the
 * user's own share is used up, so an administrator can help, while `problem.diskFull` asks for
 * space to be freed. `problem.tooHeavyFile` needs a file name and writes 은(는) because the name's
 * last sound is unknown; `problem.tooHeavy` says the same without a name. The port text speaks of
 * numbers below 1024, so it covers 1023 but not 1024. `problem.dismiss` is a label for closing the
 * message, not a failure.
 */
export const problems: Record<keyof typeof english, string> = {
  'problem.offline': 'Burrowly가 서버에 연결하지 못했습니다. 인터넷 연결을 확인하고 다시 시도하세요.',
  'problem.insecure':
    'Burrowly가 진짜 서버인지 확인하지 못했습니다. 컴퓨터의 날짜와 시간을 확인하고 다시 시도하세요.',
  'problem.missing': '파일이나 폴더가 더 이상 없습니다.',
  'problem.forbidden':
    'Burrowly가 이 파일이나 폴더를 쓸 수 없습니다. 누가 읽고 바꿀 수 있는지 권한을 확인하세요.',
  'problem.notPrivate':
    '펫이 사는 폴더에 다른 사람도 들어올 수 있는데, Burrowly가 막을 수 없습니다. 내 파일을 누가 읽을지 정할 수 있는 홈 폴더를 이 컴퓨터의 관리자에게 요청하세요.',
  'problem.quota':
    '이 디스크에서 내 몫의 공간을 다 썼습니다. 내 파일을 몇 개 지우거나, 이 컴퓨터의 관리자에게 공간을 더 요청하세요.',
  'problem.homeAway':
    '지금은 홈 폴더에 연결할 수 없어 아무것도 저장할 수 없습니다. 다시 연결되면 시도하세요.',
  'problem.diskFull': '디스크가 꽉 찼습니다. 공간을 비운 뒤 다시 시도하세요.',
  'problem.slowCommand': '평소보다 오래 걸리고 있습니다. 잠시 기다린 뒤 다시 시도하세요.',
  'problem.tooHeavyFile': '그림 {file}은(는) 너무 무거워 그릴 수 없습니다.',
  'problem.tooHeavy': '이 그림은 너무 무거워 그릴 수 없습니다.',
  'problem.readOnly': '읽기 전용 디스크라서 아무것도 저장할 수 없습니다.',
  'problem.portInUse': '다른 프로그램이 이 포트를 쓰고 있습니다. 다른 포트를 고르세요.',
  'problem.addressNotHere': '지금 이 컴퓨터에는 이 주소가 없습니다. 있는 주소 중에서 고르세요.',
  'problem.portForbidden': '1024보다 작은 포트는 시스템이 씁니다. 더 큰 번호를 고르세요.',
  'problem.unknown': '잘되지 않았습니다. 로그 폴더의 로그에 자세한 내용이 있습니다.',
  'problem.dismiss': '이 메시지 닫기',
  'problem.keyring':
    '키는 데스크톱의 키링에 보관되는데, 지금 Burrowly가 키링을 열 수 없습니다. 잠금을 풀거나 로그아웃한 뒤 다시 로그인하세요. 키링이 없다면 GNOME Keyring이나 KWallet을 설치하세요.',
};
