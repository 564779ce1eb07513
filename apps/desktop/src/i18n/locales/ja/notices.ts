/** What tells people what happened, and what they can do about it. */
import type { Translation } from '../translation';

/**
 * Maps message keys to Japanese text, with values such as {name} or {min} left in braces to be
 * filled in later. With 1 and 10 filled in, 'plugins.config.between' reads "1 から 10
 * までの数を入力してください。" "as const satisfies Translation" checks the object against that type yet keeps
 * each literal string type. Pairs such as 'assistant.archive.one' and 'assistant.archive.count'
 * share one text because Japanese nouns need no plural form. Some sentences quote a label:
 * 'integrations.petNow' names 「更新」, the text of 'integrations.update', so the two must change
 * together. Several keys also occur in the problems and voiceDevices tables beside this one, and
 * an edit here does not reach those copies.
 */
export const notices = {
  'problem.offline':
    'Burrowly がサーバーにつながりません。インターネット接続を確かめて、もう一度試してください。',
  'problem.insecure':
    '本物のサーバーかどうか、Burrowly には確かめられません。パソコンの日付と時刻を確かめて、もう一度試してください。',
  'problem.missing': 'ファイルかフォルダーが見当たりません。',
  'problem.forbidden':
    'このファイルかフォルダーは Burrowly には使えません。読み書きの権限を確認してください。',
  'problem.notPrivate':
    'ペットのフォルダーにほかの人も入れてしまい、Burrowly には閉じられません。自分のファイルを読める人を変えられるホームフォルダーを、このコンピューターの管理者に頼んでください。',
  'problem.quota':
    'このディスクで使える割り当てがいっぱいです。自分のファイルをいくつか削除するか、このコンピューターの管理者に容量を増やしてもらってください。',
  'problem.diskFull': 'ディスクがいっぱいです。空きを作ってから、もう一度試してください。',
  'pet.pictureLeftOut': 'この画像は表示できません。',
  'problem.tooHeavyFile': '画像 {file} は重すぎて描けません。',
  'problem.tooHeavy': 'この画像は重すぎて描けません。',
  'controlCenter.stopped': 'コントロールセンターが停止しました。',
  'controlCenter.stopped.text': 'もう一度読み込めば、続けられます。保存していなかった内容は失われました。',
  'controlCenter.stopped.loadAgain': 'もう一度読み込む',
  'problem.readOnly': 'このディスクは読み取り専用なので、何も保存できません。',
  'problem.portInUse': 'このポートは別のプログラムが使っています。ほかのポートを選んでください。',
  'problem.addressNotHere': 'このパソコンには、いまこのアドレスがありません。あるものから選んでください。',
  'problem.portForbidden': '1024 より小さいポートはシステム用です。もっと大きい番号を選んでください。',
  'problem.unknown': 'うまくいきませんでした。詳しいことは、ログフォルダーのログに書かれています。',
  'pets.status.away': 'ファイルが見つかりません。戻ればペットも戻ってきます。',
  'pets.status.unreadable': 'いまはファイルを読み込めません。',
  'pets.status.damaged': 'ファイルが壊れています。もう一度インストールしてください。',
  'pet.menu.chat': 'ペットとチャット',
  'tray.hiddenForNow': '知らせがあると戻ってきます',
  'tray.cleanScreen': 'それまで画面には何も出ません',
  'letter.sealed': 'クリックすると読めます',
  'pet.hidden': '知らせがあると戻ってきます。何も出したくないときは、みんなひと休みに。',
  'start.failed': 'Burrowly を起動できません。',
  'start.folder': 'ファイルの保存場所: {folder}',
  'start.close': '閉じる',
  'problem.dismiss': 'このメッセージを閉じる',
  'pets.wardrobe.undoReset': '自分のルールに戻す',
  'pets.noneThere':
    'そこにはペットが見つかりません。pet.json とペットの画像だけが入ったフォルダーか ZIP を選んでください。',
  'pets.zip.redirected':
    'このリンクは別のアドレスに転送されます。Burrowly は転送先を開きません。ZIP に直接つながるリンクをもらってください。ホテルや電車の中では、先にネットワークにサインインしてください。',
  'pets.zip.intruder':
    'ZIP に、ペットのものではないファイルが入っています：{file}。取り除いてから、もう一度お試しください。',
  'pets.unsound': 'このペットは使えません。作った人にこう伝えてください:「{details}」',
  'pets.zip.mixed':
    'ZIP に、ペットのフォルダー以外のものが入っています。たとえば Mac は __MACOSX というフォルダーを加えます。ペットの横にあるものを取り除いてから、もう一度お試しください。',
  'pets.catalog.offline':
    'ペットのカタログにつながりません。インターネット接続を確かめて、もう一度試してください。',
  'pets.catalog.loading': 'ほかのペットを探しています…',
  'pets.none.title': 'まだ誰もいません',
  'pets.none.description': 'このグループのペットは、ここに現れます。',
  'pets.none.showAll': 'すべてのペットを見る',
  'pets.done.installed': '{name} がやってきました。',
  'pets.done.default': '{name} が相棒になりました。',
  'pets.done.removed': '{name} はおうちに帰りました。',
  'settings.showOnLaunch': 'オフにすると、Burrowly はトレイで待ち、ペットは呼んだときに出てきます。',
  'settings.online':
    'Burrowly は起動のたびに、新しいバージョンがあるかを GitHub に問い合わせます。新しいペットとプラグインは、公開後のカタログから届きます。',
  'settings.shortcut.ours': 'このキーはすでに「{title}」が使っています。',
  'settings.shortcut.wayland': 'Wayland では、使用中のアプリがこのキーをひとり占めすることがよくあります。',
  'settings.lan.problem.token':
    'このパソコンには、サーバーと同じトークンがありません。Burrowly を終了し、サーバーの lan-token ファイルの中身を BURROWLY_LAN_TOKEN に設定してから、もう一度起動してください。',
  'settings.lan.problem.name':
    '{host} という名前のパソコンがほかにもあります。Burrowly を終了し、BURROWLY_LAN_HOSTNAME でこのパソコンに別の名前を付けてから、もう一度起動してください。',
  'settings.lan.problem.port':
    'このパソコンのポート {port} はほかのプログラムが使っているため、ペットが行き来できません。そのプログラムを終了するか、BURROWLY_LAN_PORT ですべてのパソコンのポートを変えてください。',
  'settings.lan.now.off':
    'ペットは同じネットワークの同僚のところへ遊びに行けます。設定のしかたはガイドの「Visits」にあります。',
  'settings.lan.now.server':
    '同僚のパソコンがここにつながります。ペットを画面の端までドラッグすると、となりのパソコンへ走っていきます。',
  'settings.lan.now.joining': 'このパソコンをオフィスにつないでいます…',
  'settings.lan.now.client':
    'このパソコンはオフィスにつながっています。ペットを画面の端までドラッグすると、となりのパソコンへ走っていきます。',
  'settings.lan.listElsewhere': '一覧はサーバーにあります',
  'settings.lan.listElsewhereDescription': 'どのパソコンがつながっているかは {server} でわかります。',
  'settings.lan.problem.server':
    '{server} から応答がありません。そこで Burrowly がサーバーとして動いているか、BURROWLY_LAN_SERVER が正しいパソコンを指しているかを確認してください。',
  'settings.notKept':
    '保存した設定を読み込めないので、Burrowly は初期設定で始まりました。いまの変更は、終了すると消えます。burrowly-state.json を読み書きする権限を確認して、Burrowly を起動し直してください。',
  'integrations.enable': 'オンにする',
  'integrations.asking': '問い合わせ中…',
  'integrations.update': '更新',
  'integrations.busy.updating': '更新中',
  'integrations.petNow': '今のペット: {pet}。「更新」を押すと、選んだペットに替わります。',
  'integrations.petForAll': '次にインストールまたは更新するエージェントには、どれでもこのペットがつきます。',
  'integrations.petGone': '{pet}（もういません）',
  'integrations.part.installed': '追加済み',
  'integrations.part.missing': '未追加',
  'integrations.part.outdated': '更新が必要',
  'integrations.part.unreadable': '変更できません',
  'integrations.claude.permission.entry':
    'Claude Code は、ペットが話してよいか毎回たずねます。今後ずっと許可するには、~/.claude/settings.json の「permissions」にある「allow」のリストに、これを加えてください',
  'integrations.claude.permission.block':
    'Claude Code は、ペットが話してよいか毎回たずねます。今後ずっと許可するには、~/.claude/settings.json の最初の波かっこのすぐ後に、この行を加えてください',
  'integrations.claude.untold':
    'いつペットに話させるかは、Claude Code に伝わっていません。リンクや保護されたもの、とても大きな CLAUDE.md には、Burrowly は手を加えないためです。ほかはすべて使えます。',
  'integrations.openclaw.chat':
    '「openclaw chat」は Burrowly のプラグインを読み込まないため、ペットには様子がわかりません。「openclaw tui」ならわかります。',
  'integrations.openclaw.nixFolder':
    'Burrowly のプラグインを Nix の設定に加えてください。このフォルダーにあります:',
  'integrations.connected': '{name} とつながりました。次に起動すると、ペットも加わります。',
  'integrations.label.notDetected': '見つかりません',
  'integrations.label.nodeRequired': 'Node.js が必要',
  'integrations.label.error': 'エラー：確認が必要',
  'integrations.label.commandsUnavailable': 'Burrowly のコマンドがありません',
  'integrations.label.needsSetup': '設定が必要',
  'integrations.label.unverified': '追加済み（未確認）',
  'integrations.label.custom': '追加済み（独自の設定）',
  'integrations.label.configured': '設定済み',
  'integrations.label.needsAttention': '確認が必要',
  'integrations.label.ready': '準備完了',
  'integrations.label.notConfigured': '未設定',
  'integrations.label.disabled': '無効',
  'integrations.label.conflict': '競合',
  'integrations.label.configError': '設定エラー',
  'integrations.label.readError': '読み取りエラー',
  'integrations.label.managedExternally': '別の場所で管理',
  'integrations.label.statusUnavailable': '状態は不明',
  'integrations.label.unsupported': '未対応',
  'integrations.label.invalid': '無効な設定',
  'integrations.devin.untried':
    'Burrowly はまだ Devin で試されていません。念のため、元の設定のコピーを同じ場所に残します。',
  'integrations.hooksStay':
    'MCP の項目は消えましたが、フックがあるのでペットは作業を見守り続けます。やめるには「フックを削除」を押してください。',
  'plugins.lost':
    'プラグインの一覧を読み込めなかったので、Burrowly は新しい一覧を作りました。足りないものは、もう一度インストールしてください。',
  'plugins.outOfReach':
    'いまはプラグインの一覧を読み込めないため、どのプラグインも動いていません。読み込めるようになれば動き出します。burrowly-plugin-state.json を読み取れるか確かめてください。',
  'plugins.none.title': 'プラグインはまだありません',
  'plugins.none.description':
    'プラグインは、ペットに新しい特技を教えます。フォルダーを読み込んで、始めてみましょう。',
  'plugins.catalog.loading': 'ほかのプラグインを探しています…',
  'plugins.catalog.slow': 'サーバーの返事が遅すぎます。1 分ほど待って、もう一度試してください。',
  'plugins.catalog.offline':
    'プラグインのカタログにつながりません。インターネット接続を確かめて、もう一度試してください。',
  'plugins.catalog.damaged':
    'ダウンロードしたものがカタログの内容と違うため、何もインストールしませんでした。あとでもう一度試してください。',
  'plugins.uninstall.goes': '設定と、保存されたデータもすべて消えます。',
  'plugins.refreshDeclined': 'プラグインは元のままです。',
  'plugins.config.choose': '選択…',
  'plugins.config.unsaved': 'まだ保存されていません',
  'plugins.config.between': '{min} から {max} までの数を入力してください。',
  'plugins.config.atLeast': '{min} 以上の数を入力してください。',
  'plugins.config.atMost': '{max} 以下の数を入力してください。',
  'plugins.config.unfit':
    'このバージョンのプラグインでは、以前の設定を使えない項目があります：{fields}。代わりに下の内容が使われます。',
  'plugins.command.set': '決定',
  'plugins.command.onePerLine': '1 行に 1 つずつ書いてください。',
  'plugins.command.date': 'YYYY-MM-DD',
  'plugins.noManifest':
    'フォルダー「{folder}」にプラグインはありません。burrowly.plugin.json というファイルが見つかりません。',
  'plugins.panelClosed': '「{name}」のウィンドウが反応しなくなったので、Burrowly が閉じました。',
  'plugins.problem.hangs': 'プラグインが反応しなくなったので、Burrowly が終了させました。',
  'plugins.problem.memory': 'プラグインがメモリを使いすぎたので、Burrowly が終了させました。',
  'plugins.problem.crashed': 'プラグインが異常終了しました。Burrowly がくり返し起動を試みています。',
  'plugins.problem.late': 'プラグインの起動に時間がかかりすぎました。',
  'plugins.problem.exportsNothing':
    'このプラグインのスクリプトには、Burrowly が起動できる関数がエクスポートされていません。',
  'plugins.namedLikeUs': 'プラグイン「{name}」',
  'plugins.missed': '{names} がどうしても動きません。待っていたお知らせが届いていないかもしれません。',
  'plugins.missed.why': '理由を見る',
  'plugins.practices': 'リラックスのガイド',
  'plugins.chooseSound': '音を選ぶ',
  'plugins.chooseFile': 'プラグインに渡すファイルを選ぶ',
  'plugins.chooseFiles': 'プラグインに渡すファイルを選ぶ',
  'plugins.saveFile': 'プラグインが作ったものを保存',
  'start.silent':
    'Burrowly はすでに動いていますが、応答がありません。1 分ほど待ってからもう一度お試しください。だめなときは、ログアウトしてログインし直してください。',
  'start.onOtherDesktop':
    'Burrowly は、このコンピューターの別のデスクトップですでに動いています。ここでペットと過ごすには、そちらで終了してください。',
  'start.onOtherComputer':
    'Burrowly は、同じホームフォルダーを使うコンピューター {host} ですでに動いています。ここでペットと過ごすには、そちらで終了してください。そのコンピューターが突然止まった場合は、先に起動し直してください。',
  'start.elsewhere':
    '同じホームフォルダーを使う別のコンピューターで、Burrowly がまだ起動中です。1 分ほど待ってから、ここでもう一度開いてください。',
  'problem.keyring':
    'キーはデスクトップのキーリングに保管されていますが、いまは Burrowly から開けません。ロックを解除するか、GNOME Keyring や KWallet などをインストールして、もう一度試してください。',
  'providers.defaultVoice': '既定',
  'providers.systemVoice': 'システムの声（{voice}）',
  'providers.noKey': 'APIキーなし',
  'providers.newServer':
    '別のサーバーです。以前のサーバー用に保存した内容は送られません。キーと、自分で設定したヘッダーの値をもう一度入力してください。',
  'providers.whatGoes':
    'ペットへのことばと最近の会話が、このモデルに送られます。モデルを選ぶ前の会話も含みます。現地時刻、ペットの性格、プラグインが調べたことも一緒です。',
  'providers.openingMicrophone': 'マイクを準備しています…',
  'providers.testing': 'モデルに話しかけています…',
  'providers.voiceHeard': '声が出ました。',
  'providers.readyToTalk': 'いつでもお話しできます。',
  'providers.testFirst': '保存する前にテストしましょう。モデルがひとことで答えます。',
  'providers.callFirst': '保存する前にテストしましょう。お話しできるかどうか、モデルが答えます。',
  'providers.speakFirst': '保存する前に短く録音して、どう聞き取られたか確かめましょう。',
  'providers.hearFirst': '保存する前に声を聞いてみましょう。',
  'providers.testTimedOut':
    'モデルからまだ返事がありません。自分のパソコンで動くモデルなら、読み込み中かもしれません。1分ほど待って、もう一度試してください。',
  'providers.nobodyThere':
    'このアドレスでは、どのモデルも応答しません。アドレスとインターネット接続を確かめてください。自分のパソコンで動くモデルなら、そのプログラムを起動してから、もう一度試してください。',
  'providers.tryHttp':
    'このアドレスに応答はありますが、「https://」ではつながりません。自分のパソコンで動くモデルなら、アドレスを「http://」で始めてください。',
  'providers.noModelThere':
    'このアドレスに応答はありますが、モデルではないようです。アドレスを確かめてください。たいていは「/v1」で終わります。',
  'providers.checkKey': '提供元がこのAPIキーを受け付けませんでした。キーを確かめてください。',
  'providers.topUp': 'このアカウントには残高がありません。チャージしてから、もう一度試してください。',
  'providers.pasteKey': '先にAPIキーを貼り付けてください。',
  'providers.checkModel': '提供元にこのモデルがありません。モデル名とアドレスを確かめてください。',
  'providers.tryLater': 'モデルが今とても混み合っています。1分ほど待って、もう一度試してください。',
  'providers.tryAnother': 'このモデルの返事は、Burrowlyでは使えません。別のモデルを試してください。',
  'providers.brokenKey': 'APIキーが途中で切れています。もう一度コピーして、貼り付け直してください。',
  'providers.authHeader': 'ヘッダー名',
  'providers.removeHeader': 'このヘッダーを削除',
  'providers.authForm': 'ヘッダーの値',
  'pets.source.title': 'ペットをインストール',
  'pets.source.question': 'ZIP とフォルダー、どちらから入れますか？',
  'pets.source.hint': 'このあと、そのファイルかフォルダーを選びます。',
  'pets.source.zip': 'ZIP',
  'pets.source.folder': 'フォルダー',
  'pets.source.fromZip': 'ZIP からペットをインストール',
  'pets.source.fromFolder': 'フォルダーからペットをインストール',
  'pets.link.title': 'Burrowly にペットを追加',
  'pets.link.askNamed': '「{name}」を Burrowly に追加しますか？',
  'pets.link.ask': 'このペットを Burrowly に追加しますか？',
  'pets.link.detail': '{host} からダウンロードします。信頼できるサイトのペットだけを入れてください。',
  'pets.link.failed': 'ペットを追加できません',
  'pets.link.invalid': 'この Burrowly のインストール用リンクは正しくありません。',
  'pets.link.notAddedNamed': '「{name}」を Burrowly に追加できませんでした。',
  'pets.link.notAdded': 'このペットを Burrowly に追加できませんでした。',
  'plugins.consent.title': 'Burrowly のプラグインを読み込みますか？',
  'plugins.consent.question': '{name} を読み込みますか？',
  'plugins.consent.agree': '読み込む',
  'plugins.consent.permissions': '権限: {permissions}',
  'plugins.consent.endpoints': '通信先: {hosts}',
  'plugins.consent.noEndpoints': '申告なし',
  'plugins.consent.localNetwork':
    'ローカルネットワーク: このパソコンや家庭内・社内のサービスにつながることがあります。',
  'assistant.failed': 'うまくできませんでした。',
  'assistant.interrupted': 'まだお返事できていません。',
  'assistant.needsInformation': '終わらせるには、もう少し情報が必要です。',
  'assistant.missed': 'これはうまくいきませんでした：{actions}',
  'assistant.maybeMissed': 'これがうまくいったかどうか、わかりません：{actions}',
  'assistant.needsModel':
    'モデルがないと考えられません。コントロールセンターの「プロバイダー」で選んでください。',
  'voice.noMicrophone': 'マイクが見つかりません。マイクを接続するか電源を入れて、もう一度試してください。',
  'voice.microphoneGone':
    'マイクの接続が切れたため、録音を終了しました。マイクをつなぎ直して、もう一度試してください。',
  'voice.nothingHeard':
    '何も聞こえませんでした。マイクの電源が入っていて、ミュートになっていないことを確かめてから、もう一度話してください。（{details}）',
  'voice.microphoneStuck': 'マイクから応答がありませんでした。マイクをつなぎ直して、もう一度試してください。',
  'voice.microphoneBroken': 'マイクを開けません。ほかのプログラムが占有しているかもしれません。',
  'voice.noVoice':
    'このデスクトップにはまだ声がありません。「speech-dispatcher」をインストールして、もう一度お試しください。',
  'voice.notPlayed': '音声を再生できません。スピーカーが接続されているか確認してください。',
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
  'assistant.archive.one': 'メッセージ {count} 件（最大 200 件）',
  'assistant.archive.count': 'メッセージ {count} 件（最大 200 件）',
  'assistant.archive.loading': '記録を読み込み中...',
  'assistant.archive.clearing': '消去中...',
  'assistant.archive.found': '{total} 件中 {count} 件のメッセージ',
  'assistant.archive.deleteFrom': '{time} のメッセージを削除',
  'assistant.archive.deleted':
    'メッセージを削除しました。次に Burrowly を起動するまでは、ペットがまだ覚えていることがあります。',
  'assistant.archive.notDeleted': 'このメッセージを記録から削除できませんでした。',
  'assistant.archive.noMatch': '一致するメッセージはありません',
  'assistant.archive.showAll': 'すべて表示',
  'assistant.archive.searchOther': '検索する言葉を変えると、ほかのメッセージが見つかります。',
  'lan.unknownThere':
    'ただいま。{host} にはまだわたしがいないみたい。そこにもインストールしてもらえたら、遊びに行けるよ。',
  'lan.unseenThere': 'ただいま。{host} では今、ペットをしまっているみたい。また今度遊びに行くね。',
  'lan.backToWork': 'あっ、仕事に戻らなくちゃ！',
  'pet.due': '予定：{time}',
  'pet.pointerOnly':
    'それにはキーボードともっと広い場所がいりますが、このデスクトップではどちらもありません。',
  'remote.addresses': 'このパソコン:',
  'remote.steps.place': '下でアドレスとポートを選ぶ',
  'remote.placeFirst': '先にアドレスとポートを決めてください。',
  'remote.steps.listen': '待ち受けをオンにする',
  'remote.steps.pair': 'サーバーとペアリングし、表示された内容をサーバーに設定する',
  'remote.install': 'コマンドをインストール (最初の一度だけ)',
  'remote.installHow':
    'サーバー名を書き換えて、このパソコンで実行してください。サーバーには Node.js が必要です。',
  'remote.environment': 'サーバーの ~/.profile の最後に貼り付けて、ログインし直してください。',
  'remote.shared': 'ほかの人もサーバーを使う場合',
  'remote.sharedHow':
    'サーバーで先にこのポートを使った人には、ペットへの知らせがすべて聞こえてしまいます。サーバーのホームフォルダーにあるファイルなら、使えるのはあなただけです。最初の 2 行で接続し、上の 1 行目を 3 行目に置き換えてください。',
  'remote.agents':
    'サーバーの ~/.claude/settings.json に加えてください。ほかのエージェントでは、フックで「burrowly hook」を実行します。',
  'teams.checkIn.kept': '回答はここに保存してあります。組織につながりしだい共有されます。',
  'teams.checkIn.late': '前回の回答は間に合いませんでした',
  'teams.checkIn.lateWhy': 'その間に組織が質問を変更したため、回答を共有できませんでした。',
  'teams.checkIn.lateNote': 'メモは次の質問のために残してあります。',
  'teams.issue.taken':
    '{name} は自分でも入れているので、組織のほうを追加できません。自分のものを削除してから、もう一度同期してください。',
  'teams.checkIn.over': 'このチェックインはもう終わっています。',
  'teams.checkIn.changed':
    '組織がこのチェックインを変更しました。もう一度確かめてから、回答を共有してください。',
  'teams.checkIn.unreadable':
    '組織のチェックインを読み取れません。Burrowly を更新すると読めることがあります。',
  'teams.checkIn.paused':
    'いま、このデバイスではペットからのお誘いを止めています。止めていることは、組織の誰にも伝わりません。',
  'dashboard.oneReaction': '件',
  'pets.wardrobe.month': '月',
  'pets.wardrobe.day': '日',
  'plugins.answer.missing': '「{field}」を入力してください。',
  'plugins.answer.noNumber': '「{field}」には数字を入力してください。',
  'plugins.answer.tooSmall': '「{field}」の数が小さすぎます。',
  'plugins.answer.tooLarge': '「{field}」の数が大きすぎます。',
  'plugins.answer.tooLong': '「{field}」が長すぎます。',
  'pets.outfit.pajamas': 'パジャマ',
  'pets.outfit.weekend': '週末',
  'pets.outfit.halloween': 'ハロウィン',
  'pets.outfit.holidays': '冬休み',
  'pets.outfit.summer': '夏',
} as const satisfies Translation;
