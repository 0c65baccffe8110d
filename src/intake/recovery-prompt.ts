/** After a restart, the match that was running is offered again. */

import { onClick } from '../core/controls';
import { messageOf } from '../core/errors';
import { html } from '../core/markup';
import { onSetAside } from '../core/memory';
import { chineseLocale } from '../core/neighbours';
import type { MatchRecord } from '../data/records';
import { commit, savedSteps } from '../data/save';
import { matchTitle } from '../domain/games/labels/match';
import { ALREADY_DECIDED } from '../domain/match/result/shared';
import { unstartMatch } from '../domain/match/taking-back/restart';
import { venuePlaces } from '../domain/nights/shared-night';
import { matchInProgress, nightById, openNight, pointAt } from '../domain/open-play';
import { isTeamPlay, opponentsOf } from '../domain/sides/sides';
import { holdsRecord, RECORD_LOST } from '../match-end/leaving/deletion';
import { m22DiscardLeagueMatch } from '../match-end/leaving/discard';
import { askToConfirm } from '../page/ask';
import { closeModal, modal } from '../page/dialog';
import { toast } from '../page/toast';
import {
  type Active,
  type Checkpoint,
  lastScoredAt,
  persistCheckpoint,
  playsAnother,
  readCheckpoint,
  removeCheckpoint,
  takeOverCheckpoint,
} from './checkpoint';
import { checkpointChip } from './save-chip';

/** What the run before this one has left. */
let previous: Partial<Checkpoint> | null = null;
let offered = false;
onSetAside(() => {
  const own = { previous, offered };
  [previous, offered] = [null, false];
  return () => {
    ({ previous, offered } = own);
  };
});

/** The match of the note, while it can still be played on. */
function interrupted(): Active | undefined {
  const night = nightById(previous?.nightId);
  const match = night && matchInProgress(night, previous?.matchId);
  return match && venuePlaces.isAwaited(night) ? { night, match } : undefined;
}

/** When the match was last scored: most saves are about something else. */
function lastSaved(savedAt: unknown, match: MatchRecord): string {
  const noted = Date.parse(String(savedAt ?? ''));
  if (Number.isNaN(noted)) return 'previously';
  const scored = Date.parse(lastScoredAt(match)) || noted;
  return new Date(Math.min(scored, noted)).toLocaleString(chineseLocale());
}

/** Stands on the first screen from its first frame on: what comes later falls under the finger that is already typing. */
export function showRecoveryPrompt(): void {
  if (offered || !previous) return;
  offered = true;
  const found = interrupted();
  if (!found || playsAnother(found.match)) return;
  const { players = [], game, leg, score, savedAt } = previous;
  const names = isTeamPlay(found.match) ? '' : [players].flat().join(' vs ');
  modal(html`
    <h2>Recovery Checkpoint</h2>
    <div class="notice warning stack">
      <strong class="eyebrow">UNFINISHED MATCH FOUND</strong>
      <strong data-vq-no-translate>${names || opponentsOf(found.match)}</strong>
      <p>${game || matchTitle(found.match)} · Leg ${Number(leg) || 1}</p>
      ${score && html`<p class="figure" data-vq-no-translate>${score}</p>`}
      <p class="note">Saved ${lastSaved(savedAt, found.match)}</p>
    </div>
    <div class="button-row">
      <button type="button" data-close-modal>Later</button>
      <button type="button" class="danger" data-vq10-discard>Discard Local Attempt</button>
      <button type="button" class="primary" data-vq10-resume>Resume Match</button>
    </div>`);
}

onClick('data-vq10-resume', () => {
  closeModal();
  const found = interrupted();
  // The league may have told so only after the question was asked.
  if (!found) return void toast(ALREADY_DECIDED, 'warn');
  openNight(found.night, found.match);
  commit();
});

/** False when the match stays as it is. */
async function discard({ night, match }: Active): Promise<boolean> {
  if (match.vqVenueRemote) return m22DiscardLeagueMatch(night, match);
  unstartMatch(match);
  night.currentMatchId = null;
  pointAt(null);
  commit();
  return true;
}

async function discardInterrupted(found: Active): Promise<void> {
  try {
    if (!(await discard(found))) return;
    removeCheckpoint();
    previous = null;
    toast('Local attempt discarded', 'good');
  } catch (error) {
    toast(messageOf(error) || 'Could not discard the local attempt.', 'bust');
  }
}

onClick('data-vq10-discard', () => {
  const found = interrupted();
  const question = 'Discard this local unfinished scoring attempt? The server fixture is not deleted.';
  if (!askToConfirm(holdsRecord(found?.night) ? `${question}\n${RECORD_LOST}` : question)) return;
  closeModal();
  if (found) void discardInterrupted(found);
});

/** Before the document is loaded, and so before anything is saved. */
export function openCheckpoint(): void {
  previous = readCheckpoint();
  savedSteps.checkpoint = () => {
    persistCheckpoint();
    checkpointChip();
  };
}

/** Once the document is there. */
export function startCheckpoint(): void {
  takeOverCheckpoint(previous);
  window.addEventListener('vq:storage-recovery-change', checkpointChip);
}
