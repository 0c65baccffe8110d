/** The host finishes a match by hand, or corrects an accepted result. The request is stored before it is sent. */

import { namesOf } from '../../competition/night/labels';
import { onChange, onClick } from '../../core/controls';
import { $, $$ } from '../../core/dom';
import { fieldsOf, recordsIn } from '../../core/json';
import { flag, html, personName } from '../../core/markup';
import { onSetAside } from '../../core/memory';
import { inCurrentLanguage, setText } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { path } from '../../core/paths';
import { store } from '../../core/storage';
import { nameOf } from '../../data/document';
import type { Id, IsoTime, MatchSide } from '../../data/records';
import { isOver, type Played } from '../../domain/match/result/shared';
import { hfFormatForMatch } from '../../domain/match-format';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { byPosition, playersIn } from '../../domain/players/player-ids';
import { isTeamPlay } from '../../domain/sides/sides';
import { competitorName, hfWinnerName } from '../../match-end/body';
import { closeModal, modal } from '../../page/dialog';
import { choice, field, longestWord, type Option, options } from '../../page/kit';
import { toast } from '../../page/toast';
import { onAction } from '../actions';
import { client, codeOf, explain, freshMatch } from '../client';
import { m22CanonicalPlayerToLocal, m22LocalMatch } from '../local-records';
import { vq17ManageNight } from '../nights/manage';
import { type MatchOutcome, vq27Outcome } from '../play/confirmation';
import { verdictOf } from './evidence';
import { isPlayedInLegs, type ManualPayload, templateOf, vq27ManualPayload } from './manual-payload';

/**
 * This is stored as JSON and sent unchanged. The expected revision is the match's own for a
 * finish, and the accepted result's for a correction. The winner's id is null when a side has won.
 */
interface QuickHostOperation {
  operationId: Id;
  expectedRevision: number;
  winnerOrganizationPlayerId: Id | null;
  completedAt: IsoTime | null;
  resultPayload: ManualPayload;
  reason: string;
}

/**
 * The key becomes part of the storage key and the route ends the request's path. The reason fills
 * the form in advance, so a finish can be saved without typing one.
 */
const FINISH = {
  key: 'finish',
  route: 'finalize',
  title: 'Finish match manually',
  reason: 'Scoring phone unavailable',
  remark: 'The old phone can send its saved evidence later.',
  button: 'Save & free players',
  done: 'Result saved. Players are free for their next match.',
};
/**
 * recordedResult compares with this very object, so a copy of it would no longer count as a
 * correction. The empty reason makes the host type one, because newRequest refuses a blank.
 */
const AMEND: typeof FINISH = {
  key: 'amend',
  route: 'amend',
  title: 'Correct accepted result',
  reason: '',
  remark: 'The original result is kept.',
  button: 'Save correction',
  done: 'Correction saved; original kept',
};

/**
 * What an open form needs until it is sent. The revision is fixed when the form opens, so a
 * request names the state that the host was looking at.
 */
interface Editor {
  match: VenueMatch;
  kind: typeof FINISH;
  entries: Option[];
  expectedRevision: number;
  /** The match has moved on since, and no retry can help. */
  outdated?: boolean;
  /** Who has changed places for the winner that is chosen. */
  exchanged?: readonly [Element, Element] | undefined;
}
let editor: Editor | null = null;
// The callback empties the slot and hands back a function that restores the same editor.
onSetAside(() => {
  const own = editor;
  editor = null;
  return () => {
    editor = own;
  };
});

/**
 * A finish and a correction of one match are stored apart: match m1 has one key ending in
 * finish.m1 and another in amend.m1.
 */
const keyOf = ({ kind, match }: Editor) => `vq.quick-host-operation.${kind.key}.${match.id}`;

/**
 * No entry, broken JSON and a value without an outcome all give null, and the form then starts as
 * if nothing had been sent. The outcome is required because the form is filled from it.
 */
function savedRequest(open: Editor): QuickHostOperation | null {
  try {
    const saved = JSON.parse(store.getItem(keyOf(open)) ?? 'null');
    return saved?.resultPayload?.outcome ? saved : null;
  } catch {
    return null;
  }
}

/** A side as another device has published it. */
interface PublishedSide extends MatchSide {
  name?: string;
  label?: string;
}

function entriesOf(match: VenueMatch): Option[] {
  const [template, sharedIds] = [templateOf(match), match.participantIds ?? []];
  if (!isTeamPlay(template)) return sharedIds.map(id => [id, nameOf(m22CanonicalPlayerToLocal(id))]);
  // A side lists the template's local player ids, which may be unknown on this device. They go by
  // position to the shared id, and from there to the local id here.
  const shared = byPosition(playersIn(template), sharedIds);
  // A player without a local record is left out of the names. If nobody is left, the side's id
  // serves as its label.
  const members = ({ playerIds = [] }: MatchSide) =>
    playerIds.flatMap(id => m22CanonicalPlayerToLocal(shared.get(id) ?? '') ?? []);
  return recordsIn<PublishedSide>(template.sides).map(side => [
    side.id,
    String(side.name || side.label || side.displayName || namesOf(members(side), ' & ') || side.id),
  ]);
}

function scoreLabel(match: VenueMatch): string {
  if (isPlayedInLegs(match)) return 'Legs won';
  return match.gameType?.toLowerCase() === 'golf' ? 'Final total' : 'Final score / measurement';
}

/** What is to be corrected, as long as this device has taken over its latest revision. */
function recordedResult({ match, kind, expectedRevision }: Editor): Played | null {
  // A finish has nothing recorded to show. For a correction, a local record at revision 1 is
  // passed over when the accepted result is at 2, so that old scores do not fill the form.
  const record = kind === AMEND ? m22LocalMatch(match.matchConfig?.localMatchId) : null;
  return record && isOver(record) && record.vqOfficialResultRevision === expectedRevision ? record : null;
}

const recordedLine = (record: Played): string =>
  verdictOf(fieldsOf(record), key => competitorName(record, key))?.line ?? `${hfWinnerName(record)} won`;

/** A tap on a name answers the question. The list behind it serves a keyboard, and those who hear the page. */
function form({ match, kind, entries }: Editor, outcome: MatchOutcome | null, saved: QuickHostOperation | null) {
  // The side is asked first, because the winner of a team outcome is null. An empty string selects
  // nobody.
  const winner = outcome?.winnerSide ?? outcome?.winner ?? '';
  // Without an outcome the places follow the order of the entries: 1, 2, 3. With one, each entry
  // finds its row by id, so the order of the rows does not matter.
  const entry = ([id, label]: Option, place: number) => {
    const row = outcome?.rows.find(one => one.id === id);
    return html`
      <fieldset class="venue-entry" data-manual-entry="${id}">
        <legend class="visually-hidden" data-vq-no-translate>${label}</legend>
        ${choice(personName(label), id === winner, html`data-manual-winner="${id}"`)}
        ${field('Place', html`<input name="place" type="number" inputmode="numeric" min="1" max="${entries.length}" step="1" value="${row?.place ?? place + 1}">`)}
        ${field(scoreLabel(match), html`<input name="score" maxlength="80" placeholder="Actual score" autocomplete="off" value="${row?.score}">`)}
      </fieldset>`;
  };
  // The blank choice is offered only while no winner is known.
  const names = [!winner && options([['', 'Choose winner']], ''), options(entries, winner, { names: true })];
  // A stored request locks the fields, since a retry sends that request and would ignore whatever
  // was typed after it.
  return html`
    <fieldset id="venue-manual" class="stack"${flag('disabled', saved)}>
      <div class="venue-entries ${entries.length === 2 && 'of-two'}" style="--word:${longestWord(...entries.map(([, label]) => label))}">
        ${field('Winner', html`<select name="winner" id="venue-manual-winner">${names}</select>`)}
        ${entries.map(entry)}
      </div>
      ${field('Reason', html`<textarea name="reason" rows="2" maxlength="1000">${saved?.reason ?? inCurrentLanguage(kind.reason)}</textarea>`)}
    </fieldset>`;
}

const inputOf = (entry: Element, name: string) => $<HTMLInputElement>(`[name="${name}"]`, entry)!;

/** What was typed stays: only a field that nobody has touched shows its default value. */
function exchange(names: readonly string[], [one, other]: readonly [Element, Element]): void {
  for (const name of names) {
    const [first, second] = [inputOf(one, name), inputOf(other, name)];
    [first.defaultValue, second.defaultValue] = [second.defaultValue, first.defaultValue];
  }
}

/** The winner changes places, and legs, with whoever stood first. A name that was tapped before by mistake is put back. */
function showWinner(id: Id, open: Editor): void {
  const fields = $('#venue-manual')!;
  // Setting the value from a script fires no change event, so this does not call showWinner again.
  $<HTMLSelectElement>('select', fields)!.value = id;
  for (const button of $$('[data-manual-winner]', fields)) {
    const chosen = button.dataset.manualWinner === id;
    button.classList.toggle('is-selected', chosen);
    button.setAttribute('aria-pressed', String(chosen));
  }
  const { match, exchanged } = open;
  const names = isPlayedInLegs(match) ? ['place', 'score'] : ['place'];
  // The earlier exchange is undone first. With places 1, 2, 3, choosing the third gives 3, 2, 1;
  // choosing the second after that goes back to 1, 2, 3 and then to 2, 1, 3. Without this step it
  // would end as 3, 1, 2.
  if (exchanged) exchange(names, exchanged);
  const entries = $$('[data-manual-entry]', fields);
  const winner = entries.find(entry => entry.dataset.manualEntry === id);
  // If the winner already stands first, or nobody does, the pair is the winner twice and the
  // exchange changes nothing. The blank choice finds no winner, so the places stay as they were
  // put back.
  open.exchanged = winner && [winner, entries.find(entry => inputOf(entry, 'place').defaultValue === '1') ?? winner];
  if (!winner) return;
  exchange(names, open.exchanged!);
  const { mode, legsToWin } = hfFormatForMatch(templateOf(match));
  // Other scores cannot be derived from the format. In set play, the legs needed for a set do not
  // tell how many were won in the match.
  if (!isPlayedInLegs(match) || mode === 'sets') return;
  // Only an empty default is filled: in a first to 3 the winner gets 3. The default then moves
  // along when another winner is chosen.
  inputOf(winner, 'score').defaultValue ||= String(legsToWin);
  // In a match of one leg the others can only have 0. In a longer one their legs are unknown and
  // must be typed.
  if (legsToWin === 1) for (const entry of entries) inputOf(entry, 'score').defaultValue ||= '0';
}

/**
 * A correction must name the revision that it replaces, so a result that has not reached this
 * device stops it. A result without a revision counts as the first.
 */
function acceptedRevision(matchId: Id): number {
  const { results } = client().loadSide().remote;
  const result = results.find(one => one.matchId === matchId);
  if (!result) throw new Error('Refresh accepted results before correcting this match.');
  return Number(result.revision ?? 1);
}

const RETRY = 'Retry saved operation';

/** A request that was refused so would be refused again, and must not lock the match's form for ever. */
const MOVED_ON = [
  'stale_revision',
  'match_already_finalized',
  'dependent_matches_started',
  'final_already_taken',
  'final_already_played',
];

async function vq27OutcomeEditor(matchId: Id, amend = false): Promise<void> {
  // The refresh comes before the match and its results are read, because the revision taken from
  // them goes into the request.
  await client().refreshRecovery();
  const match = freshMatch(matchId);
  if (!match) throw new Error('Match not found.');
  const entries = entriesOf(match);
  if (!entries.length) throw new Error('No match participants.');
  const kind = amend ? AMEND : FINISH;
  editor = { match, kind, entries, expectedRevision: amend ? acceptedRevision(matchId) : match.revision };
  // Both read the editor that was set just above: its kind and match make the storage key, and its
  // revision decides whether the local record may be used.
  const [saved, recorded] = [savedRequest(editor), recordedResult(editor)];
  // A stored request goes before the recorded result, so a retry shows what will be sent. With
  // neither, the form starts without a winner.
  const outcome = saved?.resultPayload.outcome ?? (recorded && vq27Outcome(recorded, match));
  modal(html`
    <h2>${kind.title}</h2>
    ${recorded && html`<h3 class="venue-players">${recordedLine(recorded)}</h3>`}
    <p class="note">${match.gameType} · Enter the actual finishing order and score. Lower scores can win in Golf; choose the winner explicitly.</p>
    ${form(editor, outcome, saved)}
    <p class="note">No dart statistics will be invented. ${kind.remark}</p>
    <p id="venue-manual-status" class="error-line" role="status"></p>
    <div class="button-row">
      <button type="button" class="primary" id="venue-manual-save">${saved ? RETRY : kind.button}</button>
      <button type="button" data-close-modal>Cancel</button>
    </div>`);
}

const entered = (name: string, within: Element) => $<HTMLInputElement>(`[name="${name}"]`, within)!.value.trim();

function newRequest(open: Editor, fields: HTMLElement): QuickHostOperation {
  const rows = $$('[data-manual-entry]', fields).map(entry => ({
    id: entry.dataset.manualEntry!,
    place: Number(entered('place', entry)),
    score: entered('score', entry),
  }));
  const [winner, reason] = [entered('winner', fields), entered('reason', fields)];
  // An empty place becomes 0 and fails, as does 3 among two rows. Two rows may share a place, but
  // the chosen winner must stand at 1.
  const isWhole = rows.every(
    ({ place, score }) => Number.isInteger(place) && place >= 1 && place <= rows.length && score,
  );
  // The first blank field gets the focus before the error is thrown, so the host lands where
  // something is still to be entered.
  $$<HTMLInputElement>('select, input, textarea', fields)
    .find(({ value }) => !value.trim())
    ?.focus();
  if (!reason || !isWhole || rows.find(row => row.id === winner)?.place !== 1) {
    throw new Error('Enter each score, a valid place, a first-place winner, and a reason.');
  }
  // This can throw as well, for instance on a legs score of "2.5". Nothing is stored by then, so
  // the form stays open for changes.
  const resultPayload = vq27ManualPayload(open.match, rows, winner);
  // The operation id and the time are made once and stored with the rest, so each retry repeats
  // the same operation instead of starting another.
  const request = {
    operationId: client().operationId(),
    expectedRevision: open.expectedRevision,
    winnerOrganizationPlayerId: resultPayload.outcome.winner,
    completedAt: resultPayload.result.completedAt,
    resultPayload,
    reason,
  };
  // Storing comes before the call in send: if that fails, savedRequest finds this again. The
  // fields are locked from here on, as they no longer decide what is sent.
  store.setItem(keyOf(open), JSON.stringify(request));
  fields.toggleAttribute('disabled', true);
  return request;
}

async function showLatest(open: Editor): Promise<void> {
  // The refused request is copied aside before its key is cleared. With the key empty, the next
  // form for this match can be edited again.
  store.setItem(`${keyOf(open)}.previous`, store.getItem(keyOf(open)) ?? '');
  store.removeItem(keyOf(open));
  closeModal();
  await client().syncNow();
  // A tournament's matches stand on its page, which lies under the dialog.
  if (open.match.leagueNightId) await vq17ManageNight(open.match.leagueNightId);
}

async function send(open: Editor, button: HTMLElement): Promise<void> {
  const line = $('#venue-manual-status')!;
  try {
    // A stored request wins over the fields. Only without one are they read, and a failed check
    // ends in the same catch as a failed call.
    const request = savedRequest(open) ?? newRequest(open, $('#venue-manual')!);
    await client().quickCall(path`matches/${open.match.id}/${open.kind.route}`, request);
  } catch (error) {
    // This is set anew on each failure, and the next tap on the button goes by it: to showLatest
    // when true, to another send when false.
    open.outdated = MOVED_ON.includes(codeOf(error));
    setText(line, explain(error));
    line.scrollIntoView({ block: 'nearest' });
    if (open.outdated) setText(button, 'Show latest match');
    else if (savedRequest(open)) setText(button, RETRY);
    return;
  }
  // The request is dropped only once the call has succeeded. Dropped earlier, a lost connection
  // would leave nothing to retry.
  store.removeItem(keyOf(open));
  await client().syncNow();
  // The host may have closed this dialog during the waiting. Its status line is then out of the
  // page, and closing again could shut another dialog.
  if (line.isConnected) closeModal();
  ops.renderApp();
  toast(open.kind.done, 'good');
}

onAction('#venue-manual-save', (_value, button) => {
  if (editor) return editor.outdated ? showLatest(editor) : send(editor, button);
});
// The name buttons and the list both lead to showWinner, which keeps the two in step.
onClick('data-manual-winner', id => editor && showWinner(id, editor));
onChange('#venue-manual-winner', (_value, select) => editor && showWinner((select as HTMLSelectElement).value, editor));
onAction('data-vq27-finalize', id => vq27OutcomeEditor(id));
onAction('data-vq27-amend', id => vq27OutcomeEditor(id, true));
