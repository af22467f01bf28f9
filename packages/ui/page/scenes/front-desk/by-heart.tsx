import { HandoverScreen } from '../../../src/front-desk/handover-screen.tsx';
import { createSearchMatcher } from '../../../src/front-desk/handover-views.ts';
import { InvoicesScreen } from '../../../src/front-desk/invoices-screen.tsx';
import { BOARD, HALF_PAST_NOON } from '../../made-up-board.ts';
import type { Answers } from '../../made-up-bridge.ts';
import { COUNTER_SETUP, findItems, quote } from '../../made-up-counter.ts';
import { invoice, invoiceView, payment, refund } from '../../made-up-invoice-view.ts';
import { dayPage, invoiceLine, lineTest, TODAY } from '../../made-up-invoices.ts';
import { idOf, listedPatient } from '../../made-up-lab.ts';
import { preparedReport } from '../../made-up-report.ts';
import type { Scene } from '../../scene.ts';

/**
 * The patients' names, their phones, and how much they have paid of ₹350. The first two patients share a phone, and so do the
 * next two. The last patient's report isn't ready, and the number of their invoice, 6, is also part of the first phone number.
 */
const PATIENTS = [
  ['Asha Pillai', '98460 12345', 100],
  ['Ravi Pillai', '98460 12345', 100],
  ['Devi Menon', '98470 54321', 500],
  ['Joseph Menon', '98470 54321', 500],
  ['Zara Varma', '94000 77777', 100],
  ['Thomas Kurian', '94000 88888', 500],
] as const;

/** A fake front desk that stores what is done there. The number of an invoice is also its id, and the id of its patient. */
function createFrontDesk(): Answers {
  const money = new Map(PATIENTS.map(([, , paid], index) => [String(index + 1), [payment(1, paid)]]));
  const handedOver = new Set<string>();
  const viewOf = (id: string) => invoiceView(invoice({ id, patientId: id }), money.get(id));
  function record(id: string, ...made: ReturnType<typeof payment>[]) {
    money.get(id)?.push(...made);
    return viewOf(id).state;
  }
  const read = () =>
    PATIENTS.map(([name, phone], index) => {
      const id = String(index + 1);
      const { patient } = invoiceLine(index + 1);
      return invoiceLine(index + 1, {
        patientInvoiceId: id,
        patient: { ...patient, id, name, phone, held: true },
        tests: [lineTest('CBC', index < 5 ? 'released' : 'collected')],
        balanceDuePaise: viewOf(id).state.balanceDuePaise,
        ...(handedOver.has(id) && { stage: 'handed-over' }),
      });
    });
  return {
    ...BOARD,
    workInvoiceList: (_, ids) => dayPage(read().filter(({ patientInvoiceId: id }) => !ids || ids.includes(id))),
    openWorkInvoices: [],
    findPatientInvoice: query =>
      read()
        .filter(createSearchMatcher(query))
        .map(({ patientInvoiceId }) => ({ patientInvoiceId, labBusinessDay: TODAY })),
    getPatientInvoice: viewOf,
    takePatientPayment: (id, mode, paise) => ({ patientPaymentId: id, state: record(id, payment(2, paise / 100, mode)) }),
    givePatientRefund: (id, _, paise, reason) => ({ patientRefundId: id, state: record(id, refund(3, paise / 100, reason)) }),
    prepareReport: id => preparedReport({ patientInvoiceId: id, dayNumber: `R1-00${id}` }),
    printReport: id => ({ outcome: 'opened', opened: { confirmId: id } }),
    confirmPrinted: ({ confirmId }) => void handedOver.add(confirmId),
    printPatientInvoice: { outcome: 'cancelled' },
    invoicingSetup: COUNTER_SETUP,
    listPatients: ({ search = '' }) =>
      read()
        .filter(createSearchMatcher(search))
        .map(({ patient: { id, name, phone } }) => listedPatient(0, name, { id, phone })),
    listPatientInvoices: [],
    findItems,
    quotePatientInvoice: quote,
    // The new invoice isn't added to the list. The patient's other invoice opens instead.
    placePatientInvoice: draft => ({ ...quote(draft), patientInvoiceId: draft.patientId, number: '', balanceDuePaise: 0 }),
  };
}

/** The getter creates a new front desk each time the scene is opened. */
const scene = (Screen: typeof InvoicesScreen | typeof HandoverScreen): Scene => ({
  whole: true,
  get answers() {
    return createFrontDesk();
  },
  shows: ({ api, shell }) => (
    <Screen api={api} shell={shell} staffId={idOf(2)} permissions={PERMISSIONS} now={HALF_PAST_NOON} documents={api} />
  ),
});

const PERMISSIONS = [
  'patient-invoices.manage',
  'patient-invoices.track',
  'patients.read',
  'patients.write',
  'patient-payments.manage',
  'patient-invoice-reports.print',
];

export const Invoices = scene(InvoicesScreen);
export const Reports = scene(HandoverScreen);
