// Creates reports, invoices and tables as PDFs, from the records on this computer.
import { AccessError, type LabContext } from '@orvane/application';
import type { ReportSetup, TabularReport } from '@orvane/contracts';
import { DomainError, formatDayNumber } from '@orvane/domain';
import { type LaidOutPage, tabularPages } from '@orvane/templates';
import type { DesktopCore } from '../../core/desktop-core.ts';
import {
  checkGoAhead,
  chosenTests,
  loadPagePictures,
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
  /**
   * The title of the PDF, and the name of its file when it is printed. It must not contain a patient's name, because other users
   * of the computer can see the names of print jobs.
   */
  title: string;
  fileName: string;
  /** The text sent along with the document in a chat. */
  message: string;
  given: Given;
}

/** Everything needed to create a document and give it to the patient. */
export interface DocumentContext {
  core: DesktopCore;
  ctx: LabContext;
  output: DocumentOutput;
  confirmations: Confirmations;
  /** Aborts when the screen is locked, or when the user logs out or is replaced by another. */
  leaving: AbortSignal;
}

export async function createDocumentContext(core: DesktopCore, ctx: LabContext, frame: PersonsFrame): Promise<DocumentContext> {
  const { confirmations, leaving } = frame;
  return { core, ctx, output: await requireDocumentOutput(frame), confirmations, leaving };
}

export async function requireDocumentOutput({ documents }: Pick<Frame, 'documents'>): Promise<DocumentOutput> {
  const output = await documents;
  if (!output) throw new DomainError('NOT_READY', 'This app cannot make PDFs.');
  return output;
}

/**
 * Adds the user's name and the time to a table. Both come from the back end, never from the window. Throws if another user has
 * logged in since the request.
 */
export function stamped({ core, ctx, output }: DocumentContext, report: TabularReport): TabularReport {
  const person = core.session.current();
  if (person?.staffId !== ctx.actorId) throw new AccessError('NOT_LOGGED_IN');
  return { ...report, generatedBy: person.name, generatedAt: output.now().toISOString() };
}

/**
 * Creates the PDF of a table. Statements for clients and outside labs have the letterhead of the lab that the user has currently
 * selected. If that isn't this computer's own lab, the letterhead is read from the server. This function throws if that fails.
 */
export async function tablePdf(documentContext: DocumentContext, report: TabularReport): Promise<Uint8Array> {
  const { core } = documentContext;
  const inputs = await pageInputs(
    documentContext,
    report.letterhead && core.session.isAway() ? servedPaper(core) : heldPaper(core),
  );
  return draw(documentContext, inputs, tabularPages(report, inputs), report.title);
}

/** Creates the PDF of a report, or throws if the report may not be given to the patient. */
export async function makeReport(documentContext: DocumentContext, outgoing: Outgoing): Promise<MadeDocument> {
  const { core, ctx, output } = documentContext;
  const { patientInvoiceId, labTestIds, goAheadReason } = outgoing;
  const madeAt = output.now();
  const report = await core.documents.report(ctx, patientInvoiceId);
  const tests = chosenTests(report, labTestIds);
  const given = reportGiven(patientInvoiceId, tests, checkGoAhead(report, goAheadReason));
  const { number } = report.patientInvoice;
  const inputs = await pageInputs(documentContext);
  const title = titleOf(number, 'report', inputs);
  // A revised report gets another file name, so that it isn't mistaken for the earlier one in the same folder.
  const revisions = tests.reduce((sum, { version }) => sum + version - 1, 0);
  return {
    pdf: await draw(documentContext, inputs, reportPages(report, labTestIds, inputs), title),
    title,
    fileName: documentFileName(revisions > 0 ? `${number} version ${revisions + 1}` : number, report.patient.name),
    message: messageOf(inputs, { document: 'patient-invoice-report', patientName: report.patient.name, number }),
    given: { ...given, madeAt },
  };
}

export async function makePatientInvoice(documentContext: DocumentContext, patientInvoiceId: string): Promise<MadeDocument> {
  const { core, ctx, output } = documentContext;
  const madeAt = output.now();
  const document = await core.documents.patientInvoice(ctx, patientInvoiceId);
  const { number } = document.patientInvoice;
  const inputs = await pageInputs(documentContext);
  const title = titleOf(number, 'invoice', inputs);
  const pages = patientInvoicePages(document, await core.documents.invoicingSetup(), inputs);
  return {
    pdf: await draw(documentContext, inputs, pages, title),
    title,
    fileName: documentFileName(number, document.patient.name),
    message: messageOf(inputs, { document: 'patient-invoice', patientName: document.patient.name, number }),
    given: { ...patientInvoiceGiven(patientInvoiceId), madeAt },
  };
}

export const SAMPLE_TITLE = 'Sample report';

/**
 * Creates a sample report with the newest letterhead from the server. If the server can't be reached, the stored letterhead of
 * this computer's own lab is used. If the user has selected another lab, this function throws instead, because that lab's
 * letterhead isn't stored.
 */
export async function sampleReportPdf(documentContext: DocumentContext): Promise<Uint8Array> {
  const { core } = documentContext;
  const served = servedPaper(core);
  const held = heldPaper(core);
  const newest = { ...held, setup: () => served.setup().catch(held.setup) };
  const inputs = await pageInputs(documentContext, core.session.isAway() ? served : newest);
  return draw(documentContext, inputs, samplePages(inputs), SAMPLE_TITLE);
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

/** Provides the letterhead for a document, and the pictures on the document's pages. */
interface Paper {
  setup(): Promise<ReportSetup>;
  pictures(pages: readonly LaidOutPage[], setup: ReportSetup): Promise<PictureBytes>;
}

/** The letterhead of this computer's own lab, available offline. */
const heldPaper = ({ documents }: DesktopCore): Paper => ({
  setup: async () => reportSetupOrNone(await documents.reportSetup()),
  pictures: (pages, setup) => pictures(pages, setup, documents.asset),
});

/** The letterhead of the lab that the user has currently selected, read from the server. */
const servedPaper = ({ admin }: DesktopCore): Paper => ({
  setup: () => admin((server, token) => server.getReportSetup(token)),
  pictures: (pages, setup) =>
    loadPagePictures(pages, setup, async id => {
      const picture = await admin((server, token) => server.letterheadPicture(token, id));
      return picture && Buffer.from(picture.base64, 'base64');
    }),
});

type Inputs = PageInputs & { paper: Paper };

async function pageInputs({ core, ctx: { timeZone }, output }: DocumentContext, paper = heldPaper(core)): Promise<Inputs> {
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

async function draw(
  { output }: DocumentContext,
  { paper, setup }: Inputs,
  pages: LaidOutPage[],
  title: string,
): Promise<Uint8Array> {
  return output.draw(pages, await paper.pictures(pages, setup), title);
}

/** Creates a title such as "R1-007 report 14.32". */
function titleOf(number: string, what: 'report' | 'invoice', { printedAt, timeZone }: PageInputs): string {
  const time = printedAt.toLocaleTimeString('en-GB', { hour: '2-digit', minute: '2-digit', timeZone }).replace(':', '.');
  return `${formatDayNumber(number)} ${what} ${time}`;
}

function messageOf(
  { setup }: PageInputs,
  { document, patientName, number }: { document: Given['document']; patientName: string; number: string },
): string {
  return whatsappMessage({ labName: setup.letterhead?.labName, document, patientName, patientInvoiceNumber: number });
}
