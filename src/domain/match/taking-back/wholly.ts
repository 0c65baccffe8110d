import { clone } from '../../../core/json';
import { refill } from './undo';

/** Does all of the work on a record or none: when it fails, the record is as it was. */
export function wholly<T>(record: object, work: () => T): T {
  const before = clone(record);
  try {
    return work();
  } catch (error) {
    refill(record, before);
    throw error;
  }
}
