/** The pad of Half It, chosen by the current target. */
import { html, type Markup, type MarkupPart } from '../../../core/markup';
import { dartHit, type Ring } from '../../../domain/darts';
import { numbersUpTo } from '../../../domain/games/tables';
import { pressed } from '../../../page/kit';
import { V45_BOARD_ORDER, v45DartColour, v47WedgeNumbers } from '../dartboard';
import type { ChallengeDart } from '../engine';
import { keyFace, padOf, v45HitButton } from '../screen/keys';
import { ringsOf } from '../targets';
import { colourDue } from './display';
import { kindOf, parameterOf, type TokenKind } from './tokens';
import { bowtieParts, qualifying } from './visit';

type Visit = readonly ChallengeDart[];

const NUMBERS = numbersUpTo(20);

/**
 * Label and value come from `dartHit`, so a key is worded by the same function that describes a
 * dart.
 */
function v6537HalfHit(ring: Ring, number: string): Markup {
  const { label, value } = dartHit(ring, number);
  return v45HitButton(ring, number, label, value);
}

/**
 * This key and the bulls are the same for every target, so they are built once and shared by the
 * pads.
 */
const MISS = v45HitButton('S', 'MISS', 'MISS', 'NO SCORE', 'miss');
const BULLS = [v6537HalfHit('S', 'SB'), v6537HalfHit('D', 'DB')];
const ringOfNumbers = (ring: Ring) => NUMBERS.map(number => v6537HalfHit(ring, number));

const RING_LABELS: Record<Ring, string> = { S: 'SINGLE', D: 'DOUBLE', T: 'TREBLE' };

function v6537HalfBoardPicker(chosen: string): Markup {
  // A ring that is not one of the three falls back to S. Own keys alone count, so an inherited
  // name such as "toString" is not taken for a ring.
  const active = Object.hasOwn(RING_LABELS, chosen) ? chosen : 'S';
  const ringButton = (ring: Ring) =>
    html`<button type="button" class="${ring === active && 'active'}" ${pressed(ring === active)} data-challenge-ring="${ring}">${RING_LABELS[ring]}</button>`;
  // Carries no ring: the press takes the one in the engine. The ring buttons above therefore
  // decide what a number scores, while the bulls and the miss are built with a ring of their own.
  const numberButton = (number: string) =>
    html`<button type="button" class="hit-key" data-challenge-number="${number}">${keyFace(number)}</button>`;
  return html`
    <div class="dart-rings" role="group" aria-label="Ring">${ringsOf().map(ringButton)}</div>
    ${padOf('many', [NUMBERS.map(numberButton), BULLS, MISS])}`;
}

function v6537HalfColourPad(token: string, visit: Visit): Markup {
  const single = (number: number) => {
    // Singles on the board have a colour by their place, 20 black, 1 white, 18 black, so the
    // result is not null for these numbers.
    const colour = v45DartColour(dartHit('S', number))!;
    // Marks the colour that the next dart needs. For the first dart of BWB the key of 20 is "black
    // required" and that of 1 just "white". Keys of the other colour are still drawn.
    const kind = colour === colourDue(token, visit) ? `${colour} required` : colour;
    return v45HitButton('S', number, String(number), colour.toUpperCase(), kind);
  };
  // The keys follow the order of the board, so the two colours alternate from key to key.
  return padOf('many', [V45_BOARD_ORDER.map(single), MISS]);
}

const WEDGE_PLACES = ['LEFT', 'CENTRE', 'RIGHT'];

function v6537HalfWedgePad(token: string, visit: Visit): Markup {
  const wedge = (number: string, place: number) => {
    // The number is judged as a target by itself, not as part of the wedge, which tells which of
    // the three has been hit. The result marks the heading; the ring keys below stay.
    const done = qualifying(number, visit).length > 0;
    return html`
      <div class="half-wedge">
        <p class="half-part ${done && 'done'}"><small>${WEDGE_PLACES[place]}</small> <strong>${number}${done && ' ✓'}</strong></p>
        ${ringsOf().map(ring => v45HitButton(ring, number, ring + number))}
      </div>`;
  };
  return html`<div class="half-wedges">${v47WedgeNumbers(parameterOf(token)).map(wedge)}${MISS}</div>`;
}

const bowtieGraphic = (visit: Visit): Markup => html`
  <div class="half-bowtie" role="group" aria-label="Rotating bowtie">
    ${bowtieParts(visit).map(
      ({ label, hit }) =>
        html`<p class="half-part ${hit ? 'done' : 'required'}"><strong>${label}</strong> <small>${hit ? '✓ HIT' : 'TO HIT'}</small></p>`,
    )}
  </div>`;

/**
 * Pads for the kinds that narrow the choice of darts. ANY, ODD, EVEN, 3C and SCORE have no entry
 * and get the full board picker.
 */
const PADS: Partial<Record<TokenKind, (token: string, visit: Visit, ring: string) => MarkupPart>> = {
  // The token of this kind is the board number, so it can go straight onto the keys.
  NUMBER: token => padOf('few', [ringsOf().map(ring => v6537HalfHit(ring, token)), MISS]),
  D: () => padOf('many', [ringOfNumbers('D'), BULLS[1], MISS]),
  T: () => padOf('many', [ringOfNumbers('T'), MISS]),
  Bull: () => padOf('few', [BULLS, MISS]),
  BWB: v6537HalfColourPad,
  WBW: v6537HalfColourPad,
  WEDGE: v6537HalfWedgePad,
  // The graphic shows which parts are still to hit, and the full picker stays below it because the
  // bowtie can lie anywhere on the board.
  BOW: (_token, visit, ring) => [bowtieGraphic(visit), v6537HalfBoardPicker(ring)],
};

export function v6537HalfDynamicPad(token: string, visit: Visit, ring: string): MarkupPart {
  const kind = kindOf(token);
  // A token of no known kind ends at the same board picker, so a dart can be entered whatever the
  // target is.
  return (kind && PADS[kind]?.(token, visit, ring)) ?? v6537HalfBoardPicker(ring);
}
