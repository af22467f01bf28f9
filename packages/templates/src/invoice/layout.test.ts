import type { ReportSetup } from '@orvane/contracts';
import { expect, test } from 'vitest';
import type { LaidOutPage } from '../page/index.ts';
import { evenMeasure } from '../text/even-measure.fixture.ts';
import { layoutPatientInvoice } from './layout.ts';
import type { PatientInvoiceLayoutInput } from './rows.ts';

const setup: ReportSetup = {
  revision: '1',
  approvalMode: 'manual',
  letterhead: null,
  headerAssetId: null,
  footerAssetId: null,
  departments: [],
};

interface Changes extends Partial<Omit<PatientInvoiceLayoutInput, 'patientInvoice' | 'state'>> {
  patientInvoice?: Partial<PatientInvoiceLayoutInput['patientInvoice']>;
  state?: Partial<PatientInvoiceLayoutInput['state']>;
}

const layout = ({ patientInvoice, state, ...more }: Changes): LaidOutPage[] =>
  layoutPatientInvoice(
    {
      patientInvoice: {
        number: 'R1-081126-1432-007',
        placedAt: '2026-11-08T09:10:00+05:30',
        patientInvoiceDoctorName: null,
        items: [{ name: 'Glucose', pricePaise: 100_000 }],
        grossPaise: 100_000,
        discountPaise: 0,
        serviceChargePaise: 0,
        taxPaise: 0,
        totalPaise: 100_000,
        ...patientInvoice,
      },
      state: {
        cancelled: false,
        clientPays: false,
        discountStatus: 'none',
        totalPaise: 100_000,
        balanceDuePaise: 100_000,
        refundDuePaise: 0,
        ...state,
      },
      patientPayments: [],
      patientRefunds: [],
      patient: { name: 'Anu', sex: 'female', age: { value: 33, unit: 'years' }, phone: null },
      setup,
      printedAt: '2026-11-08T12:00:00Z',
      timeZone: 'Asia/Kolkata',
      clientName: null,
      ...more,
    },
    evenMeasure,
    { letterheadSpace: 'print' },
  );

/** The lines of text in the page's body. Texts on the same line are joined with " | ". */
function linesOf({ boxes }: LaidOutPage): string[] {
  const lines = new Map<number, string>();
  for (const box of boxes) {
    if (box.kind !== 'text' || box.y < 232 || box.y >= 743.89) continue;
    const line = lines.get(box.y);
    lines.set(box.y, line === undefined ? box.text : `${line} | ${box.text}`);
  }
  return [...lines.values()];
}

const at = '2026-11-08T09:10:00+05:30';
const head = ['Invoice', '1 | Glucose | 1,000.00', 'Gross | 1,000.00'];

test.each<[string, Changes, string[]]>([
  ['a single item', {}, [...head, 'Total | 1,000.00', 'Balance due | 1,000.00']],
  [
    'a discount, a charge and tax, partly paid',
    {
      patientInvoice: { discountPaise: 10_000, serviceChargePaise: 5_000, taxPaise: 4_500 },
      state: { discountStatus: 'applied', totalPaise: 99_500, balanceDuePaise: 49_500 },
      patientPayments: [{ mode: 'Cash', amountPaise: 50_000, at }],
    },
    [
      ...head,
      'Discount | -100.00',
      'Service charge | 50.00',
      'Tax | 45.00',
      'Total | 995.00',
      'Paid by Cash, 08-Nov-2026 9:10 am | 500.00',
      'Balance due | 495.00',
    ],
  ],
  [
    'a discount that was refused, so that tax is on the whole',
    {
      patientInvoice: { discountPaise: 10_000, serviceChargePaise: 5_000, taxPaise: 4_500 },
      state: { discountStatus: 'refused', totalPaise: 110_000, balanceDuePaise: 110_000 },
    },
    [
      ...head,
      'Discount (not approved) | 0.00',
      'Service charge | 50.00',
      'Tax | 50.00',
      'Total | 1,100.00',
      'Balance due | 1,100.00',
    ],
  ],
  [
    'a discount that awaits approval',
    {
      patientInvoice: { discountPaise: 10_000 },
      state: { discountStatus: 'pending', totalPaise: 90_000, balanceDuePaise: 90_000 },
    },
    [
      ...head,
      'Discount (awaiting approval) | -100.00',
      'Total | 900.00',
      'Balance due | 900.00',
      'The discount is awaiting approval. If it is not approved, the balance due rises by the discount and any tax on it.',
    ],
  ],
  [
    'a client that pays',
    {
      state: { clientPays: true, balanceDuePaise: 0 },
      clientName: 'City Hospital',
      patientPayments: [{ mode: 'Cash', amountPaise: 1, at }],
    },
    ['Invoice', 'Billed to City Hospital', ...head.slice(1), 'Total | 1,000.00', 'Nothing is due from the patient.'],
  ],
  [
    'a client that sent a patient who pays',
    { clientName: 'City Hospital' },
    [...head, 'Total | 1,000.00', 'Balance due | 1,000.00'],
  ],
  [
    'a cancellation after payment, partly refunded',
    {
      patientInvoice: { discountPaise: 10_000 },
      state: { cancelled: true, discountStatus: 'pending', refundDuePaise: 60_000, balanceDuePaise: 0 },
      patientPayments: [{ mode: 'Cash', amountPaise: 90_000, at }],
      patientRefunds: [{ mode: 'UPI', amountPaise: 30_000, at, reason: 'Ill' }],
    },
    [
      'Invoice',
      'Cancelled',
      ...head.slice(1),
      'Discount (awaiting approval) | -100.00',
      'Total | 1,000.00',
      'Paid by Cash, 08-Nov-2026 9:10 am | 900.00',
      'Refunded by UPI, 08-Nov-2026 9:10 | -300.00',
      'am: Ill',
      'Refund due | 600.00',
    ],
  ],
  [
    'more paid than was due, at two counters',
    {
      state: { balanceDuePaise: 0, refundDuePaise: 100_000 },
      patientPayments: ['Cash', 'UPI'].map(mode => ({ mode, amountPaise: 100_000, at })),
    },
    [
      ...head,
      'Total | 1,000.00',
      'Paid by Cash, 08-Nov-2026 9:10 am | 1,000.00',
      'Paid by UPI, 08-Nov-2026 9:10 am | 1,000.00',
      'Refund due | 1,000.00',
    ],
  ],
  [
    'a cancellation before any payment',
    { state: { cancelled: true, balanceDuePaise: 0 } },
    ['Invoice', 'Cancelled', ...head.slice(1), 'Total | 1,000.00'],
  ],
])('an invoice with %s', (_, changes, lines) => {
  expect(layout(changes).flatMap(linesOf)).toEqual(lines);
});

test('an invoice shows the patient, their phone and their doctor', () => {
  const patient = { name: 'Anu', sex: 'female', age: { value: 33, unit: 'years' }, phone: '98470 11111' } as const;
  const [page] = layout({ patient, patientInvoice: { patientInvoiceDoctorName: 'Dr Leena' } });
  const words = page?.boxes.flatMap(box => (box.kind === 'text' ? [box.text] : [])).join(' ');
  expect(words).toMatch(/^Name : Anu .* Age \/ Sex : 33 Years \/ Female .* Phone : 98470 11111 .* Doctor : Dr Leena /);
});

test('many items continue on further pages, and no row is split between pages', () => {
  const long = 'A very long name of a package that holds a great many of the tests of this laboratory';
  const items = Array.from({ length: 70 }, (_, index) => ({ name: index % 2 ? long : 'Glucose', pricePaise: 100 }));
  const pages = layout({ patientInvoice: { items }, state: { cancelled: true } });
  const rowsOf = (page: LaidOutPage) => linesOf(page).filter(line => line.endsWith('| 1.00'));
  expect(pages.flatMap(rowsOf).map(line => Number.parseInt(line, 10))).toEqual(items.map((_, index) => index + 1));
  for (const [index, { boxes }] of pages.entries()) {
    expect(boxes).toContainEqual(expect.objectContaining({ text: `Page ${index + 1} of ${pages.length}` }));
    // The status is printed on the same line as the page number.
    expect(boxes).toContainEqual(expect.objectContaining({ text: 'Cancelled', y: 752.89 }));
    // A long item name is never split between pages. So each page begins with the title or the first line of a row.
    expect(linesOf({ boxes })[0]).toMatch(/^Invoice$| \| /);
  }
});
