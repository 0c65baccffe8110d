/** What the buttons of the Cricket and Mickey scorers do, each to the match that is open. */
import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import type { MatchRecord, NightRecord } from '../../data/records';
import { activeNight, openMatch } from '../../domain/open-play';
import { padKeys } from '../../page/pad-keys';
import { isMickey } from './engine';
import {
  allocateDart,
  applyCricketDart,
  applyMickeyDart,
  cancelAllocation,
  changeTargetEvent,
  editTargetEvent,
  endTargetTurn,
  enterTacticsDart,
  targetMiss,
} from './play';
import { m13fIsTacticsCricket } from './screens/variants';

type Act = (night: NightRecord | null, match: MatchRecord, value: string, control: HTMLElement) => unknown;

/**
 * `name` is a data attribute or the `#id` of a button; what `act` returns is ignored.
 */
const onOpenMatch = (name: string, act: Act) =>
  onClick(name, (value, control) => {
    // Looked up at each click, so one registration serves whichever match is open then.
    const match = openMatch();
    // Without an open match the click does nothing; without a night the match is still played,
    // with null.
    if (match) act(activeNight() ?? null, match, value, control);
  });

onOpenMatch('data-cricket-direct', (night, match, value) => {
  // The target comes first here: `20|3` gives the text `20` and the number 3.
  const [target = '', multiplier] = value.split('|');
  applyCricketDart(night, match, target, Number(multiplier));
});
onOpenMatch('data-v45-tactics-hit', (night, match, value) => {
  // The ring comes first here, as in `T|20`, and the number stays text.
  const [ring = '', number = ''] = value.split('|');
  enterTacticsDart(night, match, ring, number);
});
onOpenMatch('data-v48-mickey-hit', (night, match, value) => {
  // `credit` is undefined when the value has only two parts.
  const [ring = '', number = '', credit] = value.split('|');
  applyMickeyDart(night, match, ring, number, credit);
});

/** The number chosen in the list beside a band's button. */
const chosenBeside = (button: HTMLElement) => $<HTMLSelectElement>('select', button.parentElement!)?.value;

onOpenMatch('data-m13f-tactics-submit', (night, match, band, button) => {
  const number = chosenBeside(button);
  // An empty choice or a missing list enters nothing.
  if (number && m13fIsTacticsCricket(match)) enterTacticsDart(night, match, band, number);
});
onOpenMatch('data-m13a-special-submit', (night, match, band, button) => {
  const number = chosenBeside(button);
  // The band is passed twice, as the ring and as the credit.
  if (number && isMickey(match)) applyMickeyDart(night, match, band, number, band);
});

onOpenMatch('data-tactics-allocation', allocateDart);
onOpenMatch('data-mickey-allocation', allocateDart);
// Wrapped because `cancelAllocation` takes the match first, where `act` is given the night.
onOpenMatch('data-cancel-allocation', (_night, match) => cancelAllocation(match));

onOpenMatch('#target-miss', targetMiss);
onOpenMatch('#target-end', (_night, match) => endTargetTurn(match));

onOpenMatch('data-edit-target-event', editTargetEvent);
onOpenMatch('data-target-rewind', changeTargetEvent);

// These names must repeat the ones registered above. Buttons that read a list, and the one that
// ends the turn, are under `lift` instead.
padKeys('touch', 'data-cricket-direct', 'data-v45-tactics-hit', 'data-v48-mickey-hit', '#target-miss');
padKeys('lift', 'data-m13f-tactics-submit', 'data-m13a-special-submit', '#target-end');
