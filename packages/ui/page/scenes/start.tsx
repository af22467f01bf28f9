// Everything that the window shows before a user has logged in.
import type { FirstSyncStep, SyncStatus } from '@orvane/application';
import type { LockedUser, SessionState, SessionUser } from '@orvane/contracts';
import { LOGGED_OUT, type Permission } from '@orvane/domain';
import type { ReadyStatus, StartupStatus, UpdateStatus } from '@orvane/requests';
import { App } from '../../src/app.tsx';
import { copiedTest, labTestView, parameter, record } from '../made-up-bench.ts';
import { BOARD } from '../made-up-board.ts';
import type { Answers } from '../made-up-bridge.ts';
import { COUNTER_SETUP, findItems, findPatients, quote } from '../made-up-counter.ts';
import { DAY_BOOK_ANSWERS } from '../made-up-day-book.ts';
import { invoiceView, moneyAnswers } from '../made-up-invoice-view.ts';
import { dayPage, listedInvoice } from '../made-up-invoices.ts';
import { INVOICING_SETUP, idOf } from '../made-up-lab.ts';
import { LETTERHEADS, letterheadServer } from '../made-up-letterheads.ts';
import { refuse } from '../refuse.ts';
import type { Scene } from '../scene.ts';
import { USUAL_ANSWERS } from '../usual-answers.ts';
import { Three } from './invoicing/discount-approvals.tsx';

/**
 * Builds a scene that shows the whole application for a given startup status. `answers` is spread
 * last, so a scene could replace `startup` as well.
 */
const start = (startup: StartupStatus, answers: Answers = {}): Scene => ({
  whole: 'page',
  answers: { startup, ...answers },
  shows: ({ api }) => <App api={api} />,
});

export const NewComputer = start({ status: 'activation-needed', serverUrl: 'https://sync.kayal.example:8443/lab' });
export const SetupNeeded = start({
  status: 'setup-needed',
  configPath: 'C:\\Users\\frontdesk\\AppData\\Roaming\\orvane\\lab-config.json',
  problems: ['serverUrl must be an https address', 'the file holds an unknown field "server"'],
});
export const NoEncryption = start({ status: 'encryption-unavailable' });
export const DatabaseTooNew = start({ status: 'database-too-new' });
export const DatabaseError = start({ status: 'database-error', code: 'SQLITE_NOTADB' });

/**
 * The scenes for a computer that is ready build on this one, and some spread it to add a logo or
 * longer names.
 */
const COMPUTER: ReadyStatus = {
  status: 'ready',
  labName: 'Kayal Diagnostics',
  appVersion: '1.4.1',
  computerName: 'FRONT-1',
};
/**
 * The cast is needed because an entry of `Answers` can also be a function. The usual answer is a
 * plain status, which can be spread.
 */
const STATUS = USUAL_ANSWERS.syncStatus as SyncStatus;
const OFFLINE: SyncStatus = { ...STATUS, online: false, lastError: 'OFFLINE' };

/**
 * The order matters: `firstCopy` uses the place in this list to choose the state of a step and to
 * look up its count.
 */
const IDS = ['records', 'staff', 'tests', 'invoicing', 'reports'] as const;
/**
 * Matched to `IDS` by place, so a change in one list needs the same change in the other.
 */
const COUNTS = [125_000, 1, 642, 38, null];

const UPDATE: UpdateStatus = {
  state: 'available',
  appName: 'Orvane',
  platform: 'win',
  version: '1.4.2',
  progress: 0,
  failure: null,
  required: true,
};

/**
 * `state` belongs to the third step. `status` is spread before `firstSync` is set, so it can
 * change the other fields but not the steps.
 */
type CopyOptions = { state: FirstSyncStep['state']; busyMs?: number; isReturning?: boolean; status?: Partial<SyncStatus> };

/** The first sync of a new computer. Two steps are done, and the third one is in the given state. */
function firstCopy({ state, busyMs = 0, isReturning = false, status = {} }: CopyOptions): Scene {
  // A function, so that `busySince` is worked out again for each request: with `busyMs` 8000, the
  // third step has been busy for eight seconds at the time of each answer, however long the page
  // took to load. For 'busy', the states are done, done, busy, waiting, waiting, and the counts
  // are 125,000, 1, null, null, null. The `|| null` turns the false of an unfinished step into
  // null.
  const syncStatus = (): SyncStatus => ({
    ...STATUS,
    ...status,
    firstSync: {
      isReturning,
      steps: IDS.map((id, place) => ({
        id,
        state: place < 2 ? 'done' : place === 2 ? state : 'waiting',
        count: (place < 2 && COUNTS[place]) || null,
        busySince: place === 2 && state === 'busy' ? new Date(Date.now() - busyMs).toISOString() : null,
      })),
    },
  });
  // The required update is on offer in all of these scenes. Only `upgradeRequired` in the sync
  // status sets the held ones apart.
  return start(COMPUTER, { syncStatus, syncNow: undefined, updateStatus: UPDATE });
}

/**
 * Without `busyMs`, the third step has only just started at each answer.
 */
export const FirstCopy = firstCopy({ state: 'busy' });
export const FirstCopySlow = firstCopy({ state: 'busy', busyMs: 8000 });
export const FirstCopyStopped = firstCopy({ state: 'failed', status: { lastError: 'SERVER_ERROR' } });
export const FirstCopyOffline = firstCopy({ state: 'failed', status: { online: false, lastError: 'OFFLINE' } });
export const FirstCopyHeldForUpdate = firstCopy({ state: 'failed', status: { upgradeRequired: true } });

/** A computer that was set up before, but hasn't synced for months. */
const returning = ({ status, ...options }: CopyOptions) =>
  firstCopy({ ...options, isReturning: true, status: { lastSyncedAt: '2026-04-02T04:30:00.000Z', pending: 3, ...status } });
export const Returning = returning({ state: 'busy', busyMs: 8000 });
/**
 * This status is merged into the one from `returning`, so `pending: 3` and the old `lastSyncedAt`
 * stay next to the fields given here.
 */
export const ReturningOffline = returning({ state: 'failed', status: { online: false, lastError: 'OFFLINE' } });
export const ReturningBlocked = returning({ state: 'failed', status: { blocked: true, lastError: 'LAB_COMPUTER_BLOCKED' } });
export const ReturningHeldForUpdate = returning({ state: 'failed', status: { upgradeRequired: true } });

/**
 * `signIn` uses this unless a scene passes its own `updateStatus`.
 */
const NO_UPDATE: UpdateStatus = { ...UPDATE, state: 'none', version: null, required: false };

/** A computer that has been set up. `lockedUsers` are listed on its lock screen. */
const signIn = (lockedUsers: LockedUser[], answers: Answers = {}, computer = COMPUTER): Scene =>
  start(computer, {
    sessionState: { ...LOGGED_OUT, lockedUsers },
    updateStatus: NO_UPDATE,
    lock: undefined,
    login: { status: 'password-change-required' },
    ...answers,
  });

/** An example of a lab's logo, as used on its paper. */
const LOGO = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="320" height="110"><circle cx="55" cy="55" r="45" fill="#0a7d5a"/>' +
    '<text x="115" y="52" font-size="34" font-family="serif" fill="#222">Kayal</text>' +
    '<text x="116" y="80" font-size="18" font-family="serif" fill="#222">Diagnostics</text></svg>',
)}`;
/**
 * The computer name contains no spaces, which leaves the layout few places to break the line.
 */
const LONG_NAMES: ReadyStatus = {
  ...COMPUTER,
  labName: 'Thiruvananthapuramdistrict Cooperative Diagnostics and Research Laboratory, High Range Collection Centre',
  computerName: 'KAYAL-HIGHRANGE-COLLECTION-CENTRE-FRONT-DESK-02.lab.example',
};

/**
 * Also the user whom `atWork` logs in, so the lock screen lists the same person after a lock.
 */
const MEERA: LockedUser = { staffId: idOf(1), name: 'Meera Chirakkal', pinSet: true };
const SURESH: LockedUser = { staffId: idOf(2), name: 'Suresh Vettath', pinSet: false };
const LONG_NAME: LockedUser = { staffId: idOf(3), name: 'Dr Venkatanarasimharajuvaripeta Subrahmanyan', pinSet: true };

/**
 * With no locked users, the application starts logged out. `login` is then answered with
 * 'password-change-required', unless a scene replaces that answer.
 */
export const Login = signIn([]);
export const LoginOffline = signIn([], { syncStatus: OFFLINE });
/**
 * The logo is a data URL. Its SVG is encoded because a bare `#`, as in its colours, would start
 * the fragment of the URL.
 */
export const LoginWithLogo = signIn([], {}, { ...COMPUTER, logo: LOGO });
export const LoginLongNames = signIn([], { syncStatus: OFFLINE }, LONG_NAMES);
/**
 * Takes two answers: `upgradeRequired` marks the computer as held, and `updateStatus` replaces the
 * `NO_UPDATE` of `signIn`.
 */
export const LoginHeldForUpdate = signIn([], { syncStatus: { ...STATUS, upgradeRequired: true }, updateStatus: UPDATE });
export const LoginBlocked = signIn([], { syncStatus: { ...STATUS, blocked: true, lastError: 'LAB_COMPUTER_BLOCKED' } });
/**
 * Differs from the blocked scene above only in `lastError`, so the error code alone has to tell
 * the two apart.
 */
export const LoginRetired = signIn([], { syncStatus: { ...STATUS, blocked: true, lastError: 'LAB_COMPUTER_RETIRED' } });
export const Locked = signIn([MEERA]);
export const LockedWithoutPin = signIn([SURESH], {}, { ...COMPUTER, logo: LOGO });
export const LockedByMany = signIn([MEERA, SURESH, LONG_NAME], {}, LONG_NAMES);
export const LockedHeldForUpdate = signIn([LONG_NAME], {
  syncStatus: { ...STATUS, upgradeRequired: true },
  updateStatus: UPDATE,
});

/** A logged-in user, until they lock the computer or log out. Without permissions, the user has no pages. */
function atWork(answers: Answers = {}, permissions: Permission[] = [], labFeatures: string[] = []): Scene {
  const { staffId, name, pinSet } = MEERA;
  // The state at the start, and the one that unlocking goes back to.
  const state: SessionState = {
    ...LOGGED_OUT,
    status: 'active',
    user: { staffId, name, pinSet, permissions, offline: false },
    labFeatures,
  };
  // Stored in `sessionStorage`, because the real back end also remembers the session when the page reloads.
  const keep = (next: SessionState) => sessionStorage.setItem('made-up-session', JSON.stringify(next));
  // The list can stay empty, because the `sessionState` below replaces the one that `signIn`
  // builds from it.
  return signIn([], {
    // The stored state comes first, so a page that is reloaded after a lock stays locked. Until
    // something has been stored, each request gets the first state. The key is the same for all
    // scenes that use this answer in one tab.
    sessionState: () => JSON.parse(sessionStorage.getItem('made-up-session') ?? JSON.stringify(state)),
    lock: () => keep({ ...LOGGED_OUT, status: 'locked', lockedUsers: [MEERA] }),
    logout: () => keep(LOGGED_OUT),
    // Doesn't look at the PIN, and brings back the first state with its user and permissions.
    unlockWithPin: () => {
      keep(state);
      return state.user as SessionUser;
    },
    // Logs in a different user, who has no permissions. The lab features of the first state stay.
    login: () => {
      const user: SessionUser = { ...SURESH, permissions: [], offline: false };
      keep({ ...state, user });
      return { status: 'ok', user };
    },
    ...answers,
  });
}
export const AtWork = atWork();
/**
 * Replaces the stored session entirely, because `atWork` spreads `answers` last.
 */
export const SessionUnreadable = atWork({ sessionState: () => refuse('INTERNAL') });
/**
 * `keep` isn't called here, so the failed lock leaves the stored session as it was.
 */
export const AtWorkWithoutLock = atWork({
  lock: () => {
    throw new Error('INTERNAL');
  },
});
/**
 * The lists are empty, so this approver has no work waiting.
 */
export const ApproverAtWork = atWork(
  { approvalMode: 'automatic', workInvoiceList: dayPage([]), openWorkInvoices: [], worklist: [], flagRecords: {} },
  ['work-invoice-list.view', 'lab-test-results.approve'],
);
/**
 * `answers` comes after the fixed answers, which lets `BenchWithTexts` supply its own `test`.
 */
const benchAtWork = (answers: Answers = {}) =>
  atWork(
    {
      ...BOARD,
      approvalMode: 'automatic',
      myDay: { patientInvoicesMade: 0, stillOwed: { paise: 0, patientInvoices: 0 } },
      // The record is made from the id in the request, so it belongs to the test that was saved.
      save: labTestId => record(labTestId, `${labTestId} saved`),
      // Gives one record for each submitted test, in the same order.
      submit: tests => tests.map(({ labTestId }) => record(labTestId, `${labTestId} submitted`)),
      ...answers,
    },
    ['work-invoice-list.view', 'lab-test-results.enter'],
  );
export const BenchAtWork = benchAtWork();
/** The result of every test is a text. */
export const BenchWithTexts = benchAtWork({
  // Returns the same text test for every id, and copies the requested id into it so that the
  // answer matches the request.
  test: labTestId =>
    labTestView(11, copiedTest('HPE', 'Biopsy', [parameter('MICRO', 'Microscopy', { resultType: 'text' })]), { labTestId }),
});
export const CollectorAtWork = atWork({ ...BOARD, approvalMode: 'automatic', collect: [] }, [
  'work-invoice-list.view',
  'lab-test-samples.manage',
]);
export const CounterAtWork = atWork(
  {
    ...BOARD,
    invoicingSetup: COUNTER_SETUP,
    listPatients: findPatients,
    findItems,
    quotePatientInvoice: quote,
    listPatientInvoices: [],
    myDay: { patientInvoicesMade: 0, stillOwed: { paise: 0, patientInvoices: 0 } },
  },
  ['patient-invoices.manage', 'patients.read'],
);
/**
 * The listed invoice has 35,000 paise still to pay, which is 350 rupees.
 */
export const CashierAtWork = atWork(
  {
    ...BOARD,
    ...moneyAnswers(invoiceView()),
    invoicingSetup: COUNTER_SETUP,
    listPatientInvoices: [listedInvoice(2, { balanceDuePaise: 35_000 })],
    toCollect: { rows: [], total: 0 },
    myDay: { patientInvoicesMade: 0, stillOwed: { paise: 0, patientInvoices: 0 } },
  },
  ['patient-invoices.track', 'patient-payments.manage'],
);
/**
 * Passes a lab feature as the third argument, next to the permission. The other scenes leave that
 * list empty.
 */
export const DesignerAtWork = atWork(
  { ...letterheadServer(LETTERHEADS), getInvoicingSetup: INVOICING_SETUP, listCatalogTests: [], listEquipment: [] },
  ['lab-settings.manage'],
  ['letterhead-designer'],
);
export const DayBookAtWork = atWork(DAY_BOOK_ANSWERS, ['voucher-entries.manage']);
/**
 * Borrows the answers of an invoicing scene. `listFlags` stands after the spread, so the empty
 * list wins.
 */
export const DiscountsAtWork = atWork({ ...Three.answers, listFlags: [] }, [
  'patient-invoice-discounts.approve',
  'patients.write',
]);
