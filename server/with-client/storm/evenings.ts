/** What is played at an evening of the storm. The nights of one are all open at once. */
import type { StagePlan } from '../../../src/data/records';
import { aStage, inGroups, x01 } from '../../../src/testing/nights';
import type { PlannedNight } from './page';
import type { Role } from './people';

/** None has the letter of a group for an id. */
export const PLAYERS = 'efghi';

export interface Evening {
  nights: PlannedNight[];
  /** Live tournaments beside them: who plays, and the types of their stages. */
  cups?: [players: string, ...stages: string[]][];
  /** The host approves or returns each result, and not only at every third such evening. */
  isReviewed?: boolean;
  /** Who comes when the first host has begun. */
  others?: Role[];
}

const aNight = (...stages: StagePlan[]): Evening => ({ nights: [{ stages }] });
const overlapping = (...stages: StagePlan[]): PlannedNight => ({ stages, allowStageOverlap: true, boardCount: 3 });

const EVENINGS: (() => Evening)[] = [
  () => aNight(x01('efgh'), x01('egi')),
  () => aNight(x01('efgh', inGroups('ef', 'gh')), x01('efi')),
  () => aNight(x01('efg'), aStage('golf', 'efg', { golfFormat: 'front9' }), x01('hi')),
  () => aNight(aStage('party-half-it', 'efg', { halfItSequence: ['20'] }), x01('efgh', inGroups('eh', 'fg'))),
  () => aNight(x01('efghi'), x01('hi')),
  () => ({ nights: [overlapping(x01('efgh'), x01('ghi'), x01('ef'))], isReviewed: true }),
  () => ({
    nights: [
      { name: 'A', stages: [x01('efg')] },
      { name: 'B', stages: [x01('ghi'), x01('eh')] },
    ],
  }),
  () => ({
    nights: [
      { name: 'A', ...overlapping(x01('efgh', inGroups('ef', 'gh')), x01('hi')) },
      { name: 'B', stages: [x01('efi')] },
    ],
    isReviewed: true,
  }),
  () => ({ ...aNight(x01('efg')), cups: [['efgh', 'groups', 'semi-final', 'final']] }),
  () => ({
    nights: [overlapping(x01('efg'), x01('hi'))],
    cups: [
      ['efghi', 'knockout'],
      ['efg', 'round-robin', 'final'],
    ],
    isReviewed: true,
  }),
];

export const eveningOf = (seed: number): Evening => EVENINGS[seed % EVENINGS.length]!();
