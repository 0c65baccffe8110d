/*
 * Checks the path from an English text to its Chinese, from whole texts down to the rows of the
 * dictionary. The first tables run texts through tx, then through txAroundNames, where names must
 * stay as they are even when they are also dictionary words. After that come the names gathered
 * from the document, the limits of the translation cache and the matching of rows with holes. The
 * last group checks the rows themselves for faults that the lookup would not report. The cache and
 * the document state belong to modules and are shared by the tests, so a test that depends on them
 * sets them up first.
 */
import { describe, expect, it } from 'vitest';
import { isStandIn } from '../core/markup';
import { replaceState } from '../data/document';
import { aDocument, aNight, aTeamMatch } from '../testing/documents';
import '../venue/labels';
import { translationCache, tx } from './lookup';
import { namesInUse, txAroundNames } from './names';
import { phraseRules } from './phrases';
import { ROWS } from './rows';
import { sentenceTranslator } from './sentences';

/**
 * Pairs are kept in a list and not merged into one object, because merging would hide a key that
 * stands in two tables.
 */
const rows = ROWS.flatMap(table => Object.entries(table));

// The exact text is tried before its lower-case form, which is why 'Next' and 'NEXT' differ while
// 'NEXT' and 'next' agree. Spaces around a text are put back after translation. A text such as
// '501 · Cricket · Best of 3' is split at its dots: 501 has no Latin letter and stays, and the
// other items are translated by themselves. '$& won' shows that a name is inserted literally,
// though replace gives '$&' a meaning of its own.
it.each([
  [undefined, ''],
  [501, '501'],
  ['12:30', '12:30'],
  ['  Bust  ', '  爆镖  '],
  [' won this Golf stage.', ' 赢得此高尔夫阶段。'],
  ['Next', '下一步'],
  ['NEXT', '下一场'],
  ['next', '下一场'],
  ['PLAY HERE', '在此设备比赛'],
  ['play here', '在本机比赛'],
  ['PLAY THIS MATCH', '开始本场比赛'],
  ['play this match', '开始此比赛'],
  ['GO BACK', '回退'],
  ['Delete game?', '删除游戏？'],
  [
    'Tied score: 王伟 · 李娜. Display order follows the original throwing order.',
    '分数并列：王伟 · 李娜。显示顺序按原投镖顺序。',
  ],
  ['Lives In', '居住地'],
  ['Let’s play', '开始玩吧'],
  ['LET’S PLAY', '开始比赛'],
  ["Let's play", "Let's play"],
  ['Just score', '本机计分'],
  ['JUST SCORE', '仅计分'],
  ['Connecting to host…', '正在连接主机……'],
  ['CONNECTING TO HOST…', 'CONNECTING TO HOST…'],
  ['RUN A LEAGUE NIGHT', 'RUN A 联赛之夜'],
  ['Registration link', '注册链接'],
  ['Wenlo & Darts', 'Wenlo & Darts'],
  ['Darts', '镖数'],
  ['Stage 2 of 5', '第 2 阶段，共 5 阶段'],
  ['3 players', '3 名玩家'],
  ['Ann is currently in a match. 李娜 is currently in a match.', 'Ann 正在比赛中。李娜 正在比赛中。'],
  ['This device offline, match in progress', '此设备已离线，比赛进行中'],
  ['Just score\n\n3 players', '本机计分\n\n3 名玩家'],
  ['Just score\n\nDouble Bull counts as a double.\n3 players', '本机计分\n\n双倍牛眼算作双倍区。\n3 名玩家'],
  ['Board A players', '靶位 A 玩家'],
  ['From Peru; lives in Chile', '来自 Peru，居住地 Chile'],
  ['5th to throw', '第 5 位投镖'],
  ['Best of 5', '最多 5 局'],
  ['Version 7.0.120', '版本 7.0.120'],
  ['Round 3', '第 3 轮'],
  ['Open Night', '打开 Night'],
  ['Delete League', '删除 League'],
  ['Player One won', 'Player One 获胜'],
  ['$& won', '$& 获胜'],
  ['Sign in to continue', '登录 to continue'],
  ['No players yet', '没有玩家 yet'],
  ['Busted', 'Busted'],
  ['Bust Bust', '爆镖 爆镖'],
  ['Checkout %: 40', '收镖率: 40'],
  ['Legs won: 3', '局 won: 3'],
  ['LEG 2 · SET 1', '第 2 局 · 第 1 盘'],
  ['ROUND 3 / 10', '第 3 轮 / 10'],
  ['501 · Cricket · Best of 3', '501 · 板球 · 最多 3 局'],
  ['501 · Quick Play · Casual Play', '501 · 快速比赛 · 休闲比赛'],
  ['99 Darts at XX · Options', '定点 99 镖 · 选项'],
  ['T20 at Bull · +60', 'T20，目标：牛眼 · +60'],
  ['LAST: 20 · HALF IT', '上轮：20 · 减半'],
  ['Playing on another device', '正在另一台设备上进行'],
  ['Team A won', 'A 队获胜'],
  ['Playing on Practice', '正在 Practice 上进行'],
  ['Night night_1 match match_2.playerIds must be an array.', '比赛之夜 night_1 的比赛 match_2.playerIds 必须是列表。'],
  ['501 + Cricket', '501 + 板球'],
  ['· Cricket', '· 板球'],
  ['No completed matches. This cannot be undone.', '没有已完成比赛。此操作无法撤销。'],
])('%j gives %j', (english, chinese) => {
  expect(tx(english)).toBe(chinese);
});

// 'Darts' and 'Ready' are names here and dictionary words as well. Beside other text they stay
// English, but 'Ready' standing alone is translated like a fixed text.
it.each([
  ['Ready · Double out', 'Ready · 双倍收镖'],
  [' Darts → Ready ', ' Darts → Ready '],
  ['Cricket · Darts vs $&', '板球 · Darts vs $&'],
  ['Move Ready up', '上移 Ready'],
  ['Move Cricket up', '上移板球'],
  ['Ready', '就绪'],
  ['Tied score: Ready · Darts. The Bull has decided.', '分数并列：Ready · Darts。由争牛决定胜负。'],
  ['99 Darts at XX: shown in Play', '定点 99 镖：在“开始比赛”中显示'],
])('among names, %j gives %j', (english, chinese) => {
  // The names come from this callback, so these cases do not depend on the document state.
  expect(txAroundNames(english, item => ['Darts', 'Ready', '$&'].includes(item))).toBe(chinese);
});

/** What the application calls somebody without a name is translated everywhere. */
const words = rows.map(([english]) => english).filter(english => /^[A-Z][\w ]*$/.test(english) && !isStandIn(english));

it.each([
  ['{} won', '{} 获胜'],
  ['Champion: {}', '冠军：{}'],
])('leaves a player called like any word of the dictionary in %j', (english, chinese) => {
  // Gathers the words that go wrong instead of stopping at the first, so a failure lists them all.
  const lost = words.filter(word => {
    // The words hold just letters, digits, underscores and spaces, so replace finds no '$'
    // sequence to expand in them.
    const sentence = english.replace('{}', word);
    return txAroundNames(sentence, item => item === word) !== chinese.replace('{}', word);
  });
  expect(lost).toEqual([]);
});

it('leaves every fixed text but a win as it is, whatever the players are called', () => {
  // Leaves out rows with holes and those ending in ' won', since the words before ' won' may be a
  // player's name.
  const fixed = rows.map(([english]) => english).filter(english => !/\{| won$/i.test(english));
  // The callback takes any run of word characters and spaces for a name, the hardest case for a
  // fixed text. The result must still equal that of plain tx.
  expect(fixed.filter(english => txAroundNames(english, item => /^[\w ]+$/.test(item)) !== tx(english))).toEqual([]);
});

it('knows teams, boards and devices as names, but not what the application calls them', () => {
  const match = aTeamMatch('m');
  // 'Bust' is a dictionary word given as a side's name and must stay, while 'Team B' is what the
  // application calls a side and must be translated. 'Practice' and 'Player phone' make the same
  // pair for the board and the device.
  match.sides = match.sides!.map((side, place) => ({ ...side, displayName: ['Bust', 'Team B'][place]! }));
  const remote = {
    boards: [{ label: 'Practice' }],
    devices: [{ deviceLabel: 'Host' }, { deviceLabel: 'Player phone' }],
  };
  // namesInUse takes no argument and reads the current state, so the document has to be in place
  // before it is called.
  replaceState(
    Object.assign(aDocument({ nights: [aNight('n', [match])], currentNightId: 'n' }), { venue: { remote } }),
  );
  const names = namesInUse();
  expect(txAroundNames('Bust · Team B · Practice · Host · Player phone', item => names.has(item))).toBe(
    'Bust · B 队 · Practice · Host · 玩家手机',
  );
});

it('keeps the last 1,024 texts in the order they came, and none that is long or has no letter', () => {
  // Earlier cases have filled the cache of the module, and the counts below need it empty.
  translationCache.clear();
  // One text without a letter, one a character too long and one of exactly 512, the longest that
  // is kept.
  for (const text of ['501', 'x'.repeat(513), 'x'.repeat(512)]) tx(text);
  expect([...translationCache.keys()]).toEqual(['x'.repeat(512)]);
  // Adds x1 to x1023, which with the long text makes 1,024 and fills the cache without pushing
  // anything out.
  for (let count = 1; count < 1024; count += 1) tx(`x${count}`);
  // A hit must not move the entry to the end. The next new text then drops this oldest one and
  // leaves x1 in front; had the hit counted as new, x1 would go and x2 would lead.
  tx('x'.repeat(512));
  tx('one more');
  expect([translationCache.size, translationCache.keys().next().value]).toEqual([1024, 'x1']);
});

describe('a row with holes', () => {
  // Rows of its own keep these cases apart from the dictionary. Holes are numbered in their
  // English order and a choice such as {leg|legs} takes no number, so in the third row {text} is
  // $3. A {text} is translated, a {name} is left alone and {n} takes only a number. 'Darts still
  // leads' must go to the second row, not to the first with 'Darts still' as the name.
  const bySentence = sentenceTranslator([
    ['{name} leads', '$1 领先'],
    ['{name} still leads', '$1 仍然领先'],
    ['{name} needs {n} {leg|legs} (of {text})', '$3 中 $1 还需 $2 局'],
  ]);
  it.each([
    ['Ready leads', 'Ready 领先'],
    ['$& $1 LEADS', '$& $1 领先'],
    ['Darts still leads', 'Darts 仍然领先'],
    ['Darts needs 1 leg (of Cricket)', '板球中 Darts 还需 1 局'],
    ['Darts needs 2 legs (of 501)', '501 中 Darts 还需 2 局'],
    ['Darts needs some legs (of 501)', undefined],
    ['501 · Darts leads', undefined],
  ])('%j gives %j', (english, chinese) => {
    expect(bySentence(english, tx)).toBe(chinese);
  });
});

describe('the rows', () => {
  it('hold a key once, but for the pairs whose case tells them apart', () => {
    // Sorting puts equal keys side by side, so comparing with the neighbour before finds them. The
    // lower-case table of the lookup holds one entry per key, so a pair outside this list would
    // lose one of its translations for other spellings.
    const keys = rows.map(([english]) => english.toLowerCase()).sort();
    expect(keys.filter((key, place) => key === keys[place - 1])).toEqual([
      'go back',
      'next',
      'place',
      'play here',
      'play this match',
    ]);
  });

  it('fill each of their holes, and have fixed words beside them', () => {
    const faulty = rows.filter(([english, chinese]) => {
      // Numbers the holes by their place: a row with {name}, {n} and {text} gives $1, $2 and $3.
      const holes = (english.match(/\{(n|id|name|text)\}/g) ?? []).map((_, place) => `$${place + 1}`);
      // The Chinese may use the holes in another order or more than once, so they are made unique
      // and sorted before the comparison. A missing or surplus number then shows as a difference.
      const filled = [...new Set(chinese.match(/\$\d/g))].sort();
      return String(holes) !== String(filled) || !/[A-Za-z]/.test(english.replace(/\{(n|id|name|text)\}/g, ''));
    });
    // A row is also faulty when no Latin letter is left beside its holes, as it would have no
    // fixed words to be recognised by.
    expect(faulty).toEqual([]);
  });

  it('render every phrase', () => {
    // The lookup takes the Chinese of a phrase from its lower-case table and assumes it is there.
    // A phrase without a row would have no Chinese to give.
    const keys = new Set(rows.map(([english]) => english.toLowerCase()));
    expect(phraseRules.filter(phrase => !keys.has(phrase.toLowerCase()))).toEqual([]);
  });
});
