/** Microphone and speaker. */
import type { Translation } from '../translation';

/**
 * Words the choice of microphone and speaker in Simplified Chinese, with its states, notices and
 * toasts. "satisfies Translation" catches a mistyped key, while an English key without a text here
 * still compiles. Several output troubles are kept apart: the chosen speaker is disconnected,
 * choosing one is unsupported, support is unknown, or the devices can't be listed. Each of these
 * tells people that sound comes from the system default. The unavailable texts quote the refresh
 * button, 刷新设备, and must follow if its label changes. The output note sets system TTS apart,
 * because it follows the operating system and not the choice made here.
 */
export const voiceDevices = {
  'settings.voiceDevices.sectionTitle': '音频',
  'settings.voiceDevices.eyebrow': '声音走向',
  'settings.voiceDevices.title': '语音设备',
  'settings.voiceDevices.subtitle': '选择用哪个麦克风说话，伙伴的声音从哪里出来。',
  'settings.voiceDevices.refresh': '刷新设备',
  'settings.voiceDevices.refreshing': '刷新中...',
  'settings.voiceDevices.inputTitle': '麦克风输入',
  'settings.voiceDevices.inputSubtitle': '录音和语音转文字',
  'settings.voiceDevices.inputLabel': '选择麦克风',
  'settings.voiceDevices.outputTitle': '扬声器输出',
  'settings.voiceDevices.outputSubtitle': '伙伴的声音和语音播放',
  'settings.voiceDevices.outputLabel': '选择扬声器',
  'settings.voiceDevices.microphone': '麦克风',
  'settings.voiceDevices.speaker': '扬声器',
  'settings.voiceDevices.systemDefaultOption': '系统默认（在系统里设置）',
  'settings.voiceDevices.disconnectedOption': '已断开',
  'settings.voiceDevices.inputLoading': '正在找麦克风...',
  'settings.voiceDevices.outputLoading': '正在找音频输出设备...',
  'settings.voiceDevices.inputUnavailableTitle': '麦克风输入不可用',
  'settings.voiceDevices.inputUnavailableBody': '没能读取音频输入设备。点“刷新设备”再找一次。',
  'settings.voiceDevices.inputDisconnectedNotice': '你选的麦克风断开了。Burrowly 暂时改用系统默认的麦克风。',
  'settings.voiceDevices.outputDisconnectedNotice': '你选的扬声器断开了。Burrowly 暂时从系统默认的设备播放。',
  'settings.voiceDevices.outputUnsupportedTitle': '不支持自选扬声器',
  'settings.voiceDevices.outputUnsupportedBody':
    '这个系统或运行环境不支持自选音频输出。伙伴的声音会从系统默认的设备播放。',
  'settings.voiceDevices.outputUnavailableTitle': '扬声器输出不可用',
  'settings.voiceDevices.outputUnavailableBody': '没能读取音频输出设置。点“刷新设备”再找一次。',
  'settings.voiceDevices.outputCapabilityUnavailableTitle': '暂时选不了扬声器',
  'settings.voiceDevices.outputCapabilityUnavailableBody':
    '不清楚这里能不能自选音频输出。伙伴的声音会从系统默认的设备播放。',
  'settings.voiceDevices.outputEnumerationUnavailable':
    '没能列出音频输出设备。伙伴的声音会从系统默认的设备播放。',
  'settings.voiceDevices.inputPermissionNotice': '要看到设备名称，需要先在操作系统里允许使用麦克风。',
  'settings.voiceDevices.inputEmpty': '没找到麦克风。',
  'settings.voiceDevices.outputEmpty': '没找到扬声器。',
  'settings.voiceDevices.inputNote': '改动从下一次语音对话或转写测试开始生效。正在录的音不会被打断。',
  'settings.voiceDevices.outputNote':
    '选中的设备用来播放 Burrowly 生成的语音、实时音频和试听。系统 TTS 跟随操作系统的输出设备。',
  'settings.voiceDevices.footerNote': '音频设备的选择保存在这台电脑上，以后的语音对话会自动使用。',

  'settings.voiceDevices.status.systemDefault': '系统默认',
  'settings.voiceDevices.status.custom': '使用中',
  'settings.voiceDevices.status.disconnectedFallback': '已断开 · 改用默认设备',
  'settings.voiceDevices.status.osDefaultOnly': '仅系统默认设备',
  'settings.voiceDevices.status.unavailable': '不可用',
  'settings.voiceDevices.status.loading': '加载中...',
  'settings.voiceDevices.busy.saving': '正在保存音频设备设置...',

  'settings.voiceDevices.toast.inputSaved': '麦克风设置已保存。',
  'settings.voiceDevices.toast.outputSaved': '扬声器设置已保存。',
  'settings.voiceDevices.toast.refreshed': '音频设备已刷新。',
  'settings.voiceDevices.toast.refreshFailed': '没能刷新音频设备。',
  'settings.voiceDevices.toast.saveFailed': '没能保存音频设备设置。',
} as const satisfies Translation;
