/** The kinds of round that a sequence of Half It is built from, as they are explained. */

export const V47_HALF_RULES = {
  ANY: 'Throw three darts. Any scoring dart is valid and the actual visit total is added. Misses score zero. At least one scoring dart is required; three misses count as no score and halve the running score.',
  ODD: 'Throw three darts. The visit total must be greater than zero and odd. If successful, add the full visit total; otherwise halve the running score.',
  EVEN: 'Throw three darts. The visit total must be greater than zero and even. If successful, add the full visit total; otherwise halve the running score.',
  '3C': 'Hit three different colours in three darts: black, white, red or green. Outer Bull (SB 25) is green; Inner Bull (DB 50) is red. Add actual values on success; otherwise halve the running score.',
  BWB: 'All three darts must hit numbered single fields in Black → White → Black order. Add the three single values. Any wrong colour, double, treble, Bull or miss halves the running score.',
  WBW: 'All three darts must hit numbered single fields in White → Black → White order. Add the three single values. Any wrong colour, double, treble, Bull or miss halves the running score.',
  BOW: 'Throw exactly three darts: one Bull (SB or DB) and two numbered darts in physically opposite wedges. The three darts may be thrown in any order. Singles, doubles and trebles on the opposite numbers all qualify and score their actual values. A failed visit halves the running score.',
  WEDGE:
    'Choose a centre number. Its two physical neighbours form the Pie Wedge. Hit all three numbered wedges once each in any order. Singles, doubles and trebles qualify and score their actual values. Missing one of the three wedges halves the running score.',
  SCORE:
    'Throw exactly three darts and finish on the required visit total. If exact, add that required total. Any other total, including zero, halves the running score.',
};

/**
 * One choice among the kinds of round. Picks such as 'ANY' or 'BOW' are finished tokens that
 * kindOf recognises as they stand. 'number', 'wedge' and 'required' are not tokens: each needs a
 * value first, which ends up as a plain number such as '20', or as 'Wedge:20' or 'Score:65'.
 */
export interface RoundType {
  /** The token that it adds, or the chooser that it opens. */
  pick: string;
  /**
   * Short name of the kind. It is worded apart from v45HalfLabel, which names a finished token:
   * 'Double' here is 'Any Double' there.
   */
  label: string;
  /**
   * Left out where the label says enough, as for Double, so code that shows it must cope with
   * undefined.
   */
  help?: string;
}

/**
 * The thirteen kinds, in the same order as HALF_IT_RULE_TYPES below. No type ties the two lists
 * together, and `pick` is a plain string, so a kind that is added, dropped or moved here has to be
 * changed there by hand. A new token also needs an entry in LABELS, which makes the compiler ask
 * for its judge in JUDGES. The help for Bowtie mirrors bowtieParts: the first numbered dart fixes
 * the pair, while the Bull may come at any point.
 */
export const ROUND_TYPES: readonly RoundType[] = [
  { pick: 'ANY', label: 'Any Score', help: 'Any scoring dart; add the actual visit total' },
  { pick: 'number', label: 'Number', help: 'Choose one board number 1–20' },
  { pick: 'D', label: 'Double' },
  { pick: 'T', label: 'Treble', help: 'Any numbered treble T1–T20' },
  { pick: 'Bull', label: 'Bull', help: 'Single Bull or Double Bull' },
  { pick: 'ODD', label: 'Odd', help: 'Three-dart visit total must be odd' },
  { pick: 'EVEN', label: 'Even', help: 'Three-dart visit total must be even' },
  { pick: '3C', label: 'Three Colours', help: 'Three different dartboard colours' },
  { pick: 'BWB', label: 'BWB', help: 'Black → White → Black' },
  { pick: 'WBW', label: 'WBW', help: 'White → Black → White' },
  { pick: 'wedge', label: 'Pie Wedge', help: 'Choose a centre; use its neighbouring wedges' },
  { pick: 'BOW', label: 'Bowtie', help: 'First number chooses opposite pair · Bull in any order' },
  { pick: 'required', label: 'Required Score', help: 'Enter the exact three-dart total' },
];

/** The same kinds, as other modules list them. */
export const HALF_IT_RULE_TYPES: readonly string[] = [
  'Any Score',
  'Number 1–20',
  'Double',
  'Treble',
  'Bull',
  'Odd',
  'Even',
  'Three Colours',
  'Black → White → Black',
  'White → Black → White',
  'Pie Wedge',
  'Bowtie',
  'Required Score',
];
