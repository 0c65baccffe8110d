/** How many may come by one code. One phone can pretend to be any number, and must leave room for the others. */
import { refuse } from '../http/refusal';

/** Far more than a bar holds. */
const MOST = 200;
/** A whole bar may sit behind one address. */
const MOST_OF_ONE_ADDRESS = 100;

export class Room {
  /** Where each that came in this run of the service came from. */
  readonly #addresses = new Map<string, string>();

  /** `present` are those who came by the same code and count still. */
  expect(present: { id: string }[], address: string): void {
    const fromThere = present.filter(({ id }) => this.#addresses.get(id) === address);
    if (present.length >= MOST || fromThere.length >= MOST_OF_ONE_ADDRESS) refuse('registration_closed');
  }

  note<Row extends { id: string }>(row: Row, address: string): Row {
    this.#addresses.set(row.id, address);
    return row;
  }
}
