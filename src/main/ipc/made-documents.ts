// Makes an invoice's two documents, and tables, as PDFs from what this computer holds.
import { AccessError, type LabContext } from '@orvane/application';
import type { ReportSetup, TabularReport } from '@orvane/contracts';
import { DomainError, shownDayNumber } from '@orvane/domain';
import { type LaidOutPage, tabularPages } from '@orvane/templates';
import type { DesktopCore } from '../../core/desktop-core.ts';
import {
  checkGoAhead,
  chosenTests,
  everyPicture,
  type PageInputs,
  patientInvoicePages,
  pictures,
  reportPages,
  reportSetupOrNone,
  samplePages,
} from '../pdf/document-pages.ts';
import { documentFileName } from '../pdf/file-name.ts';
import type { DocumentOutput } from '../pdf/index.ts';
import type { PictureBytes } from '../pdf/pictures.ts';
import { whatsappMessage } from '../pdf/whatsapp.ts';
import type { Confirmations, Given } from './confirmations.ts';
import type { Frame, PersonsFrame } from './frame.ts';

export interface MadeDocument {
  pdf: Uint8Array;
  /** What the print's file and the PDF itself are called. Other accounts can read it, so it names no patient. */
  title: string;
  fileName: string;
  /** The text that goes with it into a chat. */
  message: string;
  given: Given;
}

/** All that making a document and giving it away take. */
export interface Desk {
  core: DesktopCore;
  ctx: LabContext;
  output: DocumentOutput;
  confirmations: Confirmations;
  /** Fires when the person leaves the computer. */
  leaving: AbortSignal;
}

export async function deskOf(core: DesktopCore, ctx: LabContext, frame: PersonsFrame): Promise<Desk> {
  const { confirmations, leaving } = frame;
  return { core, ctx, output: await outputOf(frame), confirmations, leaving };
}

export async function outputOf({ documents }: Pick<Frame, 'documents'>): Promise<DocumentOutput> {
  const output = await documents;
  if (!output) throw new DomainError('NOT_READY', 'This app cannot make PDFs.');
  return output;
}

/** Who made a table and when is never the window's to say, nor anyone's who came after the person that asked for it. */
export function stamped({ core, ctx, output }: Desk, report: TabularReport): TabularReport {
  const person = core.session.current();
  if (person?.staffId !== ctx.actorId) throw new AccessError('NOT_LOGGED_IN');
  return { ...report, generatedBy: person.name, generatedAt: output.now().toISOString() };
}

/** What another lab bills goes out under that lab's letterhead, or not at all. */
export async function tablePdf(desk: Desk, report: TabularReport): Promise<Uint8Array> {
  const { core } = desk;
  const inputs = await pageInputs(desk, report.letterhead && core.session.isAway() ? servedPaper(core) : heldPaper(core));
  return draw(desk, inputs, tabularPages(report, inputs), report.title);
}

/** Everything that speaks against the report is found before a page is laid out. */
export async function makeReport(desk: Desk, outgoing: Outgoing): Promise<MadeDocument> {
  const { core, ctx } = desk;
  const { patientInvoiceId, labTestIds, goAheadReason } = outgoing;
  const report = await core.documents.report(ctx, patientInvoiceId);
  const tests = chosenTests(report, labTestIds);
  const given = reportGiven(patientInvoiceId, tests, checkGoAhead(report, goAheadReason));
  const { number } = report.patientInvoice;
  const inputs = await pageInputs(desk);
  const title = titleOf(number, 'report', inputs);
  // A report that replaces another must not be mistaken for it in the folder where both lie.
  const revisions = tests.reduce((sum, { version }) => sum + version - 1, 0);
  return {
    pdf: await draw(desk, inputs, reportPages(report, labTestIds, inputs), title),
    title,
    fileName: documentFileName(revisions > 0 ? `${number} version ${revisions + 1}` : number, report.patient.name),
    message: messageOf(inputs, { document: 'patient-invoice-report', patientName: report.patient.name, number }),
    given,
  };
}

export async function makePatientInvoice(desk: Desk, patientInvoiceId: string): Promise<MadeDocument> {
  const { core, ctx } = desk;
  const document = await core.documents.patientInvoice(ctx, patientInvoiceId);
  const { number } = document.patientInvoice;
  const inputs = await pageInputs(desk);
  const title = titleOf(number, 'invoice', inputs);
  const pages = patientInvoicePages(document, await core.documents.invoicingSetup(), inputs);
  return {
    pdf: await draw(desk, inputs, pages, title),
    title,
    fileName: documentFileName(number, document.patient.name),
    message: messageOf(inputs, { document: 'patient-invoice', patientName: document.patient.name, number }),
    given: patientInvoiceGiven(patientInvoiceId),
  };
}

export const SAMPLE_TITLE = 'Sample report';

/** A made-up report on the letterhead that the lab's server has now. At this computer's own lab the one held here will do. */
export async function sampleReportPdf(desk: Desk): Promise<Uint8Array> {
  const { core } = desk;
  const served = servedPaper(core);
  const held = heldPaper(core);
  const newest = { ...held, setup: () => served.setup().catch(held.setup) };
  const inputs = await pageInputs(desk, core.session.isAway() ? served : newest);
  return draw(desk, inputs, samplePages(inputs), SAMPLE_TITLE);
}

export interface Outgoing {
  patientInvoiceId: string;
  labTestIds: string[];
  goAheadReason: string | null;
}

export function reportGiven(patientInvoiceId: string, tests: Given['tests'], goAheadReason: string | null): Given {
  return { patientInvoiceId, document: 'patient-invoice-report', tests, phone: null, goAheadReason };
}

const patientInvoiceGiven = (patientInvoiceId: string): Given => ({
  patientInvoiceId,
  document: 'patient-invoice',
  tests: [],
  phone: null,
  goAheadReason: null,
});

/** Where a document's letterhead comes from. */
interface Paper {
  setup(): Promise<ReportSetup>;
  pictures(pages: readonly LaidOutPage[], setup: ReportSetup): Promise<PictureBytes>;
}

/** This computer's own lab's, also without a connection. */
const heldPaper = ({ documents }: DesktopCore): Paper => ({
  setup: async () => reportSetupOrNone(await documents.reportSetup()),
  pictures: (pages, setup) => pictures(pages, setup, documents.asset),
});

/** That of the lab that the person works for at the moment, read with their login. */
const servedPaper = ({ admin }: DesktopCore): Paper => ({
  setup: () => admin((server, token) => server.getReportSetup(token)),
  pictures: (pages, setup) =>
    everyPicture(pages, setup, async id => {
      const picture = await admin((server, token) => server.letterheadPicture(token, id));
      return picture && Buffer.from(picture.base64, 'base64');
    }),
});

type Inputs = PageInputs & { paper: Paper };

async function pageInputs({ core, ctx: { timeZone }, output }: Desk, paper = heldPaper(core)): Promise<Inputs> {
  return {
    paper,
    setup: await paper.setup(),
    letterheadSpace: await core.documents.letterheadSpace(),
    timeZone,
    printedAt: output.now(),
    measure: output.measure,
    letterheadMeasure: output.letterheadMeasure,
  };
}

async function draw({ output }: Desk, { paper, setup }: Inputs, pages: LaidOutPage[], title: string): Promise<Uint8Array> {
  return output.draw(pages, await paper.pictures(pages, setup), title);
}

/** Such as "R1-007 report 14.32". */
function titleOf(number: string, what: 'report' | 'invoice', { printedAt, timeZone }: PageInputs): string {
  const time = printedAt.toLocaleTimeString('en-GB', { hour: '2-digit', minute: '2-digit', timeZone }).replace(':', '.');
  return `${shownDayNumber(number)} ${what} ${time}`;
}

function messageOf(
  { setup }: PageInputs,
  { document, patientName, number }: { document: Given['document']; patientName: string; number: string },
): string {
  return whatsappMessage({ labName: setup.letterhead?.labName, document, patientName, patientInvoiceNumber: number });
}
