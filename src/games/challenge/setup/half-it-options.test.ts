/*
 * Pins down how a Half It sequence is edited, validated and loaded into the stage editor. The
 * cases follow one list from raw entries through m15dR6HalfMutate to the two readers of the setup,
 * one of which keeps entries that the other refuses. The last cases load a draft from saved stage
 * options and compare the choice that comes out.
 */
import { expect, it } from 'vitest';
import { replaceState } from '../../../data/document';
import { aDocument } from '../../../testing/documents';
import { halfItChoice, loadHalfItDraft, STAGE_EDITOR } from '../half-it/builder';
import { m15dR6HalfMutate, requiredScore } from '../half-it/sequence';
import { m15cHalfValidation, m15dR6HalfRawSequence } from './half-it-options';

// Moves past either end, a removal beyond the last row and an action that is not known leave the
// list as it was. Adding also normalises: "wedge:07" becomes "Wedge:7".
it.each<[action: string, index: number, value: string, result: string]>([
  ['add', -1, 'wedge:07', '1,2,3,Wedge:7'],
  ['up', 2, '', '1,3,2'],
  ['up', 0, '', '1,2,3'],
  ['down', 0, '', '2,1,3'],
  ['down', 2, '', '1,2,3'],
  ['remove', 1, '', '1,3'],
  ['remove', 3, '', '1,2,3'],
  ['clear', -1, '', ''],
  ['shuffle', 1, '', '1,2,3'],
])('%s at %i %s makes %s of 1,2,3', (action, index, value, result) => {
  // The input is frozen, so an edit in place would throw here; the function has to return a new
  // list.
  expect(m15dR6HalfMutate(Object.freeze(['1', '2', '3']), action, index, value).join()).toBe(result);
});

it('adds no twenty-first rule, and no score that three darts cannot be asked for', () => {
  expect(m15dR6HalfMutate(Array(20).fill('D'), 'add', -1, 'T')).toEqual(Array(20).fill('D'));
  // Scores are whole numbers from 1 to 180, and everything else gives null.
  expect(['', '0', '181', '6.5', '180'].map(requiredScore)).toEqual([null, null, null, null, 'Score:180']);
});

it('shows what is no token, so that it can be removed, and does not start with it', () => {
  // The first entry is a token in another spelling and gets normalised. The second is none, so it
  // stays visible as text but makes the validation fail.
  const options = { halfItSequence: ['score=65', 'X'] };
  expect(m15dR6HalfRawSequence(options)).toEqual(['Score:65', 'X']);
  expect(m15cHalfValidation(options)).toMatchObject({ valid: false, errors: ['Invalid Half It target “X”.'] });
  expect(m15cHalfValidation({ halfItSequence: [] }).errors).toEqual(['Add at least one Half It target.']);
});

it.each([
  [{ halfItMode: 'custom', halfItSequence: ['D', 'T'], halfItCustom: '1' }, 'custom', 'D,T'],
  [{ halfItMode: 'legacy', halfItSequence: [], halfItCustom: '1,2' }, 'default', '1,2'],
  [{}, 'default', 'ANY,15,16,D,17,18,T,19,20,Bull'],
])('the stage editor begins with what %j has saved', (stage, halfItMode, halfItCustom) => {
  // Starts each case from a fresh document, so that no draft of the case before is left over.
  replaceState(aDocument());
  loadHalfItDraft(STAGE_EDITOR, stage);
  expect(halfItChoice(STAGE_EDITOR)).toEqual({ halfItMode, halfItCustom });
});
