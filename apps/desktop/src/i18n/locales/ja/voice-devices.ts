/** Microphone and speaker. */
import type { voiceDevices as english } from '../en/voice-devices';

/**
 * Supplies the Japanese text for choosing a microphone and speaker, and for recording or playback
 * that fails. Keys are tied to the English table, so both must gain or lose a key together. Input
 * and output texts mostly run in pairs, but output has extra cases: switching is unsupported,
 * support could not be checked, or the list could not be fetched; each of these says that sound
 * comes from the OS default. A disconnected choice is described as falling back to the system
 * default, not as silence. Both "unavailable" bodies quote 「デバイスを更新」, the label under
 * 'settings.voiceDevices.refresh', so renaming it means editing them too. 'voice.nothingHeard'
 * must keep {details}.
 */
export const voiceDevices: Record<keyof typeof english, string> = {
  'settings.voiceDevices.sectionTitle': 'オーディオ',
  'settings.voiceDevices.eyebrow': '音の入口と出口',
  'settings.voiceDevices.title': '音声デバイス',
  'settings.voiceDevices.subtitle': '話しかけるマイクと、相棒の声が出るスピーカーを選びます。',
  'settings.voiceDevices.refresh': 'デバイスを更新',
  'settings.voiceDevices.refreshing': '更新中...',
  'settings.voiceDevices.inputTitle': 'マイク',
  'settings.voiceDevices.inputSubtitle': '声の聞き取りと文字起こし',
  'settings.voiceDevices.inputLabel': 'マイクを選ぶ',
  'settings.voiceDevices.outputTitle': 'スピーカー',
  'settings.voiceDevices.outputSubtitle': '相棒の声と音の再生',
  'settings.voiceDevices.outputLabel': 'スピーカーを選ぶ',
  'settings.voiceDevices.microphone': 'マイク',
  'settings.voiceDevices.speaker': 'スピーカー',
  'settings.voiceDevices.systemDefaultOption': 'システムの既定（OSの設定どおり）',
  'settings.voiceDevices.disconnectedOption': '未接続',
  'settings.voiceDevices.inputLoading': 'マイクを探しています...',
  'settings.voiceDevices.outputLoading': 'スピーカーを探しています...',
  'settings.voiceDevices.inputUnavailableTitle': 'マイクを使えません',
  'settings.voiceDevices.inputUnavailableBody':
    'マイクの一覧を読み込めませんでした。「デバイスを更新」を押して、もう一度試してください。',
  'settings.voiceDevices.inputDisconnectedNotice':
    '選んだマイクがつながっていません。いまはシステムの既定のマイクを使っています。',
  'settings.voiceDevices.outputDisconnectedNotice':
    '選んだスピーカーがつながっていません。いまはシステムの既定のスピーカーから音が出ます。',
  'settings.voiceDevices.outputUnsupportedTitle': 'ここではスピーカーを選べません',
  'settings.voiceDevices.outputUnsupportedBody':
    'この環境では音の出力先を変えられません。相棒の声は、OSの既定のデバイスから出ます。',
  'settings.voiceDevices.outputUnavailableTitle': 'スピーカーを使えません',
  'settings.voiceDevices.outputUnavailableBody':
    'スピーカーの情報を読み込めませんでした。「デバイスを更新」を押して、もう一度試してください。',
  'settings.voiceDevices.outputCapabilityUnavailableTitle': 'いまはスピーカーを選べません',
  'settings.voiceDevices.outputCapabilityUnavailableBody':
    '音の出力先を変えられるか、確認できませんでした。相棒の声は、OSの既定のデバイスから出ます。',
  'settings.voiceDevices.outputEnumerationUnavailable':
    'スピーカーの一覧を取得できませんでした。相棒の声は、OSの既定のデバイスから出ます。',
  'settings.voiceDevices.inputPermissionNotice':
    'デバイスの名前を見るには、OSでマイクの使用を許可してください。',
  'settings.voiceDevices.inputEmpty': 'マイクが見つかりません。',
  'settings.voiceDevices.outputEmpty': 'スピーカーが見つかりません。',
  'settings.voiceDevices.inputNote':
    '変更は、次の会話か文字起こしのテストから有効になります。録音中の音声が途切れることはありません。',
  'settings.voiceDevices.outputNote':
    'Burrowlyの音声、リアルタイム音声、試し聞きは、選んだスピーカーから出ます。システムの読み上げは、OSの出力先に従います。',
  'settings.voiceDevices.footerNote':
    '選んだデバイスはこのパソコンに保存され、次の会話からも自動で使われます。',

  'settings.voiceDevices.status.systemDefault': 'システムの既定',
  'settings.voiceDevices.status.custom': '使用中',
  'settings.voiceDevices.status.disconnectedFallback': '未接続 · 既定を使用中',
  'settings.voiceDevices.status.osDefaultOnly': 'OSの既定のみ',
  'settings.voiceDevices.status.unavailable': '利用不可',
  'settings.voiceDevices.status.loading': '読み込み中...',
  'settings.voiceDevices.busy.saving': '音声デバイスの設定を保存中...',

  'settings.voiceDevices.toast.inputSaved': 'マイクの設定を保存しました。',
  'settings.voiceDevices.toast.outputSaved': 'スピーカーの設定を保存しました。',
  'settings.voiceDevices.toast.refreshed': 'デバイスの一覧を更新しました。',
  'settings.voiceDevices.toast.refreshFailed': 'デバイスの一覧を更新できませんでした。',
  'settings.voiceDevices.toast.saveFailed': '音声デバイスの設定を保存できませんでした。',

  'voice.noMicrophone': 'マイクが見つかりません。マイクを接続するか電源を入れて、もう一度試してください。',
  'voice.microphoneGone':
    'マイクの接続が切れたため、録音を終了しました。マイクをつなぎ直して、もう一度試してください。',
  'voice.nothingHeard':
    '何も聞こえませんでした。マイクの電源が入っていて、ミュートになっていないことを確かめてから、もう一度話してください。（{details}）',
  'voice.taken': 'Burrowly は、いま聞いているか話しているところです。先にそちらを終えてください。',
  'voice.microphoneStuck': 'マイクから応答がありませんでした。マイクをつなぎ直して、もう一度試してください。',
  'voice.microphoneBroken': 'マイクを開けません。ほかのプログラムが占有しているかもしれません。',
  'voice.noVoice':
    'このデスクトップにはまだ声がありません。「speech-dispatcher」をインストールして、もう一度お試しください。',
  'voice.notPlayed': '音声を再生できません。スピーカーが接続されているか確認してください。',
};
