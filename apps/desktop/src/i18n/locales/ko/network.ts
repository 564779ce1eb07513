/** Other machines: pets that visit over the LAN, agents that reach the pet from afar. */
import type { network as english } from '../en/network';

export const network: Record<keyof typeof english, string> = {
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
  'settings.lan.clients': '연결된 컴퓨터',
  'settings.lan.topology': '배치',
  'settings.lan.topologyConfigured': '{hosts}대 / 연결 {links}개',
  'settings.lan.topologyFallback': '이름순',
  'settings.lan.topologyWarnings': '배치 경고',
  'settings.lan.topologyWarningsDescription': '펫이 엉뚱한 곳으로 갈 수 있는 연결입니다.',
  'settings.lan.topologySelfReference': '컴퓨터가 자기 자신과 이어져 있습니다.',
  'settings.lan.topologyMissingReverse': '양쪽으로 오갈 수 있게 {neighbor}.{reverse} = {host}를 추가하세요.',
  'settings.lan.warning': '주의',
  'settings.lan.none': '없음',
  'settings.lan.connectedHosts': '참여 중인 컴퓨터',
  'settings.lan.connectedHostsDescription': '지금 서버에 연결된 컴퓨터입니다.',
  'settings.lan.noPosition': '위치 알림 없음',
  'settings.lan.owner': '펫이 있음',
  'settings.lan.connected': '연결됨',
  'settings.lan.noClients': '아직 연결된 컴퓨터 없음',
  'settings.lan.noClientsDescription': '다른 컴퓨터에서 LAN 모드를 시작하면 여기에 나옵니다.',
  'settings.lan.problem.token':
    '이 컴퓨터에는 서버의 토큰이 없습니다. Burrowly를 종료하고 서버의 lan-token 파일 내용을 BURROWLY_LAN_TOKEN에 넣은 다음 다시 시작하세요.',
  'settings.lan.problem.name':
    '{host}(이)라는 컴퓨터가 또 있습니다. Burrowly를 종료하고 BURROWLY_LAN_HOSTNAME으로 이 컴퓨터에 다른 이름을 지어 준 다음 다시 시작하세요.',
  'settings.lan.problem.port':
    '이 컴퓨터의 다른 프로그램이 포트 {port}을(를) 쓰고 있어 펫이 놀러 갈 수 없습니다. 그 프로그램을 닫거나 BURROWLY_LAN_PORT로 모든 컴퓨터의 포트를 바꾸세요.',
  'settings.lan.problem.server':
    '{server}에서 응답이 없습니다. 그곳에서 Burrowly가 서버로 실행 중인지, BURROWLY_LAN_SERVER가 맞는 컴퓨터를 가리키는지 확인하세요.',
  'settings.lan.now.off':
    "펫은 같은 네트워크의 동료에게 놀러 갈 수 있습니다. 설정 방법은 안내서의 'Visits'에 있습니다.",
  'settings.lan.now.server':
    '동료의 컴퓨터가 이 컴퓨터에 연결됩니다. 펫을 화면 가장자리로 끌면 옆 컴퓨터로 달려갑니다.',
  'settings.lan.now.joining': '이 컴퓨터를 사무실에 연결하는 중입니다…',
  'settings.lan.now.client':
    '이 컴퓨터는 사무실에 연결되어 있습니다. 펫을 화면 가장자리로 끌면 옆 컴퓨터로 달려갑니다.',
  'settings.lan.listElsewhere': '목록은 서버에 있습니다',
  'settings.lan.listElsewhereDescription': '어떤 컴퓨터가 연결되어 있는지는 {server}에서 볼 수 있습니다.',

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

  'lan.unknownThere': '다녀왔어요. {host}에는 아직 제가 없대요. 거기에도 설치되면 놀러 갈 수 있어요.',
  'lan.unseenThere': '다녀왔어요. {host}에서는 지금 펫을 모두 숨겨 두었대요. 다음에 놀러 갈게요.',
  'lan.backToWork': '앗, 일하러 돌아가야 해요!',

  'remote.addresses': '이 컴퓨터:',
  'remote.placeFirst': '먼저 주소와 포트를 정하세요.',
  'remote.install': '명령 설치(처음 한 번만)',
  'remote.installHow': '서버 이름을 바꿔 이 컴퓨터에서 실행하세요. 서버에 Node.js가 있어야 합니다.',
  'remote.environment':
    '서버의 ~/.profile 끝에 붙여 넣고 다시 로그인하세요. 다른 사람도 서버를 쓴다면 토큰을 읽지 못하게 먼저 chmod 600 ~/.profile을 실행하세요.',
  'remote.copy': '복사',
  'remote.shared': '다른 사람도 서버를 쓴다면',
  'remote.sharedHow':
    '서버에서 이 포트를 먼저 차지한 사람은 펫에게 가는 말을 모두 듣습니다. 서버의 홈 폴더에 있는 파일은 나만 쓸 수 있습니다. 처음 두 줄로 연결하고, 위의 첫째 줄을 셋째 줄로 바꾸세요.',
  'remote.agents':
    "서버의 ~/.claude/settings.json에 넣으세요. 다른 에이전트는 훅에서 'burrowly hook'을 실행하면 됩니다.",

  'remote.steps.place': '아래에서 주소와 포트 고르기',
  'remote.steps.listen': '수신 켜기(둘 다 저장됩니다)',
  'remote.steps.pair': '서버와 페어링하고, 창에 나온 내용을 서버에 넣기',
};
