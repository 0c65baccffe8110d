/** What Killer draws for itself: its numbers before the first throw, and its pad. */
import { html, type Markup, personName } from '../../../core/markup';
import { styleSheet } from '../../../core/styles';
import { nameOf } from '../../../data/document';
import type { MatchRecord, NightRecord, PlayerId } from '../../../data/records';
import { competitorIds, t65SideOf } from '../../../domain/sides/sides';
import { listRow } from '../../../page/kit';
import { classicScorer, v25Topbar } from '../../../scorers/frame/classic';
import { v25Tools } from '../../../scorers/frame/tools';
import { challengeEngine, competitorName, standingOf } from '../engine';
import { KILLER, killerSection, survivors } from '../rules/killer';
import { v45HitButton } from '../screen/keys';
import { ringsOf } from '../targets';
import css from './killer.css?inline';

// Registered on loading; the number panel of the setup imports rowDetail from here and so brings
// these styles along too.
styleSheet('vq-killer', 'scorer', css);

/**
 * Without a list the row stands for a single player. An empty list still counts as a side and
 * gives an empty text.
 */
export const rowDetail = (members?: readonly PlayerId[]): string =>
  members ? members.map(nameOf).join(' · ') : 'Individual Player';

/**
 * The rows of the gate, one for each competitor. A number stored on the match wins over the one in
 * the engine, and '?' shows when neither has one. A competitor without a side passes undefined to
 * rowDetail and reads as an individual player.
 */
const ui6523KillerRows = (match: MatchRecord) =>
  competitorIds(match).map(id => ({
    label: competitorName(match, id),
    detail: rowDetail(t65SideOf(match, id)?.playerIds),
    number: match.killerNumbers?.[id] ?? challengeEngine(match)?.player[id]?.assignedNumber ?? '?',
  }));

const STEPS = [
  ['1 · ACTIVATE', 'Hit your own assigned number in the selected section.'],
  ['2 · ATTACK', "Once Killer is active, hit an opponent's number."],
  ['3 · SURVIVE', 'The last Player or Side with lives wins.'],
];

/**
 * The screen between setup and the first throw. It only shows the numbers and changes nothing; the
 * button in the dock carries a data attribute for its handler and no logic of its own.
 */
export function killerGate(night: NightRecord | null, match: MatchRecord): Markup {
  const rows = ui6523KillerRows(match).map(({ label, detail, number }) =>
    listRow({ title: personName(label), note: detail, trail: html`<b class="killer-number figure">${number}</b>` }),
  );
  return classicScorer({
    game: KILLER,
    classes: 'v25-challenge',
    topbar: v25Topbar('KILLER', 'NUMBER ASSIGNMENT', 'Review the targets before the first throw', night),
    body: html`
      <div class="killer-gate" role="group" aria-label="NUMBER ASSIGNMENT" tabindex="0">
        <section class="card">
          <h2>ASSIGNMENT CHECK</h2>
          <p class="note">Every competing Player or Side has one unique board number.</p>
          ${STEPS.map(([step, text]) => html`<p class="killer-step"><strong>${step}</strong> <span>${text}</span></p>`)}
        </section>
        <div class="killer-owners">${rows}</div>
      </div>`,
    tools: v25Tools(html`<p class="note">Assignments are fixed for this game and remain visible in the scorer.</p>`),
    dock: html`<button type="button" class="primary" data-ui6520-killer-begin>CONFIRM &amp; BEGIN KILLER</button>`,
  });
}

/** One's own number, and for a Killer those of everyone who is still alive. */
export function v45KillerPad(match: MatchRecord, playerId: PlayerId): Markup {
  // The rings depend on the section the match is played on, and each line gets one button for each
  // of them.
  const rings = ringsOf(killerSection(match));
  const line = (id: PlayerId) => {
    // Without an assigned number this is an empty string, and the `&&` below then draws the line
    // without buttons. With ring T and number 20 the key of a button is 'T-20'.
    const number = standingOf(match, id).assignedNumber ?? '';
    return html`
      <div class="killer-line ${id === playerId && 'own'}">
        <p>
          <strong>${personName(nameOf(id))}</strong>
          <small>${id === playerId ? 'Own target' : 'Opponent'} · ${number}</small>
        </p>
        ${number && rings.map(ring => v45HitButton(ring, number, `${ring}-${number}`))}
      </div>`;
  };
  // Someone who is not yet a Killer can only aim at their own number, so the pad has a single
  // line. Once they are, it lists the survivors, and a competitor who is out disappears from it at
  // the next drawing.
  const lines = standingOf(match, playerId).killer ? survivors(match) : [playerId];
  return html`<div class="killer-pad">${lines.map(line)}</div>`;
}
