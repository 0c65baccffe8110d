/** The moments of a match that can be heard. */
import { ops } from '../../../core/operations';

export type Cue =
  'input' | 'player' | '100' | '140' | 'checkout' | '180' | 'bust' | 'leg-win' | 'set-win' | 'match-win';

declare module '../../../core/operations' {
  interface Operations {
    /** Plays a short tone; false when nothing sounds. */
    hfCue(kind: Cue): boolean;
  }
}
ops.hfCue = () => false;
