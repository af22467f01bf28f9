// Tests requests that do more than pass on their payload.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DAY_MS } from '@orvane/domain';
import type { TableFile } from '@orvane/requests';
import { expect, it, onTestFinished, vi } from 'vitest';
import { demoId } from '../../../dev/lab-server/src/demo/index.ts';
import { createIpcHandlers } from './index.ts';
import { openBackEnd } from './test/back-end.ts';
import { createFakeDesktop } from './test/desktop.ts';
import { NEW_ID, SENT_TO_SERVER } from './test/sent-to-server.ts';
import { openWorkingLab } from './test/working-lab.ts';

/**
 * Opens an activated back end on a fake desktop, with the given user logged in. Each cleanup is
 * registered as soon as its part is open, so a failed activation or login still closes both.
 */
async function openAtWork(username: string) {
  const desktop = createFakeDesktop();
  onTestFinished(desktop.close);
  const backEnd = await openBackEnd(desktop.output);
  onTestFinished(backEnd.close);
  await backEnd.activate();
  await backEnd.login(username);
  return { ...backEnd, desktop };
}

it('sends the server the expected requests', async () => {
  const { api } = await openAtWork('anjali');
  // If a response was lost and the user changes the payment, they must learn that the first payment was already saved.
  const clientId = demoId('client', 'Vembanad Nursing Home');
  const payment = { id: demoId('payment', 'first'), modeCode: 'bank', paidOn: '2026-11-10', note: null };
  await api.recordClientPayment(clientId, { ...payment, amountPaise: 500_000 });
  // The id is the same but the amount is 400,000 paise instead of 500,000, so this can't pass as a
  // repeat of the first request. The promise is kept without `await` so that the next line can
  // check its rejection.
  const typedAnew = api.recordClientPayment(clientId, { ...payment, amountPaise: 400_000 });
  await expect(typedAnew).rejects.toThrow(/^PATIENT_PAYMENT_ID_TAKEN$/);

  const sent: [route: string, what: unknown][] = [];
  // Replaces `fetch` only after the login and both payments, so that none of their requests end up
  // in `sent`.
  const out = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, init) => {
    const { pathname, searchParams } = new URL(String(address));
    const query = searchParams.size > 0 && Object.fromEntries(searchParams);
    // Records the search parameters if there are any, otherwise the body. A request with neither
    // is recorded as null, which matches the default of `what` in the comparison below.
    sent.push([`${init?.method} ${pathname}`, query || JSON.parse(String(init?.body ?? null))]);
    // After a server error, a change of the lab would end the login.
    return new Response(null, { status: pathname === '/auth/lab' ? 403 : 503 });
  });
  onTestFinished(() => out.mockRestore());
  // The requests run one at a time, so they are recorded in the order of the table. Rejections are
  // ignored because the fake server answers with error statuses, and only what was sent matters.
  for (const [ask] of SENT_TO_SERVER) await ask(api).catch(() => undefined);

  // A route looks like `POST /path`, so the space in the filter limits it to paths that begin with
  // `/sync/`.
  const asked = JSON.stringify(sent.filter(([route]) => !route.includes(' /sync/')));
  // Matches version 7 UUIDs, recognised by the 7 that starts the third group. Ids created during
  // the run differ each time, so they are replaced by `NEW_ID` before the comparison.
  const newId = /[0-9a-f]{8}-[0-9a-f]{4}-7[0-9a-f]{3}-[0-9a-f]{4}-[0-9a-f]{12}/g;
  expect(JSON.parse(asked.replaceAll(newId, NEW_ID))).toEqual(SENT_TO_SERVER.map(([, route, what = null]) => [route, what]));
});

it('offers every payment mode for the office’s money, and at the counter only those accepted there', async () => {
  const { api, login } = await openAtWork('meera');
  const codes = (modes: { code: string }[] | undefined) => modes?.map(({ code }) => code);
  const atCounter = await api.invoicingSetup();
  // This user gets no office list at all, not an empty one. The next user gets the same counter
  // list and a separate office list that adds `bank` and `cheque`.
  expect([codes(atCounter?.paymentModes), atCounter?.officePaymentModes]).toEqual([['cash', 'upi', 'card'], undefined]);

  await login('suresh');
  const inOffice = await api.invoicingSetup();
  expect(codes(inOffice?.paymentModes)).toEqual(['cash', 'upi', 'card']);
  expect(codes(inOffice?.officePaymentModes)).toEqual(['cash', 'upi', 'card', 'bank', 'cheque']);
});

it('marks the tests that are done at an outlab', async () => {
  const { api } = await openAtWork('anjali');
  const tests = await api.listCatalogTests();
  const marksOf = (code: string) => tests.find(({ content }) => content.shortCode === code);
  expect(marksOf('VITD')).toMatchObject({ outsourced: true, defaultSourceName: 'Sahyadri Reference Laboratory' });
  expect(marksOf('FBS')).toMatchObject({ outsourced: false, defaultSourceName: 'Chemistry analyser' });
});

it('shows results, and accepts payments with an invoice, only with the right permission', async () => {
  const { api, day, login } = await openWorkingLab();
  // The role covers patients and invoices but names no permission for results or payments. Both
  // refusals below depend on that.
  const role = await api.saveStaffRole({
    name: 'Floor',
    permissions: ['patients.read', 'patient-invoices.track', 'patient-invoices.manage'],
  });
  await api.saveStaff({ id: demoId('staff', 'jomon'), staffRoleIds: [role.id] });
  await login('jomon');
  /**
   * The fields of the tests in each list. The lists are read a day later, so that today's invoices count as unfinished ones of an
   * earlier day.
   */
  const fieldsOf = async () => {
    // Registered before the clock moves, so that a list that fails to load can't leave the changed
    // date behind.
    onTestFinished(() => void vi.useRealTimers());
    // Fake timers aren't switched on, so this changes only the date and real timers keep running.
    vi.setSystemTime(Date.now() + DAY_MS);
    const lists = [
      (await api.workInvoiceList(day.today)).lines,
      await api.openWorkInvoices(),
      (await api.patientHistory(day.toCancelId)).earlier,
      (await api.patientRecord(day.patientId)).earlier,
    ];
    vi.useRealTimers();
    // A sync may have run a day ahead. Nobody can log in while the last sync lies in the future.
    await api.syncNow();
    // Collects the field names of a line's own tests and of the tests inside its items, without
    // duplicates. One extra field on a single test is therefore enough to change the result.
    return lists.map(lines => {
      const tests = lines.flatMap(({ tests, items }) => [tests, ...items.map(item => item.tests)].flat());
      return [...new Set(tests.flatMap(Object.keys))].sort();
    });
  };
  // Kept in alphabetical order, because `fieldsOf` sorts its names and `toEqual` compares arrays
  // in order.
  const CHIP = ['collectedAt', 'labTestId', 'sampleType', 'shortCode', 'slo', 'source', 'sources', 'stage'];
  expect(await fieldsOf()).toEqual(Array(4).fill(CHIP));
  await login('anjali');
  await api.reject(day.tests.rejecting.labTestId, 'Haemolysed: potassium 8.1');
  await login('jomon');
  // The user has to tell the patient that a new sample is needed, but must not see the result.
  const { lines } = await api.workInvoiceList(day.today);
  // Of `Haemolysed: potassium 8.1`, only the part before the colon arrives. Tests without a reason
  // add an empty array, which `flatMap` removes.
  expect(lines.flatMap(({ tests }) => tests.flatMap(({ rejectReason }) => rejectReason ?? []))).toEqual(['Haemolysed']);

  // 500 is the highest `limit` a request may ask for, so the count shows a new invoice only while
  // there are fewer than that.
  const placed = async () => (await api.listPatientInvoices({ limit: 500 })).length;
  const before = await placed();
  // The count before and after shows that the refusal saved no invoice. The same draft then
  // succeeds once its payments are removed.
  await expect(api.placePatientInvoice(day.draft)).rejects.toThrow(/^PATIENT_PAYMENTS_FORBIDDEN$/);
  expect(await placed()).toBe(before);
  await api.placePatientInvoice({ ...day.draft, patientPayments: [] });

  await login('meera');
  // `arrayContaining` allows further fields, so this requires the earlier fields and `results` but
  // doesn't fix the full list.
  expect(await fieldsOf()).toEqual(Array(4).fill(expect.arrayContaining([...CHIP, 'results'])));
});

it('saves tables under the typed name, and reads files that the user chooses', async () => {
  const { api, desktop } = await openAtWork('anjali');
  const table = (fileName: string, format: TableFile['format']): TableFile => ({
    fileName,
    format,
    columns: [
      { label: 'Code', align: 'left' },
      { label: 'Price', align: 'right' },
    ],
    rows: [['CBC', '350']],
  });
  await api.saveTableFile(table('Prices.CSV', 'csv'));
  await api.saveTableFile(table('Prices', 'xlsx'));
  await api.saveTableFile(table('Prices.csv', 'xlsx'));
  await api.saveTableFile(table('Prices\u0000\n (new)', 'csv'));
  // An extension is added unless the name already ends in the one for the chosen format, in upper
  // or lower case. `Prices.CSV` stays as it is, but `Prices.csv` saved as `xlsx` becomes
  // `Prices.csv.xlsx`. The control characters in the last name are gone.
  expect(desktop.given.map(({ name }) => name)).toEqual(['Prices.CSV', 'Prices.xlsx', 'Prices.csv.xlsx', 'Prices (new).csv']);

  // No file has been picked yet, and that gives null, not an error.
  expect(await api.openTableFile()).toBeNull();
  for (const name of ['Prices.CSV', 'Prices.xlsx']) {
    desktop.picked = join(desktop.documents, name);
    // Reads back two of the files saved above. The column labels return as the first row, and the
    // price is still the text `350` in both formats.
    expect(await api.openTableFile()).toEqual({ name, rows: [['Code', 'Price'], ...table('', 'csv').rows] });
  }
  desktop.picked = join(desktop.documents, 'Prices.txt');
  // The file is really written, so the refusal can't come from a missing file.
  writeFileSync(desktop.picked, 'CBC 350');
  await expect(api.openTableFile()).rejects.toThrow(/^NOT_A_TABLE_FILE$/);

  desktop.saves = false;
  expect(await api.saveTableFile(table('Prices', 'csv'))).toEqual({ saved: false });
});

it('a back end that couldn’t start only reports that', async () => {
  // Without a runtime there is no core to ask. `expect.fail` throws when an error is logged, so
  // the answers below have to come about without one.
  const handlers = createIpcHandlers({
    startup: { status: 'database-error', code: 'SQLITE_NOTADB' },
    runtime: null,
    log: { info() {}, warn() {}, error: expect.fail },
    about: { appVersion: '1.0.0', computerName: 'Counter' },
    documents: Promise.resolve(null),
    updates: null,
  });
  const ask = (channel: string, payload?: unknown) => handlers[channel]?.(payload);
  expect(await ask('computers:startup')).toEqual({ ok: true, data: { status: 'database-error', code: 'SQLITE_NOTADB' } });
  expect(await ask('access:sessionState')).toMatchObject({ ok: true, data: { status: 'logged-out', lockMinutes: 5 } });
  expect(await ask('sync:updateStatus')).toMatchObject({ ok: true, data: { state: 'none' } });
  expect(await ask('access:login', { username: 'anjali', password: 'guess' })).toEqual({ ok: false, code: 'NOT_READY' });
  // The payload is checked before the runtime. Without a password the answer is `INVALID_REQUEST`,
  // while the complete login above gets as far as `NOT_READY`.
  expect(await ask('access:login', { username: '' })).toEqual({ ok: false, code: 'INVALID_REQUEST' });
});
