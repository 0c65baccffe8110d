/** Watches the league's records: no request may undo what its device has changed by a later one. */
import type { TestService } from '../../testing/client';

const WATCHED = ['players', 'nights', 'configurations'] as const;
/** They tell how often a record was changed, and by whom. */
const COUNTS = ['revision', 'updatedAt', 'authorId', 'authorSince'];

type Fields = Map<string, string>;

function fieldsOf({ db }: TestService): Fields {
  const rows = WATCHED.flatMap(table => db[table].all({}).map(row => [`${table} ${row.id}`, row] as const));
  return new Map(
    rows.flatMap(([place, row]) =>
      Object.entries(row)
        .filter(([name]) => !COUNTS.includes(name))
        .map(([name, value]) => [`${place} ${name}`, JSON.stringify(value)] as const),
    ),
  );
}

export function aWitness(service: TestService, note: (text: string) => void) {
  /** Copies of a request share their headers. */
  const places = new WeakMap<object, number>();
  let sent = 0;
  const latest = new Map<string, number>();
  return {
    sends({ headers }: RequestInit): void {
      if (!places.has(headers!)) places.set(headers!, ++sent);
    },
    async sees<T>(device: string, { headers, method }: RequestInit, work: () => Promise<T>): Promise<T> {
      if (method === 'GET') return work();
      const before = fieldsOf(service);
      const answer = await work();
      const place = places.get(headers!)!;
      for (const [field, value] of fieldsOf(service)) {
        if (before.get(field) === value) continue;
        const key = `${device} ${field}`;
        if ((latest.get(key) ?? 0) > place) note(`${device} UNDOES its own later change of ${field}`);
        else latest.set(key, place);
      }
      return answer;
    },
    /** The service has lost some of what it had taken. */
    forget: () => latest.clear(),
  };
}
