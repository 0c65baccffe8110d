/** What a tournament does when its scorer ends a match, or wants to correct one. */
import { html } from '../../core/markup';
import { ops } from '../../core/operations';
import { nameOf } from '../../data/document';
import type { MatchRecord, NightRecord, TournamentRecord } from '../../data/records';
import { holdSaving } from '../../data/save';
import { SCORER_CONTEXT_LOST, wonSteps } from '../../domain/match/result/completion';
import { correctionPreparation, correctionSteps } from '../../domain/match/taking-back/corrections';
import { isTeamPlay } from '../../domain/sides/sides';
import { rcPrepareTournamentCorrection, rcTournamentCorrectionCheck } from '../../domain/tournaments/corrections';
import '../../domain/tournaments/finalize';
import { rcTournamentMatchLabel } from '../../domain/tournaments/match-states';
import type { EventStage } from '../../domain/tournaments/records';
import { tournamentHeading } from '../../match-end/screen';
import { modal } from '../../page/dialog';
import { rcTournamentContext } from './context';

/**
 * Gives what the scorer has open, but only if its match is this very object. The comparison is by
 * identity, so an equal copy of the record yields null, as does having nothing open. Callers take
 * null as "not open here".
 */
function contextOf(match: MatchRecord) {
  const live = rcTournamentContext();
  return live?.match === match ? live : null;
}

wonSteps.tournament = (night, match, winner) => {
  // Tested before the context is looked up, so a night of another mode, no night at all or a team
  // match leaves quietly and never reaches the throw below.
  if (night?.mode !== 'tournament' || isTeamPlay(match)) return;
  const live = contextOf(match);
  // Without the context there is no tournament or stage to finalize into, so the win stops here,
  // before anything is recorded by this step.
  if (!live) throw new Error(SCORER_CONTEXT_LOST);
  // The tap that has won saves once, at its end.
  holdSaving(() => ops.rcFinalizeTournamentMatch(live.tournament, live.stage, match, winner));
};

/** Tells why, when it is. */
function rcTournamentCorrectionBlocked(tournament: TournamentRecord, stage: EventStage, match: MatchRecord): boolean {
  // A check with a visible effect: true comes together with an open dialog naming the matches in
  // the way. With blocking ids 4 and 7 its note reads "Match 4, Match 7".
  const { allowed, blocking } = rcTournamentCorrectionCheck(tournament, stage, match);
  if (allowed) return false;
  modal(html`
    <h2>Correction blocked</h2>
    <div class="notice warning" role="alert">
      <strong>Later Tournament history has already started.</strong>
      <p>This result cannot be reopened because a dependent match is in progress or completed. Vq will not erase or rewrite scored downstream history.</p>
    </div>
    <p class="note">${blocking.map(({ id }) => `Match ${id}`).join(', ')}</p>
    <div class="button-row"><button type="button" class="primary" data-close-modal>Close</button></div>`);
  return true;
}

/** A tournament's match is corrected only while its scorer has it open; other matches are none of its business. */
const forOpenMatch =
  (allows: typeof rcPrepareTournamentCorrection) =>
  (night: NightRecord | null, match: MatchRecord): boolean => {
    // True means no objection, so nights of other modes pass whatever their match is.
    if (night?.mode !== 'tournament') return true;
    const live = contextOf(match);
    // The null test comes first because the check needs a tournament and a stage. A match that is
    // not open is refused with false and no dialog.
    return live !== null && allows(live.tournament, live.stage, match);
  };

// The answer is turned round: despite the key, true means that the correction may go on.
correctionSteps.tournamentBlocked = forOpenMatch((...open) => !rcTournamentCorrectionBlocked(...open));
// Here the preparing function is the check itself, so what it returns is passed on as it is.
correctionPreparation.tournament = forOpenMatch(rcPrepareTournamentCorrection);

tournamentHeading.lede = match => {
  const live = contextOf(match);
  if (!live) return '';
  const { tournament, stage } = live;
  const label = rcTournamentMatchLabel(tournament, match);
  // The parts are joined in a fixed order, such as "Spring Cup · Stage 2 · label · first player ·
  // second player". A match that is not open has an empty line instead.
  return [tournament.name, `Stage ${stage.number}`, label, ...match.playerIds.map(nameOf)].join(' · ');
};
