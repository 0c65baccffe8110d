/** Taking up again what was begun and not ended. */

import { onClick } from '../../core/controls';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { NightRecord } from '../../data/records';
import { saveSoon } from '../../data/save';
import { golfById, matchInProgress, nightById, nightCanResume, openNight } from '../../domain/open-play';
import { v44ResumeGolf } from '../../games/golf/start';

function v44ResumeNight(night: NightRecord | undefined): void {
  if (!nightCanResume(night)) return;
  const open =
    matchInProgress(night, night.currentMatchId || state.ui.nightMatchId) ??
    night.matches.find(match => match.status === 'in-progress') ??
    // The copy of a shared match is nothing but that match, whose result may still wait to be confirmed or put right.
    (night.vqVenueProxy ? night.matches[0] : undefined);
  openNight(night, open);
  saveSoon();
  ops.renderApp();
}

for (const control of ['data-resume-night', 'data-v44-resume-night'])
  onClick(control, id => v44ResumeNight(nightById(id)));
for (const control of ['data-resume-golf', 'data-v44-resume-golf']) onClick(control, id => v44ResumeGolf(golfById(id)));
