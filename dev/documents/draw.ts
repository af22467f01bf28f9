// Draws made-up documents as PDFs, to see how a change to the code affects them: `npx node dev/documents/draw.ts FOLDER`.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { LetterheadBackground } from '@orvane/contracts';
import {
  buildReportModel,
  type LaidOutPage,
  layoutPatientInvoice,
  layoutReport,
  type ReportInput,
  tabularPages,
} from '@orvane/templates';
import { createRenderer, FONTS, samplePages } from '../../src/main/pdf/index.ts';
import { longTable } from '../bench/documents.ts';
import { allTests, demoTest, invoice, releasedTest, report, setup } from './examples.ts';
import { letterheadDesign } from './letterhead.ts';

/**
 * Lays out a fixed set of invented reports, invoices, letterhead samples and a table, and writes
 * one PDF per entry into the folder given on the command line. The examples come from the demo
 * lab, and the entries in `documents` vary them by spreading changes over copies. One renderer
 * both measures the text during layout and draws the finished pages. Layout is put off until the
 * loop at the end calls an entry, so an entry that throws there leaves the PDFs before it on disk.
 */
const folder = process.argv[2];
if (!folder) throw new Error('Name the folder to write to');
// With `recursive`, missing parent folders are made too, and a folder that already exists is no
// error, so the script can be run again over its old output.
mkdirSync(folder, { recursive: true });

const renderer = createRenderer(FONTS);
/**
 * `as const` keeps the type as the literal 'print' instead of any string. The same object goes
 * into every layout below, so all documents treat the letterhead space alike.
 */
const options = { letterheadSpace: 'print' } as const;
const reportPages = (input: ReportInput) => layoutReport(buildReportModel(input), renderer.measure, options);

/**
 * Puts one design on both reports and invoices, in a copy of the setup, so the shared `setup`
 * keeps its own designs for the other documents. 11:50 UTC is 17:20 in Asia/Kolkata, the same
 * moment that the example reports and invoices give as their printing time.
 */
function letterheadPages(background: Partial<LetterheadBackground>): LaidOutPage[] {
  const design = letterheadDesign(background);
  const { measure, letterheadMeasure } = renderer;
  const designed = { ...setup, letterheadDesigns: { reports: design, invoices: design } };
  const printing = { printedAt: new Date('2026-11-08T11:50:00Z'), timeZone: 'Asia/Kolkata' };
  return samplePages({ setup: designed, ...printing, ...options, measure, letterheadMeasure });
}

const glucose = demoTest('FBS');
const malayalam = {
  name: 'അനിൽ കുമാർ Anil Kumar',
  sex: 'male',
  age: { value: 5, unit: 'months' },
  ageDays: 152,
  phone: null,
} as const;

const paid = invoice();
/**
 * The four example items add up to 245,300 paise, so the discount is 24,530 and the total 220,770.
 * The division stays whole because that sum is a multiple of ten; other prices could bring in
 * fractions of a paisa.
 */
const { grossPaise } = paid.patientInvoice;
const discountPaise = grossPaise / 10;
const totalPaise = grossPaise - discountPaise;
const discounted = { ...paid.patientInvoice, discountPaise, totalPaise };

/**
 * The keys become the file names. The values are functions, so nothing is laid out while this
 * object is built.
 */
const documents: Record<string, () => LaidOutPage[]> = {
  'report-one-test': () => reportPages(report([releasedTest(glucose)])),
  'report-forty-tests': () =>
    reportPages(
      report(
        allTests()
          .slice(0, 40)
          .map(test => releasedTest(test)),
      ),
    ),
  'report-signs': () =>
    reportPages(
      report(
        [
          releasedTest(demoTest('TFT'), { remark: 'രാവിലെ ഭക്ഷണത്തിന് മുമ്പ് പരിശോധിച്ചു. Repeat if TSH ≥ 10 μIU/mL.' }),
          releasedTest(demoTest('LIPID'), { version: 2, mode: 'revised', reason: 'Typed wrongly' }),
          { ...releasedTest(demoTest('VITD')), version: null, stage: 'in-progress' },
        ],
        { patient: malayalam },
      ),
    ),
  // The amounts must agree with each other, as they are all set by hand here. Cash of 170,770 and
  // UPI of 90,000 make 260,770 paise, which is 40,000 above the total of 220,770. Of that, 20,000
  // has been refunded and 20,000 is still due.
  invoice: () =>
    layoutPatientInvoice(
      {
        ...paid,
        patientInvoice: discounted,
        state: { ...paid.state, discountStatus: 'applied', totalPaise, balanceDuePaise: 0, refundDuePaise: 20_000 },
        patientPayments: [
          { mode: 'Cash', amountPaise: totalPaise - 50_000, at: '2026-11-08T09:10:00+05:30' },
          { mode: 'UPI', amountPaise: 90_000, at: '2026-11-08T10:45:00+05:30' },
        ],
        patientRefunds: [
          { mode: 'Cash', amountPaise: 20_000, at: '2026-11-08T12:05:00+05:30', reason: 'Paid twice at the counter' },
        ],
      },
      renderer.measure,
      options,
    ),
  'invoice-client': () =>
    layoutPatientInvoice(
      {
        ...paid,
        state: { ...paid.state, clientPays: true, balanceDuePaise: 0 },
        clientName: 'Sree Narayana Medical Mission Hospital',
      },
      renderer.measure,
      options,
    ),
  'letterhead-band': () => letterheadPages({ shape: 'band', pattern: 'dots', repeatAtFooter: true, depth: 12 }),
  'letterhead-wave': () => letterheadPages({ shape: 'wave', pattern: 'lines' }),
  'letterhead-diagonal': () => letterheadPages({ shape: 'diagonal', pattern: 'hex', page: 'tint' }),
  'letterhead-double': () => letterheadPages({ shape: 'double', repeatAtFooter: true }),
  table: () =>
    tabularPages(
      { ...longTable(90), letterhead: true },
      { setup, measure: renderer.measure, ...options, timeZone: 'Asia/Kolkata' },
    ),
};

for (const [name, pages] of Object.entries(documents)) {
  const file = join(folder, `${name}.pdf`);
  // Waiting here draws the documents one after another, and the path is printed after its file has
  // been written.
  writeFileSync(file, await renderer.draw(pages(), () => undefined));
  console.log(file);
}
