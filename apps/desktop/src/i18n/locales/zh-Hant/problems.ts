/** What tells people what went wrong, and what they can do about it. */
import type { problems as english } from '../en/problems';

/**
 * Turns each kind of failure into a Traditional Chinese sentence, mostly with something to try.
 * The Record type keeps the keys equal to the English ones, so a new problem can't go without a
 * text here. {file} stands only in the text that names the image; its neighbour fits when there is
 * no name to show. The port text states the limit of 1024 in words.
 */
export const problems: Record<keyof typeof english, string> = {
  'problem.offline': 'Burrowly 連不上伺服器。看看網路有沒有連上，再試一次。',
  'problem.insecure': 'Burrowly 沒辦法確認這是不是真正的伺服器。看看電腦的日期和時間對不對，再試一次。',
  'problem.missing': '檔案或資料夾已經不見了。',
  'problem.forbidden': 'Burrowly 不能使用這個檔案或資料夾。請看看誰有權限讀取和更改。',
  'problem.notPrivate':
    '別人也能進入存放寵物的資料夾，而 Burrowly 無法把它關上。請這台電腦的管理員給你一個能自己決定誰可以讀取檔案的個人資料夾。',
  'problem.quota': '你在這個磁碟上的配額用完了。刪掉一些自己的檔案，或請這台電腦的管理員多給點空間。',
  'problem.homeAway': '現在連不上你的家目錄，什麼都存不了。等它恢復後再試一次。',
  'problem.diskFull': '磁碟滿了。清出一點空間，再試一次。',
  'problem.slowCommand': '這次花的時間比平常長。請稍等一下再試。',
  'problem.tooHeavyFile': '圖片 {file} 太複雜，畫不出來。',
  'problem.tooHeavy': '這張圖片太複雜，畫不出來。',
  'problem.readOnly': '這個磁碟只能讀取，沒辦法存東西進去。',
  'problem.portInUse': '有別的程式正在使用這個連接埠。換一個吧。',
  'problem.addressNotHere': '這台電腦現在沒有這個位址。從現有的位址裡選一個吧。',
  'problem.portForbidden': '1024 以下的連接埠留給系統使用。選一個大一點的。',
  'problem.unknown': '沒有成功。詳情寫在記錄檔資料夾的記錄檔裡。',
  'problem.dismiss': '關閉這則訊息',
  'problem.keyring':
    '你的金鑰由桌面的鑰匙圈保管，但 Burrowly 現在打不開。請解鎖鑰匙圈，或登出後重新登入。如果沒有鑰匙圈，請安裝 GNOME Keyring 或 KWallet。',
};
