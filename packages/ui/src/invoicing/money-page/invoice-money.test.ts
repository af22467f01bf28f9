/*
 * Checks the figures, actions, history lines and names that an invoice's money page shows.
 * Invoices and their records come from the made-up view helpers, pass through
 * `buildInvoiceMoneyView`, and are compared as short strings, so that a table row reads like the
 * screen. The helpers for payments and refunds take rupees, whereas fields whose names end in
 * `Paise` take paise. The expected texts are written out in full, so a change of wording or of
 * number format also fails here.
 */
import type { PatientInvoiceView } from '@orvane/application';
import { ALL_PERMISSIONS } from '@orvane/domain';
import { expect, test } from 'vitest';
import { cancellation, decision, invoice, invoiceView, item, payment, refund } from '../../../page/made-up-invoice-view.ts';
import { buildInvoiceMoneyView, moneyPowersOf, totalLines } from './invoice-money.ts';
import { doctorTitled, invoicePatientNameAndPhone } from './invoice-people.ts';
import { historyOf } from './money-history.ts';

const CLIENT = { id: 'kayal', name: 'Kayal Clinic' };
/**
 * The cast lets the client have just an id and a name. It also silences the compiler: if
 * `buildInvoiceMoneyView` starts to read another field of the setup, that field is undefined here
 * without a type error.
 */
const SETUP = { clients: [CLIENT] } as never;
/**
 * `PAYS` and `CANCELS` hold one permission each, so a row that uses them shows that taking
 * payments and cancelling are granted separately.
 */
const PAYS = moneyPowersOf(['patient-payments.manage']);
const CANCELS = moneyPowersOf(['patient-invoices.manage']);
const ALL = moneyPowersOf(ALL_PERMISSIONS);

const money = (view: PatientInvoiceView, powers = ALL) => buildInvoiceMoneyView(view, SETUP, powers);
/**
 * Keeps the order of the rows but drops `strong` and `warn`, so these tests don't cover how a row
 * is emphasised.
 */
const totals = (view: PatientInvoiceView) => totalLines(money(view)).map(({ label, value }) => `${label}: ${value}`);

/**
 * 1000 basis points are 10%. On the default invoice of ₹350 that is ₹35, which is the 3500 paise
 * set by hand in `asked`.
 */
const TENTH = { kind: 'percent', basisPoints: 1000, reasonCode: null, note: null } as const;
const FIFTY_OFF = { kind: 'amount', amountPaise: 5000, reasonCode: null, note: null } as const;
const asked = invoice({ discount: TENTH, discountStatus: 'pending', discountPaise: 3500 });

// In the refused row, ₹315 was paid while the discount still counted. The refusal raises the total
// to ₹350, so ₹35 is due, and the discount keeps its row at ₹0. A discount has a plain hyphen from
// `formatRupees`, but money due back to the patient has the true minus sign of
// `formatMinusRupees`. The two look alike and must not be swapped in the expected texts.
test.each<[string, PatientInvoiceView, string[]]>([
  ['paid in part', invoiceView(invoice(), [payment(1, 100)]), ['Total: ₹350', 'Paid: ₹100', 'Balance due: ₹250']],
  [
    'with a discount within the limit and a charge',
    invoiceView(invoice({ discount: FIFTY_OFF, discountStatus: 'applied', discountPaise: 5000, serviceChargePaise: 10_000 })),
    ['Discount (₹50): -₹50', 'Service charge: ₹100', 'Total: ₹400', 'Paid: ₹0', 'Balance due: ₹400'],
  ],
  [
    'whose discount waits',
    invoiceView(asked),
    ['Discount (10%, waiting for approval): -₹35', 'Total: ₹315', 'Paid: ₹0', 'Balance due (provisional): ₹315'],
  ],
  [
    'whose discount was approved',
    invoiceView(asked, [decision(1, 'approved')]),
    ['Discount (10%, approved): -₹35', 'Total: ₹315', 'Paid: ₹0', 'Balance due: ₹315'],
  ],
  [
    'whose discount was refused',
    invoiceView(asked, [payment(1, 315), decision(2, 'refused')]),
    ['Discount (10%, refused): ₹0', 'Total: ₹350', 'Paid: ₹315', 'Balance due: ₹35'],
  ],
  [
    'cancelled after a part was given back',
    invoiceView(invoice(), [payment(1, 350), cancellation(2, 'Left'), refund(3, 100, 'Part')]),
    ['Total: ₹350', 'Paid: ₹350', 'Refunded: ₹100', 'Balance due: −₹250'],
  ],
  ['cancelled unpaid', invoiceView(invoice(), [cancellation(1, 'Left')]), ['Total: ₹350', 'Paid: ₹0', 'Balance due: ₹0']],
  [
    'that a client pays',
    invoiceView(invoice({ clientPays: true, clientId: CLIENT.id })),
    ['Total: ₹350', 'Account: Kayal Clinic'],
  ],
  [
    'of a client dropped since',
    invoiceView(invoice({ clientPays: true, clientId: 'old' })),
    ['Total: ₹350', 'Account: the client'],
  ],
])('shows the right totals of an invoice %s', (_, view, lines) => {
  // The first line is the same for each row because they all keep the default tests of ₹350.
  // `toEqual` also fails on an extra line, which proves that a zero charge or tax gets no row.
  expect(totals(view)).toEqual(['Tests and packages: ₹350', ...lines]);
});

test('if the discount is refused, tax is calculated on all tests', () => {
  const taxed = invoice({
    items: [item(1, 'CBC', 'CBC', 1000)],
    discountPaise: 10_000,
    serviceChargePaise: 10_000,
    taxPaise: 4500,
  });
  // The view's total is replaced by hand with what is owed without the discount: ₹1,000 for the
  // test, ₹100 service charge and ₹50 tax make ₹1,150.
  const view = invoiceView(taxed, [decision(1, 'refused')]);
  // The tax was 5% of ₹900 with the discount, and is 5% of ₹1,000 without it.
  const refused = money({ ...view, state: { ...view.state, totalPaise: 115_000 } });
  // The first figure is the stored tax. The second is what remains of the total: 115,000 − 100,000
  // − 10,000 = 5,000 paise.
  expect([money(invoiceView(taxed)).taxPaise, refused.taxPaise]).toEqual([4500, 5000]);
});

// An invoice of ₹350 paid twice has ₹350 too much, so `refundFirst` joins `canRefund`. After a
// payment is fully refunded, `payable` stays off, because the patient doesn't owe refunded money
// again.
test.each<[string, PatientInvoiceView, typeof ALL, string]>([
  ['owing', invoiceView(), ALL, 'payable canCancel'],
  ['owing, for who may only look', invoiceView(), moneyPowersOf(['patient-invoices.track']), ''],
  ['paid in part', invoiceView(invoice(), [payment(1, 100)]), ALL, 'payable canRefund canCancel'],
  ['paid in part, for who takes payments', invoiceView(invoice(), [payment(1, 100)]), PAYS, 'payable canRefund'],
  ['paid twice, for who may only cancel', invoiceView(invoice(), [payment(1, 350), payment(2, 350)]), CANCELS, 'canCancel'],
  ['paid', invoiceView(invoice(), [payment(1, 350)]), ALL, 'canRefund canCancel'],
  ['paid twice', invoiceView(invoice(), [payment(1, 350), payment(2, 350)]), ALL, 'canRefund refundFirst canCancel'],
  ['paid and given back', invoiceView(invoice(), [payment(1, 350), refund(2, 350, 'Typed wrongly')]), ALL, 'canCancel'],
  ['cancelled with money paid', invoiceView(invoice(), [payment(1, 9), cancellation(2, 'Left')]), ALL, 'canRefund refundFirst'],
  ['that a client pays', invoiceView(invoice({ clientPays: true })), ALL, 'canCancel'],
])('offers the right actions for an invoice %s', (_, view, powers, offered) => {
  const steps = money(view, powers);
  const names = ['payable', 'canRefund', 'refundFirst', 'canCancel'] as const;
  // The names are joined in the order of `names`, so the expected strings must follow that order.
  // An empty string means that no action is offered.
  expect(names.filter(name => steps[name]).join(' ')).toBe(offered);
});

test('the history names hidden payment modes, and people who have left if they are still known', () => {
  // The `barter` mode isn't in the list below, so its code is shown as it is. The staff id `gone`
  // has no known name and gets the general text.
  const records = [payment(1, 100, 'card'), payment(2, 50, 'barter'), { ...refund(3, 50, 'Too much'), staffId: 'gone' }];
  const paymentModes = [
    { code: 'cash', name: 'Cash', hidden: false },
    { code: 'card', name: 'Card', hidden: true },
  ];
  // The time zone is passed in, so the expected times don't depend on the computer that runs the
  // test.
  const lines = historyOf(invoiceView(invoice(), records), { paymentModes }, 'Asia/Kolkata');
  expect(lines.map(({ when, what, by }) => `${when}: ${what} (${by})`)).toEqual([
    '8 Nov 2026, 10:00 am: Invoice made · ₹350 (Asha Pillai)',
    '8 Nov 2026, 10:01 am: Payment ₹100 · Card (Asha Pillai)',
    '8 Nov 2026, 10:01 am: Payment ₹50 · barter (Asha Pillai)',
    '8 Nov 2026, 11:30 am: Refund ₹50 · Cash · Too much (someone not on this computer)',
  ]);
});

// The title is recognised in any case and with a full stop, but only as a whole word. A name that
// merely begins with the same two letters still gets "Dr" in front.
test.each([
  ['Nila Karthikappally', 'Dr Nila Karthikappally'],
  ['Dr Nila', 'Dr Nila'],
  ['DR. Nila', 'DR. Nila'],
  ['dr.Nila', 'dr.Nila'],
  ['Drishya Menon', 'Dr Drishya Menon'],
])('the doctor stored as "%s" is shown as "%s"', (stored, shown) => {
  expect(doctorTitled(stored)).toBe(shown);
});

// A missing patient and a missing phone number are different cases: the first gives a general
// text, the second the name without the separator.
test.each([
  [null, 'A patient not on this computer'],
  [{ name: 'Asha', phone: null }, 'Asha'],
  [{ name: 'Asha', phone: '98470 12345' }, 'Asha · 98470 12345'],
])('the invoice of %o is for "%s"', (patient, who) => {
  expect(invoicePatientNameAndPhone({ patient })).toBe(who);
});
