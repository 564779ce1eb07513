/** What tells people what happened, and what they can do about it. */
import type { Translation } from '../translation';

/**
 * Supplies Korean messages on results and remedies for many areas. Here `satisfies` checks the
 * object against Translation while `as const` keeps the exact keys and literal texts in its type;
 * a plain annotation would replace them with the declared type. The range hints include their
 * limits: 1 and 10 read 1부터 10까지, and 이상 and 이하 also count the number itself. Choosing one file or
 * several reads the same, as Korean need not mark the plural. Lines the pet speaks itself, such as
 * `assistant.failed`, end in -요, the others in the formal style. Several `problem` keys recur in
 * problems.ts, and `problem.keyring` gives different advice there.
 */
export const notices = {
  'problem.offline': 'Burrowly가 서버에 연결하지 못했습니다. 인터넷 연결을 확인하고 다시 시도하세요.',
  'problem.missing': '파일이나 폴더가 더 이상 없습니다.',
  'problem.forbidden':
    'Burrowly가 이 파일이나 폴더를 쓸 수 없습니다. 누가 읽고 바꿀 수 있는지 권한을 확인하세요.',
  'problem.diskFull': '디스크가 꽉 찼습니다. 공간을 비운 뒤 다시 시도하세요.',
  'problem.readOnly': '읽기 전용 디스크라서 아무것도 저장할 수 없습니다.',
  'problem.unknown': '잘되지 않았습니다. 로그 폴더의 로그에 자세한 내용이 있습니다.',
  'start.failed': 'Burrowly를 시작할 수 없습니다.',
  'start.folder': '파일을 보관하는 폴더: {folder}',
  'start.close': '닫기',
  'problem.dismiss': '이 메시지 닫기',
  'pets.catalog.offline': '펫 카탈로그에 연결하지 못했습니다. 인터넷 연결을 확인하고 다시 시도하세요.',
  'pets.catalog.loading': '다른 펫 찾는 중…',
  'pets.done.installed': '{name} 펫이 이사 왔습니다.',
  'pets.done.default': '이제 {name} 펫이 단짝입니다.',
  'pets.done.removed': '{name} 펫이 이사 갔습니다.',
  'settings.shortcut.wayland': 'Wayland에서는 쓰고 있는 프로그램이 이 키를 독차지할 때가 많습니다.',
  'settings.notKept':
    '저장된 설정을 읽지 못해 Burrowly가 처음 상태로 시작했습니다. 지금 바꾸는 설정은 종료하면 사라집니다. burrowly-state.json 파일을 읽고 쓸 권한을 확인한 뒤 Burrowly를 다시 시작하세요.',
  'integrations.enable': '켜기',
  'integrations.asking': '물어보는 중…',
  'integrations.claude.connected':
    'Claude Code와 이어졌습니다. 다음에 Claude Code를 시작하면 펫도 함께합니다.',
  'integrations.devin.untried':
    'Burrowly를 Devin과 함께 써 본 적이 아직 없습니다. 그래서 지금 설정의 사본을 같은 곳에 남겨 둡니다.',
  'integrations.hooksStay':
    "MCP 항목은 사라졌지만, 훅이 있어 펫이 계속 작업을 따라갑니다. 그만두려면 '훅 제거'를 누르세요.",
  'plugins.none.title': '아직 플러그인이 없습니다',
  'plugins.none.description': '플러그인은 펫에게 새로운 재주를 가르칩니다. 폴더를 불러와 시작해 보세요.',
  'plugins.refreshDeclined': '플러그인을 그대로 두었습니다.',
  'plugins.config.choose': '고르기…',
  'plugins.config.unsaved': '아직 저장 안 됨',
  'plugins.config.between': '{min}부터 {max}까지의 숫자를 입력하세요.',
  'plugins.config.atLeast': '{min} 이상의 숫자를 입력하세요.',
  'plugins.config.atMost': '{max} 이하의 숫자를 입력하세요.',
  'plugins.command.set': '확인',
  'plugins.command.onePerLine': '한 줄에 하나씩 적으세요.',
  'plugins.noManifest':
    "'{folder}' 폴더에는 플러그인이 없습니다. burrowly.plugin.json 파일을 찾지 못했습니다.",
  'plugins.problem.hangs': '플러그인이 응답하지 않아 Burrowly가 종료했습니다.',
  'plugins.problem.memory': '플러그인이 메모리를 너무 많이 써서 Burrowly가 종료했습니다.',
  'plugins.problem.crashed': '플러그인이 갑자기 멈췄습니다.',
  'plugins.problem.late': '플러그인이 시작하는 데 너무 오래 걸렸습니다.',
  'plugins.problem.exportsNothing': '플러그인의 스크립트에 Burrowly가 시작할 수 있는 함수가 없습니다.',
  'plugins.chooseSound': '소리 고르기',
  'plugins.chooseFile': '플러그인에 줄 파일 고르기',
  'plugins.chooseFiles': '플러그인에 줄 파일 고르기',
  'plugins.saveFile': '플러그인이 만든 것 저장',
  'problem.keyring':
    '키는 데스크톱의 키링에 보관되는데, 지금 Burrowly가 키링을 열 수 없습니다. 잠금을 풀거나 GNOME Keyring, KWallet 같은 키링을 설치한 뒤 다시 시도하세요.',
  'providers.route': '펫의 두뇌를 고릅니다.',
  'providers.none':
    '펫의 두뇌가 될 AI 모델을 고르세요. 이 컴퓨터에서 돌아가는 모델도, API 키가 있는 서비스의 모델도 좋습니다. 나머지는 템플릿이 거의 다 채워 줍니다.',
  'providers.noKey': 'API 키 없음',
  'providers.keyNote': '데스크톱의 키링에 보관되고, 이 엔드포인트에만 보냅니다.',
  'providers.modelExample': '예: openai/gpt-4o-mini, llama3.2',
  'providers.testing': '모델에게 물어보는 중…',
  'providers.testFirst': '저장하기 전에 테스트해 보세요. 모델이 한마디로 대답합니다.',
  'providers.testTimedOut':
    '모델이 아직 대답하지 않았습니다. 내 컴퓨터에서 돌아가는 모델이라면 아직 불러오는 중일 수 있습니다. 1분 뒤에 다시 시도하세요.',
  'providers.nobodyThere':
    '이 주소에서 대답하는 모델이 없습니다. 주소와 인터넷 연결을 확인하세요. 내 컴퓨터에서 돌아가는 모델이라면 그 프로그램을 먼저 시작하고 다시 시도하세요.',
  'providers.noModelThere':
    "이 주소에서 응답은 있지만 모델이 아닙니다. 주소를 확인하세요. 대부분 '/v1'로 끝납니다.",
  'providers.checkKey': 'API 키를 확인하세요.',
  'providers.pasteKey': '먼저 API 키를 붙여넣으세요.',
  'providers.checkModel': '모델 이름과 주소를 확인하세요.',
  'providers.tryLater': '1분 뒤에 다시 시도하세요.',
  'providers.brokenKey': 'API 키의 일부가 빠졌습니다. 다시 복사해서 여기에 붙여넣으세요.',
  'providers.advanced': '고급',
  'providers.advancedTitle': 'ID, 키 헤더, 요청 헤더',
  'providers.authHeader': '헤더 이름',
  'providers.removeHeader': '이 헤더 삭제',
  'providers.authForm': '헤더 값',
  'settings.plugins.gates':
    '다른 곳에서 무엇을 허락했든 여기 설정이 먼저입니다. 민감한 기능은 여기서 켤 때까지 꺼져 있습니다.',
  'settings.plugins.quiet': '이 시간에는 플러그인이 소리를 내지 않습니다.',
  'assistant.failed': '해내지 못했어요.',
  'assistant.needsInformation': '끝내려면 정보가 더 필요해요.',
  'assistant.needsModel': '모델이 없으면 생각할 수 없어요. 컨트롤 센터의 “제공업체”에서 골라 주세요.',
} as const satisfies Translation;
