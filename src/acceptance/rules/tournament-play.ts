/** A tournament's matches are played in the scorer, under their own ids, and hold on to their players. */

import { v47TournamentCard } from '../../competition/tournament/cards';
import { rcTournamentMatchMarkup } from '../../competition/tournament/event/match-tile';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import { nameOf, state } from '../../data/document';
import type { TournamentRecord } from '../../data/records';
import { activeNight } from '../../domain/open-play';
import { resolvePlayerById } from '../../domain/players/record';
import { playerDependencyInfo } from '../../domain/players/roster';
import { rcPrepareTournamentCorrection, rcTournamentCorrectionCheck } from '../../domain/tournaments/corrections';
import { allTournamentMatches, v47TournamentMatches } from '../../domain/tournaments/matches';
import { v50EventChampion } from '../../domain/tournaments/stages';
import { x01Engine } from '../../games/x01/engine';
import { confirmX01Finish, submitX01 } from '../../games/x01/play';
import { FINISH_WORDS } from '../../games/x01/rules';
import { typeDigit } from '../../games/x01/screens/keypad';
import { rcArchivePlayer, rcDeletePlayerRecord } from '../../roster/removal';
import { startGame } from '../fixtures/games';
import { count, find, goTo, has, parsed, textsOf, valuesOf } from '../fixtures/hands';
import { stopDrawing } from '../fixtures/play';
import { addPlayers, leavesDocument, reload, same } from '../fixtures/records';
import { FOUR } from '../fixtures/sides';
import { testTournament } from '../fixtures/tournament';
import { offering, onScreen, saying } from '../layout/promises';
import { pageScreen } from '../layout/screens';
import { group } from '../runner';
import { builderOnlyInCustom, customSequenceSurvivesModes, halfItStagesHaveOwnIds } from '../screens/games/half-it';
import { keepsDrillOptions, showsEveryDrillPanel, takesEveryDrill } from '../screens/stages';
import { backupRows } from './backups';

/**
 * Opening must give back the tournament's own match object and name its id in the competition
 * context. The empty nights and the single match show that nothing was made beside it.
 */
const opensWith = (gameChoice: string, kind: string) => () => {
  const { tournament, match, open } = testTournament(gameChoice);
  const kept = open() === match && state.ui.competitionContext?.competitionMatchId === match.id;
  return kept && match.engine?.kind === kind && !state.nights.length && v47TournamentMatches(tournament).length === 1;
};

function resumesAfterReload(): boolean {
  const { match, open } = testTournament();
  open();
  // The digits are typed but not submitted, so the check covers a half-entered score as well as
  // finished visits.
  for (const digit of '42') typeDigit(match, digit);
  // Clears what the interface remembers about the open match, so that opening has to find its way
  // back through the tournament alone.
  Object.assign(reload().ui, { competitionContext: null, currentKind: null });
  const again = open();
  return (
    again &&
    again !== match &&
    again.id === match.id &&
    again.status === 'in-progress' &&
    x01Engine(again).input === '42'
  );
}

/**
 * Plays a one-leg final to its end through the scorer. A1 scores 180 and leaves 121, C1 scores 0,
 * and A1 takes the 121 to reach zero.
 */
function playedFinal() {
  stopDrawing();
  const played = testTournament('301:1');
  const { match, open } = played;
  open();
  for (const total of [180, 0, 121]) submitX01(activeNight() ?? null, match, total);
  // The winning visit also needs its finish confirmed, here as a double, before the caller gets
  // the match back.
  confirmX01Finish(activeNight() ?? null, match, FINISH_WORDS.double, 3);
  return played;
}

/** What the final says when its tournament advances. The scorer's own note of the winner is taken away before. */
function writesBeforeAdvancing(): boolean {
  // The real operations are taken out before the replacements go in, because the wrappers call
  // them and would otherwise call themselves.
  const { rcFinalizeTournamentMatch, rcResolveTournamentProgress } = ops;
  const found: unknown[] = [];
  ops.rcFinalizeTournamentMatch = (tournament, stage, match, ...rest) => {
    // With the winner removed here, a winner seen later can only have been written after this
    // point, by the finalizing step or what it calls.
    match.winnerId = null;
    return rcFinalizeTournamentMatch(tournament, stage, match, ...rest);
  };
  ops.rcResolveTournamentProgress = (tournament, stage) => {
    // Noted before the real operation runs, so it shows what the match said when advancement began
    // and not what advancement made of it.
    found.push(...v47TournamentMatches(tournament).map(({ status, winnerId }) => [status, winnerId]));
    rcResolveTournamentProgress(tournament, stage);
  };
  const { tournament } = playedFinal();
  // The list must hold exactly one entry, which also means that progress was resolved once, for a
  // tournament with one match.
  return same(found, [['completed', 'A1']]) && tournament.status === 'completed';
}

/**
 * Draws the tile afresh from the records at each call, into a parsed document apart from the page.
 * A tile taken earlier does not follow later changes.
 */
function tileOf({ tournament, stage, match }: ReturnType<typeof testTournament>): Element {
  return find('.match-tile', parsed(rcTournamentMatchMarkup(tournament, stage, match)));
}

/**
 * Decides the match without opening the scorer, which leaves a result that has no engine behind
 * it.
 */
function decidedFinal() {
  const event = testTournament();
  event.decide();
  return event;
}

/** Both semi-finals are decided. */
function beforeFinal() {
  // Four entrants make three matches: the first two are the semi-finals and the third is the final
  // that their winners fill.
  const event = testTournament('501:1', FOUR);
  for (const match of event.matches.slice(0, 2)) event.decide(match);
  return { ...event, final: event.matches[2]! };
}

function correctionClearsFinal(): boolean {
  const { tournament, stage, match, matches, final } = beforeFinal();
  const ids = matches.map(({ id }) => id);
  // The order of the conditions matters: the final must hold two players before the correction and
  // none after it. Without the first part, a final that was never filled would pass.
  const cleared =
    final.playerIds.length === 2 && rcPrepareTournamentCorrection(tournament, stage, match) && !final.playerIds.length;
  // The final stays as a record with its id and only loses its players. The ids are compared in
  // order, so a match removed, added or replaced would fail here.
  return (
    cleared &&
    final.status === 'not-started' &&
    same(
      v47TournamentMatches(tournament).map(({ id }) => id),
      ids,
    )
  );
}

function begunFinalBlocksCorrection(): boolean {
  const { tournament, stage, match, final, open } = beforeFinal();
  // Opening the final is enough to block the correction; no score has to be entered.
  open(final);
  // Both ways in are tried: the check has to say no, and the preparation, when called all the
  // same, must leave the document as it was.
  return (
    !rcTournamentCorrectionCheck(tournament, stage, match).allowed &&
    leavesDocument(() => rcPrepareTournamentCorrection(tournament, stage, match))
  );
}

/**
 * The tournament is made first, since the dependencies are read from the document. An undecided
 * one must count as active and a decided one as history, and either must stop the deletion.
 */
const holdsPlayer = (made: () => unknown, reason: 'hasActiveDependency' | 'hasHistoricalDependency') => () => {
  made();
  const impact = playerDependencyInfo('A1');
  return impact[reason] && !impact.canPermanentDelete && leavesDocument(() => rcDeletePlayerRecord('A1'));
};

/**
 * The rows spread in at the end join this group and are reported after its own.
 */
export const repairs = group('v5.0 RC repair regression', {
  'Tournament X01 launches existing match ID without a fake League Night': opensWith('501:1', 'x01'),
  'Tournament Cricket launches the existing Cricket scorer engine': opensWith('cricket:1', 'cricket'),
  'Tournament Mickey launches the existing Mickey scorer engine': opensWith('mickey:1', 'mickey'),
  'Tournament resume preserves the same match and engine after JSON reload': resumesAfterReload,
  'Scorer completion writes winner before Tournament advancement': writesBeforeAdvancing,
  'Tournament scoring produces one logical match and no Night history clone': () => {
    const { match } = playedFinal();
    // Read back through a reload, so the single match and the absence of nights hold for what was
    // stored and not just for what is in memory.
    const { nights, tournaments } = reload();
    return (
      !nights.length &&
      same(
        allTournamentMatches(tournaments!).map(({ id }) => id),
        [match.id],
      )
    );
  },
  'Scorer-backed Tournament match has no independent manual winner control': () => {
    const tile = tileOf(testTournament());
    // The list of buttons is compared whole, so one more button for naming a winner would fail the
    // row.
    return same(textsOf('button', tile), ['PLAY MATCH']) && has('[data-rc-tournament-match]', tile);
  },
  'Legacy completed manual Tournament result remains engine-free history': () => {
    const event = decidedFinal();
    const told = tileOf(event).textContent!.includes('Historical manual result · no fabricated scorer log.');
    // Drawing is tested as well: making the tile of an old result must not write anything into the
    // document, such as an engine.
    return told && !has('button', tileOf(event)) && !event.match.engine && leavesDocument(() => tileOf(event));
  },
  'Permitted upstream correction preserves IDs and clears only unstarted dependent placement': correctionClearsFinal,
  'Upstream correction is blocked when a dependent match has started': begunFinalBlocksCorrection,
  'Every supported Practice stage option panel renders': showsEveryDrillPanel,
  'Practice configuration values persist through plan JSON reload': keepsDrillOptions,
  'Every Practice stage accepts configured values and reloads its plan': takesEveryDrill,
  'Half It live Games DOM has unique IDs and Custom state preserves draft': customSequenceSurvivesModes,
  'League Night Half It stage cards have unique live IDs': halfItStagesHaveOwnIds,
  'Active Tournament participant cannot be permanently deleted': holdsPlayer(testTournament, 'hasActiveDependency'),
  'Completed Tournament participant/winner cannot be permanently deleted': holdsPlayer(
    decidedFinal,
    'hasHistoricalDependency',
  ),
  'Deactivation preserves exact stable ID and historical resolution': () =>
    testTournament() &&
    rcArchivePlayer('A1') &&
    resolvePlayerById(reload(), 'A1')?.active === false &&
    nameOf('A1') === 'A1',
  'Archived player is excluded from normal new Tournament selection': () => {
    addPlayers('A1', 'C1');
    rcArchivePlayer('A1');
    goTo('new-tournament');
    // C1 is the control. If A1 alone were looked for, a page that listed nobody would pass.
    return same(
      ['A1', 'C1'].map(id => has(`[data-tourney-player="${id}"]`)),
      [false, true],
    );
  },
  'Dependency-free player can be deleted without source-record deletion': () => {
    testTournament();
    // The tournament and this game give the comparison some records to work on. The player to be
    // deleted is added afterwards and takes part in neither.
    startGame('x01-501');
    addPlayers('Free Player');
    // A function, because the records are read before and after the deletion. Each reading is
    // cloned so that the first one cannot change along with the state.
    const records = () => clone([state.nights, state.golfGames, state.tournaments]);
    const before = records();
    return rcDeletePlayerRecord('Free Player') && !resolvePlayerById(state, 'Free Player') && same(records(), before);
  },
  ...backupRows,
});

const newTournament = pageScreen('new-tournament');

export const offersTournamentLogo = onScreen(
  newTournament,
  saying('Camera / Gallery'),
  offering('[aria-label="Vq tournament identity"] .logo-picker'),
  page => has('#new-tournament-logo-data', page),
);

const hubCard = (tournament: TournamentRecord) => parsed(v47TournamentCard(tournament));

/**
 * Two tournaments exist, one open and one decided. Both show a logo, hence the count of 2, but the
 * button to abandon may carry only the id of the open one.
 */
export function onlyActiveCanBeAbandoned(): boolean {
  const { tournament } = testTournament();
  decidedFinal();
  goTo('tournaments');
  return same(valuesOf('data-v47-abandon-tournament'), [tournament.id]) && count('#main .v50-tournament-logo') === 2;
}

/**
 * Compared as a whole list with the headings of the page, so a heading that is added, missing or
 * moved fails the row.
 */
const SECTIONS = [
  'Tournament details',
  'Participants',
  'Stages',
  'Stage configuration',
  'Place players',
  'Review and start',
];

/**
 * Some rows draw a page and others only ask the records or a card's markup, which needs no
 * navigation.
 */
export const tournamentEvents = group('Tournament event & Half It state v5.0', {
  'Tournament setup is six-step and stage-first before placement': onScreen(newTournament, page =>
    same(textsOf('[data-ui657-tournament-step] .m14-step-head h2', page), SECTIONS),
  ),
  'Tournament setup exposes optional custom logo': offersTournamentLogo,
  'Half It builder is nested only inside Custom state': builderOnlyInCustom,
  'Event Tournament has self-contained champion logic': () =>
    v50EventChampion(testTournament().tournament) === null && v50EventChampion(decidedFinal().tournament) === 'A1',
  'Tournament hub cards render event logos': () => has('.v50-tournament-logo', hubCard(testTournament().tournament)),
  'Tournament detail exposes edit identity and stage structure': () => {
    goTo('tournament-detail', { tournamentId: testTournament().tournament.id });
    // saying builds a test for a page, and here it is applied at once to the live document that
    // goTo has just filled.
    return saying('Edit Tournament', 'Competition structure', 'Stage 1')(document);
  },
});
