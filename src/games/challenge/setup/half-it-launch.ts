/** How a game of Half It that was set up is started. */
import { ops } from '../../../core/operations';
import { activeNight } from '../../../domain/open-play';
import { addIndividualGame } from '../../../setup/individual';
import { HALF_IT } from '../half-it/tokens';
import { m15cHalfDefaultOptions, m15cHalfValidation, m15dR6HalfRawSequence } from './half-it-options';
import { m15cHalfOptionsRenderer } from './half-it-step';

addIndividualGame(HALF_IT, {
  identity: { id: 'half-it-custom', label: 'Half-It Custom' },
  summaryName: 'HALF-IT CUSTOM',
  // Counts the sequence as it is shown, so entries that fail validation are included.
  optionsSummary: options => `${m15dR6HalfRawSequence(options).length} TARGETS`,
  defaultOptions: m15cHalfDefaultOptions,
  validation: m15cHalfValidation,
  optionsRenderer: m15cHalfOptionsRenderer,
  // Takes the sequence from the validation and not from the draft. If the draft is invalid, this
  // is an empty list.
  launchOptions: options => ({ halfItMode: 'custom', halfItSequence: m15cHalfValidation(options).sequence }),
  start({ date, playerIds, bestOf, matchFormat, halfItSequence = [] }) {
    // Must be read before the start, because the new match is recognised by comparison: if the
    // active night is still the same object afterwards, or has no match, nothing was created and
    // an error is thrown instead of returning an older match.
    const before = activeNight();
    const options = { partyRounds: 0, halfItMode: 'custom', halfItCustom: halfItSequence.join(','), matchFormat };
    ops.startCasualGame(date, playerIds, HALF_IT, bestOf, 501, 'double', false, options);
    const night = activeNight();
    if (night === before || !night?.matches[0]) throw new Error('Half-It Custom did not create a match.');
    return night.matches[0];
  },
});
