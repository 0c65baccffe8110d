/** Leaving a game that is not over: it is kept for later or given up, and always asked about. */

import { nowISO } from '../../core/clock';
import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import { messageOf } from '../../core/errors';
import { html, personName } from '../../core/markup';
import { onSetAside } from '../../core/memory';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { MatchRecord, NightRecord } from '../../data/records';
import { change, save } from '../../data/save';
import { vqRememberScorerSelection } from '../../domain/games/selection';
import { golfPlaces } from '../../domain/match/golf-places';
import { sharedPlay } from '../../domain/match/result/shared';
import { vq45RemoveNightLocal } from '../../domain/nights/removal';
import {
  activeGolf,
  nightById,
  type OpenPlay,
  openMatch,
  openNight,
  openPlay,
  openPlayHub,
} from '../../domain/open-play';
import { opponentsOf } from '../../domain/sides/sides';
import { closeModal, modal } from '../../page/dialog';
import { toast } from '../../page/toast';
import { rcExitTournamentScorer } from './continue';
import { recordLost } from './deletion';
import { m22DiscardLeagueMatch } from './discard';
import { ui6511ExitToPlay } from './exit';

declare module '../../data/records' {
  interface NightRecord {
    savedForLaterAt?: IsoTime;
  }
  interface GolfGame {
    savedForLaterAt?: IsoTime;
  }
}

/** The match on screen, while it is not over. A pause between two legs is no end. */
export function unfinishedMatch(): MatchRecord | null {
  const match = state.ui.page === 'current' ? openMatch() : undefined;
  return match && match.status !== 'completed' ? match : null;
}

type Destination = () => void;
let destination: Destination | undefined;
onSetAside(() => {
  const own = destination;
  destination = undefined;
  return () => {
    destination = own;
  };
});

const TEXTS = {
  game: {
    title: 'Abandon this game?',
    text: 'Stay in the scorer, save this unfinished Match for later, or deliberately abandon it. Saving keeps the same Match and current scoring state.',
    abandon: 'ABANDON / EXIT',
  },
  match: {
    title: 'Leave this League match?',
    text: 'Stay in the scorer, save this unfinished Match for later, or discard only this Match score and return to the League Night. The League Night itself will not be deleted.',
    abandon: 'DISCARD MATCH SCORE & RETURN',
  },
};

const LEAVE_DIALOG = 'ui6521-leave-dialog';

/** Asks what becomes of the game; `to` is where its player wanted to go. */
export function ui6521LeaveDialog(to?: Destination): false {
  if (document.getElementById(LEAVE_DIALOG)) return false;
  destination = to;
  const { match, night, golf } = openPlay();
  const game = match ?? golf;
  const ofCompetition = match && night?.mode !== 'casual';
  const { title, text, abandon } = ofCompetition ? TEXTS.match : TEXTS.game;
  modal(html`
    <h2>${title}</h2>
    ${game && html`<h3>${personName(opponentsOf(game))}</h3>`}
    <p>${text}</p>
    ${recordLost(golf ?? night)}
    <div class="button-row as-written">
      <button type="button" data-close-modal>STAY / CANCEL</button>
      <button type="button" class="primary" data-ui6521-save-later>SAVE FOR LATER</button>
      <button type="button" class="danger" data-ui6521-abandon>${abandon}</button>
    </div>`);
  $('#modal-root .modal')!.id = LEAVE_DIALOG;
  return false;
}

/** Runs the action at once when no game would be left by it; else asks first. */
export function hfQuitGuard(action: Destination): boolean {
  if (unfinishedMatch() || activeGolf()) return ui6521LeaveDialog(action);
  action();
  return true;
}

/** Lets the game be found again where it stopped. */
function ui6521MarkResumable({ night, match, golf }: OpenPlay): true {
  if (night && match) Object.assign(night, { currentMatchId: match.id, savedForLaterAt: nowISO() });
  if (golf && golf.status !== 'complete') golf.savedForLaterAt = nowISO();
  return true;
}

const toPlayHub = (): void => {
  openPlayHub();
  ops.renderApp();
  window.scrollTo(0, 0);
};

/** Where the game can be resumed. */
const toResume = (night?: NightRecord): Destination =>
  night?.mode === 'tournament' ? rcExitTournamentScorer : toPlayHub;

export function ui6521SaveForLater(to?: Destination): true {
  const open = openPlay();
  ui6521MarkResumable(open);
  if (open.night) openNight(open.night);
  closeModal();
  (to ?? toResume(open.night))();
  save();
  return true;
}

/** Gives the open game up. A match of a competition only loses its score. */
export function ui6520AbandonActive(): unknown {
  const { night, match, golf } = openPlay();
  if (night && match && night.mode !== 'casual') return m22DiscardLeagueMatch(night, match);
  const shared = nightById(golf?.leagueNightId);
  if (shared?.vqVenueProxy) return sharedPlay.discard(shared, golf!);
  change(() => {
    if (golf) golfPlaces.remove(golf);
    else if (night) vq45RemoveNightLocal(night);
    ui6511ExitToPlay();
  });
  if (golf) toast('Golf game deleted', 'good');
  else if (night) toast('Standalone game deleted');
  return true;
}

/** EXIT GAME. The picker will open on the game that is left. */
function ui6511ExitGuard(): void {
  vqRememberScorerSelection(openMatch(), activeGolf());
  if (unfinishedMatch() || activeGolf()) ui6521LeaveDialog();
  else ui6511ExitToPlay();
}

onClick('data-ui6511-exit-game', ui6511ExitGuard);
onClick('data-ui6521-save-later', () => void ui6521SaveForLater(destination));
onClick('data-ui6521-abandon', () => {
  closeModal();
  Promise.resolve(ui6520AbandonActive()).catch(error =>
    toast(messageOf(error) || 'Could not leave this match', 'bust'),
  );
});
