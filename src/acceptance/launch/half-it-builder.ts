/** The sequence of Half It, built by the controls of the setup. */
import { v45HalfToken } from '../../domain/games/half-it';
import { m15dR6HalfRawSequence } from '../../games/challenge/setup/half-it-options';
import { m14EnsureSetupDraft } from '../../setup/draft/draft';
import { has, tap, textOf, textsOf } from '../fixtures/hands';
import { CONTINUE, openDraft } from '../fixtures/open-draft';
import { each, same } from '../fixtures/records';
import { every, reachable } from '../layout/measures';
import { measured, screen } from '../layout/screens';
import { type Check, group } from '../runner';
import { halfItDraft } from './half-it-and-golf';

/**
 * Opens a setup draft of Half It with a given sequence, taps the controls of the rule builder, and
 * compares what the draft then holds. The data goes from a list of tokens through the drawn step
 * and back out of the draft, so drawing and saving are tried together. The checks of display read
 * the heading and the rows instead.
 */
const TOKENS = ['ANY', '20', 'D', 'T', 'Bull', 'ODD', 'EVEN', '3C', 'BWB', 'WBW', 'BOW', 'Wedge:20', 'Score:65'];
const MIXED = ['BOW', 'Wedge:20', 'ANY', 'Score:65'];
const CLEAR = '[data-m15d-r6-half-clear]';
const add = (token: string) => `[data-m15c-half-add="${token}"]`;

/**
 * Asks for the draft again after the taps, so the answer is what the controls saved and not the
 * list that was passed in.
 */
function edit(sequence: string[], ...controls: string[]): unknown {
  openDraft(halfItDraft(sequence), 2);
  tap(...controls);
  return m14EnsureSetupDraft().gameOptions.halfItSequence;
}

const edits =
  (before: string[], controls: string[], after: string[]): Check =>
  () =>
    same(edit(before, ...controls), after);

const appends = edits([], [add('BOW'), '[data-m15d-r6-half-add-wedge]', add('ANY')], ['BOW', 'Wedge:20', 'ANY']);
/**
 * Heading and rows must agree. The heading alone would not do, since "10 RULES CREATED" also
 * contains "0 RULES CREATED".
 */
const counts = (rules: number) =>
  textOf('.half-heading').includes(`${rules} RULES CREATED`) && textsOf('.v45-half-row').length === rules;

function showsInOrder(): boolean {
  edit(MIXED);
  const labels = ['Bowtie', 'Pie Wedge', 'Any Score', 'Exact score 65'];
  return counts(4) && each(textsOf('.v45-half-row strong'), (shown, place) => shown.includes(labels[place]!));
}

/**
 * Thirteen tokens and the added 19 make a long list, so that reaching it is a real demand on the
 * layout.
 */
export const halfItBuilderScreen = screen(() => edit(TOKENS, add('19')));

/**
 * Places count from zero, and each tap works on the list left by the one before: 20, 19, 18
 * becomes 20, 18, 19 when place 2 goes up, then 18, 20, 19 when place 0 goes down.
 */
export const halfItBuilder = group('Builder of Half It', {
  'Established Half-It catalog remains supported': () =>
    same(
      TOKENS.map(token => v45HalfToken(token)),
      TOKENS,
    ),
  'Modern builder restores Any Score Pie Wedge and Bowtie': appends,
  'Clear All produces a true zero-rule sequence': edits(['20', 'D'], [CLEAR], []),
  'Zero-rule state is visible and setup-invalid': () => edit(['20'], CLEAR) && counts(0) && has(`${CONTINUE}:disabled`),
  'Rules append in exact requested order': appends,
  'Move Up and Move Down preserve ordered editor semantics': edits(
    ['20', '19', '18'],
    ['[data-m15c-half-up="2"]', '[data-m15c-half-down="0"]'],
    ['18', '20', '19'],
  ),
  'Remove can remove the final remaining rule': edits(['Bull'], ['[data-m15c-half-remove="0"]'], []),
  'Displayed sequence matches saved sequence order': showsInOrder,
  'Saved/editing sequence parses without reordering': () =>
    same(m15dR6HalfRawSequence({ halfItSequence: MIXED }), MIXED),
  'Rule count matches the displayed ordered list': showsInOrder,
  'Ordered sequence remains continuously visible while editing': measured(
    halfItBuilderScreen,
    every('[data-m15d-r6-half-sequence]', reachable),
  ),
});
