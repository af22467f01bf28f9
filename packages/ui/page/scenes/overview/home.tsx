// The Home page for users with different jobs, on a busy morning and on a quiet day.
import type { SalesSummary } from '@orvane/contracts';
import { ALL_PERMISSIONS, type Permission } from '@orvane/domain';
import { HomeScreen } from '../../../src/overview/home-screen.tsx';
import type { Answers } from '../../made-up-bridge.ts';
import { dayPage, invoiceLine, lineTest } from '../../made-up-invoices.ts';
import { INVOICING_SETUP, idOf, SETTINGS, STAFF } from '../../made-up-lab.ts';
import { discountRequest } from '../../made-up-money.ts';
import { REPORT_SETUP } from '../../made-up-report.ts';
import { worklistTest } from '../../made-up-worklist.ts';
import type { Scene } from '../../scene.ts';

/**
 * The screen's user. The worklist in `BUSY` has one sent-back test claimed by this id and one
 * claimed by `COLLEAGUE`, so the two cases can be told apart.
 */
const ME = idOf(1);
const COLLEAGUE = { staffId: idOf(3), name: 'Ravi Menon' };
/**
 * 06:30 UTC is 12:00 in India, on the same day as the cash mismatch in `BUSY`. Each call makes a
 * new `Date`, so a caller that changes one does not affect the next.
 */
const NOON = () => new Date('2026-11-08T06:30:00Z');

/**
 * Works backwards from the net amount. Gross is net plus cancellations, because discount and tax
 * are zero. Cash takes half of the net, UPI a quarter, and the last quarter is outstanding:
 * 129,000 gives 64,500 + 32,250 + 32,250. Use net amounts divisible by four to keep whole paise.
 */
const sales = (netPaise: number, invoices: number, { cancellationsPaise = 0, refundedPaise = 0 } = {}): SalesSummary => {
  const figures = {
    grossPaise: netPaise + cancellationsPaise,
    discountPaise: 0,
    cancellationsPaise,
    netPaise,
    serviceChargePaise: 0,
    taxPaise: 0,
    collectedByMode: { cash: netPaise / 2, upi: netPaise / 4 },
    refundedPaise,
    outstandingPaise: netPaise / 4,
  };
  const patientInvoiceIds = Array.from({ length: invoices }, (_, index) => idOf(index));
  // The only group and the total share one `figures` object, so they cannot disagree.
  return { groups: [{ key: '', label: '', figures, patientInvoiceIds }], total: figures };
};

/**
 * `late` and `breaches` are independent: `BUSY` has one late test but two breaches. The breaches
 * differ only in their test id.
 */
const turnaroundOf = (withinTarget: number, late: number, breaches: number) => ({
  byTest: [],
  byDepartment: [{ name: 'Haematology', withinTarget, late, open: 0, noTarget: 0, medianMinutes: null, slowestMinutes: null }],
  sloBreaches: Array.from({ length: breaches }, (_, index) => ({
    labTestId: idOf(index),
    testName: 'CBC',
    minutesLate: 12,
    reasons: [],
  })),
});

/**
 * With a net of 129,000 these cancellations raise the gross to 172,000. The refund is reported
 * separately and changes neither amount.
 */
const CANCELLATION = { cancellationsPaise: 43_000, refundedPaise: 18_000 };

/** A lab that has just started its setup. `dismissed` says whether the checklist was hidden. */
const setup = (dismissed: boolean): Answers => ({
  getSettings: { ...SETTINGS, readiness: { done: [], dismissed } },
  listPatientInvoiceReportSignatories: [],
  getReportSetup: REPORT_SETUP,
  getInvoicingSetup: INVOICING_SETUP,
  listCatalogTests: [],
  listEquipment: [],
  listStaff: STAFF.map(person => ({ ...person, staffRoleIds: [idOf(30)] })),
  listLabComputers: { labComputers: [], ownLabComputerId: idOf(21) },
});

/**
 * One test is released and the other is not. `BUSY` puts this same object in today's list and in
 * the open list, so both entries agree on id and contents.
 */
const PARTLY_READY = invoiceLine(3, { tests: [lineTest('CBC', 'released'), lineTest('TSH', 'submitted')] });

/**
 * Each kind of work on the Home page has at least one entry here, and today's list also holds a
 * cancelled and a handed-over invoice that look finished. Totals are written by hand and must be
 * kept in step: cash 1,120,000 + UPI 95,000 = 1,215,000 collected, and the cash count is 25,000
 * short. Sales depend on the day number in `from`: the 8th gives 8 * 480,000 + 35,000 = 3,875,000,
 * while the 5th gives -35,000.
 */
const BUSY: Answers = {
  ...setup(false),
  workInvoiceList: dayPage([
    invoiceLine(1, { stage: 'ready' }),
    invoiceLine(2, { tests: [lineTest('CBC', 'submitted')] }),
    PARTLY_READY,
    invoiceLine(4, { stage: 'ready', cancelled: true }),
    invoiceLine(5, { stage: 'handed-over' }),
  ]),
  // The first invoice is also in today's list.
  openWorkInvoices: [PARTLY_READY, invoiceLine(90, { stage: 'partly-handed-over', tests: [lineTest('TSH', 'submitted')] })],
  listDiscountRequests: [discountRequest(1), discountRequest(2)],
  cashMismatches: [
    {
      id: idOf(20),
      at: '2026-11-08T04:30:00.000Z',
      labComputerInvoiceCode: 'R1',
      countedPaise: 475_000,
      expectedPaise: 500_000,
      reason: null,
      countedBy: 'Asha Pillai',
      checkedBy: null,
    },
  ],
  pendingCatalogTestUpdateReviewCount: 12,
  toCollect: { rows: [], total: 3 },
  worklist: [
    worklistTest(2, 'Haematology', { slo: { status: 'breached', minutesLeft: -25 } }),
    worklistTest(3, 'Haematology', {
      stage: 'in-progress',
      claimedBy: { staffId: ME, name: 'Meera Nair' },
      sentBackNote: 'Repeat it',
    }),
    worklistTest(4, 'Haematology', { claimedBy: COLLEAGUE, sentBackNote: 'Check the unit' }),
    worklistTest(5, 'Haematology', { stage: 'submitted', slo: { status: 'breached', minutesLeft: -5 } }),
  ],
  myDay: {
    patientInvoicesMade: 14,
    stillOwed: { paise: 124_950, patientInvoices: 1 },
    collected: { paise: 1_215_000, byMode: { cash: 1_120_000, upi: 95_000, card: 0 } },
    reportsHandedOver: 9,
    resultsEntered: 31,
  },
  // Sales increase every day, except for one day with more cancellations than sales.
  salesSummary: ({ from }) => sales(from === '2026-11-05' ? -35_000 : Number(from.slice(8)) * 480_000 + 35_000, 14),
  turnaround: turnaroundOf(3, 1, 2),
};

/**
 * Has the same keys as `BUSY`, each with an empty list or zeros, and hides the setup checklist. A
 * key added to `BUSY` needs its quiet counterpart here.
 */
const NOTHING: Answers = {
  ...setup(true),
  workInvoiceList: dayPage([]),
  openWorkInvoices: [],
  listDiscountRequests: [],
  cashMismatches: [],
  pendingCatalogTestUpdateReviewCount: 0,
  toCollect: { rows: [], total: 0 },
  worklist: [],
  myDay: {
    patientInvoicesMade: 0,
    stillOwed: { paise: 0, patientInvoices: 0 },
    collected: { paise: 0, byMode: {} },
    reportsHandedOver: 0,
    resultsEntered: 0,
  },
  // Still returns one group and a total, with every amount zero and no invoice ids, rather than an
  // empty list of groups.
  salesSummary: () => sales(0, 0),
  turnaround: turnaroundOf(0, 0, 0),
};

const FRONT_DESK: Permission[] = [
  'patients.read',
  'patients.write',
  'patient-invoices.manage',
  'patient-payments.manage',
  'patient-invoice-reports.print',
];

type HomeOf = { permissions: readonly Permission[]; answers?: Answers; offline?: boolean };

/**
 * Scenes differ only in permissions, answers and the offline flag. `offline` only sets a prop: the
 * made-up answers remain available, so what is hidden or shown offline is up to the screen.
 */
const home = ({ permissions, answers = BUSY, offline = false }: HomeOf): Scene => ({
  whole: true,
  answers,
  shows: ({ api, shell }) => (
    <HomeScreen
      api={api}
      shell={shell}
      permissions={permissions}
      staffId={ME}
      manualRelease
      loggedInOffline={offline}
      now={NOON}
    />
  ),
});

export const Manager = home({ permissions: ALL_PERMISSIONS });
/**
 * This `salesSummary` ignores `from`, so every day that is asked for has the same net of 129,000
 * from five invoices.
 */
export const ManagerAfterACancellation = home({
  permissions: ALL_PERMISSIONS,
  answers: { ...BUSY, salesSummary: () => sales(129_000, 5, CANCELLATION) },
});
export const ManagerOnAQuietDay = home({ permissions: ALL_PERMISSIONS, answers: NOTHING });
export const ManagerOffline = home({ permissions: ALL_PERMISSIONS, offline: true });
export const FrontDesk = home({ permissions: FRONT_DESK });
export const FrontDeskOnAQuietDay = home({ permissions: FRONT_DESK, answers: NOTHING });
export const Bench = home({ permissions: ['work-invoice-list.view', 'lab-test-results.enter'] });
/** A user whose tasks all come from the server, after an offline login. */
export const DiscountsOffline = home({ permissions: ['patient-invoice-discounts.approve'], offline: true });
