/** How many players a planned structure leads through each stage, and why it could not end with one champion. */
import type { DraftEventStage } from '../records';
import { stageName } from '../stage-types';

/**
 * Follows a number of players through planned stages without drawing a match. For each stage
 * v50Projection picks a rule by type, gives it the number coming in and passes the rule's output
 * on to the next stage, gathering warnings on the way. A rule's output follows from the settings
 * even when the input is too small for them, so one early mistake does not stop the later stages
 * from being checked.
 */
interface Flow {
  output: number;
  warnings: (string | false)[];
}
type FlowRule = (stage: DraftEventStage, input: number, last: boolean) => Flow;

const groups: FlowRule = (stage, input, last) => {
  const count = Math.max(2, stage.groupCount || 2);
  const advance = Math.max(1, stage.advancePerGroup || 1);
  // Players who do not divide evenly make some groups larger by one, so the rounded-down share is
  // the smallest group: 10 players in 4 groups leave 2 in it, and advancing 3 gives a warning.
  const smallest = Math.floor(input / count);
  return {
    output: count * advance,
    warnings: [
      input < 2 * count && `${count} groups need at least ${2 * count} players.`,
      advance > smallest && `cannot advance ${advance} per group when the smallest group has ${smallest}.`,
      last && 'a Group Stage needs a later deciding stage to produce one champion.',
    ],
  };
};

const roundRobin: FlowRule = (stage, input, last) => {
  const advance = Math.max(1, stage.advanceCount || 1);
  return {
    output: last ? 1 : advance,
    warnings: [
      input < 2 && 'Round Robin needs at least 2 players.',
      advance > input && `cannot advance ${advance} from ${input}.`,
    ],
  };
};

const knockout: FlowRule = (_stage, input, last) => ({
  output: 1,
  warnings: [
    input < 2 && 'Knockout needs at least 2 entrants.',
    !last && 'a full Knockout produces one winner, so it normally belongs at the end.',
  ],
});

/**
 * These stages play a single round of a fixed size, so exactly that many must arrive. A
 * quarter-final hands on 4 even when 6 come in, and the warning tells of the difference.
 */
const oneRound =
  (expects: string, entrants: number): FlowRule =>
  (_stage, input) => ({
    output: entrants / 2,
    warnings: [input !== entrants && `${expects} ${entrants} entrants; progression currently supplies ${input}.`],
  });

const FLOWS: Record<string, FlowRule> = {
  groups,
  'round-robin': roundRobin,
  knockout,
  'quarter-final': oneRound('Quarter-finals expect', 8),
  'semi-final': oneRound('Semi-finals expect', 4),
  final: oneRound('Final expects', 2),
};

export function v50Projection(stages: readonly DraftEventStage[], playerCount: number) {
  const warnings: string[] = [];
  let incoming = playerCount;
  const rows = stages.map((stage, index) => {
    const [number, input] = [index + 1, incoming];
    // A type without a rule counts as leading to one player and gives no warning.
    const flow = FLOWS[stage.type]?.(stage, input, number === stages.length) ?? { output: 1, warnings: [] };
    for (const warning of flow.warnings) if (warning) warnings.push(`Stage ${number}: ${warning}`);
    incoming = flow.output;
    return { number, name: stageName(stage), type: stage.type, input, output: flow.output };
  });
  // By now this holds the output of the last stage; a plan that ends with semi-finals leaves 2. An
  // empty plan gets no warning here and so counts as valid.
  if (rows.length && incoming !== 1) warnings.push('The configured structure does not finish with one champion.');
  return { rows, warnings, valid: !warnings.length };
}
