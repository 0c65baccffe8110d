/** Correcting a recorded dart: the question, and what surrounds the rewind itself. */

import { html, type Markup, personName } from '../../core/markup';
import { nameOf } from '../../data/document';
import type { MatchRecord, NightRecord, PlayerId } from '../../data/records';
import { change } from '../../data/save';
import { prepareCorrection } from '../../domain/match/taking-back/corrections';
import { wholly } from '../../domain/match/taking-back/wholly';
import { openAgain } from '../../match-end/again/open-again';
import { closeModal, modal } from '../../page/dialog';
import { toast } from '../../page/toast';

interface Question {
  title: string;
  playerId: PlayerId;
  label: string;
  warning: string;
  /** How many events go with the dart. */
  later: number;
  advice: string;
  /** Of the button that confirms. */
  marks: Markup;
}

/**
 * Only shows the question. Nothing changes until the confirming button, identified by the given
 * marks, is handled. With one later event the text says action, otherwise actions, zero included.
 */
export function askToRewind({ title, playerId, label, warning, later, advice, marks }: Question): void {
  modal(html`
    <h2>${title}</h2>
    <p><strong>${personName(nameOf(playerId))}</strong> · <span>${label}</span></p>
    <div class="notice warning">
      <strong>${warning}</strong>
      <p>This dart and ${later} later ${later === 1 ? 'action' : 'actions'} will be removed. ${advice}</p>
    </div>
    <div class="button-row">
      <button type="button" data-close-modal>Keep Dart</button>
      <button type="button" class="danger" ${marks}>Rewind &amp; Edit</button>
    </div>`);
}

export function confirmRewind(night: NightRecord | null, match: MatchRecord, rewind: () => void): void {
  // A refused correction leaves the dialog open and the match as it is.
  if (!prepareCorrection(night, match)) return;
  closeModal();
  // The rewind and the reopening belong to one change, and the rewind comes first so that
  // openAgain finds the match already corrected. Without a night there is nothing to open it in,
  // and only the match is rewound.
  change(() => {
    wholly(match, rewind);
    if (night) openAgain(night, match);
  });
  toast('Dart rewound; enter the correction now', 'good');
}
