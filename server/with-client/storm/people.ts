/** The people at the devices of a league. They play as the cards there lead them. */
import type { Played } from '../../../src/domain/match/result/shared';
import type { Browser, Page } from './browser';
import type { Evening } from './evenings';
import type { World } from './world';

export const PASSWORD = 'one hundred and eighty';

export type Role = 'host' | 'board' | 'phone' | 'scorer';

export interface Person {
  role: Role;
  device: Browser;
  /** At the end; a tablet whose pairing has ended hears nothing. */
  isInformed?: boolean;
}

/** What everybody at a league's devices goes by. */
export interface Setting {
  world: World;
  /** What is played; its hosts may change the stages, too. */
  tonight: Evening & { isReplanned?: boolean };
  email: string;
}

/** What nobody does who plays alone. */
const BY_HAND = 'data-vq27-finalize';
const CANCELS = 'cancels the match';
const REPLANS = 'changes the stages';
export const NOT_ALONE = [BY_HAND, CANCELS, REPLANS];

/**
 * Of a hundred looks at a card with nothing in hand, how many end with a new match. Once it is calm a host waits for nobody:
 * some matches of a tournament are offered to no one else.
 */
const KEEN: Record<Role, number> = { host: 10, board: 80, phone: 60, scorer: 60 };

const isOneOf = ({ calm, below }: World, chances: number) => !calm && below(chances) === 0;

/** The next thing that somebody does in the scorer. */
function score({ world, tonight }: Setting, page: Page, record: Played): string {
  if (page.isOver(record)) {
    if (page.vq27Unconfirmed(record, 'holeResults' in record)) page.confirmResult(record);
    else page.leave();
    return 'is done with the match';
  }
  if (isOneOf(world, 30)) {
    page.giveBack(record);
    return 'gives the match back';
  }
  // Groups wait for every result.
  if (isOneOf(world, 60) && !tonight.nights.some(({ stages }) => stages.some(plan => plan.vq46Groups))) {
    page.cancel(record);
    return CANCELS;
  }
  page.throwDarts(record, world.calm ? undefined : 1 + world.below(5));
  return page.isOver(record) ? 'throws the last dart' : 'throws';
}

/** What only a host does; nothing most of the time. */
function manage({ world, tonight, email }: Setting, page: Page): string {
  const { below, one, note } = world;
  if (page.isSignedOut()) {
    void page.connectAsHost(email, PASSWORD).catch(error => note(`it fails: ${error}`));
    return 'signs in again';
  }
  if ((world.calm || isOneOf(world, 5)) && page.leadTournamentOn()) return 'leads the tournament on';
  if (page.offerCancelledAgain()) return 'offers a cancelled match of the tournament again';
  const events = page.events();
  page.showEvent(events.length > 1 ? one(events) : events[0]);
  if (tonight.isReviewed && below(10) === 0) page.useLateScores();
  if (isOneOf(world, 3) && page.editPlayer()) return 'corrects a player';
  if (tonight.isReplanned && page.showsNight() && isOneOf(world, 12)) {
    page.editStages();
    return REPLANS;
  }
  if (page.showsNight() && (page.isPaused() ? world.calm || isOneOf(world, 3) : isOneOf(world, 12))) {
    const action = page.isPaused() ? 'resume' : 'pause';
    page.changeNight(action);
    return `chooses to ${action} the night`;
  }
  return '';
}

/** The next thing that somebody at the device does; nothing while there is nothing to do. */
export function act(setting: Setting, { role, device: { page } }: Person): string {
  const { below, one } = setting.world;
  const record = page.inScorer();
  if (record) return score(setting, page, record);
  const managed = role === 'host' && manage(setting, page);
  if (managed) return managed;
  const buttons = page.buttons();
  const inHand = buttons.filter(({ takes }) => !takes);
  const keen = KEEN[setting.world.calm ? 'phone' : role];
  const choice = inHand.length ? inHand : below(100) < keen ? buttons : [];
  if (!choice.length) return '';
  const { control, value } = one(choice);
  page.tap(control, value, setting.world.calm);
  return `taps ${control} ${value}`;
}
