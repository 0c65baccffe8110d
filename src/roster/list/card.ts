/** One player on the Players page. */
import { html, type Markup, personName } from '../../core/markup';
import type { PlayerRecord } from '../../data/records';
import { p2LevelLabel, p2MatchesLabel } from '../../domain/players/labels';
import { badge, pressed } from '../../page/kit';
import { p2Avatar } from '../countries';
import type { MatchCounts } from './rows';
import { cardMarks, rosterSelection } from './selection';

/** By the `accountStatus` that the shared roster tells. */
const ACCOUNTS = new Map<unknown, string>([
  ['none', 'No account'],
  ['player', 'Player account'],
  ['admin', 'Host/Admin account'],
  ['inactive', 'Account inactive'],
]);

/**
 * The whole card is a single button, and HTML allows no button inside another, which is why
 * rosterEntry puts "Reactivate" beside it.
 */
export function p2PlayerCard(player: PlayerRecord, counts: MatchCounts, compact = false): Markup {
  const { id, displayName } = player;
  const { selected, label, sign } = cardMarks(id, displayName);
  const archived = player.active === false;
  // Any value may be looked up, even undefined. A status that the map does not know gives no
  // badge.
  const account = ACCOUNTS.get(player.accountStatus);
  // The keys are the class names themselves, so renaming one also changes what the styles can
  // match. The selection mode is read at drawing time.
  const looks = { compact, archived, 'is-selectable': rosterSelection.selecting, 'is-selected': selected };
  // Keeps the names whose value is true; an empty array adds nothing to a flatMap. A compact card
  // in selection mode, neither archived nor selected, gets "compact is-selectable".
  const kind = Object.entries(looks).flatMap(([name, on]) => (on ? name : []));
  return html`
    <button type="button" class="list-row p2-player-card ${kind.join(' ')}" data-p2-player-profile="${id}"
      aria-label="${label}" ${pressed(selected)}>
      ${p2Avatar(player, compact ? 'small' : '')}
      <span class="list-row-text">
        <span class="p2-card-name">
          <strong>${personName(displayName)}</strong>
          ${account && badge(account)}
          ${player.playerType === 'guest' && badge('Guest', 'accent')}
          ${archived && badge('Archived', 'warning')}
        </span>
        <small>${p2LevelLabel(player.manualLevel)} · ${p2MatchesLabel(counts.get(id))}</small>
      </span>
      <span class="p2-card-sign" aria-hidden="true">${sign}</span>
    </button>`;
}

/**
 * The label includes the player's name, so that several such buttons on the page can be told apart
 * by a screen reader.
 */
const reactivateButton = ({ id, displayName }: PlayerRecord) =>
  html`<button type="button" data-vq21-reactivate="${id}" aria-label="Reactivate ${displayName}">Reactivate</button>`;

/** The card, with the way back under it for somebody archived. */
export const rosterEntry = (player: PlayerRecord, counts: MatchCounts, compact: boolean): Markup =>
  html`<div class="p2-roster-entry" data-p2-entry="${player.id}">
    ${p2PlayerCard(player, counts, compact)}
    ${player.active === false && reactivateButton(player)}
  </div>`;
