/** Step 5: the order, or two sides and which of them begins. */
import { onChange, onClick, onInput } from '../../core/controls';
import { $, byData } from '../../core/dom';
import { flag, html, type Markup, personName, trusted } from '../../core/markup';
import { setText } from '../../core/neighbours';
import type { PlayerId } from '../../data/records';
import { choice, field, tickBox } from '../../page/kit';
import { m14FamilyLabel } from '../catalogue';
import { type DraftTeam, m14EnsureSetupDraft, m14UpdateSetupDraft, redraw, type SetupDraft } from '../draft/draft';
import {
  LONGEST_TEAM_NAME,
  m14BalanceTeams,
  m14MovePlayerToOtherTeam,
  m14MoveTeamMember,
  m14SetStartingSide,
  m14TeamOrderEntries,
  startingKeyOf,
  teamName,
  writeTeamName,
} from '../draft/teams';
import { listedOrder, m14MoveIndividualOrder, m14TurnOrderValidation, withTurnOrder } from '../draft/turn-order';
import { refreshFrame } from '../frame';
import { vqSetupFinishEligible } from '../launch/launch';
import { setupSurface } from '../leaving';
import { orderedPerson, shownName, throwChips } from '../shared/people';
import { counted, panelHead, validationLine } from './panel';

/**
 * Draws the turn-order step for individuals or for two teams, and wires its controls when the
 * module loads. Rendering starts from the draft as withTurnOrder returns it, so lists, preview and
 * validation line describe the same order. Buttons carry player ids, team indexes and deltas in
 * data attributes, which the handlers at the end read back and pass to the draft functions. A
 * typed team name takes another path: it is written to the draft and then patched into the title
 * and the sentence, leaving the input in place.
 */
const MOST_SHOWN = 24;

/** The two buttons that move someone; `marks` tell in which list. */
const m14OrderMoveButtons = (id: PlayerId, place: number, last: number, marks: Markup): Markup => html`
  <button type="button" ${marks} data-m14-order-player="${id}" data-m14-order-delta="-1" aria-label="Move ${shownName(id)} earlier"${flag('disabled', place === 0)}>↑</button>
  <button type="button" ${marks} data-m14-order-player="${id}" data-m14-order-delta="1" aria-label="Move ${shownName(id)} later"${flag('disabled', place === last)}>↓</button>`;

const ENDINGS = new Map([
  [2, 'ND'],
  [3, 'RD'],
]);
/**
 * The place counts from zero: 0 reads STARTS, 1 reads 2ND TO THROW and 3 reads 4TH TO THROW.
 * ENDINGS needs no entry for 1, because place 0 never reaches it.
 */
const turnNote = (place: number) => (place ? `${place + 1}${ENDINGS.get(place + 1) ?? 'TH'} TO THROW` : 'STARTS');

function m14RenderIndividualTurnOrder(draft: SetupDraft): string {
  const order = listedOrder(withTurnOrder(draft));
  // This attribute routes a click to the individual handler. The same two buttons in a team list
  // carry data-m14-team-member-move instead, and so reach the other one.
  const marks = html`data-m14-individual-order-move`;
  return String(html`
    <section>
      <h3>THROWING ORDER</h3>
      <p class="visually-hidden">First Player starts. Use the buttons to set the order after your Bull Up / starting decision.</p>
      <ol class="m14-order">
        ${order.map(
          (id, place) => html`
            <li class="${place === 0 && 'is-selected'}">
              ${orderedPerson(id, place, turnNote(place))}
              <span class="m14-order-moves">${m14OrderMoveButtons(id, place, order.length - 1, marks)}</span>
            </li>`,
        )}
      </ol>
    </section>`);
}

/**
 * Places count within the member's own side, so the arrows are disabled at the ends of that side's
 * list. The button to the other team is disabled for a lone member, which keeps it from emptying a
 * side. It names the opposite side: index 0 offers TEAM B, index 1 offers TEAM A.
 */
function teamMember(id: PlayerId, place: number, { playerIds }: DraftTeam, index: number, starts: boolean): Markup {
  const marks = html`data-m14-team-member-move data-m14-team-index="${index}"`;
  // Both sides have a member at place 0, but only the one on the starting side opens the match;
  // the other reads TEAM ORDER 1.
  const first = starts && place === 0;
  return html`
    <li class="${first && 'is-selected'}">
      ${orderedPerson(id, place, first ? 'MATCH STARTER' : `TEAM ORDER ${place + 1}`)}
      <span class="m14-order-moves">
        ${m14OrderMoveButtons(id, place, playerIds.length - 1, marks)}
        <button type="button" class="m14-other-team" data-m14-move-other-team="${index}" data-m14-order-player="${id}"${flag('disabled', playerIds.length < 2)}>MOVE TO TEAM ${index ? 'A' : 'B'}</button>
      </span>
    </li>`;
}

/**
 * The input holds displayName as stored, while the title shows what teamName makes of it. The
 * index marks on both let a typed name find its team and its title again; the starting-side choice
 * and the section carry the team key instead.
 */
function teamCard(team: DraftTeam, index: number, starts: boolean): Markup {
  const { key, displayName, playerIds } = team;
  return html`
    <section class="m14-team ${starts && 'is-selected'}" data-m14-draft-team="${key}">
      <header>
        <small>TEAM ${key}</small>
        <strong data-m14-team-title="${index}">${personName(teamName(team, index))}</strong>
        <small>${counted(playerIds.length, 'PLAYER')}</small>
      </header>
      ${choice(starts ? 'THROWS FIRST' : 'THROW FIRST', starts, html`data-m14-starting-side="${key}"`)}
      ${field(html`TEAM NAME <small>OPTIONAL</small>`, html`<input type="text" value="${displayName}" maxlength="${LONGEST_TEAM_NAME}" placeholder="Team ${key}" autocomplete="off" enterkeyhint="done" data-m14-team-name="${index}">`)}
      <ol class="m14-order">${playerIds.map((id, place) => teamMember(id, place, team, index, starts))}</ol>
    </section>`;
}

/**
 * Needs a real index into teams, since the name is looked up without a check. Used for the first
 * drawing and again while a name is typed, so both give the same sentence.
 */
function alternation({ teams }: SetupDraft, starting: number): string {
  const first = teamName(teams[starting]!, starting);
  return `Sides alternate from ${first}; Players rotate within their own side using the existing Vq Team engine.`;
}

/**
 * Turns the starting key into a position, because the cards and the sentence work with indexes. No
 * match gives -1.
 */
const startingIndex = (draft: SetupDraft) => draft.teams.findIndex(team => team.key === startingKeyOf(draft));

function m14RenderTeamTurnOrder(draft: SetupDraft): string {
  // Cards, sentence and throw preview all read this one draft, so the side marked THROWS FIRST is
  // also the one the preview is built from.
  const complete = withTurnOrder(draft);
  const { teams } = complete;
  const starting = startingIndex(complete);
  return String(html`
    <section class="m14-teams-head">
      <h3>SMART TEAMS</h3>
      <p class="visually-hidden">Two Teams start balanced by Player count. Balance again at any time, or move/reorder Players directly.</p>
      <button type="button" data-m14-balance-teams>BALANCE TEAMS</button>
      <p class="visually-hidden">Rebuilds two approximately-even Teams from the selected Players. Manual uneven Teams remain valid.</p>
    </section>
    <div class="m14-teams">${teams.map((team, index) => teamCard(team, index, index === starting))}</div>
    <section class="m14-throws-section">
      <h3>ACTUAL THROW ORDER · FIRST CYCLE</h3>
      <p class="visually-hidden" data-m14-alternation>${alternation(complete, starting)}</p>
      ${throwChips(m14TeamOrderEntries(teams, startingKeyOf(complete)), { most: MOST_SHOWN })}
    </section>`);
}

/**
 * Compared with true, so an option that was never set leaves the box unticked.
 */
const finishAllSwitch = ({ gameOptions }: SetupDraft) =>
  tickBox('Continue until everyone finishes', gameOptions.continueAllPlacements === true, html`data-vq-finish-all`);

const HEADS = {
  teams: [
    'BUILD TEAMS + SET THROWING ORDER',
    'Exactly two sides. Unequal sizes are valid; side/member order drives the existing Team engine.',
  ],
  individual: ['SET THROWING ORDER', 'Membership is locked from Step 4. Reorder only; the first Player starts.'],
} as const;

export function m14RenderTurnOrderStep(given: SetupDraft): string {
  // Done before anything is drawn, so that the validation line at the bottom judges the order that
  // is on screen.
  const draft = withTurnOrder(given);
  // A mode other than teams, including one not chosen yet, is drawn as individual, so HEADS always
  // has an entry for it.
  const mode = draft.mode === 'teams' ? 'teams' : 'individual';
  // Both renderers return plain strings, which is why the result passes through trusted() below:
  // it has to go in as markup and not as text.
  const order = mode === 'teams' ? m14RenderTeamTurnOrder(draft) : m14RenderIndividualTurnOrder(draft);
  const [title, sentence] = HEADS[mode];
  return String(html`
    <div class="m14-panel" data-m14-turn-panel="${mode}">
      ${panelHead(`${m14FamilyLabel(draft.gameFamily)} · TURN ORDER`, title, sentence)}
      ${trusted(order)}
      ${validationLine(m14TurnOrderValidation(draft), html`data-m14-turn-validation`, 'Turn Order is valid and remains only in the setup draft.')}
    </div>
    ${vqSetupFinishEligible(draft) && finishAllSwitch(draft)}`);
}

/** Shows a name while it is typed; the field keeps the caret, and a tap that ends the typing its target. */
function showTeamName(index: number): void {
  const root = setupSurface();
  const draft = m14EnsureSetupDraft();
  const title = byData('data-m14-team-title', String(index), root);
  const sentence = $('[data-m14-alternation]', root);
  // personName returns markup, hence innerHTML here, while the sentence is plain text and goes
  // through setText. Either element may be absent, for example the sentence when no teams are
  // drawn, so each is checked.
  if (title) title.innerHTML = String(personName(teamName(draft.teams[index]!, index)));
  if (sentence) setText(sentence, alternation(draft, startingIndex(draft)));
  refreshFrame(root);
}

/**
 * Serves both the input and the change event. The comparison uses the trimmed value: typing a
 * space after a stored "Reds" ends here without a write. A false result from writeTeamName leaves
 * the screen as it was.
 */
function takeTeamName(mark: string, field: HTMLElement): void {
  const [index, name] = [Number(mark), (field as HTMLInputElement).value];
  // Leaving the field repeats the name; drawing then would take a button from under the finger.
  if (name.trim() === m14EnsureSetupDraft().teams[index]?.displayName) return;
  if (writeTeamName(index, name)) showTeamName(index);
}

/**
 * The delta is -1 or 1 on the arrows. The button to the other team has none, so its second value
 * is NaN, and its handler takes only the id.
 */
const moveOf = (button: HTMLElement): [id: PlayerId, step: number] => [
  button.dataset.m14OrderPlayer ?? '',
  Number(button.dataset.m14OrderDelta),
];

onClick('data-m14-individual-order-move', (_mark, button) => void m14MoveIndividualOrder(...moveOf(button)));
onClick('data-m14-team-member-move', (_mark, button) => {
  m14MoveTeamMember(Number(button.dataset.m14TeamIndex), ...moveOf(button));
});
// The mark's value is the index of the team the player is leaving, not of the one to join.
onClick('data-m14-move-other-team', (index, button) => void m14MovePlayerToOtherTeam(Number(index), moveOf(button)[0]));
// This mark holds the team key, unlike the neighbouring ones that hold an index.
onClick('data-m14-starting-side', key => void m14SetStartingSide(key));
onClick('data-m14-balance-teams', () => void m14BalanceTeams());
onInput('data-m14-team-name', takeTeamName);
onChange('data-m14-team-name', takeTeamName);
onChange('data-vq-finish-all', (_mark, box) => {
  // The draft is read at the moment of the change, and its options are spread into a new object so
  // that the others survive the switch.
  const { gameOptions } = m14EnsureSetupDraft();
  m14UpdateSetupDraft('gameOptions', { ...gameOptions, continueAllPlacements: (box as HTMLInputElement).checked });
  redraw();
});
