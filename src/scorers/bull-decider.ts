/** The panel on which two level sides decide at the Bull, and its buttons for every game but X01. */
import { onClick } from '../core/controls';
import { flag, html, type Markup, trusted } from '../core/markup';
import { nameOf } from '../data/document';
import type { MatchRecord, PlayerId } from '../data/records';
import { commit, play } from '../data/save';
import {
  type BullDart,
  type DeciderEvent,
  decideAtBull,
  dueAtBull,
  enterDeciderDart,
  type PendingBull,
  t65UndoBull,
} from '../domain/match/throwing/bull-decider';
import { activeNight, openMatch } from '../domain/open-play';
import { t65SideLabel, t65SideOf } from '../domain/sides/sides';
import { toast } from '../page/toast';

/**
 * The code goes into the button's attribute and comes back as the dart on a click; the label is
 * what the scorer reads.
 */
const DARTS = [
  ['MISS', 'MISS'],
  ['SB', 'SINGLE BULL'],
  ['DB', 'DOUBLE BULL'],
] as const;

/** `prefix` names the game's own buttons; `note` stands until the first dart is thrown. */
export function deciderPanel(match: MatchRecord, prefix: 't641' | 't65', note: string): Markup {
  // A match without a decider gives empty markup, so callers may ask for the panel at any time.
  const decider = match.engine?.decider;
  if (!decider) return html``;
  const thrower = dueAtBull(decider);
  // The attribute's name is put together here, which is why it has to be marked as trusted. With
  // 't65' the darts carry `data-t65-bull` and the undo button `data-t65-bull-undo`, the names that
  // the handlers at the end listen for.
  const control = trusted(`data-${prefix}-bull`);
  const log = decider.events.map(dart => `${nameOf(dart.playerId)} ${dart.label}`).join(' · ');
  const buttons = html`
    <div class="button-row">
      ${DARTS.map(([code, label]) => html`<button type="button" ${control}="${code}">${label}</button>`)}
      <button type="button" ${control}-undo${flag('disabled', !decider.events.length)}>UNDO DECIDER DART</button>
    </div>`;
  // The buttons need an active decider, while the heading and the log of darts stay whatever its
  // status. When nobody is due, the line about the thrower says that the decider is resolving.
  return html`
    <section class="notice warning decider-panel">
      <h3>TEAM BULL DECIDER · ROUND ${decider.tieRound}</h3>
      <p>${thrower ? `${t65SideLabel(t65SideOf(match, thrower.sideId))} · ${nameOf(thrower.playerId)} to throw` : 'Resolving…'}</p>
      ${decider.status === 'active' && buttons}
      <p class="note">${log || note}</p>
    </section>`;
}

/** One button for each player who may have won. */
const playersPanel = ({ legNumber, playerIds }: PendingBull): Markup => html`
  <section class="notice warning decider-panel">
    <h3>BULL DECIDER</h3>
    <p>One dart each at Bull · nearest wins Leg ${legNumber}</p>
    <div class="button-row">${playerIds.map(id => html`<button type="button" data-bull-winner="${id}">${nameOf(id)} won Bull</button>`)}</div>
  </section>`;

/**
 * A pending Bull between single players goes before the decider of sides. With neither, the result
 * is empty.
 */
export function t65DeciderPanel(match: MatchRecord): Markup {
  const pending = match.engine?.pendingBull;
  if (pending) return playersPanel(pending);
  return deciderPanel(match, 't65', 'Decider darts are isolated from normal game statistics.');
}

/** Without `persist` only the match is changed. */
export function t65BullEvent(match: MatchRecord, code: BullDart, persist = true): DeciderEvent | false {
  // A dart that is not accepted gives false, and then nothing is saved or announced. With
  // `persist` false the accepted dart is returned at the same point, and saving is left to the
  // caller.
  const dart = enterDeciderDart(match, code);
  if (!dart || !persist) return dart;
  commit();
  // The dart may have ended the match, so the status is read after it has been entered.
  if (match.status === 'completed') toast('TEAM BULL DECIDER WON', 'good');
  return dart;
}

/** The scorer has seen who of the level players was nearest. */
export function awardAtBull(match: MatchRecord, winner: PlayerId): void {
  // The decision runs inside `play`, and the night is null for a match outside one. The message
  // needs both a decision and a completed match: winning a leg that does not end the match passes
  // without it.
  const decided = play(match, () => decideAtBull(activeNight() ?? null, match, winner));
  if (decided && match.status === 'completed') toast('MATCH WON', 'good');
}

// The match is looked up at the click and not when the panel was drawn, so a button left on the
// page does nothing once no match is open.
onClick('data-bull-winner', winner => {
  const match = openMatch();
  if (match) awardAtBull(match, winner);
});

onClick('data-t65-bull', code => {
  const match = openMatch();
  if (match) t65BullEvent(match, code as BullDart);
});

onClick('data-t65-bull-undo', () => {
  const match = openMatch();
  // Nothing is saved or announced unless a dart was really taken back.
  if (!match || !t65UndoBull(match)) return;
  commit();
  toast('Decider dart undone', 'good');
});
