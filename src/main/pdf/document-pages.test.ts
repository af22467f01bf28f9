/*
 * Exercises the page builders on one settled invoice and the demo lab's setup, and checks mostly
 * the words in the laid-out boxes, not their positions. `report` and `document` supply the
 * records, `inputs` supplies the setup, clock and font measures, and `textsOf` or `wordsOf` pulls
 * the text back out of the pages. The fixtures are shared by all tests, so a test spreads one into
 * a new object to change a field and never edits it in place. The last test covers loading
 * pictures and uses hand-made pages instead of a report.
 */
import type { PatientInvoiceDocument, ReportDocument } from '@orvane/application';
import {
  type InvoicingSetup,
  LETTERHEAD_COLOUR_SETS,
  type LetterheadDesign,
  NO_REPORT_SETUP,
  type ReportSetup,
} from '@orvane/contracts';
import { type LabTestStage, type ReleasedVersion, testState } from '@orvane/domain';
import { type LaidOutPage, SAMPLE_REPORT } from '@orvane/templates';
import { describe, expect, it } from 'vitest';
import { demoSnapshots } from '../../../dev/lab-server/src/demo/index.ts';
import {
  checkGoAhead,
  chosenTests,
  type PageInputs,
  patientInvoicePages,
  pictures,
  prepareReport,
  reportOnScreen,
  reportPages,
  samplePages,
} from './document-pages.ts';
import { FONTS } from './fonts.ts';
import { pdfLetterheadMeasure, pdfMeasure } from './measure.ts';

const demo = demoSnapshots();
const setup: ReportSetup = { revision: '1', ...demo.reportSetup };
const invoicing: InvoicingSetup = { revision: 1, invoiceCode: null, ...demo.invoicing };

/**
 * `fields` is spread last, so a test can replace a single input. The clock is given in UTC and the
 * zone is 5 h 30 min ahead, so 09:35 must be printed as 3:05 pm.
 */
const inputs = (fields: Partial<PageInputs> = {}): PageInputs => ({
  setup,
  printedAt: new Date('2026-11-08T09:35:00Z'),
  timeZone: 'Asia/Kolkata',
  letterheadSpace: 'print',
  measure: pdfMeasure(FONTS),
  letterheadMeasure: pdfLetterheadMeasure(FONTS),
  ...fields,
});

/**
 * A fully paid bill: 50,000 paise charged, 50,000 paid, so nothing is due and no reason is needed
 * to give out the report. Tests about money owed override only the balance fields that they need.
 */
const money: PatientInvoiceDocument['money'] = {
  discountStatus: 'none',
  totalPaise: 50_000,
  paidPaise: 50_000,
  refundedPaise: 0,
  balanceDuePaise: 0,
  balanceForReleasePaise: 0,
  refundDuePaise: 0,
  cancelled: false,
  clientPays: false,
};

/**
 * The invoice number comes from the sample report. The amounts agree with `money`: 50,000 gross,
 * no discount and no tax leave a total of 50,000.
 */
const patientInvoice: PatientInvoiceDocument['patientInvoice'] = {
  ...SAMPLE_REPORT.patientInvoice,
  id: 'invoice',
  labId: 'lab',
  labComputerId: 'computer',
  staffId: 'staff',
  patientId: 'patient',
  patientInvoiceChannelId: 'channel',
  clientId: null,
  clientPays: false,
  patientInvoiceDoctorId: null,
  tags: [],
  items: [],
  discount: null,
  discountStatus: 'none',
  serviceChargePaise: 0,
  taxRateBp: 0,
  grossPaise: 50_000,
  discountPaise: 0,
  taxPaise: 0,
  totalPaise: 50_000,
  readyAt: null,
  labBusinessDay: '2026-11-08',
};

const document: PatientInvoiceDocument = {
  patientInvoice,
  events: [],
  money,
  patient: { ...SAMPLE_REPORT.patient, id: 'patient', held: true },
};

/** A report with the tests CBC, FBS and LIPID of the sample report. All are released unless `changes` says otherwise. */
function report(changes: Record<string, { stage: LabTestStage; versions?: ReleasedVersion[] }> = {}): ReportDocument {
  // Each test's id is its short code, so tests can be chosen as 'CBC'. Any entry in `changes`
  // first empties `versions`, so `{ stage: 'collected' }` alone makes a test pending; an entry
  // that should count as released must bring its own versions.
  const tests = SAMPLE_REPORT.tests.map(({ content, version, stage, collectedAt }) => ({
    test: { id: content.shortCode, patientInvoiceItemId: 'item', priority: 'routine' as const, content, sourceId: 'lab' },
    state: {
      ...testState([]),
      stage,
      versions: version ? [version] : [],
      clockStartedAt: collectedAt,
      ...(changes[content.shortCode] && { versions: [], ...changes[content.shortCode] }),
    },
  }));
  return { ...document, tests };
}

/**
 * Reads only `boxes`. The elements of a designed letterhead are in the separate `letterhead` list
 * of a page, which `wordsOf` reads.
 */
const textsOf = (pages: readonly LaidOutPage[]) =>
  pages.flatMap(({ boxes }) => boxes).flatMap(box => (box.kind === 'text' ? [box.text] : []));

describe('the tests offered for a report', () => {
  it('are all released tests in their current version, and the names of pending ones', () => {
    const first = SAMPLE_REPORT.tests[0]?.version as ReleasedVersion;
    // One test for each outcome: CBC has two versions and the last one counts, FBS has none and is
    // pending, and LIPID has none but is marked as not done, so it must appear in neither list.
    const offer = prepareReport(
      report({
        CBC: { stage: 'released', versions: [first, { ...first, version: 2 }] },
        FBS: { stage: 'submitted' },
        LIPID: { stage: 'not-done' },
      }),
    );
    // Arrays inside `toMatchObject` must match in length, so an extra released or pending test
    // would fail here. The day number keeps the first and last parts of the invoice number:
    // R1-081126-1432-007 becomes R1-007.
    expect(offer).toMatchObject({
      dayNumber: 'R1-007',
      tests: [{ labTestId: 'CBC', shortCode: 'CBC', name: 'Complete Blood Count', version: 2 }],
      pending: ['Glucose Fasting'],
      balanceDuePaise: 0,
    });
  });

  it('come with the full amount due while a discount waits for approval', () => {
    // The balance for release ignores the unapproved discount, and the balance due already
    // subtracts it. The difference, 16,200 - 10,000 = 6,200, is the discount that is still
    // waiting.
    const waiting = { ...money, discountStatus: 'pending', balanceDuePaise: 10_000, balanceForReleasePaise: 16_200 } as const;
    const offer = prepareReport({ ...report(), money: waiting });
    expect(offer).toMatchObject({ balanceDuePaise: 16_200, waitingDiscountPaise: 6200 });
  });

  it('can be chosen, and each appears once', () => {
    // Repeats are dropped at their second appearance, so the order is that of the request (LIPID
    // first), not that of the invoice.
    expect(chosenTests(report(), ['LIPID', 'CBC', 'LIPID'])).toEqual([
      { labTestId: 'LIPID', version: 1 },
      { labTestId: 'CBC', version: 1 },
    ]);
    expect(() => chosenTests(report(), ['TSH'])).toThrow(expect.objectContaining({ code: 'TEST_NOT_FOUND' }));
    // CBC is on this invoice but has no version, which must give a different error from a test
    // that isn't on the invoice at all.
    const waiting = report({ CBC: { stage: 'collected' } });
    expect(() => chosenTests(waiting, ['CBC'])).toThrow(expect.objectContaining({ code: 'NOT_RELEASED' }));
  });

  it('can be given out with money due only if there is a reason', () => {
    // Only `balanceForReleasePaise` is raised, because that is the balance the check reads. Even
    // 100 paise is enough to require a reason.
    const owing = { ...report(), money: { ...money, balanceForReleasePaise: 100 } };
    // Spaces are trimmed to nothing and count as no reason, while a real reason is returned
    // trimmed.
    expect(() => checkGoAhead(owing, '  ')).toThrow(expect.objectContaining({ code: 'GO_AHEAD_REASON_REQUIRED' }));
    expect(checkGoAhead(owing, ' Known patient ')).toBe('Known patient');
    // The same 100 paise needs no reason when the client pays, because the balance to warn about
    // is then 0. The flag on the invoice is enough, although `money.clientPays` is still false.
    expect(checkGoAhead({ ...owing, patientInvoice: { ...patientInvoice, clientPays: true } }, null)).toBeNull();
    expect(checkGoAhead(report(), null)).toBeNull();
  });
});

describe('the pages of a report', () => {
  // The columns are the changed stages, the chosen tests and the expected mark. A pending test
  // makes the report partial, and a released test that wasn't chosen makes it selected. In the
  // fourth row FBS is pending and LIPID is left out, so both apply; in the last row FBS is not
  // done, which causes neither.
  it.each([
    ['all of them', {}, ['CBC', 'FBS', 'LIPID'], []],
    ['some of them', {}, ['CBC'], ['Selected tests']],
    ['all that are released', { FBS: { stage: 'collected' } }, ['CBC', 'LIPID'], ['Partial report']],
    ['some, with one waiting', { FBS: { stage: 'collected' } }, ['CBC'], ['Partial report · Selected tests']],
    ['all but one that is not done', { FBS: { stage: 'not-done' } }, ['CBC', 'LIPID'], []],
  ] as const)('say which tests were left out when they show %s', (_, changes, chosen, status) => {
    const texts = textsOf(reportPages(report(changes), chosen, inputs()));
    // The set removes repeats, so it doesn't matter how many times the mark is printed. An empty
    // list proves that no mark appears.
    expect([...new Set(texts.filter(text => /^(Partial|Selected)/.test(text)))]).toEqual(status);
    // The time when the sample was collected, and the time of printing.
    expect(texts).toEqual(expect.arrayContaining(['Complete Blood Count', '08-Nov-2026 9:30 am', '08-Nov-2026 3:05 pm']));
  });

  it('contain nothing about the lab before its setup has arrived', () => {
    const pages = reportPages(report(), ['CBC'], inputs({ setup: NO_REPORT_SETUP }));
    expect(textsOf(pages)).not.toContain(setup.letterhead?.labName);
    // Guards the check above: if the demo setup had no lab name, that check would pass for
    // nothing, but this one would fail.
    expect(textsOf(reportPages(report(), ['CBC'], inputs()))).toContain(setup.letterhead?.labName);
  });

  it('are the same on the screen, but without signatures', () => {
    // FBS is still pending, so the view is partial. `selected` stays false because the screen gets
    // every test and nothing can be left out.
    const view = reportOnScreen(report({ FBS: { stage: 'collected' } }), inputs());
    expect(view).toMatchObject({ pending: ['Glucose Fasting'], selected: false, partial: true });
    expect(view.departments.map(({ code, patientInvoiceReportSignatories }) => [code, patientInvoiceReportSignatories])).toEqual([
      ['HAEM', []],
      ['BIO', []],
    ]);
  });
});

describe('the letterhead', () => {
  // The label is taken out so that only the remaining fields of the set are copied into the
  // design's colours.
  const { label: _, ...colours } = LETTERHEAD_COLOUR_SETS.teal;
  // A design with a single text element. Only the text differs between two designs, so the words
  // found on a page tell which design was used.
  const design = (text: string): LetterheadDesign => ({
    headerHeight: 100,
    footerHeight: 50,
    preprinted: false,
    background: {
      colours: { set: 'teal', ...colours },
      page: 'none',
      watermarkPercent: 0,
      shape: 'none',
      depth: 0,
      tone: 'soft',
      pattern: 'none',
      repeatAtFooter: false,
    },
    elements: [
      {
        id: 'name',
        kind: 'text',
        x: 40,
        y: 20,
        w: 300,
        h: 20,
        locked: false,
        text,
        font: 'sans',
        size: 12,
        bold: true,
        italic: false,
        align: 'left',
        colour: '#000000',
      },
    ],
  });
  const designed = {
    ...setup,
    letterheadDesigns: { reports: design('Report of {lab.name}'), invoices: design('Bill {number}') },
  };
  // Keeps one list for each page, so a page without a letterhead would show up as an empty list
  // instead of going unnoticed.
  const wordsOf = (pages: readonly LaidOutPage[]) =>
    pages.map(({ letterhead = [] }) => letterhead.flatMap(box => (box.kind === 'text' ? [box.text] : [])));

  it('is the one designed for this type of document', () => {
    const own = inputs({ setup: designed });
    // The sample report fills two pages, and the letterhead must be on both with its placeholder
    // filled in.
    expect(wordsOf(samplePages(own))).toEqual([['Report of Kayal Diagnostics'], ['Report of Kayal Diagnostics']]);
    expect(wordsOf(patientInvoicePages(document, invoicing, own))).toEqual([['Bill R1-081126-1432-007']]);
  });
});

describe('the pages of an invoice', () => {
  // The time is 04:00 UTC, which is printed as 9:30 am in the lab's time zone.
  const moved = (modeCode: string, amountPaise: number) => ({
    id: modeCode,
    staffId: 'staff',
    labComputerId: 'computer',
    occurredAt: '2026-11-08T04:00:00Z',
    patientInvoiceId: 'invoice',
    amountPaise,
    modeCode,
    labBusinessDay: '2026-11-08',
  });
  const paid = (modeCode: string) => ({ ...moved(modeCode, 25_000), type: 'PatientPaymentTaken' }) as const;

  it('show refunds with their reasons', () => {
    const given = { ...moved('cash', 12_500), type: 'PatientRefundGiven', reason: 'Ill' } as const;
    const texts = textsOf(patientInvoicePages({ ...document, events: [paid('cash'), given] }, invoicing, inputs()));
    // The texts are joined with spaces, so the label and the amount may be in separate boxes. A
    // refund of 12,500 paise is shown as a negative amount, -125.00.
    expect(texts.join(' ')).toContain('Refunded by Cash, 08-Nov-2026 9:30 am: Ill -125.00');
  });

  it('name each payment mode, or show its code if the setup no longer has it', () => {
    const cash = invoicing.paymentModes.find(({ code }) => code === 'cash')?.name;
    // The setup has no mode called 'barter', so its code stands in for a name. Exactly one text
    // for each payment shows that neither is lost or printed twice.
    const texts = textsOf(patientInvoicePages({ ...document, events: [paid('cash'), paid('barter')] }, invoicing, inputs()));
    expect(texts.filter(text => text.includes(cash ?? '?'))).toHaveLength(1);
    expect(texts.filter(text => text.includes('barter'))).toHaveLength(1);
    // Without any invoicing setup even a known mode falls back to its code.
    expect(textsOf(patientInvoicePages({ ...document, events: [paid('cash')] }, null, inputs())).join()).toContain('cash');
  });

  it('name the client only if the client pays', () => {
    const client = invoicing.clients.at(-1);
    // `clientId` is set in both cases, so the result depends on `clientPays` and not on whether
    // the invoice has a client.
    const billed = (clientPays: boolean) =>
      textsOf(
        patientInvoicePages(
          {
            ...document,
            patientInvoice: { ...patientInvoice, clientId: client?.id ?? null, clientPays },
            money: { ...money, clientPays },
          },
          invoicing,
          inputs(),
        ),
      ).join();
    expect(billed(true)).toContain(`Billed to ${client?.name}`);
    expect(billed(false)).not.toContain(client?.name);
  });
});

it('reads each picture once, all at the same time, and leaves out those that can’t be read', async () => {
  const image = (assetId: string) => ({ kind: 'image' as const, x: 0, y: 0, width: 1, height: 1, assetId });
  const asked: string[] = [];
  // Each read waits until three have been asked for. If the pictures were loaded one after
  // another, the first would wait forever and the test would time out.
  const allAsked = Promise.withResolvers<void>();
  const pictureOf = await pictures(
    [
      { letterhead: [{ ...image('header'), opacity: 1 }], boxes: [image('letterhead-logo'), image('signature')] },
      { letterhead: [{ ...image('header'), opacity: 1 }], boxes: [image('lost')] },
    ],
    { ...setup, logo: { type: 'image/png', base64: 'AQI=' } },
    async id => {
      // `push` returns the new length, so the third request releases all of them. Three is the
      // full number: 'header' is on both pages but is asked for once, and the logo comes from the
      // setup.
      if (asked.push(id) === 3) allAsked.resolve();
      await allAsked.promise;
      if (id === 'lost') throw new Error('offline');
      return id === 'header' ? Uint8Array.of(3) : undefined;
    },
  );
  expect(asked).toEqual(['header', 'signature', 'lost']);
  // A failed read ('lost') and a picture that doesn't exist ('signature') look the same to the
  // caller: both give undefined.
  expect(['letterhead-logo', 'header', 'signature', 'lost'].map(id => pictureOf(id)?.[0])).toEqual([1, 3, undefined, undefined]);
});
