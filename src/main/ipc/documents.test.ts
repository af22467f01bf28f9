// Tests how reports and invoices are printed, saved and sent, with real PDFs, and which handovers are recorded.
import type { TabularReport } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { DEMO_PASSWORD } from '../../../dev/lab-server/src/demo/index.ts';
import { drawnText } from '../pdf/drawn-text.fixture.ts';
import type { TestDesktop } from './test/desktop.ts';
import { IMAGE } from './test/working-day.ts';
import { openWorkingLab } from './test/working-lab.ts';

/**
 * Newest first: `openWorkingLab` hands over its cleanup functions through `unshift`, so walking
 * the list from the start closes things in the reverse of the order in which they were opened.
 */
const closing: (() => Promise<void> | void)[] = [];
/**
 * Shared by all tests in this file, so handovers, settings, the login and the chosen lab carry
 * over from one test to the next. A new test must compare with what was there before, or set up
 * its own starting point.
 */
let lab: Awaited<ReturnType<typeof openWorkingLab>>;
beforeAll(async () => {
  lab = await openWorkingLab(close => closing.unshift(close));
});
afterAll(async () => {
  // One at a time, so that each part has finished closing before the part opened before it is
  // closed.
  for (const close of closing) await close();
});

const PHONE = '919876543210';
const REASON = 'Pays tomorrow';
/**
 * With this answer the document opens in the PDF viewer instead. Nobody knows then whether it was
 * printed, so the user has to confirm it.
 */
const VIEWER = { print: 'not-shown' } as const;
const CANCELLED = { print: 'cancelled', saves: false } as const;
/**
 * Matches any string, because the real id is random.
 */
const confirmId = expect.any(String);

/** An invoice, and the ids of its released tests. */
type Ready = [patientInvoiceId: string, labTestIds: string[]];
/**
 * One row of the table below. `said` is compared with the window's response, `recorded` with the
 * handovers added at once, and `later` with those added after `went` has run. A row with `later`
 * therefore also needs a `give` that returns `went`.
 */
interface Way {
  /** How the print or save dialog ends, if it isn't successful. */
  desk?: Partial<Pick<TestDesktop, 'print' | 'saves'>>;
  /** Gives out the document. Returns the response to the window, and a function with which the user confirms it later. */
  give: (api: Bridge, ...ready: Ready) => Promise<{ said: unknown; went?: () => Promise<void> }>;
  said: unknown;
  /**
   * Null means that no new handover may appear before the confirmation.
   */
  recorded: object | null;
  /** The handover that is recorded only after the user's confirmation. */
  later?: object;
}

/**
 * Only these fields are compared, by `toMatchObject`, so ids and times can differ. A row spreads
 * this object first and can then replace a field, as the chat row does with `phone`.
 */
const report = { document: 'patient-invoice-report', tests: 1, goAheadReason: REASON, phone: null };
const invoice = { document: 'patient-invoice', tests: 0, goAheadReason: null, phone: null };
/**
 * `opened` is only there when the outcome is uncertain. After a successful or cancelled print
 * there is no id, so `went` would do nothing.
 */
const printReport: Way['give'] = async (api, ...ready) => {
  const said = await api.printReport(...ready, REASON);
  return { said, went: async () => said.opened && api.confirmPrinted(said.opened) };
};
/**
 * The response already holds the `confirmId`, so it is passed on whole. A chat has no certain
 * outcome, so confirming is needed each time.
 */
const sendReport: Way['give'] = async (api, id, tests) => {
  const said = await api.sendReport(id, tests, PHONE, REASON);
  return { said, went: () => api.confirmSent(said) };
};
const sendInvoice: Way['give'] = async (api, id) => {
  const said = await api.sendPatientInvoice(id, PHONE);
  return { said, went: () => api.confirmSent(said) };
};
/**
 * Joins the drawn pieces with spaces, so that a test can look for words that were drawn
 * separately, such as a lab's name followed by its address. The default lets a caller pass the
 * bytes of a document that may not exist.
 */
const wordsOf = (pdf: Uint8Array = new Uint8Array()) =>
  drawnText(pdf)
    .flat()
    .map(({ text }) => text)
    .join(' ');
const saveReport: Way['give'] = async (api, ...ready) => ({ said: await api.saveReport(...ready, REASON) });

// The rows run in order on the same invoice, so its list of handovers grows from row to row.
it.each<[string, Way]>([
  ['a printed report', { give: printReport, said: { outcome: 'printed' }, recorded: { ...report, how: 'printed' } }],
  ['a report whose print is cancelled', { desk: CANCELLED, give: printReport, said: { outcome: 'cancelled' }, recorded: null }],
  [
    'a report opened in the PDF viewer',
    {
      desk: VIEWER,
      give: printReport,
      said: { outcome: 'opened', opened: { confirmId } },
      recorded: null,
      later: { ...report, how: 'printed' },
    },
  ],
  [
    'a report whose print dialog does not tell whether it printed',
    {
      desk: { print: 'unclear' },
      give: printReport,
      said: { outcome: 'unclear', opened: { confirmId } },
      recorded: null,
      later: { ...report, how: 'printed' },
    },
  ],
  [
    'a copy for the lab itself',
    {
      desk: VIEWER,
      // The final `false` is the only difference from the viewer row above. The response then has
      // no `confirmId`, so there is nothing to confirm and no handover.
      give: async (api, ...ready) => ({ said: await api.printReport(...ready, REASON, false) }),
      said: { outcome: 'opened' },
      recorded: null,
    },
  ],
  ['a saved report', { give: saveReport, said: { saved: true }, recorded: { ...report, how: 'digital' } }],
  ['a report that is not saved after all', { desk: CANCELLED, give: saveReport, said: { saved: false }, recorded: null }],
  [
    'a report in a chat',
    {
      give: sendReport,
      said: { confirmId, phone: PHONE },
      recorded: null,
      later: { ...report, how: 'digital', phone: PHONE },
    },
  ],
  [
    'a report given by hand',
    {
      give: async (api, ...ready) => ({ said: await api.handOverReport(...ready, REASON) }),
      said: undefined,
      recorded: { ...report, how: 'printed' },
    },
  ],
  [
    'a printed invoice',
    {
      give: async (api, id) => ({ said: await api.printPatientInvoice(id) }),
      said: { outcome: 'printed' },
      recorded: { ...invoice, how: 'printed' },
    },
  ],
  [
    'a saved invoice',
    {
      // Saving counts as a digital handover just like a chat, but `phone` stays null.
      give: async (api, id) => ({ said: await api.savePatientInvoice(id) }),
      said: { saved: true },
      recorded: { ...invoice, how: 'digital' },
    },
  ],
  [
    'an invoice in a chat',
    {
      give: sendInvoice,
      said: { confirmId, phone: PHONE },
      recorded: null,
      later: { ...invoice, how: 'digital', phone: PHONE },
    },
  ],
])('%s has the right response and record', async (_, { desk, give, said, recorded, later }) => {
  const { api, day, desktop } = lab;
  const handovers = async () => (await api.getPatientInvoice(day.patientInvoiceId)).handovers;
  const before = await handovers();
  // Starts from a successful print and save, then applies the row's own answers. Without the
  // defaults, a cancelled dialog from one row would still be set in the next. `Object.assign`
  // ignores `desk` if it is undefined.
  Object.assign(desktop, { print: 'printed', saves: true }, desk);

  const given = await give(api, day.patientInvoiceId, [day.tests.printing.labTestId]);
  expect(given.said).toEqual(said);
  const atOnce = await handovers();
  // Drops the handovers of earlier rows: with 3 before and 4 now, `slice(3)` leaves the new one.
  // `toMatchObject` also compares the length of arrays, so `[]` proves that nothing was added.
  expect(atOnce.slice(before.length)).toMatchObject(recorded ? [recorded] : []);

  if (!later) return;
  // Taken just before confirming, so a handover stamped at the moment of confirmation would fail
  // the time check below.
  const confirmedAt = Date.now();
  await given.went?.();
  const confirmed = (await handovers()).slice(atOnce.length);
  expect(confirmed).toMatchObject([later]);
  // The results may have changed before the user confirmed, so the time when the document was made counts.
  expect(Date.parse(confirmed[0]?.occurredAt ?? '')).toBeLessThan(confirmedAt);
  // The first confirmation used up the id, so a second one must not record the same handover
  // again.
  await expect(given.went?.()).rejects.toThrow(/^NOTHING_TO_CONFIRM$/);
});

it('gives out nothing after the user was locked out, neither while a file is made nor while its dialog is open', async () => {
  const { api, day, desktop, login } = lab;
  const ready: Ready = [day.patientInvoiceId, [day.tests.printing.labTestId]];
  const handovers = async () => (await api.getPatientInvoice(day.patientInvoiceId)).handovers;
  const before = await handovers();
  // `undecided` keeps the save dialog open without an answer. The counter and both lists start
  // empty, so the check at the end sees only what this test caused.
  Object.assign(desktop, { print: 'printed', saves: 'undecided', asked: 0, given: [], links: [] });

  const open = api.saveReport(...ready, REASON);
  // Waits until the first save has reached its dialog. If the lock came earlier, the case of an
  // open dialog would not be tested.
  await expect.poll(() => desktop.asked).toBe(1);
  // Not awaited, because these documents must still be in the making when the lock comes.
  const beingMade = [api.saveReport(...ready, REASON), api.savePatientInvoice(day.patientInvoiceId)];
  const printing = api.printReport(...ready, REASON);
  // The expectation is attached before the lock, so that the rejection already has a handler when
  // it happens.
  const sending = expect(api.sendReport(...ready, PHONE, REASON)).rejects.toThrow(/^NOT_LOGGED_IN$/);
  await api.lock();
  // Saves and prints end as if the user had cancelled, while sending fails with an error.
  expect(await Promise.all([open, ...beingMade])).toEqual([{ saved: false }, { saved: false }, { saved: false }]);
  expect(await printing).toEqual({ outcome: 'cancelled' });
  await sending;
  // `asked` is still 1, so none of the other documents opened a dialog after the lock.
  expect(desktop).toMatchObject({ asked: 1, given: [], links: [] });

  // Handovers can only be read when logged in. The tests after this one need the login too.
  await login('anjali');
  expect(await handovers()).toEqual(before);
});

it('creates no file for a report that may not be given out', async () => {
  const { api, day, desktop } = lab;
  const { printing, entering } = day.tests;
  const before = desktop.given.length;
  const print = (labTestId: string, reason: string | null) => api.printReport(day.patientInvoiceId, [labTestId], reason);
  await expect(print(printing.labTestId, null)).rejects.toThrow(/^GO_AHEAD_REASON_REQUIRED$/);
  await expect(print(entering.labTestId, REASON)).rejects.toThrow(/^NOT_RELEASED$/);
  // A patient's id is well formed but belongs to no test, so the refusal is about the missing test
  // and not about an invalid request.
  await expect(print(day.patientId, REASON)).rejects.toThrow(/^TEST_NOT_FOUND$/);
  expect(desktop.given).toHaveLength(before);
});

it('names a file for the PDF viewer after its day and time, and a saved file after the patient and the version', async () => {
  const { api, day, desktop } = lab;
  const { patientInvoiceId, tests } = day;
  const { patientInvoice } = await api.getPatientInvoice(patientInvoiceId);
  const { labTestId, expectedLatestId } = tests.revising;
  const results = [{ code: 'FERR', value: '21', calculatedOverride: false, markOverride: null }];
  // Gives this test a second version, which the last file name below has to mention.
  await api.revise(labTestId, { expectedLatestId, results, remark: '', reason: REASON, secret: DEMO_PASSWORD });

  desktop.given.length = 0;
  Object.assign(desktop, { print: 'not-shown', saves: true });
  await api.printReport(patientInvoiceId, [tests.printing.labTestId], REASON);
  await api.saveReport(patientInvoiceId, [tests.printing.labTestId], REASON);
  // The revised test is listed twice, and the report must still be made and named as usual.
  await api.saveReport(patientInvoiceId, [tests.printing.labTestId, labTestId, labTestId], REASON);
  expect(desktop.given.map(({ name }) => name)).toEqual([
    expect.stringMatching(/^T1-001 report \d\d\.\d\d( \(\d+\))?\.pdf$/),
    `${patientInvoice.number} Ammini Kuttanad.pdf`,
    `${patientInvoice.number} version 2 Ammini Kuttanad.pdf`,
  ]);
  // Only the last document includes Ferritin, because it was chosen only there.
  expect(desktop.given.map(({ bytes }) => wordsOf(bytes).includes('Ferritin'))).toEqual([false, false, true]);
});

it('leaves the letterhead’s space empty if the paper already has a letterhead', async () => {
  const { api, day, desktop } = lab;
  const printed = async () => {
    await api.printPatientInvoice(day.patientInvoiceId);
    return wordsOf(desktop.given.at(-1)?.bytes);
  };
  // Proves that the letterhead is normally drawn, so that its absence further down means
  // something. The `s` flag lets `.*` run across line breaks.
  expect(await printed()).toMatch(/Kayal Diagnostics.*Ammini Kuttanad/s);
  await api.setLetterheadSpace('blank');
  const onOwnPaper = await printed();
  expect(onOwnPaper).toContain('Ammini Kuttanad');
  expect(onOwnPaper).not.toContain('Jetty Road');
});

describe('a statement made for another lab', () => {
  const statement: TabularReport = {
    title: 'Statement S-1',
    subtitle: 'Hill Clinic',
    generatedAt: '2026-12-01T04:00:00Z',
    generatedBy: '',
    letterhead: true,
    sections: [{ heading: null, columns: [{ label: 'Item', align: 'left', weight: 1 }], rows: [['Billed']], totals: null }],
  };
  const print = async () => {
    const { api, desktop } = lab;
    // Emptied first, so that a failed print can't return the document of an earlier one.
    desktop.given.length = 0;
    desktop.print = 'printed';
    await api.printTable(statement, null);
    return desktop.given.at(-1)?.bytes ?? new Uint8Array();
  };
  // Runs after the tests above, which still need the first lab. Any test added after this block
  // would run in the new lab.
  beforeAll(async () => {
    const { api } = lab;
    // The test before this block left the letterhead's space blank.
    await api.setLetterheadSpace('print');
    expect(wordsOf(await print())).toContain('Kayal Diagnostics');
    const { id } = await api.createLab('Periyar Diagnostics');
    await api.pickLab(id);
    const labDetails = {
      labName: 'Periyar Diagnostics',
      addressLines: ['Ferry Road'],
      phone: '',
      email: '',
      registrationNumber: '',
    };
    const show = { address: true, phone: true, email: true, registrationNumber: true };
    await api.saveSettings({
      offlineDays: 7,
      lockMinutes: 15,
      labDetails,
      letterheadOptions: { show, footerText: '' },
    });
  });

  it('is printed with that lab’s letterhead and its pictures', async () => {
    const words = wordsOf(await print());
    expect(words).toContain('Periyar Diagnostics Ferry Road');
    expect(words).not.toContain('Kayal');
    await lab.api.setLetterheadImage('header', IMAGE);
    const pdf = await print();
    // The header picture takes the place of the drawn name and address, so neither lab's name is
    // left as text.
    expect(wordsOf(pdf)).not.toMatch(/Kayal|Periyar/);
    // Latin-1 turns each byte into one character, so the binary PDF can be searched as text for
    // its image entry.
    expect(Buffer.from(pdf).toString('latin1')).toContain('/Subtype /Image');
  });

  it('isn’t printed if the letterhead or its pictures can’t be read, or after the login has ended', async () => {
    const { api, desktop, server } = lab;
    server.traffic.refuseNext('GET /report-setup/letterhead-pictures/:id', 503, null);
    await expect(print()).rejects.toThrow(/^SERVER_ERROR$/);
    server.company.sessions.endAll();
    await expect(print()).rejects.toThrow(/^NEEDS_ONLINE_LOGIN$/);
    // Asked a second time, because the refusal must last after the app has noticed that the login
    // ended.
    await expect(print()).rejects.toThrow(/^NEEDS_ONLINE_LOGIN$/);
    await expect(api.printSampleReport()).rejects.toThrow(/^NEEDS_ONLINE_LOGIN$/);
    expect(desktop.given).toEqual([]);
  });
});
