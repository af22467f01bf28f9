/*
 * Checks how the counter form picks its channel and paying client, how it turns typed text into a
 * draft, and what a change of one field does to the others. The tests start from one empty form
 * and one form with a client, and run them through the change functions and draftOf against a
 * made-up setup. The forms can be shared because those functions return copies and leave their
 * input as it was.
 */
import type { PatientInvoiceDraft } from '@orvane/application';
import { expect, test } from 'vitest';
import { COUNTER_SETUP, SOLD } from '../../../page/made-up-counter.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { NO_CHANNEL } from '../invoicing-problems.ts';
import {
  type CounterForm,
  changeChannel,
  changeClient,
  channelOf,
  defaultPatientInvoiceChannel,
  draftOf,
  emptyOnceUnused,
  NOBODY,
  newForm,
  payingClient,
  switchPayerAndClearPayments,
} from './counter-form.ts';
import { addLine } from './counter-lines.ts';
import type { DiscountDraft } from './discount.ts';

const [HOME, WALK_IN, HOSPITALS] = [idOf(403), idOf(401), idOf(402)];
/**
 * The setup says that the first client pays for its invoices and the second doesn't. The tests of
 * who pays rely on this difference.
 */
const [PAYING, SENDING] = [idOf(411), idOf(412)];

const form = newForm(null);
/**
 * The channel has to be set first, since changeChannel clears the client.
 */
const atHospital = changeClient(changeChannel(form, HOSPITALS), PAYING);
/**
 * The note is a single space, which the draft must turn into null.
 */
const discount = (kind: DiscountDraft['kind'], value: string) => ({ kind, value, reasonCode: 'senior', note: ' ' });

test('a new invoice has the walk-in channel, or else the first channel that is not hidden', () => {
  expect(channelOf(form, COUNTER_SETUP)).toBe(WALK_IN);
  const named = (name: string) => ({
    ...COUNTER_SETUP,
    patientInvoiceChannels: COUNTER_SETUP.patientInvoiceChannels.map(channel => ({ ...channel, name })),
  });
  // All channels have the same name here, so only the built-in flag can single out the right one.
  // The capitals show that case doesn't matter.
  expect(defaultPatientInvoiceChannel(named('WALK-IN'))).toBe(WALK_IN);
  // No name matches now, so the first channel that is shown is taken.
  expect(defaultPatientInvoiceChannel(named('Desk'))).toBe(HOME);
  // The empty text is what draftOf treats as having no channel.
  expect(defaultPatientInvoiceChannel({ ...COUNTER_SETUP, patientInvoiceChannels: [] })).toBe('');
});

test('if all channels are hidden, the error message says who can change that', () => {
  const patientInvoiceChannels = COUNTER_SETUP.patientInvoiceChannels.map(channel => ({ ...channel, hidden: true }));
  expect(draftOf(form, { ...COUNTER_SETUP, patientInvoiceChannels })).toEqual({ problem: NO_CHANNEL });
});

// Each row gives a title, the typed fields and the part of the draft they must lead to. Amounts
// become whole units: 7.5 % is 750 basis points and ₹20.50 is 2050 paise. A typed service charge
// of 0 stays 0, while an empty one becomes null.
test.each<[string, Partial<CounterForm>, Partial<PatientInvoiceDraft>]>([
  [
    'nothing but a channel',
    {},
    {
      patientId: NOBODY,
      patientInvoiceChannelId: WALK_IN,
      clientId: null,
      clientPays: null,
      patientInvoiceDoctorId: null,
      patientInvoiceDoctorName: null,
      discount: null,
      serviceChargePaise: null,
      patientPayments: [],
    },
  ],
  [
    'a doctor of the list, in any case',
    { doctor: ' dr NILA karthikappally' },
    { patientInvoiceDoctorId: idOf(421), patientInvoiceDoctorName: null },
  ],
  [
    'a doctor whom the lab hides',
    { doctor: ' Dr Arun Mavelil ' },
    { patientInvoiceDoctorId: null, patientInvoiceDoctorName: 'Dr Arun Mavelil' },
  ],
  ['tags as they were ticked', { tags: [idOf(12), idOf(11)] }, { tags: ['Staff family', 'Home collection'] }],
  [
    'an urgent test',
    { lines: SOLD.slice(0, 1).map(item => ({ item, priority: 'stat' })) },
    { items: [{ kind: 'test', itemId: idOf(301), priority: 'stat', tags: [] }] },
  ],
  ['no service charge at all', { serviceCharge: ' 0 ' }, { serviceChargePaise: 0 }],
  [
    'a share off',
    { discount: discount('percent', '7.5 %') },
    { discount: { kind: 'percent', basisPoints: 750, reasonCode: 'senior', note: null } },
  ],
  [
    'an amount off',
    { discount: { ...discount('amount', '₹20.50'), reasonCode: '', note: ' Asked ' } },
    { discount: { kind: 'amount', amountPaise: 2050, reasonCode: null, note: 'Asked' } },
  ],
  ['a discount of nothing', { discount: discount('percent', '0%') }, { discount: null }],
])('in a new invoice, %s is sent correctly', (_, typed, sent) => {
  // toMatchObject compares only the fields that a row lists, so a row can leave out the rest of
  // the draft.
  expect(draftOf({ ...form, ...typed }, COUNTER_SETUP)).toMatchObject({ problem: null, draft: sent });
});

// The second row has two unreadable fields. The discount's message wins because draftOf reads the
// discount before the service charge.
test.each<[Partial<CounterForm>, string]>([
  [{ discount: discount('percent', '101') }, 'Enter the discount as a percent up to 100, such as 10.'],
  [{ discount: discount('amount', 'ten'), serviceCharge: 'x' }, 'Enter the discount in rupees, such as 20 or 20.50.'],
  [{ serviceCharge: '1.234' }, 'Enter the service charge in rupees, such as 100.'],
])('the input %o is refused with the right message', (typed, problem) => {
  expect(draftOf({ ...form, ...typed }, COUNTER_SETUP)).toEqual({ problem });
});

test('no discount applies while a client pays, and the typed one applies again if the patient pays', () => {
  // 'ten' can't be read as a percent, yet it causes no problem while the client pays, because
  // draftOf then reads NO_DISCOUNT in its place. After the switch the typed text is read again and
  // refused.
  const typed = { ...atHospital, discount: discount('percent', 'ten') };
  expect(draftOf(typed, COUNTER_SETUP)).toMatchObject({ draft: { clientId: PAYING, clientPays: true, discount: null } });
  expect(draftOf(switchPayerAndClearPayments(typed, COUNTER_SETUP), COUNTER_SETUP).problem).toContain('percent');
  const good = { ...atHospital, discount: discount('percent', '10') };
  // The client stays on the invoice as the sender even though the patient pays, and 10 % becomes
  // 1000 basis points.
  expect(draftOf(switchPayerAndClearPayments(good, COUNTER_SETUP), COUNTER_SETUP)).toMatchObject({
    draft: { clientId: PAYING, clientPays: false, discount: { basisPoints: 1000 } },
  });
});

test('the client decides who pays until the user changes it, and choosing a client resets that', () => {
  // In order: the client's own setting applies, the user's switch overrides it with false, and a
  // newly chosen client brings its own setting, which is not to pay.
  const names = [atHospital, switchPayerAndClearPayments(atHospital, COUNTER_SETUP), changeClient(atHospital, SENDING)].map(
    form => payingClient(form, COUNTER_SETUP)?.name ?? null,
  );
  expect(names).toEqual(['Vembanad Nursing Home', null, null]);
  const switched = switchPayerAndClearPayments(changeClient(atHospital, SENDING), COUNTER_SETUP);
  expect(payingClient(switched, COUNTER_SETUP)?.name).toBe('Kayal Mother and Child Clinic');
  // Choosing the same client again also sets clientPays back to null, so the user's switch is
  // lost.
  expect(payingClient(changeClient(switched, SENDING), COUNTER_SETUP)).toBeNull();
});

test('changing the channel clears the client and the service charge, and keeps the rest', () => {
  const [cbc] = SOLD;
  const typed: CounterForm = {
    ...atHospital,
    lines: cbc ? addLine([], cbc) : [],
    doctor: 'Dr Nila',
    tags: [idOf(11)],
    serviceCharge: '50',
    discount: discount('percent', '10'),
    payments: [{ modeCode: 'upi', amount: '100', amountEdited: true }],
  };
  // The typed payments must survive. clientPays isn't listed because it is already null in the
  // typed form.
  expect(changeChannel(typed, HOME)).toEqual({ ...typed, channelId: HOME, clientId: '', serviceCharge: '' });
});

test('the discount of a removed patient isn’t given to the next one, but one typed before the first patient stays', () => {
  const [cbc] = SOLD;
  const typed: CounterForm = { ...form, discount: discount('percent', '10'), lines: cbc ? addLine([], cbc) : [] };
  // No patient was ever chosen, so hadPatient is false and the form is kept although it has
  // neither patient nor tests.
  expect(emptyOnceUnused({ ...typed, lines: [] }).discount).toEqual(typed.discount);
  const patient: CounterForm['patient'] = {
    id: 'asha',
    name: 'Asha',
    phone: null,
    sex: 'female',
    age: { value: 71, unit: 'years' },
  };
  // The inner call records that there was a patient. The outer one then finds no patient but still
  // a test, so the form counts as used and the discount stays.
  const withoutPatient = emptyOnceUnused({ ...emptyOnceUnused({ ...typed, patient }), patient: null });
  expect(withoutPatient.discount).toEqual(typed.discount);
  // With the test gone too, the recorded hadPatient makes the whole form start afresh, including
  // hadPatient itself.
  expect(emptyOnceUnused({ ...withoutPatient, lines: [] })).toEqual(form);
});
