/** Taking up again what was begun and not ended. */

import { onClick } from '../../core/controls';
import { ops } from '../../core/operations';
import type { NightRecord } from '../../data/records';
import { saveSoon } from '../../data/save';
import { golfById, nightById, nightCanResume, openWhereLeft } from '../../domain/open-play';
import { v44ResumeGolf } from '../../games/golf/start';

function v44ResumeNight(night: NightRecord | undefined): void {
  // The night may be undefined when a button outlives it. Then nothing is opened, saved or drawn.
  if (!nightCanResume(night)) return;
  openWhereLeft(night);
  saveSoon();
  ops.renderApp();
}

// Home and Play draw their cards with different attributes, and both lead to the same action.
// Loading this module is what registers the clicks.
for (const control of ['data-resume-night', 'data-v44-resume-night'])
  onClick(control, id => v44ResumeNight(nightById(id)));
for (const control of ['data-resume-golf', 'data-v44-resume-golf']) onClick(control, id => v44ResumeGolf(golfById(id)));
