/** All that differs between the games on the shared scorer. */
import type { MatchRecord, NightRecord } from '../../../data/records';
import { gameRuleText } from '../../../domain/games/labels/rule-texts';
import { type Target, targetsOf } from '../engine';
import { isSlop } from '../rules';
import { type ControlRenderer, m13aHitButtons, m13dCricketHitButtons, m13fTacticsHitButtons } from './board/hits';
import {
  m13bCricketShellData,
  m13bMickeyShellData,
  m13eRandomCricketShellData,
  m13fTacticsShellData,
  m13gCutthroatShellData,
  type ShellDataOf,
} from './header';

/**
 * What a game has to supply to be drawn by the shared scorer. A spec is made for one match and one
 * drawing, so its texts may depend on the options of that match.
 */
export interface TargetVariantSpec {
  key: string;
  gameName: string;
  rootClass: string;
  /**
   * Its length is also the total in the CLOSED figure on each card.
   */
  targets: Target[];
  controlRenderer: ControlRenderer;
  /**
   * The title and the column label are optional; among the specs below, Tactics is the one that
   * sets them.
   */
  boardTitle?: string;
  columnLabel?: string;
  boardHint: string;
  /**
   * Called at drawing time with the night and the match, and this is how the night reaches the
   * header; the spec makers themselves ignore it.
   */
  shellData: ShellDataOf;
  rulesText: string;
}

export type SpecOf = (night: NightRecord | null, match: MatchRecord) => TargetVariantSpec;

/**
 * The targets are copied into a new array, so reordering or trimming the list of the spec does not
 * touch the one that targetsOf returned.
 */
export const m13dMickeySpec: SpecOf = (_night, match) => ({
  key: 'mickey',
  gameName: 'MICKEY MOUSE',
  rootClass: 'm13-mickey-shell',
  targets: [...targetsOf(match)],
  controlRenderer: m13aHitButtons,
  boardHint: 'Tap the hit on the matching Mickey target',
  shellData: m13bMickeyShellData,
  rulesText:
    'Each credited dart adds marks to the existing Mickey target. Double / Treble allocation and scoring follow the current Vq rules.',
});

/**
 * The common part of the Cricket specs. It is spread first in each of them, so a property written
 * after it wins: Standard replaces rulesText that way, and Tactics replaces controlRenderer.
 */
const cricket = (key: string, match: MatchRecord) => ({
  key,
  targets: [...targetsOf(match)],
  controlRenderer: m13dCricketHitButtons,
  rulesText: gameRuleText(key),
});

/**
 * The key stays cricket-standard without scoring too; just the rules text changes with the mode.
 */
export const m13dStandardCricketSpec: SpecOf = (_night, match) => ({
  ...cricket('cricket-standard', match),
  gameName: 'STANDARD CRICKET',
  rootClass: 'm13-cricket-shell',
  boardHint: 'Tap S, D or T beside the Cricket target hit',
  shellData: m13bCricketShellData,
  rulesText: gameRuleText(match.scoringMode ? 'cricket-standard' : 'cricket-no-score'),
});

export const m13eRandomCricketSpec: SpecOf = (_night, match) => ({
  ...cricket('cricket-random', match),
  gameName: 'RANDOM CRICKET',
  rootClass: 'm13-cricket-shell m13-random-cricket-shell',
  boardHint: 'Tap S, D or T beside the saved Random Cricket target hit',
  shellData: m13eRandomCricketShellData,
});

/**
 * Strict or slop is read from the match each time, so the hint agrees with the way darts are
 * allocated.
 */
export const m13fTacticsSpec: SpecOf = (_night, match) => ({
  ...cricket('cricket-tactics', match),
  gameName: 'TACTICS',
  rootClass: 'm13-cricket-shell m13-tactics-shell',
  controlRenderer: m13fTacticsHitButtons,
  boardTitle: 'OBJECTIVE BOARD',
  columnLabel: 'OBJECTIVE',
  boardHint: `${isSlop(match) ? 'Slop' : 'Strict'} · actual darts are allocated once to an eligible objective`,
  shellData: m13fTacticsShellData,
});

/**
 * The hint follows scoringMode, as points pass to opponents with the target still open only in a
 * scoring game.
 */
export const m13gCutthroatSpec: SpecOf = (_night, match) => ({
  ...cricket('cricket-cutthroat', match),
  gameName: 'CUT-THROAT CRICKET',
  rootClass: 'm13-cricket-shell m13-cutthroat-shell',
  boardHint: match.scoringMode
    ? 'Tap S, D or T beside the target hit · overflow points go to opponents still open'
    : 'Tap S, D or T beside the target hit · overflow points are suppressed',
  shellData: m13gCutthroatShellData,
});
