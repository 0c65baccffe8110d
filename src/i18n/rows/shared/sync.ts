/**
 * Pairs whole English texts about accounts, syncing, rosters and shared boards with their Chinese,
 * as one of the tables gathered in `ROWS`. The holes of a key are counted from the left, whatever
 * word they hold, and the Chinese takes them back by number: "● {n}/{n} boards connected" fills $1
 * and $2 from two holes both written {n}. A choice of words such as {item|items} is not carried
 * over, so "{n} {item|items} waiting to sync" needs only $1. Punctuation belongs to the key, which
 * is why "timeout" and "timeout." are separate rows. Adding or moving a hole shifts the numbers
 * after it.
 */
export const sync = {
  'Could not confirm the result. Refresh before retrying.': '无法确认结果。重试前请先刷新。',
  'Session changed': '会话已更改',
  'Server update required — nothing was changed.': '需要更新服务器 — 没有任何更改。',
  'The action could not be saved.': '无法保存此操作。',
  Offline: '离线',
  'The connection is slow. Retry here; your saved connection and scores are kept.':
    '连接较慢。请在此重试；已保存的连接和比分会保留。',
  'Sign in required': '需要登录',
  'Session changed. Try again from the current account.': '会话已更改。请用当前账户重试。',
  'Player refresh is in progress. Pending work is kept.': '正在刷新玩家。待处理的内容会保留。',
  'Sign in as the host or register this board first.': '请先以主办人身份登录，或注册此靶位。',
  'Unsupported account action': '不支持的账户操作',
  'Local sync data belongs to another account.': '本机同步数据属于其他账户。',
  'Pending local darts data belongs to a different organization.': '待处理的本机飞镖数据属于其他组织。',
  'This device holds the data of another account. Sign in with that one, or export a backup in Settings, tap “Clear All Data” there, and sign in again.':
    '此设备保存着另一个账户的数据。请用那个账户登录；或先在“设置”中导出备份，再点按其中的“清除全部数据”，然后重新登录。',
  'This device holds the data of another league. Export a backup in Settings, sign out, and tap “Clear All Data” there.':
    '此设备保存着另一个联赛的数据。请先在“设置”中导出备份并退出登录，再点按其中的“清除全部数据”。',
  'Sync needs attention before changing organization.': '更换组织前，需要先处理同步问题。',
  'Device registration did not finish. Retry the connection.': '设备注册未完成。请重试连接。',
  'Signed in, but the device connection is unfinished. Retry connection; saved scores are retained.':
    '已登录，但设备连接尚未完成。请重试连接；已保存的比分会保留。',
  'This Vq account does not have access to an organization.': '此 Vq 账户无权访问任何组织。',
  'Sign in is already in progress.': '正在登录。',
  'No unfinished sign-in connection.': '没有未完成的登录连接。',
  'This Vq account has no organization access.': '此 Vq 账户没有组织访问权限。',
  'Local data belongs to another organization': '本机数据属于其他组织',
  'Sign in did not return a session.': '登录未返回会话。',
  'Night recovery expired. Export saved scores for the host.': '比赛之夜的恢复期已过。请导出已保存的比分交给主办人。',
  'Ask the host to renew this board registration.': '请让主办人续期此靶位的注册。',
  'Sign in again to continue synchronization.': '请重新登录以继续同步。',
  'Your sign-in has expired. Sign in again with the same account; saved games and pending results are retained.':
    '你的登录已过期。请用同一账户重新登录；已保存的游戏和待处理的结果会保留。',
  'Session refresh returned an incomplete response. Try again.': '刷新会话时收到的响应不完整。请重试。',
  FAILED: '失败',
  'Incomplete deletion sync response': '删除同步的响应不完整',
  PENDING: '待处理',
  'Player identity mappings conflict. Saved players are kept; review the sync report.':
    '玩家身份对应关系有冲突。已保存的玩家会保留；请查看同步报告。',
  'The roster response could not be verified. Saved players are kept.': '无法验证名单响应。已保存的玩家会保留。',
  'Resolve saved-data recovery before refreshing players.': '刷新玩家前，请先完成已保存数据的恢复。',
  'Sign in as the host before refreshing players.': '刷新玩家前，请先以主办人身份登录。',
  'Use the host account to refresh the organization roster.': '请使用主机账户刷新组织名单。',
  'Finish connecting this host account before refreshing players.': '刷新玩家前，请先完成此主机账户的连接。',
  'Use the original host workspace to refresh its roster.': '请使用原来的主机工作区刷新其名单。',
  'The selected organization changed. Reopen Account & Sync.': '所选组织已更改。请重新打开“账户与同步”。',
  'Saved data belongs to another account or organization. Keep it intact.':
    '已保存的数据属于其他账户或组织。请保持其完整。',
  'Connect to refresh players. Saved players are kept.': '请连接后再刷新玩家。已保存的玩家会保留。',
  'The host sign-in needs renewal. Saved players and pending work are kept.':
    '主机登录需要续期。已保存的玩家和待处理的内容会保留。',
  'Wait for the current sync to finish before refreshing players.': '刷新玩家前，请等待当前同步完成。',
  'This app needs the roster persistence update before refreshing players.': '刷新玩家前，此应用需要更新名单存储功能。',
  'The account changed. Reopen Account & Sync.': '账户已更改。请重新打开“账户与同步”。',
  'The server roster scope or freshness could not be verified. Existing players are kept.':
    '无法验证服务器名单的范围或时效。现有玩家会保留。',
  'Roster storage needs recovery. Sync is paused; keep saved data intact.':
    '名单存储需要恢复。同步已暂停；请保持已保存的数据完整。',
  'Account changed. Sign in and refresh players again.': '账户已更改。请登录后重新刷新玩家。',
  'Use Account & Sync to refresh players, or leave the scoring connection first.':
    '请通过“账户与同步”刷新玩家，或先退出计分连接。',
  'Choose a league before loading players.': '载入玩家前，请先选择联赛。',
  'This tablet is connected to another league. Existing players and scores have been kept.':
    '此平板已连接到其他联赛。现有的玩家和比分已保留。',
  'Resolve saved-data recovery before loading players.': '载入玩家前，请先完成已保存数据的恢复。',
  'Finish the current match or sync before loading players.': '载入玩家前，请先完成当前比赛或同步。',
  'Offline. Saved players are still available. Reconnect to refresh the league roster.':
    '已离线。已保存的玩家仍可使用。请重新连接以刷新联赛名单。',
  'The player storage update is unavailable.': '玩家存储更新不可用。',
  'Players are already loading. Please wait.': '正在载入玩家。请稍候。',
  'The server roster response could not be verified. Existing players are kept.':
    '无法验证服务器的名单响应。现有玩家会保留。',
  'Roster storage needs recovery. Keep saved data intact.': '名单存储需要恢复。请保持已保存的数据完整。',
  'Secure roster freshness verification is unavailable.': '无法安全地验证名单时效。',
  'Roster storage needs recovery.': '名单存储需要恢复。',
  'Roster recovery remains paused. Both saved copies are kept.': '名单恢复仍处于暂停状态。两份已保存的副本都会保留。',
  CONFLICT: '冲突',
  'Waiting for linked records; saved data retained.': '正在等待关联的记录；已保存的数据会保留。',
  'Ask the host to archive or reactivate shared players.': '请让主办人归档或重新启用共享玩家。',
  INVALID: '无效',
  'waiting for players': '等待玩家',
  'waiting for league night': '等待联赛之夜',
  'Waiting for match': '等待比赛',
  'This local item needs its original host account.': '此本机项目需要其原来的主机账户。',
  'Unknown queue operation {name}': '未知的队列操作 $1',
  'Waiting for player': '等待玩家',
  'Wait for the current score delivery to finish.': '请等待当前比分发送完成。',
  'Add a short correction reason.': '请简要填写更正原因。',
  'Only a returned result can begin this correction.': '只有已退回的结果才能开始更正。',
  'Session changed. Sign in before correcting this score.': '会话已更改。更正此比分前请先登录。',
  'This result is no longer awaiting correction. Refresh its status.': '此结果已不再等待更正。请刷新其状态。',
  'Begin the returned-score correction first.': '请先开始更正已退回的比分。',
  'Finish correcting the game before sending its result.': '发送结果前，请先完成游戏的更正。',
  'The original match context is unavailable.': '原比赛的信息不可用。',
  'This saved request belongs to an earlier submission. Reconcile its receipt.':
    '此已保存的请求属于较早的提交。请核对其回执。',
  'Session changed; result retained for reconciliation.': '会话已更改；结果已保留以便核对。',
  'The server did not confirm a durable result receipt.': '服务器未确认结果回执。',
  'Result receipt belongs to another match.': '结果回执属于另一场比赛。',
  'Sign in to review results.': '请登录以复核结果。',
  'The service did not return result receipts.': '服务未返回结果回执。',
  'A saved review operation is required.': '需要已保存的复核操作。',
  'Session changed; reconcile the review after signing in.': '会话已更改；请在登录后核对此次复核。',
  'The service did not confirm this saved review. Retry the same decision.':
    '服务未确认这次已保存的复核。请重试相同的决定。',
  'A valid match is required.': '需要有效的比赛。',
  'Add a short reason for the manual result.': '请简要填写手动结果的原因。',
  'Manual result evidence is required.': '手动结果需要比分记录。',
  'Manual result completion time is invalid.': '手动结果的完成时间无效。',
  'Sign in as Venue Host.': '请以场地主办人身份登录。',
  'A previous manual result is unconfirmed. Retry its original evidence before changing it.':
    '之前的手动结果尚未确认。更改前，请用原来的记录重试。',
  'Session changed; refresh before continuing.': '会话已更改；请先刷新再继续。',
  'The server did not confirm the manual result receipt.': '服务器未确认手动结果的回执。',
  'Signed out. Local darts remain available.': '已退出登录。本机比赛仍可使用。',
  'Signed in': '已登录',
  'Choose an organization': '请选择组织',
  'Retry connection': '重试连接',
  'Change organization': '更换组织',
  'View league night': '查看联赛之夜',
  'Refresh players only': '只刷新玩家',
  'Get shared players. Local-only profiles and pending work stay saved.':
    '获取共享玩家。仅存于本机的资料和待处理的内容会保留。',
  Unassigned: '未分配',
  Yes: '是',
  No: '否',
  'Signed in: {text}': '已登录：$1',
  'Account: {name}': '账户：$1',
  'Organization: {name}': '组织：$1',
  'Device registered: {text}': '设备已注册：$1',
  Online: '在线',
  'Last successful sync: {text}': '上次成功同步：$1',
  Never: '从未',
  'Pending: {n}': '待处理：$1',
  'Conflicts: {n}': '冲突：$1',
  'Failed: {n}': '失败：$1',
  'Installation UUID: {name}': '安装 UUID：$1',
  'API environment: {name}': '接口环境：$1',
  'Diagnostics → Sync': '诊断 → 同步',
  'Export Android diagnostics': '导出 Android 诊断',
  'Check event readiness': '检查赛事准备情况',
  'Check connection': '检查连接',
  'Show / export sync diagnostics': '显示 / 导出同步诊断',
  'Rejected work is saved on this device. Automatic retries are paused until the cause is corrected.':
    '被拒绝的内容已保存在此设备。问题解决之前，自动重试将暂停。',
  'Retry rejected work once': '重试一次被拒绝的内容',
  'this device': '此设备',
  'another device': '另一台设备',
  'Active shared matches': '进行中的共享比赛',
  'None.': '无。',
  'Vq Account and Sync': 'Vq 账户与同步',
  'Vq Account & Sync': 'Vq 账户与同步',
  'Server: {name} · used for live venue data': '服务器：$1 · 用于实时场地数据',
  'Sign out of this account? Saved scores stay on this device. Board assignments and shared matches remain reserved; use Manage league night to release them.':
    '退出此账户？已保存的比分会留在此设备上。靶位分配和共享比赛仍处于占用状态；请使用“管理联赛之夜”释放它们。',
  'Connection still unavailable — retry': '连接仍不可用 — 重试',
  'Connection failed — close and sign in': '连接失败 — 请关闭并登录',
  'Refreshing players…': '正在刷新玩家…',
  'Players refreshed: {n} added, {n} updated. Local-only profiles and pending work kept.':
    '玩家已刷新：添加 $1 名，更新 $2 名。仅存于本机的资料和待处理的内容已保留。',
  'Could not refresh players. Saved players are kept.': '无法刷新玩家。已保存的玩家会保留。',
  'Resolve the storage or game-data issues below before starting more play.':
    '继续比赛前，请先解决下方的存储或游戏数据问题。',
  'Local checks finished. This does not verify an entire multi-board event.':
    '本机检查已完成。这不代表整个多靶位赛事都已验证。',
  'Event readiness': '赛事准备情况',
  'Connected to the host. Choose any available match for the players standing at this board.':
    '已连接到主机。请为站在此靶位的玩家选择任意一场可用的比赛。',
  'Leave this board': '退出此靶位',
  'This tablet is signed in as host. Switch to board mode after syncing and resolving its matches.':
    '此平板以主机身份登录。请在同步并处理完其比赛后切换到靶位模式。',
  'Switch to QR pairing': '切换到二维码配对',
  'Saved scores stay on this device. Leaving requires a connection and no match in progress.':
    '已保存的比分会留在此设备上。退出需要网络连接，且没有进行中的比赛。',
  'Host organization': '主机所属组织',
  'Scan replacement QR': '扫描新的二维码',
  'Unsent work is saved here. Sync or review it before replacing this connection.':
    '未发送的内容已保存在本机。更换此连接前，请先同步或复核。',
  'Host reached.': '已连通主机。',
  'Leave this board connection? Saved scores stay here. Unsent work and assigned matches must be resolved first. You will need a new host QR code.':
    '退出此靶位连接？已保存的比分会留在本机。必须先处理未发送的内容和已分配的比赛。之后你需要新的主机二维码。',
  'Open sync diagnostics: {text}': '打开同步诊断：$1',
  'This is a snapshot of saved state. It does not verify a live connection or upload pending work.':
    '这是已保存状态的快照。它不会验证实时连接，也不会上传待处理的内容。',
  'Saved connection and queue status': '已保存的连接和队列状态',
  'Saved sync diagnostic snapshot': '已保存的同步诊断快照',
  'attempts {n}': '尝试 $1 次',
  'No error recorded': '没有错误记录',
  'File export is unavailable. Select the report text or screenshot the operation list.':
    '无法导出文件。请选中报告文本，或对操作列表截图。',
  'Sync report': '同步报告',
  'This snapshot shows the saved queue. It does not send or delete pending items. Screenshot the operation list below, or save the report.':
    '此快照显示已保存的队列。它不会发送或删除待处理的项目。请对下方的操作列表截图，或保存报告。',
  'Save this sync report': '保存此同步报告',
  'No global error recorded': '没有全局错误记录',
  'No outstanding queue operations in this snapshot.': '此快照中没有未完成的队列操作。',
  'Report JSON': '报告 JSON',
  'Sync report JSON': '同步报告 JSON',
  'Save dialog requested for {name}. Keep this screen if saving fails.':
    '已请求打开 $1 的保存对话框。如果保存失败，请保留此界面。',
  'Could not open file export. Select the report text or screenshot the operation list.':
    '无法打开文件导出。请选中报告文本，或对操作列表截图。',
  'Vq Account': 'Vq 账户',
  'Sign in to share Players, League Nights, Results and Stats across your Vq devices.':
    '登录后可在你的 Vq 设备之间共享玩家、联赛之夜、结果和统计。',
  'Choose organization': '选择组织',
  'This account has access to more than one Vq organization.': '此账户可访问多个 Vq 组织。',
  'Sign in is already in progress. Please wait.': '正在登录。请稍候。',
  'This account does not have access to a Vq organization.': '此账户无权访问任何 Vq 组织。',
  'Vq sign-in is temporarily unavailable.': 'Vq 登录暂时不可用。',
  'Signed in, but Vq could not finish connecting this device. Retry connection; your saved scores are kept.':
    '已登录，但 Vq 无法完成此设备的连接。请重试连接；已保存的比分会保留。',
  'Vq could not sign in right now. Check your connection and try again.': 'Vq 目前无法登录。请检查网络连接后重试。',
  'Signing in…': '正在登录…',
  '{n} players in saved State 11 data.': '已保存的数据（版本 11）中有 $1 名玩家。',
  'Saved game data is missing or unreadable. Open local play or restore a supported backup.':
    '已保存的游戏数据缺失或无法读取。请打开本机比赛，或恢复受支持的备份。',
  'Sync operations differ from saved storage. Keep this installation and export diagnostics; do not reset it.':
    '同步操作与已保存的内容不一致。请保留此安装并导出诊断；不要重置。',
  '{n} pending sync operations saved on this device. Pending is not accepted.':
    '此设备上保存了 $1 个待处理的同步操作。待处理不等于已接受。',
  'Board information below is a saved snapshot, not a live authorization check.':
    '下方的靶位信息是已保存的快照，并非实时的授权检查。',
  'Saved board information is damaged. Keep the saved scores and backup; reconnect for host reconciliation before relying on the assignment.':
    '已保存的靶位信息已损坏。请保留已保存的比分和备份；依赖此分配之前，请重新连接并由主机核对。',
  'Saved board assignment: {name}.': '已保存的靶位分配：$1。',
  'No saved scoring-board assignment. Local play remains separate from shared board assignment.':
    '没有已保存的计分靶位分配。本机比赛与共享靶位分配互不相关。',
  'One owned board match has saved scorer data and players. Open Board Home to validate and resume it. Cached ownership may require reconciliation after reconnecting.':
    '本机负责的一场靶位比赛有已保存的计分数据和玩家。请打开靶位主页以验证并继续。重新连接后，可能需要核对缓存的归属。',
  'No unambiguous active board match with saved scorer data was found. Keep existing scores; use Board Home and host reconciliation. Claim new shared matches online before play.':
    '没有找到唯一一场带有已保存计分数据的进行中靶位比赛。请保留现有比分；使用靶位主页并由主机核对。新的共享比赛请先在线认领再开始。',
  'A small save/read check passed. This does not guarantee space for a full night.':
    '小规模的读写检查已通过。这不保证有足够一整晚使用的空间。',
  'This device cannot save reliably. Export existing data before starting another match.':
    '此设备无法可靠地保存。开始下一场比赛前，请先导出现有数据。',
  'Installed game engine is loaded. Build {name}.': '已安装的游戏引擎已载入。版本 $1。',
  'Game engine is not loaded. Reopen the app before play.': '游戏引擎未载入。比赛前请重新打开应用。',
  'A locally stored session has not reached its expiry. Server access is not verified by this check.':
    '本机保存的会话尚未到期。此检查不验证服务器访问权限。',
  'Sign-in or board credentials need a connection check. Local saved play remains available.':
    '登录或靶位凭据需要联网检查。本机已保存的比赛仍可使用。',
  'Device reports a network connection. Service availability is untested here; use Sync now when you need to check it.':
    '设备显示已联网。此处未测试服务是否可用；需要检查时请使用“立即同步”。',
  'Device reports offline. New registration, assignment and result acceptance need the service.':
    '设备显示已离线。新的注册、分配和结果接受都需要服务。',
  'Last successful sync: {text}. This check makes no network requests.': '上次成功同步：$1。此检查不发出网络请求。',
  'not recorded': '未记录',
  'What would you like to do?': '你想做什么？',
  'No sign-in needed. Scan the host’s code and score as the scheduled players.':
    '无需登录。扫描主办人的代码，为已排定的玩家计分。',
  'Player account (optional)': '玩家账户（可选）',
  'Sign in only if you want a personal player profile.': '只有想要个人玩家资料时才需要登录。',
  'Roster recovery — sync paused': '名单恢复 — 同步已暂停',
  'Previous: {n} players. Refreshed: {n} players. Choose explicitly which saved roster to keep; saved results and local-only profiles are preserved.':
    '之前：$1 名玩家。刷新后：$2 名玩家。请明确选择保留哪份名单；已保存的结果和仅存于本机的资料会保留。',
  'The journal or current data does not match a known saved copy. Keep both copies intact and request recovery review.':
    '日志或当前数据与已知的副本不符。请保持两份副本完整，并申请恢复复核。',
  'Interrupted roster refresh': '名单刷新被中断',
  'Sync is paused. Both the previous and refreshed copies are saved on this device. Nothing will be uploaded by this recovery.':
    '同步已暂停。之前的副本和刷新后的副本都保存在此设备上。此次恢复不会上传任何内容。',
  'Close — keep paused': '关闭 — 保持暂停',
  'Use previous roster': '使用之前的名单',
  'Use refreshed roster': '使用刷新后的名单',
  'Recovery could not finish safely. Both copies are kept and sync remains paused.':
    '恢复无法安全完成。两份副本都会保留，同步仍然暂停。',
  'Shared canonical stats': '共享的正式统计',
  'Shared from completed Vq Results.': '来自已完成的 Vq 共享结果。',
  Losses: '负场',
  'Up to date': '已是最新',
  '{n} {item|items} waiting to sync': '$1 项等待同步',
  'Linked records need attention — saved data retained': '关联的记录需要处理 — 已保存的数据会保留',
  '{n} result(s) need correction': '$1 个结果需要更正',
  '{n} result(s) awaiting host approval': '$1 个结果等待主机批准',
  'Saved sync data needs recovery': '已保存的同步数据需要恢复',
  'Offline — saved on this device': '离线 — 已保存在此设备',
  'Local mode · saved on this device': '本机模式 · 已保存',
  'This tablet is a board of another league. Leave that board, then scan again.':
    '此平板是另一个联赛的靶位。请先离开该靶位，再重新扫描。',
  'Leave this board? Saved scores stay here.': '要离开此靶位吗？已保存的比分会留在本设备上。',
  'Sign-in expired · saved on this device': '登录已过期 · 已保存',
  'Connection unfinished — retry connection': '连接未完成 — 请重试连接',
  'Sync needs attention': '同步需要处理',
  '● Host connected': '● 主机已连接',
  '● {n}/{n} boards connected': '● $1/$2 个靶位已连接',
  '● {n} {board|boards} connected': '● $1 个靶位已连接',
  '● {name} connected': '● $1 已连接',
  'Invalid saved sync data': '已保存的同步数据无效',
  'Unfinished data recovery. Sync is paused and the saved recovery copy is retained. Keep app data intact and request recovery support.':
    '数据恢复尚未完成。同步已暂停，恢复副本会保留。请保持应用数据完整并寻求恢复支持。',
  'Current-stage publication needs attention.': '当前阶段的发布需要处理。',
  'Connect and sign in before assigning boards.': '分配靶位前，请先连接并登录。',
  'Open the event you want to assign.': '请打开要分配的赛事。',
  'Choose a match, select its device, and confirm before sending.': '请选择比赛及其设备，确认后再发送。',
  'Sync is in progress. Wait for it to finish, then assign the current stage.':
    '正在同步。请等待完成后再分配当前阶段。',
  'The account or selected event changed. Reopen the night before assigning.':
    '账户或所选赛事已更改。分配前请重新打开比赛之夜。',
  'The account or selected event changed.': '账户或所选赛事已更改。',
  'Set this device to Host / manage boards before Auto Assign.': '自动分配前，请将此设备设为“主机 / 管理靶位”。',
  'The account or selected event changed. Existing assignments are retained.':
    '账户或所选赛事已更改。现有的分配会保留。',
  'Sign out of the host account before pairing this board.': '配对此靶位前，请先退出主机账户。',
  'Sync pending local data with its original account before pairing this device.':
    '配对此设备前，请先用原账户同步待处理的本机数据。',
  'This device contains another account’s data. Use a separate installation.':
    '此设备含有其他账户的数据。请使用单独安装的应用。',
  'Offline · scores saved here': '离线 · 比分保存在本机',
  'Connection ended · ask the host to reconnect': '连接已结束 · 请让主办人重新连接',
  'Saved result needs review · automatic retry paused': '已保存的结果需要复核 · 自动重试已暂停',
  'Connection interrupted · retrying': '连接中断 · 正在重试',
  'Connected to host': '已连接到主机',
  'Board tablet': '靶位平板',
  Host: '主机',
  'Sync is running. Wait for it to finish.': '正在同步。请等待完成。',
  'Unsent work is saved on this device. Sync or review it before leaving this board.':
    '未发送的内容已保存在此设备。退出此靶位前，请先同步或复核。',
  'Session changed. Check this device again.': '会话已更改。请重新检查此设备。',
  'Resolve this board’s assigned match or pending result on the host before leaving.':
    '退出前，请先在主机上处理此靶位已分配的比赛或待处理的结果。',
  'Could not confirm the result. Ask the host to check this tablet before retrying.':
    '无法确认结果。重试前请让主办人检查此平板。',
  'Already checking this board.': '正在检查此靶位。',
  'This device is not connected as a board.': '此设备未作为靶位连接。',
  'Connect to leave this board. Saved scores stay here.': '请连接后再退出此靶位。已保存的比分会留在本机。',
  'Use the host QR code to connect a scoring tablet.': '请使用主机二维码连接计分平板。',
  'Sign in and choose an organization before assigning a shared board.': '分配共享靶位前，请先登录并选择组织。',
  'Connect to save a shared board assignment. Your current score is safe.':
    '请连接后再保存共享靶位分配。你当前的比分是安全的。',
  'Choose Host or a board.': '请选择主机或一个靶位。',
  'This device could not be registered. Try again when connected.': '无法注册此设备。请在连接后重试。',
  'Session changed. Refresh before continuing.': '会话已更改。请先刷新再继续。',
  'The server did not confirm the match change.': '服务器未确认比赛的更改。',
  'This saved claim belongs to another scoring session. Reconnect its original session before retrying.':
    '这次已保存的认领属于另一个计分会话。重试前请重新连接原会话。',
  'Connect this scoring device before claiming a match.': '认领比赛前，请先连接此计分设备。',
  'Session changed. Reconnect before retrying this saved claim.': '会话已更改。重试这次已保存的认领前，请先重新连接。',
  'The claim response belongs to another match.': '认领响应属于另一场比赛。',
  'No saved claim is available for this scoring session.': '此计分会话没有已保存的认领。',
  'Secure registration is unavailable on this browser.': '此浏览器不支持安全注册。',
  'Refresh the League Night, then delete it again.': '请刷新联赛之夜，然后再次删除。',
  'Update required before deleting this synced League Night.': '删除此已同步的联赛之夜前需要更新。',
  'Sign in as the host and connect before changing this shared night.':
    '更改此共享比赛之夜前，请先以主办人身份登录并连接。',
  'Saved scores are still waiting to sync. Wait for results to finish syncing before changing this night.':
    '已保存的比分仍在等待同步。更改此比赛之夜前，请等待结果同步完成。',
  'Shared night identity is missing. Refresh first.': '缺少共享比赛之夜的标识。请先刷新。',
  'The night-controls backend update is not installed. Nothing was changed.':
    '服务器尚未安装比赛之夜控制功能的更新。没有任何更改。',
  'Finish and sync active matches, and release unused board assignments, before changing this night.':
    '更改此比赛之夜前，请先完成并同步进行中的比赛，并释放未使用的靶位分配。',
  'Review pending or rejected results before changing this night.': '更改此比赛之夜前，请先复核待处理或被拒绝的结果。',
  'Sign in as the host and connect before changing a shared stage.': '更改共享阶段前，请先以主办人身份登录并连接。',
  'Wait for saved scores to finish syncing before editing stages.': '编辑阶段前，请等待已保存的比分同步完成。',
  'The shared night setup is unavailable. No stage was changed.': '共享比赛之夜的设置不可用。没有更改任何阶段。',
  'Sync all selected players before editing this stage.': '编辑此阶段前，请先同步所有已选玩家。',
  'This stage was changed on another device. Look at it again; nothing was changed here.':
    '此阶段已在另一台设备上更改。请重新查看；此处没有任何更改。',
  '{name} {was|were} changed on another device. Look at {it|them} again.': '$1 已在另一台设备上更改。请重新查看。',
  'Stage {n} was added on another device. Save again to add this one after it.':
    '另一台设备已添加第 $1 阶段。请再次保存，将此阶段添加到其后。',
  'Another device of the host has already set this final. Its players stand.':
    '主办方的另一台设备已经确定了这场决赛。以该设备选定的玩家为准。',
  'The stage-edit backend update is not installed. No stage was changed.':
    '服务器尚未安装阶段编辑功能的更新。没有更改任何阶段。',
  'This stage is already published to scoring devices. Only an upcoming unpublished stage can be changed safely.':
    '此阶段已发布到计分设备。只有尚未发布的后续阶段才能安全更改。',
  'Sign in as the host and connect before resetting a night.': '重置比赛之夜前，请先以主办人身份登录并连接。',
  'Open Reset on the host device that created this night. Its saved stage setup is needed to replay all stages. You can still delete the night instead.':
    '请在创建此比赛之夜的主机设备上打开“重置”。重赛所有阶段需要其中保存的阶段设置。你也可以改为删除此比赛之夜。',
  'Could not load this night. Check the connection and try again.': '无法载入此比赛之夜。请检查连接后重试。',
  'Open the match workspace first.': '请先打开比赛工作区。',
  'Resume the saved match first.': '请先继续已保存的比赛。',
  'Player phone': '玩家手机',
  'Server update required — nothing was changed. Match pickup is not enabled on this server yet.':
    '需要更新服务器 — 没有任何更改。此服务器尚未启用比赛认领。',
  'Connect this scoring device first.': '请先连接此计分设备。',
  'Send the saved result before picking up another match.': '认领另一场比赛前，请先发送已保存的结果。',
  'Open the tournament workspace first.': '请先打开锦标赛工作区。',
  'Tournament session was incomplete.': '锦标赛会话不完整。',
  'League Night access could not be activated.': '无法启用联赛之夜的访问权限。',
  'Send or resolve saved local sync work before switching to a player League Night session.':
    '切换到玩家的联赛之夜会话前，请先发送或处理本机已保存的同步内容。',
  'League Night navigation is unavailable. Reopen the app and try again.': '无法跳转到联赛之夜。请重新打开应用后重试。',
  'New local sync work was saved while connecting. Send or resolve it before switching.':
    '连接期间保存了新的本机同步内容。切换前请先发送或处理。',
  'This match still needs attention. Your score stays saved. Return using Resume joined night on the start screen; do not clear app data. Return to your own app?':
    '此比赛仍需处理。你的比分会保留。可通过开始界面的“继续已加入的比赛之夜”返回；不要清除应用数据。返回你自己的应用？',
  'Your match is not finished. Its score stays on this device: enter the night again to go on. Leave League Night mode?':
    '你的比赛还没有结束。比分会保留在此设备上：重新进入该比赛之夜即可继续。要退出联赛之夜模式吗？',
  'Your last result has not reached the host. It stays in History on this device. Leave League Night mode?':
    '主办方还没有收到你的上一个结果。它会保留在此设备的“历史”中。要退出联赛之夜模式吗？',
  'Open this tournament on the setup device to publish its fixtures. Saved scores are kept.':
    '请在设置此锦标赛的设备上打开它以发布赛程。已保存的比分会保留。',
  'Account changed. Refresh again.': '账户已更改。请再次刷新。',
  'Offline. Shared boards have not been checked; saved scores are retained.':
    '已离线。尚未检查共享靶位；已保存的比分会保留。',
  'Sign in to check shared boards.': '请登录以检查共享靶位。',
  'This device has unsent scores for this match. Sync or review them before freeing the board.':
    '此设备有该比赛未发送的比分。释放靶位前，请先同步或复核。',
  'Connect before freeing a shared board.': '释放共享靶位前，请先连接。',
  'Unsent match scores are saved here. Sync and resolve them before closing this night.':
    '本机保存着未发送的比分。结束此比赛之夜前，请先同步并处理。',
  'Connect before closing a shared night.': '结束共享比赛之夜前，请先连接。',
  'Sign in as the night host to clear this night.': '请以比赛之夜主办人的身份登录，才能清空此比赛之夜。',
  'Connect before clearing a shared night.': '清空共享比赛之夜前，请先连接。',
  'Connect before disconnecting a shared tablet.': '断开共享平板前，请先连接。',
  'Sign in as the host to share this League Night.': '请以主办人身份登录，才能共享此联赛之夜。',
  'Connect the host device to the internet, then try again.': '请将主机设备连接到互联网，然后重试。',
  'This League Night is no longer available on this device.': '此设备上已没有此联赛之夜。',
  'Could not publish the League Night.': '无法发布联赛之夜。',
  'The League Night is still syncing its players. Keep this screen open and try again if it does not finish.':
    '联赛之夜仍在同步玩家。请保持此界面打开，如未完成请重试。',
  'The League Night could not be published. Your local night is unchanged.':
    '无法发布联赛之夜。你本机的比赛之夜没有改变。',
  'Tournament players are still syncing. Retry after sync finishes.': '锦标赛选手仍在同步。请在同步完成后重试。',
  'Host account required.': '需要主机账户。',
  'Invalid tournament action.': '锦标赛操作无效。',
  'Device mode: {text}': '设备模式：$1',
  'Device mode: {text} · {name}': '设备模式：$1 · $2',
  'Network: {text}': '网络：$1',
  'Owner: {text}': '负责设备：$1',
  'A response confirms reachability only. Export sync diagnostics and note whether VPN was on or off.':
    '有响应只说明可以连通。请导出同步诊断，并注明 VPN 是否开启。',
  '{n} pending sync operations saved on this device; conflicts need host review. Pending is not accepted.':
    '此设备上保存了 $1 个待处理的同步操作；冲突需要主机复核。待处理不等于已接受。',
  'API environment: development': '接口环境：开发',
  'API environment: production': '接口环境：生产',
  'Waiting for {name} sync — saved data retained': '等待 $1 同步 — 已保存的数据会保留',
  'Waiting for {name} +{n} more sync — saved data retained': '等待 $1 及另外 $2 项同步 — 已保存的数据会保留',
  'Waiting for league-night sync — saved data retained': '等待联赛之夜同步 — 已保存的数据会保留',
  'Waiting for match sync — saved data retained': '等待比赛同步 — 已保存的数据会保留',
  'Waiting for player sync — saved data retained': '等待玩家同步 — 已保存的数据会保留',
  'authentication: {text}': '登录服务：$1',
  'sync: {text}': '同步服务：$1',
  '{text} (HTTP {n})': '$1（HTTP $2）',
  '{text} (HTTP {n}).': '$1（HTTP $2）。',
  service_responded: '服务已响应',
  unexpected_response: '响应异常',
  network_error: '网络错误',
  timeout: '超时',
  'timeout.': '超时。',
  'network_error.': '网络错误。',
  '{text} (removed locally)': '$1（已在本机移除）',
  'player player_{id}': '玩家 player_$1',
  'match match_{id}': '比赛 match_$1',
};
