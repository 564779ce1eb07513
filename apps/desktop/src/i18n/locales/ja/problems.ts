/** What tells people what went wrong, and what they can do about it. */
import type { problems as english } from '../en/problems';

/**
 * Gives the Japanese wording for failures of the network, disk, permissions, ports and keyring,
 * mostly pairing what happened with a next step. The Record type takes its keys from the English
 * table, so a key missing here or unknown there fails type checking, while the type-only import
 * loads no English text at run time. Values are plain strings, so the compiler does not notice a
 * lost placeholder: 'problem.tooHeavyFile' must keep {file}, and 'problem.tooHeavy' is the wording
 * that needs no file name. The port text draws its line at 1024: 1023 counts as a system port,
 * 1024 does not.
 */
export const problems: Record<keyof typeof english, string> = {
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
  'problem.homeAway':
    '今はホームフォルダに接続できないため、何も保存できません。戻ってから、もう一度試してください。',
  'problem.diskFull': 'ディスクがいっぱいです。空きを作ってから、もう一度試してください。',
  'problem.slowCommand': 'いつもより時間がかかっています。少し待ってから、もう一度試してください。',
  'problem.tooHeavyFile': '画像 {file} は重すぎて描けません。',
  'problem.tooHeavy': 'この画像は重すぎて描けません。',
  'problem.readOnly': 'このディスクは読み取り専用なので、何も保存できません。',
  'problem.portInUse': 'このポートは別のプログラムが使っています。ほかのポートを選んでください。',
  'problem.addressNotHere': 'このパソコンには、いまこのアドレスがありません。あるものから選んでください。',
  'problem.portForbidden': '1024 より小さいポートはシステム用です。もっと大きい番号を選んでください。',
  'problem.unknown': 'うまくいきませんでした。詳しいことは、ログフォルダーのログに書かれています。',
  'problem.dismiss': 'このメッセージを閉じる',
  'problem.keyring':
    'キーはデスクトップのキーリングに保管されていますが、いまは Burrowly から開けません。ロックを解除するか、いったんログアウトしてログインし直してください。キーリングがない場合は、GNOME Keyring や KWallet をインストールしてください。',
};
