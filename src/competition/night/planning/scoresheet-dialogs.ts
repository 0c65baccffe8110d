/** Entering the two teams of a scoresheet night and their captains' lineups. */

import { onClick } from '../../../core/controls';
import { $, $$, byData } from '../../../core/dom';
import { messageOf } from '../../../core/errors';
import { html, type Markup, type MarkupPart } from '../../../core/markup';
import { remembered } from '../../../core/memory';
import { ops } from '../../../core/operations';
import { nameOf } from '../../../data/document';
import type { PlayerId, StagePlan } from '../../../data/records';
import type { BothTeams, ScoresheetLineup, SheetSection, SheetTeam } from '../../../domain/nights/records';
import {
  forBoth,
  inPairs,
  isShortTeam,
  isTeamSize,
  SHEET_TEAMS,
  vq46SheetDefault,
  vq46SheetPlans,
} from '../../../domain/nights/scoresheet/lineup';
import { vq65Text } from '../../../page/bilingual';
import { modal } from '../../../page/dialog';
import { card, cardGrid, errorLine, field, fold, type Option, options, tickBox } from '../../../page/kit';
import { confirmInDialog, tellInDialog } from '../dialog-work';
import { assignedTo, assignmentRows } from './assignment';
import { nightDraft } from './draft-place';

/**
 * The stored default names, always in English. The lineup dialog compares a team's name with these
 * to know whether to show it translated.
 */
const TEAM_NAMES = { home: 'Home', away: 'Away' };
/** The row for "Home" is the page's, so the team chooses its language itself. */
const teamLabels = () => ({ home: vq65Text('Home', '主队'), away: vq65Text('Away', '客队') });

/** For the setup's step of the players. */
export const sheetOffer = (): Markup => html`
  <div class="stack sheet-offer">
    <button type="button" data-vq46-sheet>Set up KTPV team night</button>
    <p class="note">17 games: team 1001, two rounds of six singles, three doubles, team Mickey Mouse. Supports 5–12 per team; four-player exceptions are not enabled.</p>
  </div>`;

const WHO_PLAYS: Record<SheetSection['section'], string> = {
  team: 'All team players',
  round1: 'Six captain-selected singles',
  round2: 'Six captain-selected singles',
  doubles: 'Numbered doubles pairs',
};

/** The card of a scoresheet stage in the setup; `lack` says why it is not ready. */
export const sheetStageCard = ({ number, type, vq46Sheet, vq46Fixtures = [] }: StagePlan, lack?: MarkupPart): Markup =>
  card(
    {
      kind: `stage-slot ${lack ? 'is-incomplete' : 'is-ready'}`,
      title: `Stage ${number} · ${type === 'mickey' ? 'Mickey Mouse' : type}`,
      note: `${vq46Fixtures.length} game(s) · ${vq46Sheet!.points} point(s) each · ${WHO_PLAYS[vq46Sheet!.section]}`,
      aside: lack,
    },
    html`<button type="button" data-vq46-edit-sheet="${number}">Review / edit lineups</button>`,
  );

/** The teams that a scoresheet was set up with. Whoever has come instead of somebody takes that place. */
function teamsSoFar(players: readonly PlayerId[]): BothTeams<PlayerId[]> | undefined {
  // The first stage is asked for the whole scoresheet, whose config holds both rosters. Without it
  // there are no earlier teams, and the dialog proposes its own split.
  const config = nightDraft.planOf(1)?.vq46Sheet?.config;
  if (!config) return;
  const newcomers = players.filter(id => !config.home.includes(id) && !config.away.includes(id));
  // A player who has left is replaced in the same roster place by the next newcomer, or dropped if
  // there is none. If b leaves a, b, c and k joins, the roster becomes a, k, c. `shift` takes k
  // off the list, so the loop below places only those left over.
  const teams = forBoth(team => config[team].flatMap(id => (players.includes(id) ? id : (newcomers.shift() ?? []))));
  // The rest go to the smaller team, and to home when both are equal.
  for (const id of newcomers) (teams.home.length > teams.away.length ? teams.away : teams.home).push(id);
  return teams;
}

function teamsModal(): void {
  const players = nightDraft.players();
  const teams = teamsSoFar(players);
  // A player is in one team only, so the other index is -1 and the larger one is the place.
  // Without earlier teams this is undefined and the overall place is used: of ten players the away
  // team starts with positions 6 to 10, which is fine, as only the order within a team counts.
  const placeInTeam = (id: PlayerId) => teams && Math.max(teams.home.indexOf(id), teams.away.indexOf(id));
  const position = (id: PlayerId, place: number) =>
    html`<input type="number" inputmode="numeric" min="1" max="24" step="1" value="${(placeInTeam(id) ?? place) + 1}" data-roster-position="${id}" aria-label="Roster position for ${nameOf(id)}">`;
  // On a first setup the front half is home; of eleven players, places 0 to 5 are home and 6 to 10
  // away.
  const teamOf = (id: PlayerId, place: number) =>
    (teams ? teams.home.includes(id) : place < players.length / 2) ? 'home' : 'away';
  modal(html`
    <h2>KTPV teams and roster order</h2>
    <p>Assign every selected Player. Set roster positions for each team. This is the roster order for 1001 and the first singles round.</p>
    ${assignmentRows(players, Object.entries(teamLabels()), teamOf, { beside: position })}
    ${errorLine()}
    <div class="button-row">
      <button type="button" data-close-modal>Cancel</button>
      <button type="button" class="primary" id="sheet-lineups">Lineups</button>
    </div>`);
}

/**
 * Positions may have gaps: 2, 5 and 9 give the same roster as 1, 2 and 3. Two equal positions make
 * the set smaller than the team and are refused, as are fractions and anything below 1, an emptied
 * field included.
 */
function enteredRoster(team: SheetTeam): PlayerId[] {
  const positionOf = (id: PlayerId) => Number((byData('data-roster-position', id) as HTMLInputElement).value);
  const members = assignedTo(team);
  const positions = members.map(positionOf);
  if (new Set(positions).size < members.length || positions.some(place => !Number.isInteger(place) || place < 1)) {
    throw new Error('Give each Player a different roster position within their team.');
  }
  return members.sort((a, b) => positionOf(a) - positionOf(b));
}

const gameLabel = (slot: number) => `Game ${slot + 1}`;
/**
 * Doubles are numbered by player, two to a pair: slot 3 is "Pair 2 · player 2".
 */
const SECTIONS = [
  ['round1', 'Singles round 1', gameLabel],
  ['round2', 'Singles round 2', gameLabel],
  ['doubles', 'Doubles pairs', (slot: number) => `Pair ${Math.floor(slot / 2) + 1} · player ${(slot % 2) + 1}`],
] as const;

function lineupSection(lineup: ScoresheetLineup, [section, title, labelOf]: (typeof SECTIONS)[number]): Markup {
  // Doubles are kept as pairs and flattened here, so that every section has one select per slot.
  // `enteredLineup` pairs them again.
  const slots = forBoth(team => lineup[section][team].flat());
  const chooser = (team: SheetTeam, slot: number) => {
    const roster = lineup[team].map((id): Option => [id, nameOf(id)]);
    const select = html`<select data-lineup="${section}-${team}">${options(roster, slots[team][slot], { names: true })}</select>`;
    return field(teamLabels()[team], select);
  };
  const row = (slot: number) => html`
    <fieldset class="both-teams">
      <legend>${labelOf(slot)}</legend>
      ${SHEET_TEAMS.map(team => chooser(team, slot))}
    </fieldset>`;
  return fold(title, html`<div class="stack">${slots.home.map((_id, slot) => row(slot))}</div>`, html`open`);
}

/** The teams whose lineups the open dialog shows. */
const sheetDialog = remembered(() => ({ home: [] as PlayerId[], away: [] as PlayerId[] }));

/** Says which members of the teams do not play on this night any more. */
function lackOfPlayers({ home, away }: BothTeams<PlayerId[]>): string {
  // Compared with the draft as it is now, since players may have been taken off the night after
  // the lineups were made.
  const selected = nightDraft.players();
  const missing = [...home, ...away].filter(id => !selected.includes(id));
  return missing.length
    ? `Not selected for this night: ${missing.map(nameOf).join(' & ')}. Choose the teams again.`
    : '';
}

function lineupsModal(lineup: ScoresheetLineup): void {
  // The rosters have no fields of their own in this dialog, so they are remembered here for
  // `enteredLineup`. They are copied, so the lineup's own arrays are not shared.
  Object.assign(
    sheetDialog,
    forBoth(team => [...lineup[team]]),
  );
  const nameField = (team: SheetTeam) => {
    const name = lineup.names[team];
    const shown = name === TEAM_NAMES[team] ? teamLabels()[team] : name;
    return field(
      `${TEAM_NAMES[team]} team name`,
      html`<input id="sheet-name-${team}" maxlength="40" value="${shown}">`,
    );
  };
  // The confirmation of extra games is asked for only when a team is short, and starts unticked
  // each time, also when a saved lineup is edited.
  const extras = SHEET_TEAMS.some(team => isShortTeam(lineup[team]));
  modal(html`
    <h2>KTPV captain lineups</h2>
    <p>Confirm both lineups before generating the night. Singles round 1 follows the roster; round 2 cannot repeat an opponent. Doubles pairs are numbered 1, 2 and 3.</p>
    <div class="both-teams">${SHEET_TEAMS.map(nameField)}</div>
    ${cardGrid(
      SECTIONS.map(section => lineupSection(lineup, section)),
      'lineups',
    )}
    ${extras && tickBox('Opposing captains selected the extra-game Players before these lineups.', false, html`id="sheet-extras"`)}
    ${errorLine(lackOfPlayers(lineup))}
    <div class="button-row">
      <button type="button" data-vq46-sheet>Teams</button>
      <button type="button" class="primary" id="sheet-use">Use this scoresheet</button>
    </div>`);
}

/**
 * Without a lineup, as when the stage has no scoresheet config, it starts from the choice of
 * teams.
 */
export const vq46SheetModal = (lineup?: ScoresheetLineup): void => (lineup ? lineupsModal(lineup) : teamsModal());

/**
 * Puts the remembered rosters together with what the dialog shows. The selects are read in
 * document order, so their index is the slot. A blank team name falls back to the team's key, and
 * a missing tick box counts as not confirmed.
 */
function enteredLineup(): ScoresheetLineup {
  const slots = (section: string, team: SheetTeam) =>
    $$<HTMLSelectElement>(`[data-lineup="${section}-${team}"]`).map(select => select.value);
  return {
    ...sheetDialog,
    names: forBoth(team => $<HTMLInputElement>(`#sheet-name-${team}`)!.value.trim() || team),
    round1: forBoth(team => slots('round1', team)),
    round2: forBoth(team => slots('round2', team)),
    doubles: forBoth(team => inPairs(slots('doubles', team))),
    extrasConfirmed: Boolean($<HTMLInputElement>('#sheet-extras')?.checked),
  };
}

onClick('data-vq46-sheet', teamsModal);
onClick('data-vq46-edit-sheet', number => vq46SheetModal(nightDraft.planOf(Number(number))?.vq46Sheet?.config));
// Errors from the rosters or the team sizes are told in the open dialog, so the assignments stay
// as entered. Going on builds a default lineup from the two rosters alone; lineups and names
// chosen earlier are not carried over.
onClick('#sheet-lineups', (_value, button) => {
  try {
    const { home, away } = forBoth(enteredRoster);
    if (!isTeamSize(home) || !isTeamSize(away)) throw new Error('Assign 5–12 Players to each team.');
    lineupsModal(vq46SheetDefault(home, away));
  } catch (error) {
    tellInDialog(button, messageOf(error));
  }
});
// The missing players are checked again, and the plans are built, before the draft is touched: if
// either step throws, the night keeps its earlier stages.
onClick('#sheet-use', (_value, button) => {
  void confirmInDialog(button, () => {
    const lack = lackOfPlayers(sheetDialog);
    if (lack) throw new Error(lack);
    nightDraft.useStages(vq46SheetPlans(enteredLineup()));
    ops.renderApp();
  });
});
