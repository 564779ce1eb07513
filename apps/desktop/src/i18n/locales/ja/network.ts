/** Other machines: pets that visit over the LAN, agents that reach the pet from afar. */
import type { network as english } from '../en/network';

/**
 * Japanese wording for pets that visit other computers and for agents that control the pet
 * remotely, from settings and warnings to what the pet says on coming home. Environment variables,
 * file names, commands and the scope words status, react and say stay in Latin letters because
 * users must type or recognize them exactly. `topologyMissingReverse` builds a setting to copy:
 * neighbor desk-b, reverse left and host desk-a give "desk-b.left = desk-a", so its order matters.
 * `remote.sharedHow` refers to commands by line position and must follow any change in their
 * layout. `clients.none` quotes the `pairNew` label, so reword them together.
 */
export const network: Record<keyof typeof english, string> = {
  'settings.lan.eyebrow': 'オフィスのペット',
  'settings.lan.title': 'LAN モード',
  'settings.lan.description':
    'オフィスのみんなで同じペットを共有する実験的な機能の状態です。ここでは見るだけです。',
  'settings.lan.refresh': '更新',
  'settings.lan.mode': 'モード',
  'settings.lan.host': 'このパソコン',
  'settings.lan.server': 'サーバー',
  'settings.lan.auth': '認証',
  'settings.lan.authToken': 'トークン',
  'settings.lan.authEnv': '環境変数のトークン',
  'settings.lan.authStored': '保存済みのトークン',
  'settings.lan.authGenerated': '自動生成のトークン',
  'settings.lan.authInsecure': '保護なし',
  'settings.lan.authNone': 'なし',
  'settings.lan.tokenHint': 'トークンの手がかり',
  'settings.lan.tokenHintValue': '末尾 {hint}',
  'settings.lan.currentOwner': 'いまの居場所',
  'settings.lan.persistedOwner': '保存された居場所',
  'settings.lan.clients': 'つながっているパソコン',
  'settings.lan.topology': '並び方',
  'settings.lan.topologyConfigured': '{hosts} 台 / {links} か所でつながり',
  'settings.lan.topologyFallback': '名前の順',
  'settings.lan.topologyWarnings': '並び方の注意',
  'settings.lan.topologyWarningsDescription': 'ペットが思わぬ画面へ行くかもしれないつながりです。',
  'settings.lan.topologySelfReference': 'パソコンが自分自身とつながっています。',
  'settings.lan.topologyMissingReverse':
    '行き来できるように、{neighbor}.{reverse} = {host} を足してください。',
  'settings.lan.warning': '注意',
  'settings.lan.none': 'なし',
  'settings.lan.connectedHosts': '参加中のパソコン',
  'settings.lan.connectedHostsDescription': 'いまサーバーにつながっているパソコンです。',
  'settings.lan.noPosition': '位置の知らせなし',
  'settings.lan.owner': 'ペットがいます',
  'settings.lan.connected': '接続中',
  'settings.lan.noClients': 'まだ誰もいません',
  'settings.lan.noClientsDescription': 'ほかのパソコンで LAN モードを始めると、ここに並びます。',
  'settings.lan.problem.token':
    'このパソコンには、サーバーと同じトークンがありません。Burrowly を終了し、サーバーの lan-token ファイルの中身を BURROWLY_LAN_TOKEN に設定してから、もう一度起動してください。',
  'settings.lan.problem.name':
    '{host} という名前のパソコンがほかにもあります。Burrowly を終了し、BURROWLY_LAN_HOSTNAME でこのパソコンに別の名前を付けてから、もう一度起動してください。',
  'settings.lan.problem.port':
    'このパソコンのポート {port} はほかのプログラムが使っているため、ペットが行き来できません。そのプログラムを終了するか、BURROWLY_LAN_PORT ですべてのパソコンのポートを変えてください。',
  'settings.lan.problem.server':
    '{server} から応答がありません。そこで Burrowly がサーバーとして動いているか、BURROWLY_LAN_SERVER が正しいパソコンを指しているかを確認してください。',
  'settings.lan.now.off':
    'ペットは同じネットワークの同僚のところへ遊びに行けます。設定のしかたはガイドの「Visits」にあります。',
  'settings.lan.now.server':
    '同僚のパソコンがここにつながります。ペットを画面の端までドラッグすると、となりのパソコンへ走っていきます。',
  'settings.lan.now.joining': 'このパソコンをオフィスにつないでいます…',
  'settings.lan.now.client':
    'このパソコンはオフィスにつながっています。ペットを画面の端までドラッグすると、となりのパソコンへ走っていきます。',
  'settings.lan.listElsewhere': '一覧はサーバーにあります',
  'settings.lan.listElsewhereDescription': 'どのパソコンがつながっているかは {server} でわかります。',

  'settings.remote.eyebrow': 'ネットワーク連携',
  'settings.remote.title': 'エージェントのリモート操作',
  'settings.remote.description':
    '信頼できる外部のコーディングエージェントが、プライベートネットワーク越しにペットの様子を確かめたり、メインのペットを動かしたり、しゃべらせたりできるようにします。',
  'settings.remote.saveConfig': '待ち受けの設定を保存',
  'settings.remote.notice.eyebrow': 'できることと安全の範囲',
  'settings.remote.notice.body':
    '操作できるのはメインのペットのリアクションと吹き出しだけです。ファイル、メディア、プロンプトの履歴、ツールの出力、接続用の認証情報、システムの状態には触れられません。',

  'settings.remote.status.label': '待ち受けの状態',
  'settings.remote.status.listening': '{address}:{port} で待ち受け中',
  'settings.remote.status.disabled': 'オフ',
  'settings.remote.status.error': '停止 / エラー',
  'settings.remote.enable.label': 'リモート操作を有効にする',
  'settings.remote.enable.description':
    'ペアリングしたクライアントのために、プライベートネットワークで TCP の待ち受けを始めます。',
  'settings.remote.bindAddress.label': '待ち受けアドレス',
  'settings.remote.bindAddress.placeholder': '例: 127.0.0.1 または 192.168.1.50',
  'settings.remote.bindAddress.description':
    'ループバック (127.0.0.1) かプライベート IPv4 アドレスを 1 つ指定してください。ワイルドカード (0.0.0.0) は使えません。',
  'settings.remote.port.label': 'ポート',
  'settings.remote.port.placeholder': '例: 18420',
  'settings.remote.port.description': 'エージェントからの要求を受ける TCP ポートです (1–65535)。',

  'settings.remote.warning.title': '暗号化されない TCP 通信についての警告',
  'settings.remote.warning.body':
    'リモート操作 v1 の通信は、暗号化されない生の TCP です。必ず、信頼できるプライベートネットワークか、暗号化されたプライベートなオーバーレイネットワーク（Tailscale や WireGuard など）の中だけで使ってください。このポートをインターネット、ポート転送、共有の Wi-Fi や信頼できない Wi-Fi に決して公開しないでください。',
  'settings.remote.warning.ack':
    'v1 の通信が暗号化されない TCP であることを理解しました。これは信頼できるプライベートネットワークです。',
  'settings.remote.warning.confirm': 'リモート操作を有効にする',
  'settings.remote.warning.cancel': 'キャンセル',

  'settings.remote.clients.title': 'ペアリング済みクライアント',
  'settings.remote.clients.description': 'ペアリングしたエージェントと、その権限を管理します。',
  'settings.remote.clients.pairNew': '新しくペアリング',
  'settings.remote.clients.none':
    'クライアントはまだありません。「新しくペアリング」を押して、エージェント用の認証情報を作りましょう。',
  'settings.remote.clients.name': '名前',
  'settings.remote.clients.scopes': '権限',
  'settings.remote.clients.lastActivity': '最後の活動',
  'settings.remote.clients.status': '状態',
  'settings.remote.clients.actions': '操作',
  'settings.remote.clients.active': '有効',
  'settings.remote.clients.revoked': '無効',
  'settings.remote.clients.rotate': 'トークンを更新',
  'settings.remote.clients.revoke': '無効にする',
  'settings.remote.clients.confirmRotateTitle': 'トークンを更新しますか？',
  'settings.remote.clients.confirmRotateBody':
    '「{name}」のトークンを更新すると、いまのトークンはすぐに使えなくなります。新しいトークンは一度だけ表示されます。',
  'settings.remote.clients.confirmRevokeTitle': 'クライアントを無効にしますか？',
  'settings.remote.clients.confirmRevokeBody':
    '「{name}」を無効にすると、このクライアントからの操作はすぐに、すべて拒否されます。',
  'settings.remote.clients.idLabel': 'ID: {id}',
  'settings.remote.clients.lastActive': '最後の活動: {time}',
  'settings.remote.clients.neverActive': 'なし',

  'settings.remote.pairModal.title': '新しいエージェントとペアリング',
  'settings.remote.pairModal.nameLabel': 'クライアント / エージェントの名前',
  'settings.remote.pairModal.namePlaceholder': '例: Claude Code、Cursor、開発用マシン',
  'settings.remote.pairModal.scopesLabel': '権限',
  'settings.remote.pairModal.scopeStatus': 'status (メインのペットの状態を読む)',
  'settings.remote.pairModal.scopeReact': 'react (ペットにリアクションさせる)',
  'settings.remote.pairModal.scopeSay': 'say (メインのペットに吹き出しを出す)',
  'settings.remote.pairModal.submit': 'トークンを作成',

  'settings.remote.tokenModal.title': '一度だけ表示されるトークン',
  'settings.remote.tokenModal.warning':
    'このトークンが表示されるのは今回の一度きりです。平文で保存されることも、ログに残ることもありません。必ずいまコピーしてください。',
  'settings.remote.tokenModal.clientIdLabel': 'クライアント ID',
  'settings.remote.tokenModal.tokenLabel': 'Bearer トークン',
  'settings.remote.tokenModal.guidanceTitle': 'エージェントの設定方法',
  'settings.remote.tokenModal.noEndpointGuidance':
    '待ち受けが始まっていません。上で有効なアドレスとポートを設定してオンにすると、エンドポイント tcp://<address>:<port> が決まります。',
  'settings.remote.tokenModal.copyToken': 'コピー',
  'settings.remote.tokenModal.copied': 'コピーしました！',
  'settings.remote.tokenModal.done': '完了',
  'settings.remote.tokenModal.posixLabel': 'POSIX / Bash の環境変数',
  'settings.remote.tokenModal.powerShellLabel': 'PowerShell の環境変数',
  'settings.remote.tokenModal.cliCheckLabel': 'CLI で接続を確認',
  'settings.remote.tokenModal.cliCheckExplanation': '状態を一度だけ問い合わせて、つながるかを確かめます。',

  'settings.remote.error.configInvalid': 'リモート操作の設定が正しくありません。',
  'settings.remote.error.pairFailed': 'クライアントとペアリングできませんでした。',
  'settings.remote.error.rotateFailed': 'トークンを更新できませんでした。',
  'settings.remote.error.revokeFailed': 'クライアントを無効にできませんでした。',

  'settings.toast.remoteConfigSaved': '待ち受けの設定を保存しました。',
  'settings.toast.remoteClientPaired': '新しいエージェントとペアリングしました。',
  'settings.toast.remoteClientRotated': 'トークンを更新しました。',
  'settings.toast.remoteClientRevoked': 'クライアントを無効にしました。',

  'lan.unknownThere':
    'ただいま。{host} にはまだわたしがいないみたい。そこにもインストールしてもらえたら、遊びに行けるよ。',
  'lan.unseenThere': 'ただいま。{host} では今、ペットをしまっているみたい。また今度遊びに行くね。',
  'lan.backToWork': 'あっ、仕事に戻らなくちゃ！',

  'remote.addresses': 'このパソコン:',
  'remote.placeFirst': '先にアドレスとポートを決めてください。',
  'remote.install': 'コマンドをインストール (最初の一度だけ)',
  'remote.installHow':
    'サーバー名を書き換えて、このパソコンで実行してください。サーバーには Node.js が必要です。',
  'remote.environment':
    'サーバーの ~/.profile の最後に貼り付けて、ログインし直してください。ほかの人もサーバーを使う場合は、トークンを読まれないように、先に chmod 600 ~/.profile を実行してください。',
  'remote.copy': 'コピー',
  'remote.shared': 'ほかの人もサーバーを使う場合',
  'remote.sharedHow':
    'サーバーで先にこのポートを使った人には、ペットへの知らせがすべて聞こえてしまいます。サーバーのホームフォルダーにあるファイルなら、使えるのはあなただけです。最初の 2 行で接続し、上の 1 行目を 3 行目に置き換えてください。',
  'remote.agents':
    'サーバーの ~/.claude/settings.json に加えてください。ほかのエージェントでは、フックで「burrowly hook」を実行します。',

  'remote.steps.place': '下でアドレスとポートを選ぶ',
  'remote.steps.listen': '待ち受けをオンにする (両方とも保存されます)',
  'remote.steps.pair': 'サーバーとペアリングし、表示された内容をサーバーに設定する',
};
