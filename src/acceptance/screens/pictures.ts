/** Where photos and logos may come from. */

import { v32EditLeagueLogo } from '../../competition/branding/league-logo';
import { state } from '../../data/document';
import { v32ImageSource } from '../../page/pictures/image-source';
import { p2OpenAddFull } from '../../roster/forms/add';
import { v32PerformanceAwards } from '../../stats/records/awards';
import { enterVisits } from '../fixtures/games';
import { count, find, parsed, seenTexts, textsOf } from '../fixtures/hands';
import { keep, playX01 } from '../fixtures/play';
import { each } from '../fixtures/records';
import { group } from '../runner';

/**
 * Counts file inputs in the whole editor, so a second one fails even if only one button is
 * visible. The button's text is compared whole.
 */
const hasOnePicker = (page: ParentNode) =>
  count('input[type="file"]', page) === 1 && seenTexts('button', page).includes('Camera / Gallery');
/**
 * The zone is the bare name of an attribute, which is put in brackets here. It must be the only
 * editable element in the editor, and no separate clipboard button may stand beside it.
 */
const hasOnePasteBox = (page: ParentNode, zone: string) =>
  seenTexts(`[${zone}]`, page).length === 1 &&
  count('[contenteditable]', page) === 1 &&
  !textsOf('button', page).includes('Paste from clipboard');

/**
 * Opens the form for a new player, so no saved player is needed.
 */
function photoEditor(): HTMLElement {
  p2OpenAddFull();
  return find('.p2-photo-editor');
}

/**
 * An accepted address must come back unchanged, not merely be let through.
 */
export const imageSources = group('Media & awards v3.2', {
  'HTTPS image URLs are accepted': () =>
    v32ImageSource('https://example.com/photo.png') === 'https://example.com/photo.png',
  'Unsafe image schemes are rejected': () =>
    each(['javascript:alert(1)', 'data:text/html,<b>'], source => v32ImageSource(source) === ''),
  'Expanded awards can render without saved results': () => {
    // Builds the markup anew on each call, so the second count sees the match kept in between.
    const awards = () => count('.award-card', parsed(v32PerformanceAwards('all', 'all')));
    const before = awards();
    // A1's 180 and 121 make 301 and finish the match, and it has to be kept before the awards are
    // counted again. No exact number is asked for afterwards, only that some cards now appear.
    keep(enterVisits(playX01('A1 C1', { start: 301 }), 180, 0, 121));
    return before === 0 && awards() > 0;
  },
});

export const pictureEditors = group('Media v3.4', {
  'Player photo has one device picker': () => hasOnePicker(photoEditor()),
  'Player photo has one paste source': () => hasOnePasteBox(photoEditor(), 'data-v34-paste-zone'),
  'League logo has device picker and one paste source': () => {
    // Takes the first league in the state, so one must exist. The picker is searched for only
    // after the editor has been opened.
    v32EditLeagueLogo(state.leagues[0]!.id);
    return hasOnePicker(find('.logo-picker')) && hasOnePasteBox(find('.logo-picker'), 'data-v34-league-paste-zone');
  },
});
