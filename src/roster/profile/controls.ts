/** What the controls of the profile, and the actions of its dialogs, do. */
import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import { showChoice } from '../../data/choices';
import { historyOf } from '../../domain/history';
import { p2ArchiveToggle, p2DeleteFlow } from './leaving';
import { p2OpenManage } from './manage';
import { p2OpenPromote } from './promote';

onClick('data-p2-profile-activity', kind => {
  showChoice({ p2ProfileActivity: kind });
  $('#p2-activity-detail')?.scrollIntoView({ block: 'nearest' });
});
onClick('data-p2-profile-achievements', id => showChoice({ achievementPlayer: id, page: 'achievements' }));
// A game left open in the history would stand in the place of this player's list.
onClick('data-p2-profile-history', id => showChoice(historyOf(id)));
onClick('data-p2-manage', p2OpenManage);
onClick('data-p2-promote', p2OpenPromote);
onClick('data-p2-archive-toggle', p2ArchiveToggle);
onClick('data-p2-delete', p2DeleteFlow);
