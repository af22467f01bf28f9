// Every request with a payload that it can work with, asked by everyone who could ask it.
import { ALL_PERMISSIONS, type Permission } from '@orvane/domain';
import { REQUESTS } from '@orvane/requests';
import { expect, it, vi } from 'vitest';
import { createBridge } from '../../bridge/bridge.ts';
import { SENT_TO_SERVER } from './test/sent-to-server.ts';
import { WHO_MAY_ASK } from './test/who-may-ask.ts';
import { type Key, openWorkingLab } from './test/working-lab.ts';

const KEYS = Object.keys(REQUESTS) as Key[];

/** What a person has to be logged in for. */
const FOR_PEOPLE = KEYS.filter(key => WHO_MAY_ASK[key] !== 'anyone');
/** What takes a right, or two. */
const FOR_RIGHTS = KEYS.filter(key => Array.isArray(WHO_MAY_ASK[key]));
const FOR_TWO_RIGHTS = FOR_RIGHTS.filter(key => String(WHO_MAY_ASK[key]).includes('+'));
const FOR_COMPANY_ADMINS = KEYS.filter(key => WHO_MAY_ASK[key] === 'a company admin');

/** What the working day leaves no way to do. */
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

function mayAsk(held: string[], key: Key): boolean {
  const who = WHO_MAY_ASK[key];
  if (typeof who === 'string') return who === 'a person';
  return who.some(opener => opener.split(' + ').every(right => held.includes(right)));
}

type Answers = Partial<Record<Key, string>>;
const allAnswer = (code: string, keys: Key[]): Answers => Object.fromEntries(keys.map(key => [key, code]));

async function openWorkingLabOffline() {
  const lab = await openWorkingLab();
  await lab.api.logout();
  lab.server.traffic.refuseNext('POST /auth/login', 503, null);
  await lab.login('anjali');
  return lab;
}

it('gives nothing to anyone who isn’t logged in', async () => {
  const { api, askAll } = await openWorkingLab();
  await api.lock();
  expect(await askAll(FOR_PEOPLE)).toEqual(allAnswer('NOT_LOGGED_IN', FOR_PEOPLE));
  await api.logout();
  expect(await askAll(FOR_PEOPLE)).toEqual(allAnswer('NOT_LOGGED_IN', FOR_PEOPLE));
});

it('answers whoever has the right to a request, and nobody else', async () => {
  // The lab's server checks rights as well: online, its refusal would hide a check that is missing here.
  const { ask, core, desktop } = await openWorkingLabOffline();
  // Nobody reads what is printed here, and drawing it takes a third of the time.
  vi.spyOn(desktop.output, 'draw').mockResolvedValue(new Uint8Array());
  const person = core.session.current() ?? expect.fail();
  const current = vi.spyOn(core.session, 'current');
  const wrong: string[] = [];
  async function askWith(held: Permission[], keys: Key[]): Promise<void> {
    current.mockReturnValue({ ...person, permissions: held });
    for (const key of keys) {
      const answer = await ask(key);
      if ((answer !== 'FORBIDDEN') !== mayAsk(held, key)) wrong.push(`${key} with ${held.join(' + ') || 'no right'}: ${answer}`);
    }
  }

  await askWith([], FOR_PEOPLE);
  for (const right of ALL_PERMISSIONS) await askWith([right], FOR_RIGHTS);
  for (const [at, right] of ALL_PERMISSIONS.entries()) {
    for (const other of ALL_PERMISSIONS.slice(at + 1)) await askWith([right, other], FOR_TWO_RIGHTS);
  }
  expect(wrong).toEqual([]);
});

it('refuses a payload with anything wrong inside', async () => {
  const { ask, payloads, logged } = await openWorkingLab();
  const taken: string[] = [];
  for (const key of KEYS) {
    // No payload and an empty record are not the same.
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

it('gives no page a picture that would fill its memory, though the lab’s server holds it', async () => {
  const { api, server, core, handlers, payloads, login } = await openWorkingLab();
  const head = Buffer.from('89504e470d0a1a0a0000000d4948445200007d0000003e80', 'hex'); // a PNG of 32,000 by 16,000 pixels
  const picture = { type: 'image/png', base64: head.toString('base64') } as const;
  const { settings, pictures } = server.lab.setup;
  server.lab.set('settings', { ...settings, logo: picture });
  server.lab.set('pictures', Object.fromEntries(Object.keys(pictures).map(id => [id, picture])));
  await api.syncNow();
  const given: Key[] = [];
  for (const key of KEYS) {
    if (!core.session.current()) await login('anjali');
    const answer = await handlers[REQUESTS[key].channel]?.(payloads[key]);
    if (JSON.stringify(answer).includes(picture.base64)) given.push(key);
  }
  expect(given).toEqual([]);
});

/** Copies of a payload, each with a field too many in one of its records or a value of no use in one of its fields. */
function* spoiltCopies(value: unknown, place = ''): Generator<[place: string, copy: unknown]> {
  if (typeof value !== 'object' || value === null) {
    yield [place, { constructor: 1 }];
    return;
  }
  if (!Array.isArray(value)) yield [`${place}.unknown`, { ...value, unknown: 1 }];
  for (const [name, field] of Object.entries(value)) {
    for (const [inside, copy] of spoiltCopies(field, `${place}.${name}`)) {
      yield [inside, Array.isArray(value) ? value.with(Number(name), copy) : { ...value, [name]: copy }];
    }
  }
}

/** Of the requests that have a row of what they send to the lab's server. */
async function channelsWithRow(): Promise<Set<string>> {
  const channels = new Set<string>();
  const api = createBridge(async channel => {
    channels.add(channel);
    return { ok: true };
  });
  for (const [ask] of SENT_TO_SERVER) await ask(api);
  return channels;
}

it('does its work for whoever has the right, and after an offline login all that needs no server', async () => {
  const online = await openWorkingLab();
  const asked = online.server.traffic.watch();
  const onServer: Key[] = [];
  const answers: Answers = {};
  for (const key of KEYS) {
    if (!online.core.session.current()) await online.login('anjali');
    const before = asked.length;
    answers[key] = await online.ask(key);
    if (asked.slice(before).some(({ path }) => !path.startsWith('/sync/'))) onServer.push(key);
  }
  expect(answers).toEqual({ ...allAnswer('ok', KEYS), ...REFUSED });
  const withRow = await channelsWithRow();
  expect(onServer.filter(key => !withRow.has(REQUESTS[key].channel))).toEqual(['login']);

  const offline = await openWorkingLabOffline();
  const answerOffline = (key: Key) => {
    if (FOR_COMPANY_ADMINS.includes(key)) return 'FORBIDDEN';
    if (key === 'listLabs') return 'NEEDS_ONLINE_LOGIN';
    // These two make do with what this computer holds.
    const needsServer = onServer.includes(key) && !['listFlags', 'reportPrintSample'].includes(key);
    return needsServer ? 'NEEDS_ONLINE_LOGIN' : answers[key];
  };
  expect(await offline.askAll(FOR_PEOPLE)).toEqual(Object.fromEntries(FOR_PEOPLE.map(key => [key, answerOffline(key)])));
  expect([...online.logged, ...offline.logged]).toEqual([]);
});
