/** Other machines: pets that visit over the LAN, agents that reach the pet from afar. */
import type { Translation } from '../translation';

export const network = {
  'settings.lan.eyebrow': '사무실 펫',
  'settings.lan.title': 'LAN 모드',
  'settings.lan.description':
    '사무실 동료들과 펫을 함께 쓰는 실험 기능의 상태입니다. 여기서는 볼 수만 있습니다.',
  'settings.lan.refresh': '새로 고침',
  'settings.lan.mode': '모드',
  'settings.lan.host': '이 컴퓨터',
  'settings.lan.server': '서버',
  'settings.lan.auth': '인증',
  'settings.lan.authToken': '토큰',
  'settings.lan.authEnv': '환경 변수 토큰',
  'settings.lan.authStored': '저장된 토큰',
  'settings.lan.authGenerated': '자동 생성된 토큰',
  'settings.lan.authInsecure': '보호 안 됨',
  'settings.lan.authNone': '없음',
  'settings.lan.tokenHint': '토큰 힌트',
  'settings.lan.tokenHintValue': '끝자리 {hint}',
  'settings.lan.currentOwner': '지금 있는 곳',
  'settings.lan.persistedOwner': '저장된 위치',

  'settings.remote.eyebrow': '네트워크 연동',
  'settings.remote.title': '에이전트 원격 제어',
  'settings.remote.description':
    '믿을 수 있는 외부 코딩 에이전트가 사설 네트워크에서 펫의 상태를 확인하고, 기본 펫을 움직이거나 말풍선을 띄울 수 있게 합니다.',
  'settings.remote.saveConfig': '수신 설정 저장',
  'settings.remote.notice.eyebrow': '할 수 있는 일과 안전 범위',
  'settings.remote.notice.body':
    '원격으로는 기본 펫의 반응과 말풍선만 다룰 수 있습니다. 파일, 미디어, 프롬프트 기록, 도구 출력, 접속용 인증 정보, 시스템 상태에는 접근할 수 없습니다.',

  'settings.remote.status.label': '수신 상태',
  'settings.remote.status.listening': '수신 중: {address}:{port}',
  'settings.remote.status.disabled': '꺼짐',
  'settings.remote.status.error': '멈춤 / 오류',
  'settings.remote.enable.label': '원격 제어 켜기',
  'settings.remote.enable.description': '페어링한 클라이언트를 위해 사설 네트워크에서 TCP 수신을 시작합니다.',
  'settings.remote.bindAddress.label': '수신 주소',
  'settings.remote.bindAddress.placeholder': '예: 127.0.0.1 또는 192.168.1.50',
  'settings.remote.bindAddress.description':
    '루프백(127.0.0.1)이나 사설 IPv4 주소를 하나만 입력하세요. 와일드카드(0.0.0.0)는 쓸 수 없습니다.',
  'settings.remote.port.label': '포트',
  'settings.remote.port.placeholder': '예: 18420',
  'settings.remote.port.description': '에이전트의 요청을 받는 TCP 포트입니다(1–65535).',

  'settings.remote.warning.title': '암호화되지 않는 TCP 통신 경고',
  'settings.remote.warning.body':
    '원격 제어 v1의 통신은 암호화되지 않은 TCP입니다. 반드시 믿을 수 있는 사설 네트워크나 암호화된 사설 오버레이 네트워크(Tailscale, WireGuard 등)에서만 켜세요. 이 포트를 인터넷, 포트 포워딩, 공용이거나 믿을 수 없는 Wi-Fi에 절대로 열지 마세요.',
  'settings.remote.warning.ack':
    'v1 통신이 암호화되지 않은 TCP라는 점을 이해했습니다. 이곳은 믿을 수 있는 사설 네트워크입니다.',
  'settings.remote.warning.confirm': '원격 제어 켜기',
  'settings.remote.warning.cancel': '취소',

  'settings.remote.clients.title': '페어링한 클라이언트',
  'settings.remote.clients.description': '페어링한 코딩 에이전트와 그 권한을 관리합니다.',
  'settings.remote.clients.pairNew': '새로 페어링',
  'settings.remote.clients.none':
    "아직 클라이언트가 없습니다. '새로 페어링'을 눌러 에이전트의 인증 정보를 만드세요.",
  'settings.remote.clients.name': '이름',
  'settings.remote.clients.scopes': '권한',
  'settings.remote.clients.lastActivity': '마지막 활동',
  'settings.remote.clients.status': '상태',
  'settings.remote.clients.actions': '관리',
  'settings.remote.clients.active': '사용 중',
  'settings.remote.clients.revoked': '차단됨',
  'settings.remote.clients.rotate': '토큰 교체',
  'settings.remote.clients.revoke': '차단',
  'settings.remote.clients.confirmRotateTitle': '토큰을 교체하시겠습니까?',
  'settings.remote.clients.confirmRotateBody':
    "'{name}' 클라이언트의 토큰을 교체하면 지금 토큰은 바로 못 쓰게 됩니다. 새 토큰은 한 번만 보여 드립니다.",
  'settings.remote.clients.confirmRevokeTitle': '클라이언트를 차단하시겠습니까?',
  'settings.remote.clients.confirmRevokeBody':
    "'{name}' 클라이언트를 차단하면 앞으로 오는 원격 요청을 바로 모두 막습니다.",
  'settings.remote.clients.idLabel': 'ID: {id}',
  'settings.remote.clients.lastActive': '마지막 활동: {time}',
  'settings.remote.clients.neverActive': '없음',

  'settings.remote.pairModal.title': '새 에이전트 페어링',
  'settings.remote.pairModal.nameLabel': '클라이언트 / 에이전트 이름',
  'settings.remote.pairModal.namePlaceholder': '예: Claude Code, Cursor, 개발용 컴퓨터',
  'settings.remote.pairModal.scopesLabel': '권한',
  'settings.remote.pairModal.scopeStatus': 'status (기본 펫의 상태 읽기)',
  'settings.remote.pairModal.scopeReact': 'react (펫 반응시키기)',
  'settings.remote.pairModal.scopeSay': 'say (기본 펫에 말풍선 띄우기)',
  'settings.remote.pairModal.submit': '토큰 만들기',

  'settings.remote.tokenModal.title': '한 번만 보이는 페어링 토큰',
  'settings.remote.tokenModal.warning':
    '이 토큰은 지금 딱 한 번만 보입니다. 평문으로 저장되거나 로그에 남지 않습니다. 지금 꼭 복사하세요.',
  'settings.remote.tokenModal.clientIdLabel': '클라이언트 ID',
  'settings.remote.tokenModal.tokenLabel': 'Bearer 토큰',
  'settings.remote.tokenModal.guidanceTitle': '에이전트 설정 방법',
  'settings.remote.tokenModal.noEndpointGuidance':
    '원격 수신이 꺼져 있습니다. 위에서 올바른 주소와 포트를 정하고 켜면 tcp://<address>:<port> 엔드포인트가 정해집니다.',
  'settings.remote.tokenModal.copyToken': '복사',
  'settings.remote.tokenModal.copied': '복사했습니다!',
  'settings.remote.tokenModal.done': '완료',
  'settings.remote.tokenModal.posixLabel': 'POSIX / Bash 환경 변수',
  'settings.remote.tokenModal.powerShellLabel': 'PowerShell 환경 변수',
  'settings.remote.tokenModal.cliCheckLabel': 'CLI로 연결 확인',
  'settings.remote.tokenModal.cliCheckExplanation': '상태를 한 번 물어보고 연결되는지 확인합니다.',

  'settings.remote.error.configInvalid': '원격 제어 설정이 올바르지 않습니다.',
  'settings.remote.error.pairFailed': '클라이언트와 페어링하지 못했습니다.',
  'settings.remote.error.rotateFailed': '토큰을 교체하지 못했습니다.',
  'settings.remote.error.revokeFailed': '클라이언트를 차단하지 못했습니다.',

  'settings.toast.remoteConfigSaved': '수신 설정을 저장했습니다.',
  'settings.toast.remoteClientPaired': '새 에이전트와 페어링했습니다.',
  'settings.toast.remoteClientRotated': '토큰을 교체했습니다.',
  'settings.toast.remoteClientRevoked': '클라이언트를 차단했습니다.',
} as const satisfies Translation;
