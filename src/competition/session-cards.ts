/** Unfinished nights and games as cards: the large one that invites to go on, and the row of the Play hub. */

import { fmtDate } from '../core/clock';
import { html, type Markup, type MarkupPart, personName } from '../core/markup';
import { nameOf } from '../data/document';
import type { GolfGame, NightRecord, PlayerId } from '../data/records';
import { matchFormat, matchTitle } from '../domain/games/labels/match';
import { leagueNameOf } from '../domain/leagues';
import { stageDone } from '../domain/nights/progress';
import { venuePlaces } from '../domain/nights/shared-night';
import { matchById, nightById } from '../domain/open-play';
import { golfHoleLabel, v44GolfFormatInfo } from '../games/golf/rules/courses';
import { leagueIdentity } from '../scorers/frame/league-identity';
import { vq116NightControls } from './night/night-controls';

/**
 * Casual nights take another path in the texts below: they are told by their first match, not by
 * stages or a league.
 */
const isCasual = (night: NightRecord) => night.mode === 'casual';
/**
 * The dot goes before each name but the first, so none is left over at either end. Missing ids
 * count as an empty list.
 */
const playerLine = (ids: readonly PlayerId[] | undefined): Markup =>
  html`${(ids ?? []).map((id, index) => html`${index > 0 && ' · '}${personName(nameOf(id))}`)}`;
/**
 * The night's own list wins, even when it is empty. Only a missing one falls back on the first
 * match, and without a match the answer is undefined, which `playerLine` accepts.
 */
const playersOf = (night: NightRecord) => night.participantIds ?? night.matches[0]?.playerIds;

function progressLine(night: NightRecord): string {
  if (isCasual(night)) {
    const match = night.matches[0];
    // An empty title or format is filtered out before joining, so no dot is left without a
    // neighbour.
    return match ? [matchTitle(match), matchFormat(match)].filter(Boolean).join(' · ') : '';
  }
  // Stages are counted by `stageDone` and matches by their status, so the two numbers move
  // independently. With 3 plans, one of them done, and 4 completed matches the line reads "1 of 3
  // stages complete · 4 matches finished". A night without plans reads "0 of 0".
  const plans = night.stagePlans ?? [];
  const stages = plans.filter(plan => stageDone(night, plan)).length;
  const matches = night.matches.filter(match => match.status === 'completed').length;
  return `${stages} of ${plans.length} stages complete · ${matches} matches finished`;
}

/**
 * The order decides: a copy of a shared match is tested first, so it keeps its own wording even
 * when its mode is casual. Whatever is neither shared nor casual is called a League Night.
 */
function nightKind(night: NightRecord) {
  if (night.vqVenueProxy) return { badge: 'SAVED SHARED MATCH', noun: 'Match', remove: 'Dismiss saved match' };
  if (isCasual(night)) return { badge: 'VQ GAME IN PROGRESS', noun: 'Game', remove: 'Delete game' };
  return { badge: 'LEAGUE IN PROGRESS', noun: 'League Night', remove: 'Delete League Night' };
}

/** A copy of a shared match has the league of its night, and one of a tournament has none. */
function leagueOf(night: NightRecord): MarkupPart {
  // For a copy the league is read from the parent night, looked up by id. If that night is not
  // found, or is casual, there is no league to show.
  const own = night.vqVenueProxy ? nightById(night.hostParentNightId) : night;
  return own && !isCasual(own) && leagueIdentity(true, own.leagueId);
}

/** The longer a heading, the smaller it is set. */
const letters = (heading: string) => html`style="--letters:${heading.length}"`;

/**
 * The size is set from the plain text of the whole heading, "Paused" included, so both must change
 * together. The buttons come from the night controls instead of the usual resume and remove pair.
 */
const pausedCard = (night: NightRecord): Markup => html`
  <article class="card resume-card">
    <h3 ${letters(`${night.name || fmtDate(night.date)} · Paused`)}>${night.name ? personName(night.name) : fmtDate(night.date)} · Paused</h3>
    ${vq116NightControls(night)}
  </article>`;

/**
 * A paused night leaves at once with its own card. For the others, the buttons carry the night's
 * id in data attributes, and the wording on badge and buttons comes from one `nightKind` answer,
 * so it agrees throughout the card. The heading's size follows the name alone, or the date when
 * that has to stand in for it; the small date under a name is not counted.
 */
export function resumeNightCard(night: NightRecord): Markup {
  if (night.vqPaused) return pausedCard(night);
  const { badge, noun, remove } = nightKind(night);
  const date = fmtDate(night.date);
  return html`
    <article class="card resume-card">
      <button type="button" class="quiet card-remove" data-remove-night="${night.id}" aria-label="${remove}">×</button>
      <div class="resume-kind">
        <div class="badge">${badge}</div>
        ${leagueOf(night)}
      </div>
      <h3 ${letters(night.name || date)}>${night.name ? html`${personName(night.name)}<small><span class="visually-hidden"> · </span>${date}</small>` : date}</h3>
      <p>${playerLine(playersOf(night))}</p>
      <p class="note">${progressLine(night)}</p>
      <button type="button" class="${venuePlaces.isAwaited(night) && 'primary'}" data-resume-night="${night.id}">Resume ${noun}</button>
    </article>`;
}

/**
 * The heading is the hole where play stopped, so the card tells where resuming leads. Both buttons
 * find the game by the same id.
 */
export const resumeGolfCard = (game: GolfGame): Markup => html`
  <article class="card resume-card">
    <button type="button" class="quiet card-remove" data-remove-golf="${game.id}" aria-label="Delete Golf game">×</button>
    <div class="badge">GOLF · ${v44GolfFormatInfo(game).label.toUpperCase()}</div>
    <h3>${golfHoleLabel(game.currentHoleKey)}</h3>
    <p>${playerLine(game.participantIds)}</p>
    <p class="note">${fmtDate(game.date)}</p>
    <button type="button" class="primary" data-resume-golf="${game.id}">Resume Golf</button>
  </article>`;

/**
 * The league event is tested before the other kinds, so its title keeps the event's form even if
 * the night is casual or outside the season. Only an explicit false in `countsForSeason` makes a
 * night standalone; a missing value leaves it with its league's name.
 */
function activityTitle(night: NightRecord): Markup | string {
  const league = night.leagueId ? personName(leagueNameOf(night.leagueId)) : '';
  if (night.nightType === 'league-event') {
    return html`${night.name ? personName(night.name) : 'League Event'} · ${league || 'League'}`;
  }
  if (isCasual(night)) return night.matches[0] ? matchTitle(night.matches[0]) : 'Casual game';
  return night.countsForSeason === false ? 'Standalone Night' : league || 'League Night';
}

/**
 * A casual night already has its match as title, so it goes on to the players instead of saying
 * the same twice. Other nights name the current match if there is one. The last text is for nights
 * with no players to list.
 */
function activityContext(night: NightRecord): Markup | string {
  const match = matchById(night, night.currentMatchId);
  if (match && !isCasual(night)) return matchTitle(match);
  return playersOf(night)?.length ? playerLine(playersOf(night)) : 'Saved and ready to continue';
}

/**
 * What a night and a golf game must supply to share one card. The two buttons arrive as finished
 * markup, because their data attributes differ.
 */
interface Activity {
  date: string | undefined;
  title: Markup | string;
  context: Markup | string;
  resume: Markup;
  leave: Markup;
}

const activityCard = ({ date, title, context, resume, leave }: Activity): Markup => html`
  <article class="card v47-activity-card">
    <div class="eyebrow">ACTIVE / RESUME · ${fmtDate(date)}</div>
    <h3>${title}</h3>
    <p class="note">${context}</p>
    <div class="button-row">${resume}${leave}</div>
  </article>`;

/** Of what can be gone on with only the first calls, and nothing below a running night. */
const resumeButton = (place: number, marks: Markup): Markup =>
  html`<button type="button" class="resume ${place === 0 && 'primary'}" ${marks}>Resume</button>`;

/**
 * `place` counts from 0, so a card made without one gets the primary button. A practice night is
 * offered deletion and the others abandonment, each under its own attribute.
 */
export const v47ActivityNightCard = (night: NightRecord, place = 0): Markup =>
  activityCard({
    date: night.date,
    title: activityTitle(night),
    context: activityContext(night),
    resume: resumeButton(place, html`data-v44-resume-night="${night.id}"`),
    leave:
      night.nightType === 'practice'
        ? html`<button type="button" data-vq42-delete-practice="${night.id}">Delete Practice Night</button>`
        : html`<button type="button" class="quiet" data-v46-abandon-night="${night.id}">Abandon</button>`,
  });

/**
 * Hole and players share the context line, since the title is already taken by the format.
 */
export const v47ActivityGolfCard = (game: GolfGame, place = 0): Markup =>
  activityCard({
    date: game.date,
    title: `Darts Golf · ${v44GolfFormatInfo(game).label}`,
    context: html`${golfHoleLabel(game.currentHoleKey)} · ${playerLine(game.participantIds)}`,
    resume: resumeButton(place, html`data-v44-resume-golf="${game.id}"`),
    leave: html`<button type="button" class="quiet" data-v46-abandon-golf="${game.id}">Abandon</button>`,
  });
