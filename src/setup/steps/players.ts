/** Step 4: one tap picks a player; the number on the card is the place in the order. */
import { onChange, onClick, onInput } from '../../core/controls';
import { $, $$ } from '../../core/dom';
import { flag, html, type Markup, personName } from '../../core/markup';
import { setText } from '../../core/neighbours';
import type { PlayerRecord } from '../../data/records';
import { vq65Text } from '../../page/bilingual';
import { pressed, tickBox } from '../../page/kit';
import { secondName } from '../../page/player-pick';
import { m14FamilyLabel } from '../catalogue';
import { m14EnsureSetupDraft, m14SetupUi, type SetupDraft } from '../draft/draft';
import {
  m14ParticipantSource,
  m14PlayerCapabilities,
  m14PlayerMatchesSearch,
  m14PlayerOptions,
  m14PlayersSummary,
  m14PlayerValidation,
  m14SelectedPlayerCount,
  m14SetIncludeGuests,
  m14SetPlayerSearch,
  pick,
  plain,
  searchText,
  selectedIds,
  vqPlayers,
} from '../draft/players';
import { refreshFrame } from '../frame';
import { setupSurface } from '../leaving';
import { cardFace, pickMarks, throwChips } from '../shared/people';
import { counted, panelHead, validationLine } from './panel';

/** What tells players of one name apart. */
function secondLine(player: PlayerRecord): Markup | string {
  // The guest check comes first, so a guest's card says GUEST even if the player has a second
  // name.
  if (player.playerType === 'guest') return 'GUEST';
  const other = secondName(player);
  return other ? personName(other) : 'FULL PLAYER';
}

/**
 * Counts from 1, so that 0 can mean not picked: indexOf gives -1 for a missing id, and the first
 * pick gives 0 + 1 = 1.
 */
const placeOf = (id = '') => selectedIds(m14EnsureSetupDraft()).indexOf(id) + 1;

/**
 * Cards that miss the search are drawn too, but hidden, and each carries its search text. That
 * lets m14ApplyPlayerSearch show them again without the player records or a new drawing.
 */
const m14PlayerCard = (player: PlayerRecord, selected: boolean, query = ''): Markup => html`
  <button type="button" class="m14-player-card ${selected && 'is-selected'}" data-m14-player-id="${player.id}" data-m14-player-search-text="${searchText(player)}" ${pressed(selected)}${flag('hidden', !m14PlayerMatchesSearch(player, query))}>
    ${cardFace(player, secondLine(player), selected, placeOf(player.id))}
  </button>`;

/** Elsewhere a match is one of darts. */
const matchCount = (query: string, visible: number) =>
  query.trim() ? vq65Text(counted(visible, 'MATCH', 'MATCHES'), `${visible} 个结果`) : '';

const guestSwitch = (draft: SetupDraft) =>
  tickBox('Include Guests', m14PlayerOptions(draft).includeGuests, html`data-m14-include-guests`);

/**
 * The query is written back into the field, so a full redraw keeps what was typed. The small
 * status line is the one that m14ApplyPlayerSearch updates while typing.
 */
const searchField = (query: string, visible: number) => html`
  <label class="m14-search">
    <span class="visually-hidden">SEARCH PLAYERS</span>
    <input type="search" value="${query}" placeholder="Search name or nickname" aria-label="Search Players" autocomplete="off" spellcheck="false" enterkeyhint="search" data-m14-player-search>
    <small role="status" data-m14-player-search-status>${matchCount(query, visible)}</small>
  </label>`;

/**
 * The guest switch needs both a game that allows guests and at least one active guest; a roster
 * whose guests are all inactive shows none.
 */
function toolbar(draft: SetupDraft): Markup {
  const count = m14SelectedPlayerCount(draft);
  const guests = vqPlayers().some(player => player.active && player.playerType === 'guest');
  return html`
    <div class="m14-toolbar">
      <p class="m14-count"><strong class="figure">${count}</strong> ${count === 1 ? 'PLAYER' : 'PLAYERS'} SELECTED</p>
      ${m14PlayerCapabilities(draft)?.allowsGuests && guests && guestSwitch(draft)}
    </div>`;
}

/** Who plays, in the order of picking, or what is missing. */
const result = (draft: SetupDraft) => html`
  <div class="m14-players-result">
    ${throwChips(
      selectedIds(draft).map(playerId => ({ playerId })),
      { kind: 'm14-line-up' },
    )}
    <p class="m14-panel-summary">${m14PlayersSummary(draft)}</p>
    <p class="visually-hidden">${
      draft.mode === 'teams'
        ? 'Choose the people now. Team membership and Team names are configured later.'
        : 'Throwing order and starting Player are configured later.'
    }</p>
    ${validationLine(m14PlayerValidation(draft), html`data-m14-players-validation`, 'Player selection is valid and stored as authoritative Player IDs only.')}
  </div>`;

/**
 * Two notes cover an empty list: one when nobody is eligible, the other when there are players but
 * none matches. With five players and no match the second shows; with no players it stays hidden,
 * so the two never stand together.
 */
export function m14RenderPlayersStep(draft: SetupDraft): string {
  const players = m14ParticipantSource(draft);
  const query = m14SetupUi.playerSearch;
  const visible = players.filter(player => m14PlayerMatchesSearch(player)).length;
  return String(html`
    <div class="m14-panel m14-players">
      ${panelHead(`${m14FamilyLabel(draft.gameFamily)} · PLAYERS`, 'WHO IS PLAYING?', 'Select participant membership only. Team assignment and throwing order belong to the next step.')}
      ${result(draft)}
      ${toolbar(draft)}
      ${searchField(query, visible)}
      <div class="m14-player-list" data-m14-scroll="players">
        ${players.map(player => m14PlayerCard(player, draft.players.includes(player.id), query))}
        ${!players.length && html`<p class="note">No eligible Players are available for this setup.</p>`}
        <p class="note" data-m14-player-search-empty${flag('hidden', visible || !players.length)}>No Players match this search.</p>
      </div>
    </div>`);
}

/** Shows the selection on the cards as they stand: drawing everybody's picture anew for every tap would be felt. */
function showPicked(root: HTMLElement): void {
  const draft = m14EnsureSetupDraft();
  for (const card of $$('[data-m14-player-id]', root)) {
    const place = placeOf(card.dataset.m14PlayerId);
    // Skips cards that were not picked and still are not. Cards that stay picked must go on,
    // because dropping one player renumbers those after: from c, a, b without a, the card of b
    // goes from 3 to 2.
    if (!place && !card.classList.contains('is-selected')) continue;
    card.classList.toggle('is-selected', place > 0);
    card.setAttribute('aria-pressed', String(place > 0));
    // The marks are replaced whole, so what pickMarks returns must carry the class
    // m14-player-marks again, or the next tap finds nothing to replace.
    $('.m14-player-marks', card)!.outerHTML = String(pickMarks(place > 0, place));
  }
  // The toolbar and the result are swapped as whole elements. The search field lies outside both
  // and keeps its text and focus.
  $('.m14-toolbar', root)!.outerHTML = String(toolbar(draft));
  $('.m14-players-result', root)!.outerHTML = String(result(draft));
  refreshFrame(root);
}

/** Filters the drawn cards in place, so that the field keeps the caret; tells how many are left. */
export function m14ApplyPlayerSearch(root: HTMLElement, query: string): number {
  // The query is stored as well as applied, so that a later full drawing of the step filters by
  // the same words.
  m14SetPlayerSearch(query);
  // The query is put through plain before it is compared with the text that searchText left on the
  // card, so the two must normalise letters alike. An empty result is contained in any text, which
  // brings back the whole list when the field is cleared.
  const wanted = plain(query);
  const cards = $$('[data-m14-player-id]', root);
  for (const card of cards) card.hidden = !card.dataset.m14PlayerSearchText!.includes(wanted);
  const visible = cards.filter(card => !card.hidden).length;
  const [status, empty] = [$('[data-m14-player-search-status]', root), $('[data-m14-player-search-empty]', root)];
  if (status) setText(status, matchCount(query, visible));
  // With no cards at all the note stays hidden, since the step then already says that no player is
  // eligible.
  if (empty) empty.hidden = visible > 0 || !cards.length;
  return visible;
}

// A pick that is refused gives a falsy result, and the cards, the toolbar and the frame are left
// untouched.
onClick('data-m14-player-id', id => {
  if (pick(id)) showPicked(setupSurface());
});
onChange('data-m14-include-guests', (_mark, box) => void m14SetIncludeGuests((box as HTMLInputElement).checked));
// Runs on each input and touches the drawn cards alone; a full redraw here would replace the field
// under the typing hand.
onInput('data-m14-player-search', (_mark, field) => {
  m14ApplyPlayerSearch(setupSurface(), (field as HTMLInputElement).value);
});
