/** Taking up again what was begun and not ended. */

import { onClick } from '../core/controls';
import { ops } from '../core/operations';
import { state } from '../data/document';
import type { GolfGame, NightRecord } from '../data/records';
import { saveSoon } from '../data/save';
import { matchInProgress, nightById, nightCanResume } from '../domain/open-play';

/**
 * A missing night, or one that can't be resumed, changes nothing.
 */
export function v44ResumeNight(night: NightRecord | undefined): void {
  if (!nightCanResume(night)) return;
  // The night's own current match comes first, then the one last shown; if that yields none, the
  // first match in progress is taken. Without any, `nightMatchId` becomes null and Play opens
  // without a match.
  const open =
    matchInProgress(night, night.currentMatchId || state.ui.nightMatchId) ??
    night.matches.find(match => match.status === 'in-progress');
  state.currentNightId = night.id;
  state.currentGolfId = null;
  Object.assign(state.ui, {
    playHub: false,
    currentKind: night.mode === 'casual' ? 'casual' : 'league',
    nightMatchId: open?.id ?? null,
    page: 'current',
  });
  // The state is complete before this point, because the draw reads its page and ids from there.
  saveSoon();
  ops.renderApp();
}

export function v44ResumeGolf(game: GolfGame | undefined): void {
  if (!game || game.status === 'complete' || nightById(game.leagueNightId)?.status === 'cancelled') return;
  state.currentGolfId = game.id;
  // A game outside a league night leaves the current night as it was.
  if (game.leagueNightId) state.currentNightId = game.leagueNightId;
  Object.assign(state.ui, { playHub: false, currentKind: 'golf', nightMatchId: null, page: 'current' });
  saveSoon();
  ops.renderApp();
}

/**
 * An unknown id gives undefined, which `v44ResumeGolf` turns away.
 */
const golfById = (id: string) => state.golfGames.find(game => game.id === id);
for (const control of ['data-resume-night', 'data-v44-resume-night'])
  onClick(control, id => v44ResumeNight(nightById(id)));
for (const control of ['data-resume-golf', 'data-v44-resume-golf']) onClick(control, id => v44ResumeGolf(golfById(id)));
