/** Microphone and speaker. */
import type { voiceDevices as english } from '../en/voice-devices';

/**
 * Words the audio device settings in Traditional Chinese, and under "voice" the troubles met while
 * listening or speaking. Every English key must be here, or the build fails. A disconnected device
 * has a notice that the system default stands in for now, and the status text says the same in
 * short. The texts for unavailable devices quote the refresh button, 重新整理裝置, so its label can't
 * change alone. In "voice.nothingHeard" the brackets around {details} belong to the text, so empty
 * details would leave an empty pair. A change of microphone is announced for the next conversation
 * or dictation test, not for a running recording.
 */
export const voiceDevices: Record<keyof typeof english, string> = {
  'settings.voiceDevices.sectionTitle': '音訊',
  'settings.voiceDevices.eyebrow': '音訊路徑',
  'settings.voiceDevices.title': '語音裝置',
  'settings.voiceDevices.subtitle': '選擇對哪支麥克風說話，夥伴的聲音又從哪裡播出來。',
  'settings.voiceDevices.refresh': '重新整理裝置',
  'settings.voiceDevices.refreshing': '重新整理中...',
  'settings.voiceDevices.inputTitle': '麥克風輸入',
  'settings.voiceDevices.inputSubtitle': '收音與語音轉文字',
  'settings.voiceDevices.inputLabel': '選擇麥克風',
  'settings.voiceDevices.outputTitle': '喇叭輸出',
  'settings.voiceDevices.outputSubtitle': '夥伴的聲音與語音播放',
  'settings.voiceDevices.outputLabel': '選擇喇叭',
  'settings.voiceDevices.microphone': '麥克風',
  'settings.voiceDevices.speaker': '喇叭',
  'settings.voiceDevices.systemDefaultOption': '系統預設（依作業系統設定）',
  'settings.voiceDevices.disconnectedOption': '已中斷連線',
  'settings.voiceDevices.inputLoading': '正在偵測麥克風...',
  'settings.voiceDevices.outputLoading': '正在偵測音訊輸出裝置...',
  'settings.voiceDevices.inputUnavailableTitle': '麥克風輸入無法使用',
  'settings.voiceDevices.inputUnavailableBody': '無法載入音訊輸入裝置。按「重新整理裝置」再找一次。',
  'settings.voiceDevices.inputDisconnectedNotice':
    '你選的麥克風沒有連上。Burrowly 先用系統預設的麥克風收音。',
  'settings.voiceDevices.outputDisconnectedNotice': '你選的喇叭沒有連上。Burrowly 先從系統預設的裝置播放。',
  'settings.voiceDevices.outputUnsupportedTitle': '不支援自選喇叭',
  'settings.voiceDevices.outputUnsupportedBody':
    '這個平台或執行環境不支援自選音訊輸出。夥伴的聲音會從作業系統的預設裝置播放。',
  'settings.voiceDevices.outputUnavailableTitle': '喇叭輸出無法使用',
  'settings.voiceDevices.outputUnavailableBody': '無法載入音訊輸出設定。按「重新整理裝置」再找一次。',
  'settings.voiceDevices.outputCapabilityUnavailableTitle': '目前不能選擇喇叭',
  'settings.voiceDevices.outputCapabilityUnavailableBody':
    '無法確定這裡能不能自選音訊輸出。夥伴的聲音會從作業系統的預設裝置播放。',
  'settings.voiceDevices.outputEnumerationUnavailable':
    '無法列出音訊輸出裝置。夥伴的聲音會從作業系統的預設裝置播放。',
  'settings.voiceDevices.inputPermissionNotice': '作業系統要先允許使用麥克風，才看得到裝置名稱。',
  'settings.voiceDevices.inputEmpty': '找不到麥克風。',
  'settings.voiceDevices.outputEmpty': '找不到喇叭。',
  'settings.voiceDevices.inputNote': '變更會從下次語音對話或聽寫測試開始套用。正在錄的音不會中斷。',
  'settings.voiceDevices.outputNote':
    '選好的裝置會播放 Burrowly 產生的語音、即時音訊和試聽。系統 TTS 則跟著作業系統的輸出裝置走。',
  'settings.voiceDevices.footerNote': '音訊裝置的選擇會存在這台電腦上，之後的語音對話都會自動套用。',

  'settings.voiceDevices.status.systemDefault': '系統預設',
  'settings.voiceDevices.status.custom': '使用中',
  'settings.voiceDevices.status.disconnectedFallback': '已中斷連線 · 改用預設裝置',
  'settings.voiceDevices.status.osDefaultOnly': '僅限系統預設裝置',
  'settings.voiceDevices.status.unavailable': '無法使用',
  'settings.voiceDevices.status.loading': '載入中...',
  'settings.voiceDevices.busy.saving': '正在儲存音訊裝置設定...',

  'settings.voiceDevices.toast.inputSaved': '已儲存麥克風設定。',
  'settings.voiceDevices.toast.outputSaved': '已儲存喇叭設定。',
  'settings.voiceDevices.toast.refreshed': '已重新整理音訊裝置。',
  'settings.voiceDevices.toast.refreshFailed': '無法重新整理音訊裝置。',
  'settings.voiceDevices.toast.saveFailed': '無法儲存音訊裝置設定。',

  'voice.noMicrophone': '找不到麥克風。接上或打開麥克風，再試一次。',
  'voice.microphoneGone': '麥克風斷線了，錄音也停了。重新接上，再試一次。',
  'voice.nothingHeard': '什麼都沒聽到。看看麥克風有沒有打開、是不是靜音了，然後再說一次。（{details}）',
  'voice.taken': 'Burrowly 正在聽或正在說話。請先結束它。',
  'voice.microphoneStuck': '麥克風沒有及時回應。重新接上，再試一次。',
  'voice.microphoneBroken': '麥克風打不開。可能正被其他程式占用。',
  'voice.noVoice': '你的桌面還沒有語音。安裝「speech-dispatcher」，再試一次。',
  'voice.notPlayed': '聲音放不出來。看看喇叭有沒有接好。',
};
