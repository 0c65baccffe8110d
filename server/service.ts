/** The pages and the routes, as one handler of requests. */

import { type Context, Hono } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { cors } from 'hono/cors';
import { etag } from 'hono/etag';
import { HTTPException } from 'hono/http-exception';
import { routePath } from 'hono/route';
import { ORDER_HEADER, PUT_BACK_HEADER, STATE_HEADER, TIME_HEADER } from '../src/core/answer-headers';
import { buildSettings } from '../src/core/build-settings';
import { isUuid, nowISO } from '../src/core/clock';
import { admit, endSession, identify, type Role } from './accounts/callers';
import { linkPage } from './accounts/link-page';
import { type SendMail, writeMail } from './accounts/mail';
import {
  askForReset,
  changePassword,
  openLink,
  resendConfirmation,
  signUpAccount,
  verifyLink,
} from './accounts/sign-up';
import { grantTokens } from './accounts/tokens';
import { ownOrigin, PICTURE_DIR } from './environment';
import { addGalleryRoutes } from './gallery/routes';
import { Allowance } from './http/allowance';
import type { Call, Caller, LeagueCall, PublicCall } from './http/call';
import { parseBody } from './http/fields';
import { Packed } from './http/packed';
import { Refusal, refuse } from './http/refusal';
import { addressOf, bearerOf, type Env } from './http/sender';
import { Throttle } from './http/throttle';
import { addPages } from './pages';
import { ACCOUNT_ROUTES, CODE_ROUTES, LEAGUE_ROUTES, largestBody } from './routes';
import type { Db } from './store/database';

type Request = Omit<PublicCall, 'body'> & { text: string; writes: boolean; origin: () => string };

const AUTH = '/auth/v1';
const LINK = `${AUTH}/verify`;
const MAIL_ROUTES = { signup: signUpAccount, resend: resendConfirmation, recover: askForReset };
const FUNCTION = `/functions/v1/${buildSettings.apiFunction}`;
const API = `${FUNCTION}/api/v1`;

/** A profile carries its photo; what anybody may send is a few short texts. */
const LARGEST_ACCOUNT_BODY = 256 * 1024;
const LARGEST_PUBLIC_BODY = 16 * 1024;

/** Its body has not been read yet. */
function requestOf(context: Context<Env>, db: Db): Request {
  const { req, env } = context;
  const installationId = req.header('X-Vq-Installation-Id');
  return {
    db,
    text: '',
    writes: req.method !== 'GET' && req.method !== 'HEAD',
    params: req.param(),
    query: req.query(),
    bearer: bearerOf(context),
    installationId: isUuid(installationId) ? installationId : null,
    order: Number(req.header(ORDER_HEADER)) || 0,
    address: addressOf(context),
    origin: () => ownOrigin(req.url, env?.incoming?.socket.localPort),
  };
}

const publicCall = (request: Request): PublicCall => ({ ...request, body: parseBody(request.text) });

/** An older copy of the data was put back since the caller heard of them. */
function isPutBack({ req }: Context<Env>, db: Db): boolean {
  const heardOf = req.header(STATE_HEADER);
  return Boolean(heardOf && !db.hasBeen(heardOf));
}

const unlessKnown = etag();

async function sendPacked(answer: Packed, context: Context<Env>, db: Db): Promise<Response> {
  // A browser would add the news of a put-back to the answer that it keeps, and tell it again and again.
  if (isPutBack(context, db)) return answer.send(context);
  await unlessKnown(context, async () => {
    context.res = context.body(null, 200, answer.headers);
  });
  if (context.res.status !== 304) {
    context.res = undefined;
    context.res = await answer.send(context);
  }
  return context.res;
}

/** Refuses a caller before its body takes any memory. What has changed by the time that is read, `asCaller` sees. */
const checkCaller = (roles: readonly Role[]) => (request: Request) =>
  request.db.read(() => {
    const caller = identify(request, false);
    admit(request.db, caller, roles, request.params.org);
    return caller;
  });

/** One transaction, from the look at the token to the answer. */
function asCaller(request: Request, roles: readonly Role[], handle: (call: Call) => object): object {
  const { db, writes, params } = request;
  return db[writes ? 'write' : 'read'](() => {
    const caller = identify(request, writes);
    admit(db, caller, roles, params.org);
    return handle({ ...publicCall(request), ...caller });
  });
}

/** Of boards and of phones at one address. An evening's scores are a tenth of it. */
const MOST_SENT_IN_A_MINUTE = 16 * 1024 * 1024;

/** An answer to requests of one method and path. */
interface Route {
  /** As `POST /auth/v1/token`. */
  on: string;
  /** What its body may weigh. */
  largest?: number | ((request: Request) => number);
  /** Refuses who may not send a body, before that is read. */
  check?: (request: Request) => Caller;
  answer: (request: Request) => object | Promise<object>;
}

/** Scores are counted by the kind of device and the address that they come from. */
async function readBody(request: Request, context: Context<Env>, route: Route, scores: Allowance): Promise<string> {
  const { largest = LARGEST_PUBLIC_BODY, check } = route;
  const session = check?.(request).session;
  const maxSize = typeof largest === 'number' ? largest : largest(request);
  const sender = session && maxSize > LARGEST_PUBLIC_BODY && `${session.kind} ${request.address}`;
  if (sender) scores.count(sender, 0);
  await bodyLimit({ maxSize, onError: () => refuse('request_too_large') })(context, async () => {});
  const text = await context.req.text().catch(() => refuse('invalid_request'));
  if (sender) scores.count(sender, text.length);
  return text;
}

function authRoutes(db: Db, baseAddress: string, sendMail: SendMail): Route[] {
  const [passwords, mails] = [new Throttle(), new Throttle()];
  const mailRoutes = Object.entries(MAIL_ROUTES).map(([path, handle]) => ({
    on: `POST ${AUTH}/${path}`,
    answer: (request: Request) =>
      handle({ ...publicCall(request), base: baseAddress || request.origin(), sendMail, mails }),
  }));
  return [
    { on: `POST ${AUTH}/token`, answer: request => grantTokens(publicCall(request), passwords) },
    { on: `POST ${AUTH}/logout`, answer: request => db.write(() => endSession(publicCall(request))) },
    ...mailRoutes,
    { on: `POST ${AUTH}/verify`, answer: request => db.write(() => verifyLink(publicCall(request))) },
    { on: `PUT ${AUTH}/user`, answer: request => changePassword(publicCall(request)) },
  ];
}

function apiRoutes(db: Db): Route[] {
  const codes = new Throttle();
  const methodAndPath = (route: string, base = API) => route.replace(' ', ` ${base}/`);
  const inLeague = (call: Call): LeagueCall => ({ ...call, organizationId: call.params.org! });
  return [
    ...CODE_ROUTES.map(([route, handle]) => ({
      on: methodAndPath(route),
      answer: (request: Request) =>
        codes.guess(request.address, request.installationId ?? '', 'registration_not_found', () =>
          db.write(() => handle(publicCall(request))),
        ),
    })),
    ...ACCOUNT_ROUTES.map(([route, roles, handle]) => ({
      on: methodAndPath(route),
      largest: roles.includes('night') ? LARGEST_PUBLIC_BODY : LARGEST_ACCOUNT_BODY,
      check: checkCaller(roles),
      answer: (request: Request) => asCaller(request, roles, handle),
    })),
    ...LEAGUE_ROUTES.map(([route, roles, handle]) => ({
      on: methodAndPath(route, `${API}/organizations/:org`),
      largest: largestBody(route, roles),
      check: checkCaller(roles),
      answer: (request: Request) => asCaller(request, roles, call => handle(inLeague(call))),
    })),
  ];
}

function addRoutes(app: Hono<Env>, db: Db, baseAddress: string, sendMail: SendMail): void {
  const scores = new Allowance(MOST_SENT_IN_A_MINUTE);
  for (const route of [...authRoutes(db, baseAddress, sendMail), ...apiRoutes(db)]) {
    const [method, path] = route.on.split(' ') as [string, string];
    app.on(method, path, async context => {
      const request = requestOf(context, db);
      if (request.writes) request.text = await readBody(request, context, route, scores);
      const answer = await route.answer(request);
      return answer instanceof Packed ? sendPacked(answer, context, db) : context.json(answer);
    });
  }
  app.get(LINK, ({ req, html }) => {
    const outcome = db.write(() => openLink(db, req.query()));
    return html(linkPage(outcome, req.header('Accept-Language')), outcome === 'used' ? 403 : 200);
  });
  app.get(`${AUTH}/settings`, context => context.json({ external: { email: true } }));
  app.on('GET', [FUNCTION, `${FUNCTION}/health`], context => context.json({ ok: true, pickupContract: '7.0.37' }));
}

/** Without a database there are only the pages. */
export function createService(
  db: Db | null,
  dist: string,
  settings = buildSettings,
  sendMail: SendMail = writeMail,
  pictureFolder = PICTURE_DIR,
): Hono<Env> {
  const app = new Hono<Env>();
  app.use(async (context, next) => {
    await next();
    // `context.header` would copy the whole answer.
    const { headers } = context.res;
    if (!headers.has('Cache-Control')) headers.set('Cache-Control', 'no-store');
    headers.set(TIME_HEADER, nowISO());
    if (!db || !context.req.path.startsWith(API)) return;
    headers.set(STATE_HEADER, db.state());
    headers.set('X-Content-Type-Options', 'nosniff');
    if (!isPutBack(context, db)) return;
    headers.set(PUT_BACK_HEADER, 'true');
    headers.set('Cache-Control', 'no-store');
  });
  addPages(app, dist);
  // A page that is told where the service is may itself be served from elsewhere. No right rests on a cookie.
  if (settings.baseAddress)
    app.use(cors({ maxAge: 3600, exposeHeaders: [TIME_HEADER, STATE_HEADER, PUT_BACK_HEADER] }));
  app.use(`${AUTH}/*`, (context, next) => {
    const { publishableKey } = settings;
    // A link that is opened from a mail carries no key.
    if (context.req.method === 'GET' && context.req.path === LINK) return next();
    return publishableKey && context.req.header('apikey') !== publishableKey ? refuse('invalid_api_key') : next();
  });
  if (db) {
    addRoutes(app, db, settings.baseAddress, sendMail);
    addGalleryRoutes(app, db, settings, pictureFolder);
  } else for (const base of [AUTH, '/functions/v1']) app.all(`${base}/*`, () => refuse('service_unavailable'));

  app.notFound(() => new Refusal('not_found').response());
  app.onError((error, context) => {
    if (error instanceof Refusal) return error.response();
    if (error instanceof HTTPException) return new Refusal('invalid_request', { status: error.status }).response();
    // The route's pattern only: what was sent stays out of the log.
    console.error(`${context.req.method} ${routePath(context)} failed:`, error.stack);
    return new Refusal('internal_error').response();
  });
  return app;
}
