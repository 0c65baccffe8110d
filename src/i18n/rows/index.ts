/**
 * The Chinese of every fixed text, a file for each room. A key is the whole text as the screen writes it, and stands
 * once, in whatever case; `../sentences.ts` tells how to write one with holes.
 *
 * The register: Simplified Chinese, the reader is 你, punctuation is full-width, and one space stands between Chinese
 * and a number or a Latin word. Separators and arrows stay as they are. What is under way begins with 正在, what is
 * done with 已, what failed with 无法. Terms are those of the glossary.
 */

import { backups } from './backups';
import { leagues } from './competition/leagues';
import { nightPlanning } from './competition/night-planning';
import { nights } from './competition/nights';
import { roster } from './competition/roster';
import { statistics } from './competition/statistics';
import { tournaments } from './competition/tournaments';
import { cricket } from './games/cricket';
import { golf } from './games/golf';
import { practiceParty } from './games/practice-party';
import { rules } from './games/rules';
import { scorers } from './games/scorers';
import { setup } from './games/setup';
import { x01 } from './games/x01';
import { glossary } from './glossary';
import { accounts } from './shared/accounts';
import { joining } from './shared/joining';
import { service } from './shared/service';
import { sync } from './shared/sync';
import { venue } from './shared/venue';
import { shell } from './shell';
import { vocabulary } from './vocabulary';

export const ROWS: Record<string, string>[] = [
  glossary,
  vocabulary,
  shell,
  leagues,
  nightPlanning,
  nights,
  tournaments,
  backups,
  rules,
  roster,
  practiceParty,
  cricket,
  golf,
  x01,
  service,
  accounts,
  scorers,
  setup,
  statistics,
  sync,
  venue,
  joining,
];

/** The welcome screen’s own wording: it holds over any other row, and only in its own case. */
export const LATE_ROWS: Record<string, string> = {
  'Connecting to host…': '正在连接主机……',
  'Choose how you want to play.': '请选择比赛方式。',
  'Let’s play': '开始玩吧',
  'Return to the night you joined.': '返回已加入的联赛之夜。',
  'Just score': '本机计分',
  'Play on this device. No account needed.': '在本设备上计分，无需账户。',
  'Run a league night': '主办联赛之夜',
  'Host sign-in and league management.': '主办人登录与联赛管理。',
  'Scan the host’s QR code.': '扫描主办人的二维码。',
  'Connect a board tablet': '连接靶位平板',
  'Score a game or join your league.': '为游戏计分，或加入你的联赛。',
};
