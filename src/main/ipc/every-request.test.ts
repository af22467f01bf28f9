// Every request with a payload that it can work with, asked by everyone who could ask it.
import { expect, it } from 'vitest';
import { demoId } from '../../../dev/lab-server/src/demo/index.ts';
import { REQUESTS } from '../../shared/index.ts';
import { type Key, openWorkingLab } from './test/working-lab.ts';

const KEYS = Object.keys(REQUESTS) as Key[];

/** Ways in, the way out, and what is answered whoever is there. */
const FOR_NOBODY: Key[] = [
  'startup',
  'activate',
  'sessionState',
  'login',
  'loginWithPin',
  'unlockWithPin',
  'unlockWithPassword',
  'lock',
  'logout',
  'syncStatus',
  'syncNow',
  'updateStatus',
  'updateDownload',
  'updateInstall',
  'updateQuit',
];
/** What needs a person but no right of theirs. */
const FOR_ANYONE: Key[] = [
  'changeRequiredPassword',
  'setPin',
  'confirmSensitive',
  'pickLab',
  'catalogPendingReviewCount',
  'letterheadSpaceGet',
  'letterheadSpaceSet',
  'invoicingLimits',
  // Each of these looks at the person's rights itself, record by record.
  'listFlags',
  'flagsForRecord',
  'flagRecords',
  'settleFlag',
  'listConflicts',
  'conflictCurrent',
  'resolveConflict',
];

const FOR_COMPANY_ADMINS: Key[] = [
  'getCompany',
  'createLab',
  'renameLab',
  'addCompanyAdmin',
  'resetCompanyAdminPassword',
  'setCompanyAdminActive',
];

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

type Answers = Partial<Record<Key, string>>;
const allAnswer = (code: string, keys: Key[]): Answers => Object.fromEntries(keys.map(key => [key, code]));
const without = (keys: Key[]): Key[] => KEYS.filter(key => !keys.includes(key));

it('gives nothing to anyone without the right to it', async () => {
  const { api, askAll, login } = await openWorkingLab();
  const needsPerson = without(FOR_NOBODY);
  const needsRight = without([...FOR_NOBODY, ...FOR_ANYONE]);

  await api.lock();
  expect(await askAll(needsPerson)).toEqual(allAnswer('NOT_LOGGED_IN', needsPerson));
  await api.logout();
  expect(await askAll(needsPerson)).toEqual(allAnswer('NOT_LOGGED_IN', needsPerson));

  await login('anjali');
  await api.saveStaff({ id: demoId('staff', 'jomon'), staffRoleIds: [] });
  await login('jomon');
  expect(await askAll(needsRight)).toEqual(allAnswer('FORBIDDEN', needsRight));
  expect(Object.values(await askAll(FOR_ANYONE))).not.toContain('FORBIDDEN');
});

it('lets each at the lab do their own work, and nobody else’s', async () => {
  const { askAll, login } = await openWorkingLab();
  const COUNTER: Key[] = ['invoicingPlace', 'invoicingTakePatientPayment', 'invoicingCancel', 'financeCountCash', 'reportPrint'];
  const OFFICE: Key[] = ['financeRecordEntry', 'financeRemoveCash', 'financeCloseMonth', 'invoicingSaveRate'];
  const BENCH: Key[] = ['labCollect', 'labSave', 'labChangeTestSource'];
  const DOCTORS: Key[] = ['labApprove', 'labRevise', 'catalogSaveRules'];
  const MANAGERS: Key[] = ['invoicingDecideDiscount', 'invoicingSetTaxRate', 'saveStaff', 'saveStaffRole', 'listAudit'];
  const all = [...COUNTER, ...OFFICE, ...BENCH, ...DOCTORS, ...MANAGERS];
  const theirs: Record<string, Key[]> = {
    jomon: ['labCollect'],
    lekha: BENCH,
    rekha: ['reportPrint', ...BENCH, ...DOCTORS],
    meera: COUNTER,
    suresh: [...COUNTER, ...OFFICE],
    anjali: all,
  };
  const allowed: typeof theirs = {};
  for (const username of Object.keys(theirs)) {
    await login(username);
    const answers = await askAll(all);
    allowed[username] = all.filter(key => answers[key] !== 'FORBIDDEN');
  }
  expect(allowed).toEqual(theirs);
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

  const offline = await openWorkingLab();
  await offline.api.logout();
  offline.server.traffic.refuseNext('POST /auth/login', 503, null);
  await offline.login('anjali');
  const atWork = without(FOR_NOBODY);
  const answerOffline = (key: Key) => {
    if (FOR_COMPANY_ADMINS.includes(key)) return 'FORBIDDEN';
    if (key === 'listLabs') return 'NEEDS_ONLINE_LOGIN';
    // These two make do with what this computer holds.
    const needsServer = onServer.includes(key) && !['listFlags', 'reportPrintSample'].includes(key);
    return needsServer ? 'NEEDS_ONLINE_LOGIN' : answers[key];
  };
  expect(await offline.askAll(atWork)).toEqual(Object.fromEntries(atWork.map(key => [key, answerOffline(key)])));
  expect([...online.logged, ...offline.logged]).toEqual([]);
});
