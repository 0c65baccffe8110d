/** What the buttons of the Cricket and Mickey scorers do, each to the match that is open. */
import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import type { MatchRecord, NightRecord } from '../../data/records';
import { isInPlay } from '../../domain/match/lifecycle';
import { activeNight, openMatch } from '../../domain/open-play';
import { modalOpen } from '../../page/dialog';
import { ignoreSecondTap } from '../../page/second-tap';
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

/** The same row is often hit twice running, so a second tap counts unless a dialog or a result has come or gone. */
const onOpenMatch = (name: string, act: Act) =>
  onClick(name, (value, control) => {
    const match = openMatch();
    if (!match) return;
    const asking = modalOpen();
    act(activeNight() ?? null, match, value, control);
    if (asking !== modalOpen() || !isInPlay(match)) ignoreSecondTap();
  });

onOpenMatch('data-cricket-direct', (night, match, value) => {
  const [target = '', multiplier] = value.split('|');
  applyCricketDart(night, match, target, Number(multiplier));
});
onOpenMatch('data-v45-tactics-hit', (night, match, value) => {
  const [ring = '', number = ''] = value.split('|');
  enterTacticsDart(night, match, ring, number);
});
onOpenMatch('data-v48-mickey-hit', (night, match, value) => {
  const [ring = '', number = '', credit] = value.split('|');
  applyMickeyDart(night, match, ring, number, credit);
});

/** The number chosen in the list beside a band's button. */
const chosenBeside = (button: HTMLElement) => $<HTMLSelectElement>('select', button.parentElement!)?.value;

onOpenMatch('data-m13f-tactics-submit', (night, match, band, button) => {
  const number = chosenBeside(button);
  if (number && m13fIsTacticsCricket(match)) enterTacticsDart(night, match, band, number);
});
onOpenMatch('data-m13a-special-submit', (night, match, band, button) => {
  const number = chosenBeside(button);
  if (number && isMickey(match)) applyMickeyDart(night, match, band, number, band);
});

onOpenMatch('data-tactics-allocation', allocateDart);
onOpenMatch('data-mickey-allocation', allocateDart);
onOpenMatch('data-cancel-allocation', (_night, match) => cancelAllocation(match));

onOpenMatch('#target-miss', targetMiss);
onOpenMatch('#target-end', (_night, match) => endTargetTurn(match));

onOpenMatch('data-edit-target-event', editTargetEvent);
onOpenMatch('data-target-rewind', changeTargetEvent);
