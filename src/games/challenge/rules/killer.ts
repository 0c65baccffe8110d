/** Killer: everyone owns a number, becomes a Killer on it, and takes lives on the numbers of the others. */

import type { CompetitorId, MatchRecord } from '../../../data/records';
import { CHALLENGE_OPTIONS, type Section } from '../../../domain/games/options';
import { competitorIds } from '../../../domain/sides/sides';
import { challengeEngine, competitorName, standingOf } from '../engine';
import { ringsOf } from '../targets';
import { type GameRules, type Outcome, type Throw, UNLIMITED } from './game';

export const KILLER = 'party-killer';

export const killerSection = ({ killerSegment }: MatchRecord): Section =>
  CHALLENGE_OPTIONS.killerSegment.read(killerSegment);

export const survivors = (match: MatchRecord): CompetitorId[] =>
  competitorIds(match).filter(id => standingOf(match, id).lives > 0);

/**
 * Hits on a competitor who is already out still mark the dart, but lives stay at 0. The check of
 * `finished` lets each victim enter `completedOrder` once, in the order of going out.
 */
function takeLife({ match, id, dart }: Throw, victim: CompetitorId): void {
  const hit = standingOf(match, victim);
  hit.lives = Math.max(0, hit.lives - 1);
  dart.points = 1;
  dart.note = `${victim === id ? 'Own target' : competitorName(match, victim)} · −1 life`;
  if (hit.lives > 0 || hit.finished) return;
  hit.finished = true;
  challengeEngine(match).completedOrder.push(victim);
}

function lastStanding({ match, id, dart }: Throw): Outcome {
  const alive = survivors(match);
  // The winner need not be the thrower: of two competitors, one who takes his own last life leaves
  // the game to the other.
  if (competitorIds(match).length > 1) return alive.length === 1 ? { winner: alive[0] } : {};
  // Games of one player are no longer started, but may be stored.
  if (alive.length) return {};
  dart.note = 'Solo Killer drill complete';
  return { winner: id };
}

export const killer: GameRules = {
  seed: (match, id) => ({
    lives: CHALLENGE_OPTIONS.killerLives.read(match.killerLives),
    assignedNumber: match.killerNumbers?.[id] ?? null,
  }),
  target(match, own) {
    const section = killerSection(match);
    const aim = own.killer ? 'Attack matching' : 'Hit its';
    return `Own ${own.assignedNumber ?? '?'} · ${aim} ${section === 'entire' ? 'section' : section}`;
  },
  limit: () => UNLIMITED,
  dart(thrown) {
    const { match, id, own, relay, dart } = thrown;
    // Both sides are compared as text. Numbers have to be unique among competitors, since `find`
    // stops at the first owner.
    const owner = competitorIds(match).find(other => String(standingOf(match, other).assignedNumber) === dart.number);
    if (!owner || !ringsOf(killerSection(match)).includes(dart.ring) || (!own.killer && owner !== id)) return;
    dart.matched = true;
    // The dart that makes a Killer takes no life. With all sections open, an owner of 7 with 3
    // lives who throws S7 T7 becomes a Killer and then drops to 2 lives.
    if (!own.killer) {
      own.killer = true;
      dart.note = relay ? 'Team Killer activated' : 'Killer activated';
    } else if (owner === id && match.killerSelfRule === 'lose-status') {
      own.killer = false;
      dart.note = 'Own target · Killer status lost';
    } else {
      takeLife(thrown, owner);
      return lastStanding(thrown);
    }
  },
  // Lives decide, and Killer status only separates equals: 2 lives give 200, or 201 as a Killer.
  rank: own => own.lives * 100 + Number(own.killer),
};
