/** A phone that was opened on a code asks what the code is for, and joins: one match, or a whole night. */
import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import { messageOf } from '../../core/errors';
import { html } from '../../core/markup';
import { neighbour, setText } from '../../core/neighbours';
import { state } from '../../data/document';
import { change } from '../../data/save';
import { closeModal, modal } from '../../page/dialog';
import { field } from '../../page/kit';
import { backLayers } from '../../page/layers';
import { toast } from '../../page/toast';
import { hasRunOut } from '../../sync/backend/session';
import { onAction } from '../actions';
import { client, codeOf, explain, sync } from '../client';
import { say } from '../live/texts';
import { m22Remote } from '../record';
import { m22OpenRemoteMatch } from './opening';
import { vq37OpenPickup } from './pickup';

const workspace = () => neighbour('VqMatchWorkspace')!;

const lookUp = <Answer>(route: string) =>
  neighbour('VqRegistrationSync')!.public!(route, { code: workspace().code }) as Promise<Answer>;

const leaveButton = html`<button type="button" data-leave-workspace>Back to my app</button>`;
const statusLine = (text: string) => html`<p id="venue-join-status" role="status">${text}</p>`;

/** The parts of the join dialog that is open now. */
const joinDialog = () => ({
  line: $('#venue-join-status')!,
  button: $<HTMLButtonElement>('#modal-root .primary')!,
});

const PICKED_UP = 'Someone already picked this up. Scan another match.';
/** After these the code is of no more use. */
const SPENT = new Map([
  ['match_code_used', PICKED_UP],
  ['match_changed', PICKED_UP],
  ['stale_revision', PICKED_UP],
  ['match_code_expired', 'Code expired. Ask the host for a new one.'],
]);

async function joinMatch({ line, button } = joinDialog()): Promise<void> {
  button.disabled = true;
  try {
    await client().joinMatchPhone(workspace().code!);
  } catch (error) {
    setText(line, SPENT.get(codeOf(error)) ?? explain(error));
    button.disabled = SPENT.has(codeOf(error));
    return;
  }
  closeModal();
  await vq37OpenPickup();
}

async function vq26PhoneJoin(): Promise<void> {
  if (!workspace().active || sync()?.isMatchPhone?.()) return;
  modal(html`
    <h2>Player phone scoring</h2>
    ${statusLine('Checking the match…')}
    <div class="button-row">
      <button type="button" class="primary" id="venue-join-match" disabled>Play this match</button>
      <button type="button" data-vq37-scan>Scan another match</button>
      ${leaveButton}
    </div>`);
  const dialog = joinDialog();
  try {
    const { match } = await lookUp<{ match: { gameType: string; players: string[] } }>('match-lookup');
    setText(dialog.line, `${match.gameType} · ${match.players.join(' vs ')} · This phone scores the whole match.`);
  } catch (error) {
    setText(dialog.line, explain(error));
    setText(dialog.button, 'Retry saved claim');
    const spent = SPENT.has(codeOf(error)) && codeOf(error) !== 'stale_revision';
    if (spent || !sync()?.hasPendingPhoneClaim?.()) return;
  }
  await joinMatch(dialog);
}

/** Busy, the dialog shows only the code, what is being done, and the way back. */
const setBusy = (line: HTMLElement, busy: boolean): unknown =>
  line.closest('.modal')?.classList.toggle('is-joining', busy);

/** A code from a link is too long to be read. */
const codeLine = () => html`
  <p class="joining-code" data-vq-no-translate>${/^(.{4})(.{4})$/.exec(workspace().code!)?.slice(1).join('-')}</p>`;

/** Stands until the live view of the tournament takes its place. */
function coverEventJoin(): void {
  modal(html`
    <h2>${say('JOIN EVENT')}</h2>
    ${codeLine()}
    ${statusLine(say('Connecting…'))}
    <div class="button-row">${leaveButton}</div>`);
  setBusy($('#venue-join-status')!, true);
}

const [GLANCE, PATIENCE] = [200, 15_000];

/** The night comes with the first pull. Until then the page under the dialog has nothing to show. */
async function nightIsHere(): Promise<void> {
  for (let waited = 0; waited < PATIENCE && !m22Remote().nightSession; waited += GLANCE) {
    await new Promise(resolve => setTimeout(resolve, GLANCE));
  }
}

async function joinNight(): Promise<void> {
  const { line, button } = joinDialog();
  button.disabled = true;
  setBusy(line, true);
  setText(line, 'Connecting…');
  try {
    const label = $<HTMLInputElement>('#venue-device-name')!.value.trim() || 'Scoring device';
    await client().joinMatchPhone(workspace().code!, label);
    change(() => Object.assign(state.ui, { page: 'home' }));
    await nightIsHere();
    if (line.isConnected) closeModal();
  } catch (error) {
    setBusy(line, false);
    setText(line, messageOf(error));
    button.disabled = false;
  }
}

/** Also for a phone that has been in the night before, and whose session has run out. */
async function vq27NightJoin(): Promise<void> {
  const joined = Boolean(sync()?.isNightPhone?.());
  if (!workspace().active || workspace().kind !== 'night' || (joined && !hasRunOut())) return;
  const name = html`<input id="venue-device-name" maxlength="80" placeholder="e.g. Samsung tablet" autocomplete="off">`;
  modal(html`
    <h2>Join League Night</h2>
    ${codeLine()}
    ${statusLine('Checking the League Night…')}
    <div class="notice">
      <strong>No player sign-in required.</strong>
      <p>This device scores the scheduled players exactly as they appear in the match list.</p>
    </div>
    ${field('Device name', name, { hint: 'optional' })}
    <div class="button-row">
      <button type="button" class="primary" id="venue-join-night" disabled>JOIN NIGHT</button>
      ${leaveButton}
    </div>`);
  const { line, button } = joinDialog();
  setBusy(line, true);
  try {
    const night = await lookUp<{ name: string }>('night-lookup');
    setText(
      line,
      `${night.name} · No account needed. Choose any available match and score as the players named in that fixture.`,
    );
    button.disabled = false;
  } catch (error) {
    if (joined) {
      // Its saved scores lie under the dialog.
      toast(messageOf(error), 'warn');
      if (line.isConnected) closeModal();
      return;
    }
    setText(line, messageOf(error));
    setText(button, 'Retry saved join');
    button.disabled = !sync()?.hasPendingPhoneClaim?.();
  }
  setBusy(line, false);
}

const OFFERS = { event: coverEventJoin, night: vq27NightJoin, match: vq26PhoneJoin };

/** Once the whole start-up has run, and before the browser paints: nobody sees the empty app under the dialog. */
export function offerJoin(): void {
  const { active, kind } = workspace();
  if (active) queueMicrotask(() => void OFFERS[kind!]());
}

// Under the dialog of a join that has not come through lies an empty app, with no way back to one's own.
backLayers.unfinishedJoin = () => {
  const open = $('#modal-root [data-leave-workspace]') !== null;
  if (open) workspace().leave();
  return open;
};

onClick('data-join-again', () => void vq27NightJoin());
onClick('#venue-join-match', () => void joinMatch());
onClick('#venue-join-night', () => void joinNight());
onClick('data-leave-workspace', () => workspace().leave());
onClick('data-vq26-own-app', () => sync()?.leaveMatchPhone?.());
onClick('data-vq37-scan', () => neighbour('VqRegistration')?.join?.());
onClick('data-vq26-resume', () =>
  m22OpenRemoteMatch(m22Remote().matches[0], { newClaim: sync()?.phoneClaimUnopened?.() }),
);
onAction('data-vq27-resume-night', () => workspace().enter(workspace().lastNight() ?? ''));
