/** The texts of live tournaments choose their language themselves, when they are drawn. */
import { vq65Text } from '../../page/bilingual';

/**
 * The English text is itself the key, and say accepts nothing but these keys, so a text without a
 * translation fails when compiling. Whoever rewords an entry must change its callers to the same
 * characters, down to the curly apostrophes. Two entries for the connection end in a space because
 * the view appends the time or the error to them; the Chinese ones end in full-width punctuation
 * and need none.
 */
const CHINESE = {
  'Choose a standalone tournament.': '请选择独立锦标赛。',
  'Another host updated this event. Local changes are kept; do not overwrite the newer event.':
    '另一主办设备已更新赛事。本地修改已保留，请勿覆盖新版本。',
  'JOIN EVENT': '加入活动',
  'Join as a scoring device. View the live draw, bracket and stats. No account required.':
    '无需账号，加入计分并查看现场抽签、对阵和统计。',
  'Event link': '活动链接',
  Done: '完成',
  'Use the code shown above.': '请使用上面的代码。',
  'Hosted tournaments': '主办赛事',
  'No hosted tournaments.': '暂无主办赛事。',
  Close: '关闭',
  'VIEW TOURNAMENT': '查看锦标赛',
  'JOIN CODE / QR': '加入代码 / 二维码',
  'Registered viewers see updates while the host app is open and connected.':
    '主办人应用打开并联网时，已加入的观众可查看更新。',
  'Finish revealing the live draw before starting a match.': '请先完成现场抽签公布，再开始比赛。',
  'Connecting…': '连接中…',
  'Connected · Last host update: ': '已连接 · 主办人最后更新：',
  'Not connected. Showing the last update. ': '连接中断，显示上次更新。',
  'Review results': '审核赛果',
  Winner: '胜者',
  Approve: '批准',
  'Return for correction': '退回更正',
  'Cancel tournament': '取消锦标赛',
  'Cancel this tournament? Active matches will stop. Saved scores remain available for recovery.':
    '取消此锦标赛？正在进行的比赛将停止，已保存的分数仍保留用于恢复。',
  'REVEAL THE DRAW': '公布抽签',
  'REVEAL NEXT PLACE': '公布下一个位置',
  'To be decided': '待定',
  'Standalone tournament': '独立锦标赛',
  'Live draw': '现场抽签',
  'Waiting for the host to reveal the next place.': '等待主办人公布下一个位置。',
  Round: '轮次',
  'Waiting for qualifiers.': '等待晋级选手。',
  'Tournament stats': '锦标赛统计',
  'Wins count approved matches only. Averages include provisional live X01 scores; byes do not count.':
    '胜场仅统计已批准赛果。平均分含实时X01临时分数；轮空不计入场次。',
  Player: '选手',
  Played: '场次',
  Wins: '胜',
  Losses: '负',
  Average: '平均分',
  Checkout: '最高结镖',
  'Available matches': '可用比赛',
  'PLAY HERE': '在此比赛',
  RESUME: '继续比赛',
  'Waiting for the host to publish an unlocked match.': '等待主办人发布已解锁比赛。',
  'The host is not connected. New matches appear once the host’s device is back.':
    '主办人未连接。主办设备恢复连接后会出现新比赛。',
  'The host has cancelled this tournament. Saved scores stay on their devices.':
    '主办人已取消此锦标赛。已保存的分数仍保留在各设备上。',
  'This tournament is not on this device yet.': '此锦标赛尚未在本设备上。',
  'Its next match appears once a device of the host leads it on. No other device loses it.':
    '任一主办设备继续主持后，即会出现下一场比赛；其他设备上的赛事不会丢失。',
  'Live in your league': '联赛中正在进行',
  'LEAD IT ON HERE': '在此继续主持',
  'Refresh the tournament and try again.': '请刷新锦标赛后重试。',
  'Event access has ended.': '活动访问权限已结束。',
  'Use a tournament event QR or code.': '请使用锦标赛二维码或代码。',
  'This registration code is not valid. A league night’s code goes behind the QR sign at the top of the page.':
    '此注册代码无效。联赛之夜的代码请点按页面顶部的二维码图标后输入。',
  'Scan a QR code or enter the 8-character event code.': '扫描二维码或输入8位赛事代码。',
  'Scan QR code': '扫描二维码',
  'Join tournament': '加入锦标赛',
  Cancel: '取消',
  'Enter the event code below. Camera scanning requires the Android app.':
    '请在下方输入赛事代码。相机扫描需要安卓应用。',
  'My tournaments': '我的锦标赛',
  'No tournaments are linked to your player account.': '您的选手账号尚未关联锦标赛。',
};

/**
 * Looks up the translation and leaves the choice to vq65Text: say('Close') hands it Close and 关闭.
 * The result is a plain string that does not follow a later change of language, so call it while
 * drawing and keep the key, not the result, in a constant, as joining does with UNKNOWN.
 */
export const say = (english: keyof typeof CHINESE): string => vq65Text(english, CHINESE[english]);

/**
 * Keys are matched exactly as they arrive, which is why underscores and hyphens stand side by
 * side. Open and active deliberately read the same on screen. Each label is a pair in the order
 * vq65Text takes its arguments, English first, because it is spread into that call.
 */
const STATUSES = new Map<string, [english: string, chinese: string]>([
  ['open', ['Live', '进行中']],
  ['active', ['Live', '进行中']],
  ['ready', ['Ready', '可开始']],
  ['in_progress', ['In progress', '比赛中']],
  ['awaiting_approval', ['Awaiting approval', '等待审核']],
  ['completed', ['Completed', '已完成']],
  ['cancelled', ['Cancelled', '已取消']],
  ['not-started', ['Not started', '未开始']],
  ['locked', ['Locked', '未解锁']],
]);

/**
 * A status that is not in the table is shown as it came: ready becomes Ready or 可开始, while an
 * unlisted paused would stay paused in both languages.
 */
export function vq65Status(status: string): string {
  const label = STATUSES.get(status);
  return label ? vq65Text(...label) : status;
}
