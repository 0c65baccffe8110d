/** A service on a database of its own, and devices that call it. The clock stands still until a test moves it. */
import Driver from 'better-sqlite3';
import { onTestFinished } from 'vitest';
import { ORDER_HEADER } from '../../src/core/answer-headers';
import { buildSettings } from '../../src/core/build-settings';
import { clock, uuid } from '../../src/core/clock';
import { createService } from '../service';
import { type Db, openDatabase } from '../store/database';
import { Table } from '../store/table';

/** Tests read answers as a device does: untyped. */
export type Answer = ReturnType<typeof JSON.parse>;

export const FUNCTION = `/functions/v1/${buildSettings.apiFunction}`;

export interface TestService {
  db: Db;
  request: ReturnType<typeof createService>['request'];
  /** The link in every mail that was sent, oldest first. */
  mails: { to: string; link: URL }[];
  /** Starts the service anew; meanwhile its file may be copied, or another put in its place. */
  restart(meanwhile?: () => void): void;
}

let time = 0;

export function aService(file = ':memory:', settings = buildSettings): TestService {
  const { now, steady } = clock;
  time = Date.parse('2026-03-05T19:00:00Z');
  Object.assign(clock, { now: () => time, steady: () => time });
  const service = { mails: [] as TestService['mails'] } as TestService;
  const start = () => {
    const db = openDatabase(Driver, file);
    const { request } = createService(db, 'dist', settings, ({ email }, _subject, text) => {
      service.mails.push({ to: email, link: new URL(text.split('\n').at(-1)!) });
    });
    Object.assign(service, { db, request });
  };
  start();
  onTestFinished(() => {
    Object.assign(clock, { now, steady });
    service.db.close();
  });
  return Object.assign(service, {
    restart(meanwhile = () => {}) {
      service.db.close();
      meanwhile();
      start();
    },
  });
}

export function wait(milliseconds: number): void {
  time += milliseconds;
}

/** Every row of every table but those named, and but the count of changes. */
export const contents = (db: Db, ...but: string[]) =>
  Object.fromEntries(
    Object.entries(db).flatMap(([name, table]) =>
      table instanceof Table && ![...but, 'runs'].includes(name) ? [[name, table.all({})]] : [],
    ),
  );

/** A request is its method and path: under the organisation, or after `/` under the API, or after `//` as it stands. */
export class Client {
  readonly service: TestService;
  installationId = uuid();
  /** On the network. */
  address = '';
  token = '';
  organizationId = '';
  deviceId = '';
  /** Sent along, as a device does, unless it is 0. */
  order = 0;

  constructor(service: TestService) {
    this.service = service;
  }

  async send(request: string, body?: object | string): Promise<{ status: number; answer: Answer }> {
    const [method, path] = request.split(' ') as [string, string];
    const underApi = path.startsWith('/') ? path : `/organizations/${this.organizationId}/${path}`;
    const response = await this.service.request(
      path.startsWith('//') ? path.slice(1) : `${FUNCTION}/api/v1${underApi}`,
      {
        method,
        headers: {
          'X-Vq-Installation-Id': this.installationId,
          ...(this.token && { Authorization: `Bearer ${this.token}` }),
          ...(this.order && { [ORDER_HEADER]: String(this.order) }),
        },
        body: typeof body === 'object' ? JSON.stringify(body) : body,
      },
      { incoming: { socket: { remoteAddress: this.address } } },
    );
    return { status: response.status, answer: await response.json() };
  }

  async ok(request: string, body?: object): Promise<Answer> {
    const { status, answer } = await this.send(request, body);
    if (status !== 200) throw new Error(`${request}: ${status} ${JSON.stringify(answer)}`);
    return answer;
  }

  /** `ok`, or the status and the code of the refusal. */
  async outcome(request: string, body?: object | string): Promise<string> {
    const { status, answer } = await this.send(request, body);
    return status === 200 ? 'ok' : `${status} ${answer.code}`;
  }

  async register(): Promise<this> {
    this.deviceId = (await this.ok('POST /devices/register', { deviceLabel: 'Vq 0123abcd' })).device.id;
    return this;
  }
}
