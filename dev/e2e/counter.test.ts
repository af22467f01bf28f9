// Tests the counter with the keyboard alone, and checks what is saved of each invoice.
import { beforeAll, expect, it } from 'vitest';
import { aPatient } from '../../packages/application/test/a-patient.ts';
import { type AtWork, answerLate, ask, everythingSent, lookUp, openAtWork } from './at-work.ts';
import { standInForOutside } from './outside.ts';

/**
 * The phone numbers are written in different ways on purpose: with a space, with a hyphen and with
 * a country code. The tests search by parts of them, and "9846055" must find "98460-55555".
 */
const KNOWN = [
  ['Asha Pillai', '98470 12345'],
  ['Devi Menon', '98460-55555'],
  ['Joseph Kurian', '+91 94470 33333'],
] as const;

const outside = standInForOutside();
/**
 * The tests share one counter and run in order. The invoice numbers run on from test to test, and
 * the drawer is compared with the cash of the earlier ones. An invoice added in between shifts the
 * numbers after it and may change the expected cash.
 */
let work: AtWork;
beforeAll(async () => {
  work = await openAtWork('meera', { env: outside.env });
  const { page } = work;
  for (const [name, phone] of KNOWN) {
    await ask(page, 'registerPatient', aPatient({ name, phone }));
  }
  await page.getByRole('combobox').waitFor();
  // `type` and `patientBox` are defined further down. That works because this callback runs after
  // the whole module has been loaded.
  await type('[Control+K]invoices[Enter]');
  await patientBox().waitFor();
});

const patientBox = () => work.page.getByRole('searchbox', { name: 'Find or add a patient' });

/** Types text, and presses the keys in brackets, as often as a number says: "cbc[Enter][Tab 3]". */
async function type(keys: string) {
  // The capturing group keeps the keys in the result of the split: "cbc[Enter][Tab 3]" gives
  // "cbc", "[Enter]", "", "[Tab 3]" and "". Typing an empty part does nothing.
  for (const part of keys.split(/(\[[^\]]+\])/)) {
    // A part without brackets has no match, so `key` is undefined and the part is typed as text.
    // "[Shift+Tab 7]" gives the key "Shift+Tab" and "7", and without a number the key is pressed
    // once.
    const [, key, times = 1] = /^\[(\S+)(?: (\d+))?\]$/.exec(part) ?? [];
    if (!key) await work.page.keyboard.type(part);
    for (let press = 0; key && press < Number(times); press++) await work.page.keyboard.press(key);
  }
}

/** Reads an invoice from the database, once the server has received all of it. */
async function readSent(patientInvoiceId: string) {
  const { page, server } = work;
  const { patientInvoice, records, patient, state } = await ask(page, 'getPatientInvoice', patientInvoiceId);
  await ask(page, 'syncNow');
  await everythingSent(page);

  // The server keeps these five values beside the payload, some under other names: `staffId` is
  // the event's `actorId` and `placedAt` its `occurredAt`. What remains must equal the payload.
  const { id, labId, labComputerId, staffId, placedAt, ...issued } = patientInvoice;
  const payments = records.map(record => ({
    type: record.type,
    ...('modeCode' in record && { modeCode: record.modeCode, amountPaise: record.amountPaise }),
  }));
  // Some events belong to the invoice itself, and others only mention it in their payload. Both
  // kinds are needed to see the whole course of an invoice.
  const sent = server.lab.log.entries.filter(
    ({ aggregateId, payload }) => aggregateId === id || (payload as { patientInvoiceId?: string }).patientInvoiceId === id,
  );
  // The array must match in length and order, so an event that was sent twice, too early or
  // without a record on the counter fails here.
  expect(sent).toMatchObject([
    { type: 'PatientInvoiceIssued', labId, labComputerId, actorId: staffId, occurredAt: placedAt, payload: issued },
    { type: 'PatientOrderOpened' },
    ...payments.map(({ type, ...payload }) => ({ type, payload })),
  ]);
  return {
    ...issued,
    patient: patient?.name,
    codes: issued.items.map(({ shortCode }) => shortCode).join(' '),
    balanceDuePaise: state.balanceDuePaise,
    paid: payments.map(({ modeCode, amountPaise = 0 }) => `${modeCode} ${amountPaise / 100}`),
  };
}

/**
 * Returns the ids with the newest invoice first.
 */
const newest = async (count: number) =>
  (await ask(work.page, 'listPatientInvoices', { limit: count })).map(({ patientInvoice }) => patientInvoice.id);

/** Saves the open invoice, and waits until it is shown with its number. */
async function save(dayNumber: string) {
  await type('[Control+Enter]');
  // Without this wait, the newest invoice could still be the one before. The number given by the
  // test also checks that no number was skipped or used twice.
  await work.page.getByRole('region', { name: 'Detail' }).getByText(dayNumber).first().waitFor();
  const [id = ''] = await newest(1);
  return readSent(id);
}

it('bills a known patient for three tests, paid in cash', async () => {
  // No payment is typed here. The whole total of 350 + 250 + 500 rupees is expected to be saved as
  // cash.
  await type('98470 123[Enter]cbc[Enter]tsh[Enter]lipid[Enter]');
  const saved = await save('E-001');
  expect(saved).toMatchObject({ patient: 'Asha Pillai', codes: 'CBC TSH LIPID', totalPaise: 110_000, paid: ['cash 1100'] });
});

it('registers a new patient, and bills a package with a discount, paid in two ways', async () => {
  await type('[Control+N]Ravi Menon');
  await work.page.getByText('No patient matches “Ravi Menon”.').waitFor();
  // After the age, the focus goes back one field, where the arrow key selects "male". The heading
  // below confirms both.
  await type('[Enter]45[Shift+Tab][ArrowRight][Enter]');
  await work.page.getByRole('heading', { name: 'Ravi Menon · 45 years male' }).waitFor();
  await type('basic[Enter][Alt+D]5[Enter]');
  // On a busy computer, the package may be added late. Until then, Tab would lead past the missing fields to the button "Lock".
  await work.page.getByRole('group', { name: 'Payment' }).waitFor();
  // The focus moves past the item, the discount, the service charge, the payment modes and the amount.
  await type('[Tab 6][Enter]200[Enter]');
  // The discount is rounded to whole rupees: 5% of ₹649 is ₹32.45, saved as 3200 paise. That
  // leaves ₹617, of which 200 are paid in cash and the remaining 417 by the second mode.
  expect(await save('E-002')).toMatchObject({
    patient: 'Ravi Menon',
    codes: 'BASIC',
    grossPaise: 64_900,
    discountPaise: 3200,
    discountStatus: 'applied',
    paid: ['cash 200', 'upi 417'],
  });
});

it('bills the client instead of the patient if the client pays', async () => {
  await type('[Control+N]9846055[Enter]cbc[Enter]rft[Enter]');
  await work.page.getByLabel('Client', { exact: true }).waitFor();
  // The focus moves back over the tags and the doctor to the client and the channel.
  await type('[Shift+Tab 7]Hosp[Tab]Vemb');
  await work.page.getByText('This invoice goes on Vembanad Nursing Home’s account.').waitFor();
  const saved = await save('E-003');
  // Nothing is due from the patient and no payment is recorded, although the total isn't zero.
  expect(saved).toMatchObject({ patient: 'Devi Menon', clientPays: true, totalPaise: 62_000, balanceDuePaise: 0, paid: [] });
});

it('saves a discount above the limit of the user, which then waits for approval', async () => {
  await type('[Control+N]Joseph[Enter]lft[Enter][Alt+D]20[Enter]');
  await work.page.getByText('Waiting for approval: the discount is above your limit of 10%.').waitFor();
  // The pending approval doesn't hold the invoice back: it gets its number, and its total is taken
  // in cash.
  expect(await save('E-004')).toMatchObject({ discountStatus: 'pending', totalPaise: 48_000, paid: ['cash 480'] });
});

it('keeps three unsaved invoices apart', async () => {
  const { page } = work;
  // The name contains the number of tests, so waiting for a row also waits until the last test has
  // been added to that invoice.
  const row = (name: string) => page.getByRole('list', { name: 'Invoices' }).getByRole('button', { name, exact: true });
  await type('[Control+N]asha[Enter]tsh[Enter]');
  // Somebody asks on the phone what two tests would cost, so a second invoice is begun.
  await type('[Control+N][Tab 2]vitd[Enter]b12[Enter]');
  await type('[Control+N]devi[Enter]cbc[Enter][Alt+D]5[Enter]');
  await row('Devi Menon · 1 test').waitFor();
  // The selection moves up from the newest invoice to the first one, which is then opened.
  await type('[Escape][ArrowUp 2][Enter]lipid[Enter]');
  await row('Asha Pillai · 2 tests').waitFor();
  // The 5% was typed into another open invoice, so a discount here would mean that the two were
  // mixed up.
  expect(await save('E-005')).toMatchObject({ patient: 'Asha Pillai', codes: 'TSH LIPID', discount: null, paid: ['cash 750'] });

  await row('New patient · 2 tests').click();
  await type('joseph[Enter]');
  expect(await save('E-006')).toMatchObject({ patient: 'Joseph Kurian', codes: 'VITD B12', discount: null, paid: ['cash 2100'] });
  await row('Devi Menon · 1 test').click();
  // 5% of ₹350 is ₹17.50, which is rounded up to ₹18 and leaves ₹332.
  expect(await save('E-007')).toMatchObject({ patient: 'Devi Menon', codes: 'CBC', totalPaise: 33_200, paid: ['cash 332'] });
});

it('accepts keys for the next invoice while the last one is still being saved', async () => {
  // The keys are sent without a wait in between, so the second invoice is begun before the first
  // is known to be saved. The first becomes E-008, and `save` below then saves the second.
  await type('[Control+N]asha[Enter]cbc[Enter][Control+Enter][Control+N]devi[Enter]tsh[Enter]');
  await save('E-009');
  const [last = '', before = ''] = await newest(2);
  expect(await readSent(before)).toMatchObject({ patient: 'Asha Pillai', codes: 'CBC', paid: ['cash 350'] });
  expect(await readSent(last)).toMatchObject({ patient: 'Devi Menon', codes: 'TSH', paid: ['cash 250'] });
});

it('leads from an empty counter to a printed invoice', async () => {
  const { page } = work;
  await type('[Control+N]98470 123[Enter]hb[Enter][Control+P]');
  await page.getByText('Did it print?').waitFor();
  await type('y');
  const [id = ''] = await newest(1);
  // The answer "y" is recorded after the key press, so the handover is polled. This invoice takes
  // the number E-010.
  await expect
    .poll(async () => (await ask(page, 'getPatientInvoice', id)).handovers)
    .toMatchObject([{ document: 'patient-invoice', how: 'printed' }]);
});

it('expects the cash that was taken to be in the drawer', async () => {
  // The cash of the invoices so far, in their order. The 417 paid by UPI and the invoice on the
  // client's account are left out, because neither put cash into the drawer.
  const cash = 1100 + 200 + 480 + 750 + 2100 + 332 + 350 + 250 + 80;
  expect(await ask(work.page, 'drawer')).toMatchObject({ expectedPaise: cash * 100 });
});

it('reads the typed birthday of a new patient with the day first, whatever the language of the browser', async () => {
  await type('[Control+n]98950 11223[Enter]');
  const birthday = work.page.getByLabel('Date of birth');
  // The first digit is pressed on the field itself, which gives it the focus for the remaining
  // digits. 05111958 must become 5 November; with the month first it would be 11 May.
  await birthday.press('0');
  await type('5111958');
  expect(await birthday.inputValue()).toBe('1958-11-05');
  await type('[Escape]');
});

it('takes no payment for a price that changed since the patient was told it', async () => {
  const { page, server } = work;
  const { tests } = server.lab.setup;
  await type('[Control+N]asha[Enter]tsh[Enter]');
  const amount = page.getByLabel('Amount received');
  // Makes sure that the old price is on the screen before the server changes it.
  await expect.poll(() => amount.inputValue()).toBe('250');
  server.lab.set(
    'tests',
    tests.map(test => (test.content.shortCode === 'TSH' ? { ...test, pricePaise: 30_000 } : test)),
  );
  await ask(page, 'syncNow');
  // This attempt must be refused, and the amount then follows the new price. The second attempt
  // gets E-011, so the refused one has used up no number.
  await type('[Control+Enter]');
  await page.getByText('A price has changed. Check the new total, then save again.').waitFor();
  expect(await amount.inputValue()).toBe('300');
  await lookUp(page);
  expect(await save('E-011')).toMatchObject({ totalPaise: 30_000, balanceDuePaise: 0, paid: ['cash 300'] });
});

it('saves an invoice whose maker locks the computer while the patient and the test are still being looked up', async () => {
  const { page, server } = work;
  // Counts in the server's log, so the check doesn't need the window, which is locked by then.
  const countSent = () => server.lab.log.entries.filter(({ type }) => type === 'PatientInvoiceIssued').length;
  const before = countSent();
  await type('[Control+N]');
  // The answers are delayed from here on, so that the lock comes while the lookups are still
  // running. The keys for saving have been pressed by then, and the invoice must still reach the
  // server, exactly once.
  await answerLate(page, 300);
  await type('devi[Enter]cbc[Enter][Control+Enter][Control+L]');
  await page.getByRole('heading', { name: 'Locked' }).waitFor();
  await expect.poll(countSent).toBe(before + 1);
});
