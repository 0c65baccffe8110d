/** The page on which a night of a league is prepared: first its players, then its stages. */
import { seasonFor, yearInFull } from '../../core/clock';
import { flag, html, type Markup, personName } from '../../core/markup';
import { state } from '../../data/document';
import type { League, PlayerId, PlayerRecord } from '../../data/records';
import { numbersUpTo } from '../../domain/games/tables';
import { leagueById } from '../../domain/leagues';
import { isBoardDevice, withoutSecondCopies } from '../../domain/nights/shared-night';
import { MOST_STAGES } from '../../domain/nights/stages/plans';
import { eligiblePlayers } from '../../domain/players/roster';
import {
  badge,
  buttonRow,
  cardGrid,
  emptyState,
  errorLine,
  field,
  longestWord,
  type Option,
  options,
  pressed,
  section,
  tickBox,
} from '../../page/kit';
import { secondName } from '../../page/player-pick';
import { plain } from '../../setup/draft/players';
import { actionBar, actionNote, backAction, nextAction, stepper } from '../../setup/shared/parts';
import { counted } from '../night/labels';
import { sheetOffer } from '../night/planning/scoresheet-dialogs';
import { nightForm } from '../night-form/draft';
import { nightOption } from '../night-form/drawing';
import { renderNightForm, vqBoardCountField } from '../night-form/screen';
import { m15dR3AllReady, m15dR3StageStatus, readyCount } from './readiness';
import { m15dR3StageCard } from './stage-card';
import { inPool, M15D_R3_STEPS, m15dR3Ensure, m15dR3EnsureStages, m15dR3Ui, poolSuffices } from './state';

const NIGHT_TYPES: Option[] = [
  ['league', 'Season league night'],
  ['league-event', 'League event · wins only, no season points'],
];
/**
 * The list ends at the same MOST_STAGES to which m15dR3EnsureStages limits the count, so a number
 * chosen here is not cut afterwards.
 */
const STAGE_COUNTS = numbersUpTo(MOST_STAGES).map((count): Option => [count, count]);

/**
 * Whatever step is not "players" is drawn as the stages, in the panel as well as in the footer.
 */
const onPlayers = () => m15dR3Ui.step === 'players';

/**
 * The season follows the date entered for the night, not the current day, so another date can give
 * another season.
 */
export const seasonLine = (): string =>
  `${seasonFor(yearInFull(m15dR3Ui.date)).label} · ${counted(m15dR3Ui.stageCount, 'Stage')}`;

const head = (league: League) => html`
  <header class="night-setup-head">
    <span class="night-setup-mark" data-vq-no-translate>Vq</span>
    <div>
      <div class="eyebrow">LEAGUE NIGHT SETUP</div>
      <h1>${personName(league.name)}</h1>
      <p class="note" id="m15d-r3-season">${seasonLine()}</p>
    </div>
    <button type="button" class="quiet" data-m15d-r3-cancel>EXIT NIGHT SETUP</button>
  </header>`;

/**
 * The tab of the players counts as complete as soon as the stages are shown; the size of the pool
 * is not looked at here.
 */
function sectionTabs(): Markup {
  const tabs = M15D_R3_STEPS.map(step => ({
    label: html`
      <span class="m15d-r4-tab-label">${step.toUpperCase()}</span>
      ${step === 'stages' && html`<span class="badge m15d-r4-tab-count">${m15dR3Ui.stageCount}</span>`}`,
    current: step === m15dR3Ui.step,
    complete: step === 'players' && !onPlayers(),
    marks: html`data-m15d-r3-shell-step="${step}"`,
  }));
  return stepper('League Night setup sections', tabs, 'm15d-r3-shell-steps');
}

/**
 * The fields are filled from m15dR3Ui at each drawing, so an entry has to be stored there before
 * the page is drawn again, or it is lost.
 */
function basics(): Markup {
  const { name, nightType, date, stageCount } = m15dR3Ui;
  return html`
    <div class="night-basics">
      ${field('Night / tournament name', html`<input id="m15d-r3-name" maxlength="120" autocomplete="off" value="${name}">`)}
      ${field('Night scoring', html`<select id="m15d-r3-policy">${options(NIGHT_TYPES, nightType)}</select>`, {
        hint: 'League event affiliation is saved on this host. Fresh-device imports do not restore this scoring setting yet.',
      })}
      ${field('Night date', html`<input type="date" id="m15d-r3-date" value="${date}">`)}
      ${field('Stages', html`<select id="m15d-r3-stage-count">${options(STAGE_COUNTS, stageCount)}</select>`)}
    </div>`;
}

function playerRow(player: PlayerRecord): Markup {
  const { id, displayName, realName, nickname } = player;
  // An empty name falls through to the next one, and the id is the last resort, so a row has a
  // title even for a player without names.
  const name = displayName || realName || nickname || id;
  const searched = plain([name, realName, nickname].filter(Boolean).join(' '));
  // Both sides of the comparison go through plain(), so they are compared in the same form. A row
  // that does not match is hidden and stays in the markup with its search text.
  const found = searched.includes(plain(m15dR3Ui.playerSearch));
  return buttonRow({
    kind: inPool(id) ? 'is-selected' : '',
    marks: html`data-m15d-r3-night-player="${id}" data-m15d-r3-player-search-text="${searched}" ${pressed(inPool(id))}${flag('hidden', !found)}`,
    lead: html`<span class="pool-tick" aria-hidden="true">✓</span>`,
    title: html`<span style="--word:${longestWord(name)}">${personName(name)}</span>`,
    note: secondName(player) && personName(secondName(player)),
  });
}

/** Once the league has played, whoever has come to most of its nights stands first. */
function regularsFirst(players: PlayerRecord[]): PlayerRecord[] {
  // Counts nights for each player. Somebody without an entry counts as 0 in the sorting below.
  const nights = new Map<PlayerId, number>();
  // Second copies are left out, so a night that is held twice does not count twice for its
  // players.
  for (const { leagueId, participantIds = [] } of withoutSecondCopies(state.nights)) {
    if (leagueId === m15dR3Ui.leagueId) for (const id of participantIds) nights.set(id, (nights.get(id) ?? 0) + 1);
  }
  // toSorted leaves the given list alone and keeps the order of equals. After nights with c, d and
  // with b, d the counts are d 2, b 1, c 1, a 0, so a roster a, b, c, d is offered as d, b, c, a.
  // Before the first night all are 0 and the roster's order stands.
  return players.toSorted((one, other) => (nights.get(other.id) ?? 0) - (nights.get(one.id) ?? 0));
}

/**
 * The number of selected players is that of the whole pool, including those whose rows the search
 * has hidden.
 */
function m15dR3PlayersPanel(): Markup {
  const players = regularsFirst(eligiblePlayers());
  return section(
    {
      title: 'PLAYERS',
      note: 'Choose the Night Player pool first. Stage setup can then use these existing Player IDs.',
      marks: html`data-m15d-r3-panel="players"`,
    },
    html`
      ${basics()}
      <div class="stack pool">
        <div class="pool-toolbar">
          <input type="search" id="m15d-r3-player-search" aria-label="Search players" placeholder="Search players..." autocomplete="off" value="${m15dR3Ui.playerSearch}">
          <button type="button" data-m15d-r3-add-player>+ ADD PLAYER</button>
        </div>
        <p class="note">Selected: ${m15dR3Ui.participantIds.length}</p>
        ${players.length ? cardGrid(players.map(playerRow), 'pick-grid') : emptyState('No active Players yet. Use + Add Player.')}
      </div>
      ${sheetOffer()}`,
  );
}

function stagesPanel(): Markup {
  const { boardCount, allowStageOverlap, stages, stageCount } = m15dR3Ui;
  // The first stage that is not ready gets the main button. With stage 1 ready and 2 and 3 open
  // that is stage 2; when all are ready it is undefined, and no card has it.
  const next = stages.find(slot => !m15dR3StageStatus(slot).ready);
  const heading = {
    title: 'STAGES',
    note: 'Each Stage opens the same shared five-step setup used by Casual Play.',
    aside: badge(`${readyCount()} / ${stageCount} READY`, m15dR3AllReady() ? 'good' : undefined),
  };
  return html`
    <div class="stack" data-m15d-r3-panel="stages">
      <div class="night-boards">
        ${vqBoardCountField('m15d-r3-board-count', boardCount)}
        <div class="night-overlap">
          ${tickBox('Use free boards for the next stage', allowStageOverlap, html`id="night-overlap" ${nightOption('allowStageOverlap')}`)}
          <small>Only when its players are free. You choose which match starts.</small>
        </div>
      </div>
      ${section(
        heading,
        cardGrid(
          stages.map(slot => m15dR3StageCard(slot, slot === next)),
          'stage-slots',
        ),
      )}
    </div>`;
}

function playersActions(): Markup[] {
  // The note and the button depend on the same answer, so CONTINUE is disabled exactly when the
  // note gives the reason. One player is too few, two are enough.
  const enough = poolSuffices();
  const note = enough
    ? `${m15dR3Ui.participantIds.length} Night Players selected`
    : 'Select at least two Night Players';
  return [
    backAction('BACK TO LEAGUE', html`data-m15d-r3-cancel`),
    actionNote(note, enough ? '' : 'is-reason'),
    nextAction('CONTINUE', html`data-m15d-r3-next${flag('disabled', !enough)}`),
  ];
}

function stagesActions(): Markup[] {
  // Holds the reason why the night cannot be made, or false. With two of three stages ready it is
  // "2 of 3 Stages ready"; with all ready it is the hint to use the host on a board device, and
  // false elsewhere. The same value chooses the note and disables the button.
  const lacking = m15dR3AllReady()
    ? isBoardDevice() && 'Create the night on the host'
    : `${readyCount()} of ${m15dR3Ui.stageCount} Stages ready`;
  return [
    backAction('BACK', html`data-m15d-r3-prev`),
    lacking ? actionNote(lacking, 'is-reason') : actionNote('All Stages ready — generate the night'),
    nextAction('GENERATE NIGHT', html`data-m15d-r3-generate${flag('disabled', lacking)}`),
  ];
}

const m15dR3Footer = (): Markup => actionBar(onPlayers() ? playersActions() : stagesActions(), 'm15d-r3-shell-footer');

export function m15dR3ShellMarkup(): Markup {
  const league = leagueById(m15dR3Ui.leagueId);
  // The league may no longer be found while its setup is still in memory; the form is drawn then.
  if (!league) return renderNightForm();
  // Brings any other value back to a known step, so that one of the tabs is marked as current.
  if (!onPlayers()) m15dR3Ui.step = 'stages';
  // Must come before the drawing: it corrects stageCount, which the head and the tabs show, and
  // makes the slots from which the cards are drawn.
  m15dR3EnsureStages();
  return html`
    <div class="setup-frame step-flow night-setup" data-m15d-r3-league-shell data-league-id="${league.id}">
      ${head(league)}
      ${sectionTabs()}
      <div class="step-flow-body m15d-r3-shell-body">
        ${onPlayers() ? m15dR3PlayersPanel() : stagesPanel()}
        <div data-m15d-r3-error>${errorLine(m15dR3Ui.error, 'm15d-r3-error')}</div>
      </div>
      ${m15dR3Footer()}
    </div>`;
}

/** A league that is remembered gets its own setup; any other night is made on the form. */
export function renderNewNight(): Markup {
  // The form is also drawn when nightForm.stays is set, or when the remembered league is not
  // found.
  const league = state.ui.newNightType === 'league' && !nightForm.stays && leagueById(state.ui.newNightLeague);
  if (!league) return renderNightForm();
  // m15dR3ShellMarkup takes its league from m15dR3Ui, so the setup must belong to this league
  // first. If it was for another one, it is begun anew here.
  m15dR3Ensure(league.id);
  return m15dR3ShellMarkup();
}
