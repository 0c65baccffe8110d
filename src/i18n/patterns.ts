/** Whole texts of a common shape. The first rule that fits decides; what it captures stays as it stands. */
const regexRules: [RegExp, string][] = [
  [/^Version\s+(.+)$/i, '版本 $1'],
  [/^Stage\s+(\d+)\s+of\s+(\d+)$/i, '第 $1 阶段，共 $2 阶段'],
  [/^Stage\s+(\d+)$/i, '第 $1 阶段'],
  [/^Round\s+(\d+)$/i, '第 $1 轮'],
  [/^Dart\s+(\d+)\s+of\s+(\d+)$/i, '第 $1 镖，共 $2 镖'],
  [/^Dart\s+(\d+)$/i, '第 $1 镖'],
  [/^(\d+)\s+players?$/i, '$1 名玩家'],
  [/^(\d+)\s+players selected$/i, '已选 $1 名玩家'],
  [/^(\d+)(?:st|nd|rd|th) to throw$/i, '第 $1 位投镖'],
  [/^(\d+)\s+match(?:es)?$/i, '$1 场比赛'],
  [/^(\d+)\s+stages?$/i, '$1 个阶段'],
  [/^(\d+)\s+rounds?$/i, '$1 轮'],
  [/^(\d+)\s+active$/i, '$1 个进行中'],
  [/^Best of\s+(\d+)$/i, '最多 $1 局'],
  [/^First to\s+(\d+)$/i, '先胜 $1 局'],
  [/^(.+)\swon$/i, '$1 获胜'],
  [/^(.+)\screated$/i, '已创建 $1'],
  [/^(.+)\supdated$/i, '$1 已更新'],
  [/^Open\s+(.+)$/i, '打开 $1'],
  [/^Resume\s+(.+)$/i, '继续 $1'],
  [/^Start\s+(.+)$/i, '开始 $1'],
  [/^Delete\s+(.+)$/i, '删除 $1'],
  [/^Edit\s+(.+)$/i, '编辑 $1'],
  [/^Add\s+(.+)$/i, '添加 $1'],
];

/**
 * Expects a text without space around it, since the patterns are anchored: "Round 3" gives "第 3
 * 轮", but with a space after the 3 no rule fits and the result is undefined. Order matters where
 * two rules fit: "Open Cup created" meets the rule for "created" before the one for "Open" and
 * gives "已创建 Open Cup".
 */
export function byPattern(core: string): string | undefined {
  // The patterns carry no `g` flag, so `test` keeps no position between calls and the shared rules
  // can be used again and again.
  const rule = regexRules.find(([pattern]) => pattern.test(core));
  // The pair is spread into pattern and replacement. As each pattern spans the whole text, nothing
  // of the English is left but what was captured.
  return rule && core.replace(...rule);
}
