/** Microphone and speaker. */
import type { voiceDevices as english } from '../en/voice-devices';

/**
 * Supplies Korean texts for choosing a microphone and speaker, and for voice failures. Four
 * speaker cases must stay distinct: the environment cannot switch outputs, the speaker information
 * did not load, the ability to switch could not be checked, or the list could not be fetched. The
 * disconnected notices say that the system default is used meanwhile, so they describe a fallback
 * and not silence. Two texts quote 장치 새로 고침, the label under `settings.voiceDevices.refresh`;
 * rename all three together. `voice.nothingHeard` puts `{details}` inside its own brackets, so the
 * value should bring none. The package name speech-dispatcher is what the reader installs and
 * stays untranslated.
 */
export const voiceDevices: Record<keyof typeof english, string> = {
  'settings.voiceDevices.sectionTitle': '오디오',
  'settings.voiceDevices.eyebrow': '소리가 드나드는 곳',
  'settings.voiceDevices.title': '음성 장치',
  'settings.voiceDevices.subtitle': '말을 걸 마이크와 단짝의 목소리가 나올 스피커를 고릅니다.',
  'settings.voiceDevices.refresh': '장치 새로 고침',
  'settings.voiceDevices.refreshing': '새로 고치는 중...',
  'settings.voiceDevices.inputTitle': '마이크',
  'settings.voiceDevices.inputSubtitle': '목소리 듣기와 받아쓰기',
  'settings.voiceDevices.inputLabel': '마이크 고르기',
  'settings.voiceDevices.outputTitle': '스피커',
  'settings.voiceDevices.outputSubtitle': '단짝의 목소리와 소리 재생',
  'settings.voiceDevices.outputLabel': '스피커 고르기',
  'settings.voiceDevices.microphone': '마이크',
  'settings.voiceDevices.speaker': '스피커',
  'settings.voiceDevices.systemDefaultOption': '시스템 기본값(OS 설정대로)',
  'settings.voiceDevices.disconnectedOption': '연결 끊김',
  'settings.voiceDevices.inputLoading': '마이크 찾는 중...',
  'settings.voiceDevices.outputLoading': '스피커 찾는 중...',
  'settings.voiceDevices.inputUnavailableTitle': '마이크를 쓸 수 없습니다',
  'settings.voiceDevices.inputUnavailableBody':
    "마이크 목록을 불러오지 못했습니다. '장치 새로 고침'을 눌러 다시 찾아보세요.",
  'settings.voiceDevices.inputDisconnectedNotice':
    '고른 마이크의 연결이 끊겼습니다. 지금은 시스템 기본 마이크를 씁니다.',
  'settings.voiceDevices.outputDisconnectedNotice':
    '고른 스피커의 연결이 끊겼습니다. 지금은 시스템 기본 스피커로 들려줍니다.',
  'settings.voiceDevices.outputUnsupportedTitle': '여기서는 스피커를 고를 수 없습니다',
  'settings.voiceDevices.outputUnsupportedBody':
    '이 환경에서는 소리가 나올 곳을 바꿀 수 없습니다. 단짝의 목소리는 OS의 기본 장치에서 나옵니다.',
  'settings.voiceDevices.outputUnavailableTitle': '스피커를 쓸 수 없습니다',
  'settings.voiceDevices.outputUnavailableBody':
    "스피커 정보를 불러오지 못했습니다. '장치 새로 고침'을 눌러 다시 찾아보세요.",
  'settings.voiceDevices.outputCapabilityUnavailableTitle': '지금은 스피커를 고를 수 없습니다',
  'settings.voiceDevices.outputCapabilityUnavailableBody':
    '소리가 나올 곳을 바꿀 수 있는지 확인하지 못했습니다. 단짝의 목소리는 OS의 기본 장치에서 나옵니다.',
  'settings.voiceDevices.outputEnumerationUnavailable':
    '스피커 목록을 가져오지 못했습니다. 단짝의 목소리는 OS의 기본 장치에서 나옵니다.',
  'settings.voiceDevices.inputPermissionNotice': '장치 이름을 보려면 OS에서 마이크 사용을 허용하세요.',
  'settings.voiceDevices.inputEmpty': '마이크를 찾지 못했습니다.',
  'settings.voiceDevices.outputEmpty': '스피커를 찾지 못했습니다.',
  'settings.voiceDevices.inputNote':
    '바꾼 설정은 다음 대화나 받아쓰기 테스트부터 적용됩니다. 녹음 중인 소리는 끊기지 않습니다.',
  'settings.voiceDevices.outputNote':
    'Burrowly가 만든 목소리, 실시간 음성, 미리 듣기가 고른 스피커에서 나옵니다. 시스템 음성은 OS의 출력 장치를 따릅니다.',
  'settings.voiceDevices.footerNote': '고른 장치는 이 컴퓨터에 저장되고, 다음 대화부터 저절로 쓰입니다.',

  'settings.voiceDevices.status.systemDefault': '시스템 기본값',
  'settings.voiceDevices.status.custom': '사용 중',
  'settings.voiceDevices.status.disconnectedFallback': '연결 끊김 · 기본값 사용 중',
  'settings.voiceDevices.status.osDefaultOnly': 'OS 기본값만 가능',
  'settings.voiceDevices.status.unavailable': '사용할 수 없음',
  'settings.voiceDevices.status.loading': '불러오는 중...',
  'settings.voiceDevices.busy.saving': '음성 장치 설정 저장 중...',

  'settings.voiceDevices.toast.inputSaved': '마이크 설정을 저장했습니다.',
  'settings.voiceDevices.toast.outputSaved': '스피커 설정을 저장했습니다.',
  'settings.voiceDevices.toast.refreshed': '장치 목록을 새로 고쳤습니다.',
  'settings.voiceDevices.toast.refreshFailed': '장치 목록을 새로 고치지 못했습니다.',
  'settings.voiceDevices.toast.saveFailed': '음성 장치 설정을 저장하지 못했습니다.',

  'voice.noMicrophone': '마이크를 찾을 수 없습니다. 마이크를 연결하거나 켠 후 다시 시도하세요.',
  'voice.microphoneGone': '마이크 연결이 끊겨 녹음이 끝났습니다. 마이크를 연결한 후 다시 시도하세요.',
  'voice.nothingHeard':
    '아무것도 들리지 않았습니다. 마이크가 켜져 있고 음소거되지 않았는지 확인한 후 다시 말해 보세요. ({details})',
  'voice.taken': 'Burrowly가 이미 듣거나 말하는 중입니다. 먼저 그것을 끝내세요.',
  'voice.microphoneStuck': '마이크가 제때 응답하지 않았습니다. 마이크를 뺐다가 연결한 후 다시 시도하세요.',
  'voice.microphoneBroken': '마이크를 열 수 없습니다. 다른 프로그램이 혼자 쓰고 있을 수 있습니다.',
  'voice.noVoice': "데스크톱에 아직 음성이 없습니다. 'speech-dispatcher'를 설치한 후 다시 시도하세요.",
  'voice.notPlayed': '소리를 재생할 수 없습니다. 스피커가 연결되어 있는지 확인하세요.',
};
