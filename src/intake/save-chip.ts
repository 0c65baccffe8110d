/** While a match is scored: whether its latest change is stored. */
import { $ } from '../core/dom';
import { madeForLanguage, setLabel, setText } from '../core/neighbours';
import { styleSheet } from '../core/styles';
import { recoveryState } from '../data/recovery/recovery';
import { lastCheckpointAt } from './checkpoint';
import css from './save-chip.css?inline';

styleSheet('vq-checkpoint-style', 'scorer', css);

/**
 * Serves both as the element id, by which the chip is found again, and as its base class.
 */
const ID = 'vq10-checkpoint-chip';

const WARNINGS = {
  read: {
    text: '● RECOVERY NEEDED',
    title: 'Saved data could not be loaded. Keep app data intact and export a recovery copy.',
  },
  write: {
    text: '● NOT SAVED',
    title: 'Latest changes are not saved. Keep the app open and export a recovery copy.',
  },
};

const clockFace = madeForLanguage(
  locale => new Intl.DateTimeFormat(locale, { hour: '2-digit', minute: '2-digit', second: '2-digit' }),
);

/**
 * A null time becomes an empty string and so an invalid date, which reads 'now' instead of showing
 * "Invalid Date".
 */
function timeOf(savedAt: string | null): string {
  const time = new Date(savedAt ?? '');
  return Number.isNaN(time.getTime()) ? 'now' : clockFace().format(time);
}

/**
 * In a header the time moves into the title to keep the text short; outside one it stands in the
 * text.
 */
function saved(inline: boolean) {
  const time = timeOf(lastCheckpointAt);
  return inline
    ? { text: '● SAVED', title: `Saved locally · ${time}` }
    : { text: `● SAVED LOCALLY · ${time}`, title: '' };
}

function newChip(): HTMLElement {
  const chip = document.createElement('span');
  chip.id = ID;
  return chip;
}

export function checkpointChip(): void {
  const { pending, entries } = recoveryState();
  const scoring = document.body.classList.contains('scoring-mode');
  const known = document.getElementById(ID);
  // A pending failure is enough to show the chip, even if nothing has been stored yet.
  if (!scoring || (!pending && !lastCheckpointAt)) {
    known?.remove();
    return;
  }
  const header = $('.m13b-shell-main, .v25-topbar-main');
  const place = header ?? document.body;
  const chip = known ?? newChip();
  // Appending an element that is already in the page moves it, so the chip follows when the header
  // appears or goes.
  if (chip.parentElement !== place) place.append(chip);
  // One unreadable entry decides the warning, even beside failed writes.
  const unreadable = entries.some(entry => entry.mode === 'read');
  const { text, title } = pending ? WARNINGS[unreadable ? 'read' : 'write'] : saved(Boolean(header));
  // Setting className wipes the state classes, so it must come before the toggles.
  chip.className = ID;
  chip.classList.toggle('vq10-checkpoint-inline', Boolean(header));
  chip.classList.toggle('vq10-checkpoint-unsaved', pending);
  setLabel(chip, 'title', title);
  setText(chip, text);
}
