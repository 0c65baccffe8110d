/** Where the error of a control's handler ends up: refusals are told, faults are logged as well. */
import { onProblem } from '../core/controls';
import { recoveryState } from '../data/recovery/recovery';
import { toast } from '../page/toast';

const isFault = (error: unknown) => !(error instanceof Error) || error.constructor !== Error;

export function reportProblems(): void {
  onProblem(error => {
    // A failed save has its own screen over the page.
    if (recoveryState().pending) return;
    if (isFault(error)) console.error(error);
    toast(isFault(error) ? 'Something went wrong' : (error as Error).message, 'bust');
  });
}
