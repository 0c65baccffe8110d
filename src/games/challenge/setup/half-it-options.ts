/** The one option of Half It in the setup: its sequence. */
import { messageOf } from '../../../core/errors';
import { halfItSequenceFor, MOST_TARGETS, v45HalfToken } from '../../../domain/games/half-it';
import { HALF_IT_DEFAULT } from '../../../domain/games/tables';
import type { Validation } from '../../../setup/adapters';
import { type GameOptions, m14EnsureSetupDraft } from '../../../setup/draft/draft';
import { m15cUpdateOptions } from '../../../setup/individual';
import { m15dR6HalfMutate } from '../half-it/sequence';

/**
 * The mode is "custom" even when the list comes from a preset, because the setup stores the
 * targets themselves.
 */
const optionsWith = (halfItSequence: string[]): GameOptions => ({ halfItMode: 'custom', halfItSequence });

/**
 * Spreads the table into a new array, so that edits of a draft cannot reach HALF_IT_DEFAULT.
 */
export const m15cHalfDefaultOptions = (): GameOptions => optionsWith([...HALF_IT_DEFAULT]);

export interface HalfValidation extends Validation {
  halfItMode: 'custom';
  sequence: string[];
}

/**
 * halfItSequenceFor reports a bad sequence by throwing. That is turned into a result with one
 * message and an empty sequence, so callers need no try of their own.
 */
export function m15cHalfValidation(options?: GameOptions | null): HalfValidation {
  try {
    const sequence = halfItSequenceFor('custom', options?.halfItSequence);
    return { valid: true, errors: [], halfItMode: 'custom', sequence };
  } catch (error) {
    return { valid: false, errors: [messageOf(error)], halfItMode: 'custom', sequence: [] };
  }
}

/**
 * Two failures are kept apart: an element that yields no token becomes empty text and is filtered
 * out later, while one that throws is kept as its own text.
 */
function tokenOrText(element: unknown): string {
  try {
    return v45HalfToken(element) ?? '';
  } catch {
    return String(element);
  }
}

/** The sequence as it is shown and edited: what is no token stays in it, so that it can be removed. */
export function m15dR6HalfRawSequence(options?: GameOptions | null): string[] {
  // Only a missing list falls back to the default; an empty one stays empty, or CLEAR ALL would
  // bring the default back. Text is split at its commas.
  const stored = options?.halfItSequence ?? HALF_IT_DEFAULT;
  const elements: unknown[] = Array.isArray(stored) ? stored : String(stored).split(',');
  // Cut after filtering, so that blank entries do not use up places.
  return elements.map(tokenOrText).filter(Boolean).slice(0, MOST_TARGETS);
}

/** True when the options have changed. */
export function m15cHalfEdit(action: string, index = -1, value?: unknown): boolean {
  // The presets replace the whole list, so the current one is not read.
  if (action === 'default' || action === 'random') return m15cUpdateOptions(optionsWith(halfItSequenceFor(action)));
  const current = m15dR6HalfRawSequence(m14EnsureSetupDraft().gameOptions);
  const next = m15dR6HalfMutate(current, action, index, value);
  // Lists are compared as joined text: moving the first row up leaves "1,2,3" equal to "1,2,3",
  // and nothing is stored. Clearing skips this test and is stored even if the list is already
  // empty.
  return (action === 'clear' || String(next) !== String(current)) && m15cUpdateOptions(optionsWith(next));
}
