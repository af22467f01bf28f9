// A made-up invoice with its payments. Payments, refunds and cancellations change it as they do in the back end.
import type { PatientInvoiceView } from '@orvane/application';
import { patientInvoiceState } from '@orvane/domain';
import type { Answers } from './made-up-bridge.ts';
import { at } from './made-up-invoices.ts';
import { idOf } from './made-up-lab.ts';

/**
 * Builds one invoice, the money records that belong to it and the view that joins them, then
 * answers a scene's requests from that view. Items feed the invoice's totals, and invoice and
 * records together go through patientInvoiceState, so the state is derived rather than written by
 * hand. The builders take rupees and store paise. Once moneyAnswers holds a view, each recorded
 * payment, refund or cancellation rebuilds it with one more record, and later reads see the
 * result.
 */
type Invoice = PatientInvoiceView['patientInvoice'];
type Item = Invoice['items'][number];
type MoneyRecord = PatientInvoiceView['records'][number];

/**
 * These ids match the first two people in STAFF. They are also the keys of staffNames in the view,
 * so a record made by another id has no name there.
 */
const [MEERA, ASHA] = [idOf(1), idOf(2)];

/**
 * The offsets keep the id of the invoice's item (801 for number 1) apart from the id of what was
 * ordered (301). The price is converted once, so 350 rupees becomes 35,000 paise; a pricePaise in
 * change is already in paise and wins.
 */
export const item = (number: number, shortCode: string, name: string, rupees: number, change: Partial<Item> = {}): Item => ({
  id: idOf(800 + number),
  kind: 'test',
  itemId: idOf(300 + number),
  shortCode,
  name,
  pricePaise: rupees * 100,
  priority: 'routine',
  tags: [],
  sloMinutes: 240,
  ...change,
});

const CBC = item(1, 'CBC', 'Complete blood count', 350);

/** An invoice without tax. Its total is the price of its items minus the discount. */
export function invoice({ items = [CBC], discountPaise = 0, serviceChargePaise = 0, ...change }: Partial<Invoice> = {}): Invoice {
  const grossPaise = items.reduce((sum, { pricePaise }) => sum + pricePaise, 0);
  // With the default item, a discount of 5,000 and a service charge of 2,000, the total is 35,000
  // - 5,000 + 2,000 = 32,000. Fields in change are spread last and replace only themselves: a
  // grossPaise given there does not alter the total.
  return {
    id: idOf(900),
    labId: 'kayal',
    labComputerId: idOf(90),
    staffId: ASHA,
    number: 'R1-081126-1000-007',
    placedAt: at('10:00'),
    patientId: idOf(61),
    patientInvoiceChannelId: idOf(401),
    clientId: null,
    clientPays: false,
    patientInvoiceDoctorId: null,
    patientInvoiceDoctorName: null,
    tags: [],
    items,
    discount: null,
    discountStatus: 'none',
    serviceChargePaise,
    taxRateBp: 0,
    grossPaise,
    discountPaise,
    taxPaise: 0,
    totalPaise: grossPaise - discountPaise + serviceChargePaise,
    readyAt: at('14:00'),
    labBusinessDay: '2026-11-08',
    ...change,
  };
}

/**
 * Fields that all money records share. The number decides the record's id (951 for number 1), so
 * it must be unique within one invoice, across all record types.
 */
const made = (number: number, time: string) => ({
  id: idOf(950 + number),
  patientInvoiceId: idOf(900),
  staffId: ASHA,
  labComputerId: idOf(90),
  occurredAt: at(time),
  labBusinessDay: '2026-11-08',
});

export const payment = (number: number, rupees: number, modeCode = 'cash', time = '10:01'): MoneyRecord => ({
  ...made(number, time),
  type: 'PatientPaymentTaken',
  amountPaise: rupees * 100,
  modeCode,
});
/**
 * The amount is positive, as for a payment; only the type tells that money went out. The mode
 * comes last here, unlike in payment.
 */
export const refund = (number: number, rupees: number, reason: string, time = '11:30', modeCode = 'cash'): MoneyRecord => ({
  ...made(number, time),
  type: 'PatientRefundGiven',
  amountPaise: rupees * 100,
  modeCode,
  reason,
});
export const cancellation = (number: number, reason: string, time = '11:00'): MoneyRecord => ({
  ...made(number, time),
  type: 'PatientInvoiceCancelled',
  reason,
});
/**
 * The computer and the staff member must come after the spread, because they replace the values
 * from made: Meera decides, and no lab computer is involved.
 */
export const decision = (number: number, decided: 'approved' | 'refused', time = '10:30'): MoneyRecord => ({
  ...made(number, time),
  type: 'PatientInvoiceDiscountDecided',
  labComputerId: null,
  staffId: MEERA,
  decision: decided,
});

export function invoiceView(patientInvoice = invoice(), records: MoneyRecord[] = [], change: Partial<PatientInvoiceView> = {}) {
  // Without tax, the total before discount is just gross plus service charge. The invoice also
  // serves as its own totals, since it carries those fields itself. A state given in change
  // replaces the derived one.
  const { grossPaise, serviceChargePaise } = patientInvoice;
  const view: PatientInvoiceView = {
    patientInvoice,
    records,
    state: patientInvoiceState(
      { ...patientInvoice, totals: patientInvoice, withoutDiscountTotalPaise: grossPaise + serviceChargePaise },
      records,
    ),
    patient: { name: 'Asha Pillai', phone: '98470 12345' },
    staffNames: { [MEERA]: 'Meera Nair', [ASHA]: 'Asha Pillai' },
    orderAndHandoverIds: [],
    hasResults: false,
    handovers: [],
    ...change,
  };
  return view;
}

/** Responds to requests about the invoice. Payments and refunds recorded in the scene are included. */
export function moneyAnswers(first: PatientInvoiceView): Answers {
  let view = first;
  const add = (record: MoneyRecord) => {
    // A new view replaces the old one, so the object passed in is not altered. Only the patient is
    // carried over; the remaining fields take the defaults of invoiceView again.
    view = invoiceView(view.patientInvoice, [...view.records, record], { patient: view.patient });
    return view.state;
  };
  // Numbers continue from the count of records: after one record the next is 2, with id 952. Ids
  // stay unique as long as the starting records are numbered from 1 without gaps.
  const next = () => view.records.length + 1;
  return {
    getPatientInvoice: () => view,
    // The request gives paise but the builder expects rupees, so 35,000 is divided to 350 and
    // multiplied back. Noon places the record after the builders' default times.
    takePatientPayment: (_, modeCode, paise) => ({
      patientPaymentId: 'payment',
      state: add(payment(next(), paise / 100, modeCode, '12:00')),
    }),
    givePatientRefund: (_, modeCode, paise, reason) => ({
      patientRefundId: 'refund',
      state: add(refund(next(), paise / 100, reason, '12:00', modeCode)),
    }),
    cancelPatientInvoice: (_, reason) => ({ cancellationId: 'cancellation', state: add(cancellation(next(), reason, '12:00')) }),
    confirmSensitive: secret => secret === '1234',
  };
}
