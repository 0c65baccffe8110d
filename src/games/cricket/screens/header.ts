/** What the header of the shared scorer says of each game. */
import { state } from '../../../data/document';
import type { MatchFormat, MatchRecord, NightRecord } from '../../../data/records';
import { hfFormatForMatch } from '../../../domain/match-format';
import { playedIn } from '../../../domain/open-play';
import { isTeamPlay } from '../../../domain/sides/sides';
import type { ScorerShellData } from '../../../scorers/frame/shell';
import { isSlop, tacticsRangeOf } from '../rules';
import { roundLimitOf } from '../winning';
import { currentRound } from './competitors';

type Night = Pick<NightRecord, 'mode'> | null | undefined;

/**
 * Drops false, undefined and empty parts together with their separators, which lets callers write
 * a condition in place of a part.
 */
const joined = (...parts: (string | false | undefined)[]) => parts.filter(Boolean).join(' · ');

function m13aContext(night: Night, match: MatchRecord): string {
  // The state of the page is asked first, so an open competition wins over whatever the night and
  // the match say.
  if (state.ui.currentKind === 'tournament' && state.ui.competitionContext) return 'TOURNAMENT';
  const event = playedIn(night, match);
  if (event === 'league' || event === 'tournament') return event.toUpperCase();
  // Reached by every match outside a league or tournament; only here do the sides matter.
  return isTeamPlay(match) ? 'TEAMS / DOUBLES' : 'CASUAL';
}

/**
 * Keyed by every mode of the format, so a new mode does not compile until it has its words. The
 * empty text for off is dropped again by joined.
 */
const FORMATS: Record<MatchFormat['mode'], (format: MatchFormat) => string> = {
  off: () => '',
  legs: ({ legsToWin }) => `LEGS FIRST TO ${legsToWin}`,
  sets: ({ setsToWin, legsPerSetToWin }) => `SETS FIRST TO ${setsToWin} · LEGS / SET FIRST TO ${legsPerSetToWin}`,
};

/** Where the match stands in its format, and the format in words. */
export function m13hTargetFormatMeta(match: MatchRecord): { progress: string; format: string } {
  const format = hfFormatForMatch(match);
  const { legNumber, setNumber } = match.engine ?? {};
  // A leg number in the engine is shown even when the format is off, so off with leg 2 reads LEG
  // 2. A sets match without numbers yet reads SET 1 · LEG 1.
  const hasLegs = format.mode !== 'off' || Boolean(legNumber);
  return {
    progress: joined(format.mode === 'sets' && `SET ${setNumber || 1}`, hasLegs && `LEG ${legNumber || 1}`),
    format: FORMATS[format.mode](format),
  };
}

const m13hTargetProgress = (match: MatchRecord, round: string): string =>
  joined(round, m13hTargetFormatMeta(match).progress);
const m13hTargetFormatLabel = (match: MatchRecord, base: string): string =>
  joined(base, m13hTargetFormatMeta(match).format);

/** A declaration for those who ask. Nothing is limited by it: every game plays legs and sets. */
export function m13hFormatSupport() {
  // Builds new objects on each call and copies the casual list twice, so a caller that changes one
  // list alters neither the other nor a later answer.
  const contexts = (casual: readonly string[] = ['off']) => ({
    casualIndividual: [...casual],
    casualTeam: [...casual],
    league: ['off'],
    tournament: ['off'],
  });
  return {
    standard: contexts(['off', 'legs', 'sets']),
    noScore: contexts(),
    mickey: contexts(),
    random: contexts(),
    tactics: contexts(),
    cutthroat: contexts(),
  };
}

export type ShellDataOf = (night: Night, match: MatchRecord) => ScorerShellData & { gameName: string };

/**
 * Takes what sets a game apart, its name and its rules in words, and returns the function that
 * reads a night and a match. Context, round and format are worked out alike for all games.
 */
const shellData =
  (gameName: string, rules: (match: MatchRecord) => string): ShellDataOf =>
  (night, match) => {
    const contextLabel = m13aContext(night, match);
    const limit = roundLimitOf(match);
    // A league night also leads back to NIGHT. The word is used only for a night that is not
    // casual; otherwise the label is empty, even when the context says TOURNAMENT.
    const back = contextLabel === 'TOURNAMENT' ? 'TOURNAMENT' : 'NIGHT';
    // With a limit of 20 the third round reads ROUND 3 / 20, and without one just ROUND 3; set and
    // leg follow.
    return {
      gameName,
      contextLabel,
      progressLabel: m13hTargetProgress(match, `ROUND ${currentRound(match, limit)}${limit ? ` / ${limit}` : ''}`),
      formatLabel: m13hTargetFormatLabel(match, rules(match)),
      navLabel: night && night.mode !== 'casual' ? back : '',
    };
  };

/**
 * Returns a function, so it can serve as the whole rules text or be called with the match inside a
 * longer one, as Random and Tactics do.
 */
const scoringOr = (without: string) => (match: MatchRecord) => (match.scoringMode ? 'SCORING' : without);

export const m13bMickeyShellData = shellData('MICKEY MOUSE', scoringOr('NO SCORING'));
export const m13bCricketShellData = shellData('STANDARD CRICKET', scoringOr('NO SCORING'));
export const m13eRandomCricketShellData = shellData('RANDOM CRICKET', match =>
  joined(scoringOr('NO SCORE')(match), 'SAVED RANDOM TARGETS'),
);
/**
 * A match without scoring, strict and with a range of 15 reads NO SCORE · STRICT · 20 → 15. When
 * overkill is off its part is false, and joined leaves it out.
 */
export const m13fTacticsShellData = shellData('TACTICS', match =>
  joined(
    scoringOr('NO SCORE')(match),
    isSlop(match) ? 'SLOP' : 'STRICT',
    `20 → ${tacticsRangeOf(match)}`,
    match.tacticsOverkill && 'OVERKILL ON',
  ),
);
export const m13gCutthroatShellData = shellData('CUT-THROAT CRICKET', match =>
  match.scoringMode ? 'SCORING · LOWEST SCORE WINS' : 'NO SCORE · PURE CLOSURE RACE',
);
