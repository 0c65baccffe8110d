/** The running log: every dart of the game, from which one is chosen to be corrected. */
import { flag, html, type Markup, personName, trusted } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { Id, MatchRecord, PlayerId } from '../../../data/records';
import { ui653CurrentPlayerId } from '../../../domain/sides/thrower';
import { type ChallengeEvent, challengeEngine, isDart } from '../engine';

/**
 * Drops every falsy part, the number 0 and the empty string included, so callers can pass
 * conditions directly: joined('S5 at 20', 0, undefined) gives "S5 at 20" with no stray separator.
 */
export const joined = (...parts: unknown[]): string => parts.filter(Boolean).join(' · ');

export interface LogLine {
  id: Id;
  playerId: PlayerId;
  /** Where in the game the dart was thrown. */
  place: string;
  label: string;
}

/** `control` is the attribute of the entries that can be corrected; without one the log is only read. */
export function dartLog(match: MatchRecord, lines: readonly LogLine[], note: string, control?: string): Markup {
  const entry = ({ id, place, label }: LogLine) => {
    const facts = html`<span>${place}</span> <span class="figure">${label}</span> <span>${control ? 'Edit' : 'Saved'}</span>`;
    // The control becomes the name of an attribute and goes through trusted, so it has to be a
    // fixed string of the program, never text that a user typed.
    return control
      ? html`<button type="button" class="log-entry" ${trusted(control)}="${id}">${facts}</button>`
      : html`<div class="log-entry">${facts}</div>`;
  };
  const group = (playerId: PlayerId) => {
    const entries = lines.filter(line => line.playerId === playerId).map(entry);
    // Only the fold of the player now throwing starts open, and none does once the match is
    // completed.
    return html`
      <details class="fold"${flag('open', match.status !== 'completed' && playerId === ui653CurrentPlayerId(match))}>
        <summary>${personName(nameOf(playerId))} <span>${entries.length} darts</span></summary>
        ${entries.length ? entries.reverse() : html`<p class="note">No darts recorded.</p>`}
      </details>`;
  };
  return html`
    <section class="running-log score-history">
      <h3>Running dart log</h3>
      <p class="note">${note}</p>
      ${match.playerIds.map(group)}
    </section>`;
}

export const HOW_TO_REWIND = 'Tap a dart to rewind it and every dependent score after it.';

export function challengeEventLabel(event: ChallengeEvent): string {
  if (!isDart(event)) return 'Turn ended';
  const { label, target, checkout, bust, points, note } = event;
  // A checkout outranks a bust, and either one replaces the points. A dart worth 0 adds no part,
  // since joined drops it; one worth 60 adds "+60".
  return joined(`${label} at ${target}`, checkout ? 'CHECKOUT' : bust ? 'BUST' : points && `+${points}`, note);
}

export function challengeRunningLog(match: MatchRecord, editable = true): Markup {
  // A match without an engine yields no lines, so each player still gets a fold, with the note
  // that no darts are recorded.
  const lines = (challengeEngine(match)?.events ?? []).filter(isDart).map(dart => ({
    id: dart.id,
    playerId: dart.playerId,
    place: `Turn ${dart.turnNumber} · Dart ${dart.dartInTurn}`,
    label: challengeEventLabel(dart),
  }));
  const note = `Latest darts are shown first. ${editable ? HOW_TO_REWIND : 'Reopen the game before changing a dart.'}`;
  return dartLog(match, lines, note, editable ? 'data-edit-challenge' : undefined);
}
