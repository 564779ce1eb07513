/** What tells people what went wrong, and what they can do about it. */
import type { problems as english } from '../en/problems';

/**
 * Turns each kind of failure into a Simplified Chinese sentence, mostly with a next step. A
 * problem added to the English table breaks the build until it has a text here. An image too
 * complex to draw has two texts: one names it through {file}, the other does without a name. The
 * unknown problem points to the log folder instead of a remedy.
 */
export const problems: Record<keyof typeof english, string> = {
  'problem.offline': 'Burrowly 连不上服务器。检查一下网络，再试一次。',
  'problem.insecure': 'Burrowly 没法确认这是不是真正的服务器。检查一下电脑的日期和时间，再试一次。',
  'problem.missing': '文件或文件夹已经不在那里了。',
  'problem.forbidden': 'Burrowly 没有权限使用这个文件或文件夹。看看谁能读取和修改它。',
  'problem.notPrivate':
    '别人也能进入存放宠物的文件夹，而 Burrowly 无法把它关上。请这台电脑的管理员给你一个能自己决定谁可以读取文件的主文件夹。',
  'problem.quota': '你在这个磁盘上的配额用完了。删掉一些自己的文件，或请这台电脑的管理员多给点空间。',
  'problem.homeAway': '现在连不上你的主文件夹，什么都存不了。等它恢复后再试一次。',
  'problem.diskFull': '磁盘满了。腾点地方，再试一次。',
  'problem.slowCommand': '这次花的时间比平常长。稍等一下再试。',
  'problem.tooHeavyFile': '图片 {file} 太复杂，画不出来。',
  'problem.tooHeavy': '这张图片太复杂，画不出来。',
  'problem.readOnly': '这个磁盘只能读取，什么都存不进去。',
  'problem.portInUse': '别的程序正在用这个端口。换一个吧。',
  'problem.addressNotHere': '这台电脑现在没有这个地址。从现有的地址里选一个吧。',
  'problem.portForbidden': '1024 以下的端口留给系统用。选一个大一点的。',
  'problem.unknown': '没成功。详情写在日志文件夹里。',
  'problem.dismiss': '关闭这条消息',
  'problem.keyring':
    '你的密钥由桌面的密钥环保管，Burrowly 现在打不开它。请解锁密钥环，或者注销后重新登录。如果没有密钥环，请安装 GNOME Keyring 或 KWallet。',
};
