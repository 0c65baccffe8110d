/*
 * Checks how a visit of Half It is judged and how its targets are named. Visits are written as
 * short strings such as 'S20 T20 -', which a helper turns into dart events for
 * v45EvaluateHalfVisit and bowtieParts. A table then pairs each target with passing and failing
 * visits and compares the whole result, note included, so rewording a note breaks a row here.
 */
import { expect, it } from 'vitest';
import { dartHit } from '../../../domain/darts';
import { v45HalfLabel } from './tokens';
import { bowtieParts, v45EvaluateHalfVisit } from './visit';

/**
 * Turns 'T20' into ring T and number 20. A label that ends in B, SB or DB, is passed whole as the
 * number, and '-' becomes a MISS. The kind 'dart' is essential: the evaluation drops events of
 * another kind, and every visit would then count as incomplete.
 */
const visit = (labels: string) =>
  labels.split(' ').map(label => ({
    kind: 'dart',
    ...dartHit(label[0]!, label === '-' ? 'MISS' : label.endsWith('B') ? label : label.slice(1)),
  }));

// Columns: target, darts, award, note. The first row adds 20 + 60 = 80 and passes in spite of the
// miss, since a number is met dart by dart. Rows with two darts show that a visit must be whole
// even if its darts match. 'Complete' is no token at all and fails with the general note.
it.each([
  ['20', 'S20 T20 -', 80, '2 qualifying darts · +80'],
  ['20', 'S1 - -', 0, 'No qualifying dart'],
  ['D', 'DB D20 S5', 90, '2 qualifying darts · +90'],
  ['D', 'S20 T20 SB', 0, 'No qualifying dart'],
  ['T', 'T1 D20 -', 3, '1 qualifying dart · +3'],
  ['Bull', 'SB - -', 25, '1 qualifying dart · +25'],
  ['ANY', 'S1 - DB', 51, '2 qualifying darts · +51'],
  ['ODD', 'S20 S20 S5', 45, 'Odd total 45'],
  ['ODD', 'S20 - -', 0, '20 is not a valid odd total'],
  ['EVEN', '- - -', 0, '0 is not a valid even total'],
  ['3C', 'S20 S1 DB', 71, 'Three colours · black / white / red'],
  ['3C', 'S20 S18 SB', 0, 'Need three different board colours'],
  ['3C', 'S20 S1 -', 0, 'Need three different board colours'],
  ['BWB', 'S20 S1 S18', 39, 'BWB complete'],
  ['BWB', 'S20 S1 T18', 0, 'Need black → white → black'],
  ['WBW', 'S20 S1 S18', 0, 'Need white → black → white'],
  ['BOW', 'S6 DB T11', 89, 'Bowtie complete · 6 opposite 11 + Bull · +89'],
  ['BOW', 'SB S5 S17', 47, 'Bowtie complete · 5 opposite 17 + Bull · +47'],
  ['BOW', 'S11 S6 S6', 0, 'Need one Bull plus two opposite numbered wedges · any order'],
  ['BOW', 'S11 SB S5', 0, 'Need one Bull plus two opposite numbered wedges · any order'],
  ['BOW', 'S11 SB', 0, 'Incomplete Bowtie visit'],
  ['Wedge:20', 'D5 S20 T1', 33, 'Pie Wedge complete · 5 / 20 / 1 · +33'],
  ['Wedge:5', 'S20 S20 S5', 0, 'Need one dart in each Pie Wedge number · 12 / 5 / 20'],
  ['Score:65', 'T20 S5 -', 65, 'Exact 65 hit'],
  ['Score:65', 'T20 S6 -', 0, 'Needed exactly 65 · scored 66'],
  ['20', 'T20 T20', 0, 'Incomplete visit · score halved'],
  ['Complete', 'S1 S1 S1', 0, 'Target missed'],
])('%s with %s is worth %i', (token, darts, award, note) => {
  // `ok` is derived from the award, which works because a visit that passes adds at least 1 and a
  // failed one carries 0.
  expect(v45EvaluateHalfVisit(token, visit(darts))).toEqual({ ok: award > 0, award, note });
});

it('the first numbered dart of a bowtie chooses the pair', () => {
  const parts = (darts: string) => bowtieParts(visit(darts)).map(({ label, hit }) => (hit ? `${label}!` : label));
  // Without a numbered dart the labels are placeholders. In 'SB S6' the Bull comes first, yet 6
  // still chooses the pair, and its opposite 11 is named but not hit.
  expect([parts('-'), parts('SB S6')]).toEqual([
    ['NUMBER', 'BULL', 'OPPOSITE'],
    ['6!', 'BULL!', '11'],
  ]);
});

// A plain number and a text that is no token both come back unchanged; a wedge is spelled out with
// its neighbours on either side of the centre.
it('names its targets', () => {
  expect(['20', 'D', 'Wedge:20', 'Score:65', 'Complete'].map(v45HalfLabel)).toEqual([
    '20',
    'Any Double',
    'Pie Wedge 5 · 20 · 1',
    'Exact score 65',
    'Complete',
  ]);
});
