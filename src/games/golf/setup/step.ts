/** Golf in the setup: its panel of the OPTIONS step, and its launch. */
import { onClick } from '../../../core/controls';
import { styleSheet } from '../../../core/styles';
import { golfById } from '../../../domain/open-play';
import { addIndividualGame, m15cUpdateOptions } from '../../../setup/individual';
import { v44GolfFormatInfo } from '../rules/courses';
import { startGolf } from '../start';
import { m15cGolfDefaultOptions, m15cGolfOptionsRenderer, m15cGolfValidation } from './options';
import css from './options.css?inline';

styleSheet('vq-golf-options', 'screens', css);

// The key is the one a draft names as its game, and startGolf remembers the same one for the way
// back to the picker.
addIndividualGame('party-golf', {
  identity: { id: 'golf', label: 'Darts Golf' },
  summaryName: 'DARTS GOLF',
  optionsSummary: options => v44GolfFormatInfo(options).label,
  defaultOptions: m15cGolfDefaultOptions,
  validation: m15cGolfValidation,
  optionsRenderer: m15cGolfOptionsRenderer,
  // Passes on the checked course, so a draft without one launches with "18".
  launchOptions: options => ({ golfFormat: m15cGolfValidation(options).golfFormat }),
  start({ date, playerIds, golfFormat }) {
    // Order was settled in the setup, so nothing is shuffled, and the two nulls make it a game
    // outside any night. Looking it up by id proves that it reached the stored list.
    const game = golfById(startGolf(date, playerIds, false, null, null, golfFormat).id);
    if (!game) throw new Error('Golf did not create a game.');
    // Adds the fields to the stored record itself and returns that record, not a copy.
    return Object.assign(game, { legs: [], lastTransition: null });
  },
});

onClick('data-m15c-golf-format', golfFormat => void m15cUpdateOptions({ golfFormat }));
