/** How the pet speaks as an assistant, what it remembers, and why it has no answer. */
import type { assistant as english } from '../en/assistant';

/**
 * Japanese wording for the pet's personality settings, the stored conversation, and the replies
 * given when no answer comes. `assistant.archive.one` and `assistant.archive.count` hold the same
 * sentence because Japanese has no separate plural, yet both must exist since the English key set
 * requires them. The limit of 200 messages stands in those two and in
 * `settings.archive.boundary.description`, so a changed limit means editing all three.
 * Placeholders may move with the word order: 3 hits among 40 messages read "40 件中 3 件のメッセージ".
 * Several `model` texts send the user to 「プロバイダー」 in the Control Center, and must follow if that
 * place is renamed.
 */
export const assistant: Record<keyof typeof english, string> = {
  'settings.personality.eyebrow': '会話',
  'settings.personality.title': 'ペットの性格',
  'settings.personality.description': 'できることはそのままに、相棒らしい話し方をつけます。',
  'settings.personality.saveHint': 'このパソコンに保存され、次の返事から変わります。',
  'settings.personality.save': '性格を保存',
  'settings.personality.boundary.title': '変わるのは話し方だけです',
  'settings.personality.boundary.description':
    'ここで決めるのは言葉づかいと呼び方です。アプリのルール、権限、使える機能とその結果は、いつもそちらが優先されます。',
  'settings.personality.petName.title': 'ペットの名前',
  'settings.personality.petName.description': 'この名前で呼ぶと、ペットが答えます。',
  'settings.personality.tone.title': '口調',
  'settings.personality.tone.description': '返事の雰囲気です。「おだやか」「おちゃめ」「クール」など。',
  'settings.personality.style.title': '話し方の注文',
  'settings.personality.style.description': 'ほかに、書き方や話し方で気をつけてほしいこと。',
  'settings.personality.ownerAddress.title': 'わたしの呼び方',
  'settings.personality.ownerAddress.description': 'ペットがあなたをこう呼びます。',
  'settings.personality.responseLength.title': '返事の長さ',
  'settings.personality.responseLength.description': 'ペットが一度に話す量です。',
  'settings.personality.responseLength.concise': '短め',
  'settings.personality.responseLength.balanced': 'ほどほど',
  'settings.personality.responseLength.detailed': 'くわしく',
  'settings.archive.eyebrow': '会話',
  'settings.archive.title': '会話の記録',
  'settings.archive.description': 'このパソコンに残っている会話を管理します。',
  'settings.archive.clear': '記録を消去',
  'settings.archive.delete': '削除',
  'settings.archive.refresh': '更新',
  'settings.archive.searchPlaceholder': '記録をしぼり込む...',
  'settings.archive.user': 'あなた',
  'settings.archive.assistant': 'アシスタント',
  'settings.archive.boundary.title': '会話の記録はこのパソコンの中だけ',
  'settings.archive.boundary.description':
    '会話は burrowly-conversation-history.json に保存されます（最大 200 件 / 30 日 / 512 KiB）。次の会話では、新しいものから最大 24 件をペットが読み返します。ペットのそばに出る会話はそのときだけのもので、この記録とは別です。記録を読むときも消すときも、クラウドやプロバイダーには何も送りません。',
  'settings.archive.empty.title': '記録はまだありません',
  'settings.archive.empty.description':
    '相棒に話しかけてみましょう。あなたのメッセージと返事が、ここに自動で残ります。',
  'settings.archive.clearConfirm.title': '会話の記録を消去しますか？',
  'settings.archive.clearConfirm.description':
    '保存された会話をディスクからすべて消します。元には戻せません。いま続いている会話はそのままです。',
  'settings.archive.toast.deleted': 'メッセージを削除しました。',
  'settings.archive.toast.cleared': '会話の記録を消去しました。',
  'assistant.archive.one': 'メッセージ {count} 件（最大 200 件）',
  'assistant.archive.count': 'メッセージ {count} 件（最大 200 件）',
  'assistant.archive.loading': '記録を読み込み中...',
  'assistant.archive.clearing': '消去中...',
  'assistant.archive.found': '{total} 件中 {count} 件のメッセージ',
  'assistant.archive.deleteFrom': '{time} のメッセージを削除',
  'assistant.archive.deleted':
    'メッセージを削除しました。次に Burrowly を起動するまでは、ペットがまだ覚えていることがあります。',
  'assistant.archive.notDeleted': 'このメッセージを記録から削除できませんでした。',
  'assistant.archive.bringBack': '元に戻す',
  'assistant.archive.noMatch': '一致するメッセージはありません',
  'assistant.archive.showAll': 'すべて表示',
  'assistant.archive.searchOther': '検索する言葉を変えると、ほかのメッセージが見つかります。',

  'assistant.failed': 'うまくできませんでした。',
  'assistant.interrupted': 'まだお返事できていません。',
  'assistant.needsInformation': '終わらせるには、もう少し情報が必要です。',
  'assistant.missed': 'これはうまくいきませんでした：{actions}',
  'assistant.maybeMissed': 'これがうまくいったかどうか、わかりません：{actions}',
  'assistant.needsModel':
    'モデルがないと考えられません。コントロールセンターの「プロバイダー」で選んでください。',

  'talk.needsModel': 'モデルがないと聞き取れません。コントロールセンターの「プロバイダー」で選んでください。',
  'talk.heardNothing': '何も聞こえませんでした。もう一度話してくれますか？',
  'talk.voiceFails': '選んでもらった声が使えません。{advice}',
  'talk.stillAnswering': 'まだ前のメッセージに答えています。終わったらまた話しかけてください。',
  'talk.microphoneBusy': 'いまは、ほかのところでマイクを使っています。少し待って、もう一度試してください。',
  'talk.voiceStuck':
    '声が出なくなってしまいました。答えはチャットで読めます。もう一度聞いてくれてもいいですよ。',
  'talk.cutOff': '通話が切れてしまいました。もう一度話しかけてくれますか？',

  'model.keyRefused':
    '答えられません。モデルの提供元がAPIキーを受け付けませんでした。コントロールセンターの「プロバイダー」で確かめてください。',
  'model.noCredit':
    '答えられません。モデルの提供元のアカウントに残高がありません。チャージしてから、もう一度試してください。',
  'model.unknown':
    '答えられません。提供元にこのモデルがありません。コントロールセンターの「プロバイダー」でモデル名を確かめてください。',
  'model.busy': 'モデルが今とても混み合っています。1分ほど待って、もう一度試してください。',
  'model.slow':
    'モデルの返事に時間がかかりすぎました。もう一度試すか、コントロールセンターの「プロバイダー」でもっと速いモデルを選んでください。',
  'model.unreachable':
    'モデルにつながりません。インターネット接続を確かめてください。自分のパソコンで動くモデルなら、そのプログラムを起動してから、もう一度試してください。',
  'model.elsewhere':
    'モデルのアドレスで応答しているのは、モデルではありません。コントロールセンターの「プロバイダー」でアドレスを確かめてください。',
  'model.failed':
    'モデルがうまく答えられませんでした。もう一度試すか、コントロールセンターの「プロバイダー」で別のモデルを選んでください。',
};
