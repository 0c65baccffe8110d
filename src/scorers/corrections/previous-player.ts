/** UNDO DART and PREVIOUS PLAYER of every scorer that goes back turn by turn. */
import { onClick } from '../../core/controls';
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { ops } from '../../core/operations';
import { Vq } from '../../core/root';
import { nameOf } from '../../data/document';
import type { Id, MatchRecord, NightRecord } from '../../data/records';
import { commit } from '../../data/save';
import { prepareCorrection } from '../../domain/match/taking-back/corrections';
import {
  canPrevious,
  type PreviousTurn,
  previousTurn,
  takeBackDart,
  takeBackTurn,
} from '../../domain/match/taking-back/turns';
import { activeNight, openMatch, pointAt } from '../../domain/open-play';
import { t65SideOf, t641SideLabel } from '../../domain/sides/sides';
import { ui653CurrentPlayerId } from '../../domain/sides/thrower';
import { closeModal } from '../../page/dialog';
import { padKeys } from '../../page/pad-keys';
import { toast } from '../../page/toast';
import { m13cCorrectionModal } from './dialog';

/** Takes back one dart of the turn in progress. */
export function undoDart(match: MatchRecord): boolean {
  // With no dart to take back nothing has changed, so nothing is saved.
  if (!takeBackDart(match)) return false;
  commit();
  return true;
}

const bold = (name: string): Markup => html`<strong>${personName(name)}</strong>`;

/** What is lost of the turn in progress. */
function discarded(match: MatchRecord, { partial, currentInput }: PreviousTurn): MarkupPart {
  // Darts already thrown go before a typed score, so at most one of the two losses is named. With
  // `partial` 1 the line speaks of "1 current dart", with 2 of "2 current darts".
  if (partial) {
    const thrower = bold(nameOf(ui653CurrentPlayerId(match)));
    return html`${thrower}'s ${partial} current ${partial === 1 ? 'dart' : 'darts'} will be discarded.`;
  }
  return currentInput && 'The current uncommitted score entry will be cleared.';
}

/**
 * Puts the question's lines in the order in which things happen: what is lost of the present turn,
 * which turn is removed, who throws next. The first falls out through the filter when nothing of
 * the present turn would be lost.
 */
function consequences(match: MatchRecord, turn: PreviousTurn): MarkupPart[] {
  const player = bold(nameOf(turn.playerId));
  const unit = turn.kind === 'x01' ? 'visit' : 'turn';
  const side = turn.team && html` for ${bold(t641SideLabel(t65SideOf(match, turn.sideId)))}`;
  return [
    discarded(match, turn),
    html`${player}'s last completed ${unit}${side} will be removed.`,
    html`${player} will become the current thrower.`,
  ].filter(Boolean);
}

/** Removes the last completed turn without asking; false when there is none, or it must stay. */
export function goBack(night: NightRecord | null, match: MatchRecord): PreviousTurn | false {
  // The order matters. `takeBackTurn` changes the match, so it comes last and is not reached when
  // there is no previous turn or the preparation refuses.
  const turn = previousTurn(match) && prepareCorrection(night, match) && takeBackTurn(match);
  if (!turn) return false;
  // The match is saved after the turn has been removed and play pointed at it. Closing the dialog
  // here covers the case in which a question led to this call.
  pointAt(match);
  closeModal();
  commit();
  toast(`${nameOf(turn.playerId)} restored as current thrower`, 'good');
  return turn;
}

/** The match may have changed while the question was open. */
function confirmGoBack(matchId: Id): void {
  // The open match is looked up again and compared by id. If another one is open by now, or none,
  // the answer is ignored. `goBack` then looks for the previous turn afresh instead of relying on
  // the one in the question.
  const match = openMatch();
  if (match?.id === matchId) goBack(activeNight() ?? null, match);
}

/**
 * Asks first and changes nothing itself. The night is not used, since `confirmGoBack` takes the
 * one that is active when the answer comes; the parameter is there so that this fits the same
 * callers as `undoEntry`.
 */
export function m13cRequestPreviousTurn(_night: NightRecord | null, match: MatchRecord): void {
  const turn = previousTurn(match);
  if (!turn) {
    toast('No completed previous turn is available', 'bust');
    return;
  }
  const title = `GO BACK TO ${nameOf(turn.playerId).toUpperCase()}?`;
  // The callback keeps the id alone, not the match object.
  m13cCorrectionModal('previous-turn', title, consequences(match, turn), 'GO BACK', () => confirmGoBack(match.id));
}

/** The one undo button of X01: a dart where darts are entered, else the last visit. */
export function undoEntry(night: NightRecord | null, match: MatchRecord): void {
  // A dart goes at once, without a question. A visit is asked about first.
  if (match.inputMode === 'dart') undoDart(match);
  else m13cRequestPreviousTurn(night, match);
}

/**
 * Binds a control to an action on whatever match is open at the click. Without one the click does
 * nothing, and a match outside a night gets null for it.
 */
const onOpenMatch = (control: string, act: (night: NightRecord | null, match: MatchRecord) => unknown) =>
  onClick(control, () => {
    const match = openMatch();
    if (match) act(activeNight() ?? null, match);
  });

onOpenMatch('data-m13c-prev', m13cRequestPreviousTurn);
onOpenMatch('#xundo', undoEntry);
onOpenMatch('#target-undo', (_night, match) => undoDart(match));
padKeys('lift', 'data-m13c-prev', '#xundo', '#target-undo');

Vq.define('Corrections', {
  owner: 'shared-correction-semantics',
  semantics: Object.freeze(['UNDO DART', 'PREVIOUS PLAYER', 'EDIT / SCORE LOG']),
  // Callers of this interface pass a kind and a night too; the work needs the match alone.
  undoDart: (_kind: unknown, _night: NightRecord | null, match: MatchRecord) => undoDart(match),
  previousPlayer: m13cRequestPreviousTurn,
  canPrevious,
  // The operation is looked up at each call, so it may be filled in after this definition has run.
  editScoreLog: () => ops.openEditScoreLog(),
});
