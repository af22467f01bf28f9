// Sends every request with a valid payload, as every kind of user.
import { ALL_PERMISSIONS, type Permission } from '@orvane/domain';
import { REQUESTS } from '@orvane/requests';
import { expect, it, vi } from 'vitest';
import { createBridge } from '../../bridge/bridge.ts';
import { SENT_TO_SERVER } from './test/sent-to-server.ts';
import { WHO_MAY_ASK } from './test/who-may-ask.ts';
import { type Key, openWorkingLab } from './test/working-lab.ts';

/**
 * `Object.keys` returns plain strings, hence the cast. Tests that go through all keys ask in this
 * order on one lab, so an earlier request can change what a later one finds.
 */
const KEYS = Object.keys(REQUESTS) as Key[];

/** Requests that need a login. */
const FOR_PEOPLE = KEYS.filter(key => WHO_MAY_ASK[key] !== 'anyone');
/** Requests that need one or more permissions. */
const FOR_RIGHTS = KEYS.filter(key => Array.isArray(WHO_MAY_ASK[key]));
/**
 * An entry is a list of openers, and one like `a + b` needs both rights. `String` joins the list
 * with commas, so a plus sign anywhere in it is found.
 */
const FOR_TWO_RIGHTS = FOR_RIGHTS.filter(key => String(WHO_MAY_ASK[key]).includes('+'));
const FOR_COMPANY_ADMINS = KEYS.filter(key => WHO_MAY_ASK[key] === 'a company admin');

/** Requests that fail on the test data, with the expected error codes. */
const REFUSED: Partial<Record<Key, string>> = {
  loginWithPin: 'PIN_UNAVAILABLE',
  changeRequiredPassword: 'NOT_LOGGED_IN',
  activate: 'INVALID_REQUEST',
  addStaffToLab: 'ALREADY_A_MEMBER',
  removeStaffFromLab: 'STAFF_ONLY_WORKS_HERE',
  resetCompanyAdminPassword: 'OWN_ACCESS',
  setCompanyAdminActive: 'OWN_ACCESS',
  catalogConfirmReview: 'STALE_REVIEW',
  catalogDismissReview: 'STALE_REVIEW',
  financeClosedMonth: 'NOT_FOUND',
  financeCloseMonth: 'MONTH_NOT_CLOSABLE',
  clientsStatement: 'NOT_FOUND',
  invoicingDecideDiscount: 'NOT_PENDING',
  invoicingSetInvoiceCode: 'LAB_COMPUTER_RETIRED',
  settleFlag: 'NOT_FOUND',
  labSloBreachReason: 'NOT_BREACHED',
  labChooseChain: 'TEST_NOT_SPLIT',
  whatsappSent: 'NOTHING_TO_CONFIRM',
  printConfirmed: 'NOTHING_TO_CONFIRM',
  conflictCurrent: 'CONFLICT_NOT_FOUND',
  resolveConflict: 'CONFLICT_NOT_FOUND',
};

/**
 * Tells whether a user with these rights should get past the permission check. One opener is
 * enough, but all of its rights must be held: for `['a + b', 'c']`, holding only `a` gives false,
 * while `a` with `b`, or `c` alone, gives true.
 */
function mayAsk(held: string[], key: Key): boolean {
  const who = WHO_MAY_ASK[key];
  // A request for any person needs no right at all. Other single words, such as `a company admin`,
  // give false, because rights alone don't open those requests.
  if (typeof who === 'string') return who === 'a person';
  return who.some(opener => opener.split(' + ').every(right => held.includes(right)));
}

type Answers = Partial<Record<Key, string>>;
const allAnswer = (code: string, keys: Key[]): Answers => Object.fromEntries(keys.map(key => [key, code]));

async function openWorkingLabOffline() {
  const lab = await openWorkingLab();
  await lab.api.logout();
  // Set between logout and login, so that this login is the one the server refuses and the app has
  // to log the user in offline.
  lab.server.traffic.refuseNext('POST /auth/login', 503, null);
  await lab.login('anjali');
  return lab;
}

// Locking and logging out are different states, and both must refuse. The answers are compared as
// an object by key, so a failure names the request.
it('refuses every request that needs a login if nobody is logged in', async () => {
  const { api, askAll } = await openWorkingLab();
  await api.lock();
  expect(await askAll(FOR_PEOPLE)).toEqual(allAnswer('NOT_LOGGED_IN', FOR_PEOPLE));
  await api.logout();
  expect(await askAll(FOR_PEOPLE)).toEqual(allAnswer('NOT_LOGGED_IN', FOR_PEOPLE));
});

it('accepts a request only from users with the right permissions', async () => {
  // The server also checks permissions. Offline, its refusal can't hide a missing check in the back end.
  const { ask, core, desktop } = await openWorkingLabOffline();
  // Drawing takes a third of the test's time, and nobody looks at these PDFs.
  vi.spyOn(desktop.output, 'draw').mockResolvedValue(new Uint8Array());
  const person = core.session.current() ?? expect.fail();
  const current = vi.spyOn(core.session, 'current');
  // Collects all mismatches, so that one run shows every wrong request and not just the first.
  const wrong: string[] = [];
  async function askWith(held: Permission[], keys: Key[]): Promise<void> {
    current.mockReturnValue({ ...person, permissions: held });
    for (const key of keys) {
      const answer = await ask(key);
      // Only `FORBIDDEN` counts as a refusal. Another error, such as `NOT_FOUND`, means that the
      // request got past the permission check.
      if ((answer !== 'FORBIDDEN') !== mayAsk(held, key)) wrong.push(`${key} with ${held.join(' + ') || 'no right'}: ${answer}`);
    }
  }

  await askWith([], FOR_PEOPLE);
  for (const right of ALL_PERMISSIONS) await askWith([right], FOR_RIGHTS);
  for (const [at, right] of ALL_PERMISSIONS.entries()) {
    // Starting at `at + 1` tries each pair once and never a right with itself: 4 rights make 6
    // pairs. Only requests with a two-right opener are asked, since pairs are many.
    for (const other of ALL_PERMISSIONS.slice(at + 1)) await askWith([right, other], FOR_TWO_RIGHTS);
  }
  expect(wrong).toEqual([]);
});

it('refuses a payload if any part of it is invalid', async () => {
  const { ask, payloads, logged } = await openWorkingLab();
  const taken: string[] = [];
  for (const key of KEYS) {
    // A missing payload and an empty object are different, so each request must refuse the wrong one.
    const answer = key in payloads ? 'INVALID_REQUEST' : await ask(key, {});
    if (answer !== 'INVALID_REQUEST') taken.push(`${key}: ${answer}`);
  }
  for (const [key, payload] of Object.entries(payloads)) {
    for (const [place, spoilt] of spoiltCopies(payload)) {
      const answer = await ask(key as Key, spoilt);
      if (answer !== 'INVALID_REQUEST') taken.push(`${key} ${place}: ${answer}`);
    }
  }
  expect(taken).toEqual([]);
  expect(logged).toEqual([]);
});

it('sends the window no picture so large that it would fill the page’s memory, even if the server has one', async () => {
  const { api, server, core, handlers, payloads, login } = await openWorkingLab();
  // the header of a PNG with 32,000 by 16,000 pixels
  const head = Buffer.from('89504e470d0a1a0a0000000d4948445200007d0000003e80', 'hex');
  // The header alone is enough to state the size. That many pixels, 512 million, would take about
  // 2 GB at four bytes each, although the data itself is tiny.
  const picture = { type: 'image/png', base64: head.toString('base64') } as const;
  const { settings, pictures } = server.lab.setup;
  server.lab.set('settings', { ...settings, logo: picture });
  // Keeps the existing ids and swaps only the contents, so that whatever refers to a picture now
  // finds the large one.
  server.lab.set('pictures', Object.fromEntries(Object.keys(pictures).map(id => [id, picture])));
  await api.syncNow();
  const given: Key[] = [];
  for (const key of KEYS) {
    // Some requests end the session, such as a logout. Without a new login, the requests after it
    // would be refused and prove nothing.
    if (!core.session.current()) await login('anjali');
    // Calls the handler directly, because the whole answer is searched here and not just its code.
    const answer = await handlers[REQUESTS[key].channel]?.(payloads[key]);
    if (JSON.stringify(answer).includes(picture.base64)) given.push(key);
  }
  expect(given).toEqual([]);
});

/** Creates invalid copies of a payload. Each copy has either an unknown field or an invalid value in one place. */
function* spoiltCopies(value: unknown, place = ''): Generator<[place: string, copy: unknown]> {
  // A single value, including null, is replaced by an object. This also ends the recursion.
  if (typeof value !== 'object' || value === null) {
    yield [place, { constructor: 1 }];
    return;
  }
  // For `{ a: { b: 1 } }` the copies are `.unknown`, `.a.unknown` and `.a.b`. Lists get no extra
  // field, so an empty list yields no copy.
  if (!Array.isArray(value)) yield [`${place}.unknown`, { ...value, unknown: 1 }];
  for (const [name, field] of Object.entries(value)) {
    for (const [inside, copy] of spoiltCopies(field, `${place}.${name}`)) {
      // Rebuilds each level around the spoilt part and leaves the original unchanged for the next
      // copy. Lists need `with`, because spreading one into braces would turn it into an object.
      yield [inside, Array.isArray(value) ? value.with(Number(name), copy) : { ...value, [name]: copy }];
    }
  }
}

/** The channels of all requests listed in `SENT_TO_SERVER`. */
async function channelsWithRow(): Promise<Set<string>> {
  const channels = new Set<string>();
  // This bridge reaches no back end. It notes the channel and reports success, so the calls below
  // only show which channel each one uses.
  const api = createBridge(async channel => {
    channels.add(channel);
    return { ok: true };
  });
  for (const [ask] of SENT_TO_SERVER) await ask(api);
  return channels;
}

it('carries out every permitted request, and after an offline login all those that don’t need the server', async () => {
  const online = await openWorkingLab();
  // The list keeps growing while requests run, so its length before a request marks where that
  // request's traffic begins.
  const asked = online.server.traffic.watch();
  const onServer: Key[] = [];
  const answers: Answers = {};
  for (const key of KEYS) {
    if (!online.core.session.current()) await online.login('anjali');
    const before = asked.length;
    answers[key] = await online.ask(key);
    // Sync traffic isn't counted, because it doesn't show that the request itself needs the
    // server.
    if (asked.slice(before).some(({ path }) => !path.startsWith('/sync/'))) onServer.push(key);
  }
  // `REFUSED` is spread last, so its codes replace `ok` for those requests.
  expect(answers).toEqual({ ...allAnswer('ok', KEYS), ...REFUSED });
  const withRow = await channelsWithRow();
  // Any other request that reaches the server must be listed in `SENT_TO_SERVER`, or it shows up
  // here.
  expect(onServer.filter(key => !withRow.has(REQUESTS[key].channel))).toEqual(['login']);

  const offline = await openWorkingLabOffline();
  const answerOffline = (key: Key) => {
    if (FOR_COMPANY_ADMINS.includes(key)) return 'FORBIDDEN';
    if (key === 'listLabs') return 'NEEDS_ONLINE_LOGIN';
    // These two requests also work offline, with the data on this computer.
    const needsServer = onServer.includes(key) && !['listFlags', 'reportPrintSample'].includes(key);
    // A request that doesn't need the server must give the same answer offline as online,
    // including an expected error.
    return needsServer ? 'NEEDS_ONLINE_LOGIN' : answers[key];
  };
  expect(await offline.askAll(FOR_PEOPLE)).toEqual(Object.fromEntries(FOR_PEOPLE.map(key => [key, answerOffline(key)])));
  expect([...online.logged, ...offline.logged]).toEqual([]);
});
