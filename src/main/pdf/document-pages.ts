// Creates the pages of reports and invoices from their records, and loads the pictures on those pages.
import type { PatientInvoiceDocument, ReportDocument } from '@orvane/application';
import { type InvoicingSetup, NO_REPORT_SETUP, type ReportSetup } from '@orvane/contracts';
import { DomainError, formatDayNumber, type ReleasedVersion } from '@orvane/domain';
import type { PreparedReport } from '@orvane/requests';
import {
  buildReportModel,
  type LaidOutPage,
  type LetterheadMeasure,
  type LetterheadSpace,
  LOGO_ASSET_ID,
  layoutPatientInvoice,
  layoutReport,
  type PrintedLetterhead,
  type ReportInput,
  type ReportView,
  reportViewOf,
  SAMPLE_REPORT,
  type TextMeasure,
} from '@orvane/templates';
import type { PictureBytes } from './pictures.ts';

export interface PageInputs {
  setup: ReportSetup;
  printedAt: Date;
  timeZone: string;
  letterheadSpace: LetterheadSpace;
  measure: TextMeasure;
  letterheadMeasure: LetterheadMeasure;
}

export function reportSetupOrNone(setup: ReportSetup | null | undefined): ReportSetup {
  return setup ?? NO_REPORT_SETUP;
}

type TestOfReport = ReportDocument['tests'][number];

const currentVersion = ({ state }: TestOfReport): ReleasedVersion | null => state.versions.at(-1) ?? null;
const isPending = (test: TestOfReport): boolean => !currentVersion(test) && test.state.stage !== 'not-done';

/**
 * The balance to warn about before a report is given to the patient. A discount that still waits for approval isn't subtracted.
 */
export function balanceToWarn({ patientInvoice, money }: PatientInvoiceDocument): number {
  return patientInvoice.clientPays || money.clientPays ? 0 : money.balanceForReleasePaise;
}

export function prepareReport(report: ReportDocument): PreparedReport {
  const { patientInvoice, patient, tests, money } = report;
  const balanceDuePaise = balanceToWarn(report);
  return {
    patientInvoiceId: patientInvoice.id,
    patientInvoiceNumber: patientInvoice.number,
    dayNumber: formatDayNumber(patientInvoice.number),
    patientName: patient.name,
    phone: patient.phone,
    tests: tests.flatMap(test => {
      const current = currentVersion(test);
      const { id: labTestId, content } = test.test;
      return current ? [{ labTestId, shortCode: content.shortCode, name: content.name, version: current.version }] : [];
    }),
    pending: tests.filter(isPending).map(({ test }) => test.content.name),
    balanceDuePaise,
    waitingDiscountPaise: Math.max(0, balanceDuePaise - money.balanceDuePaise),
  };
}

/** Checks that the chosen tests are on the invoice and released. Returns each one once, in the given order. */
export function chosenTests({ tests }: ReportDocument, labTestIds: readonly string[]): { labTestId: string; version: number }[] {
  return Array.from(new Set(labTestIds), labTestId => {
    const chosen = tests.find(({ test }) => test.id === labTestId);
    if (!chosen) throw new DomainError('TEST_NOT_FOUND', 'That test is not on this invoice.');
    const current = currentVersion(chosen);
    if (!current) throw new DomainError('NOT_RELEASED', 'That test is not released.');
    return { labTestId, version: current.version };
  });
}

/**
 * Returns the reason for giving out a report although money is due, or null if none was given. Throws if money is due and there
 * is no reason.
 */
export function checkGoAhead(report: ReportDocument, goAheadReason: string | null | undefined): string | null {
  const reason = goAheadReason?.trim() || null;
  if (!reason && balanceToWarn(report) > 0) {
    throw new DomainError('GO_AHEAD_REASON_REQUIRED', 'A balance is due; take the payment or give a reason to go ahead.');
  }
  return reason;
}

function reportInput(
  { patientInvoice, patient }: ReportDocument,
  tests: readonly TestOfReport[],
  { setup, printedAt, timeZone }: Pick<PageInputs, 'setup' | 'printedAt' | 'timeZone'>,
): ReportInput {
  return {
    patientInvoice,
    patient,
    tests: tests.map(test => ({
      content: test.test.content,
      version: currentVersion(test),
      stage: test.state.stage,
      collectedAt: test.state.clockStartedAt,
    })),
    setup,
    printedAt: printedAt.toISOString(),
    timeZone,
    include: 'all',
  };
}

/** Creates a report with the chosen tests. If other tests are pending, the report lists their names and is marked as partial. */
export function reportPages(report: ReportDocument, labTestIds: readonly string[], inputs: PageInputs): LaidOutPage[] {
  const chosen = new Set(labTestIds);
  const isOnReport = (test: TestOfReport) => chosen.has(test.test.id) || isPending(test);
  const leftOut = report.tests.some(test => !isOnReport(test) && test.state.stage !== 'not-done');
  return reportLayout({ ...reportInput(report, report.tests.filter(isOnReport), inputs), selected: leftOut }, inputs);
}

export function reportOnScreen(report: ReportDocument, inputs: Pick<PageInputs, 'setup' | 'printedAt' | 'timeZone'>): ReportView {
  return reportViewOf(buildReportModel(reportInput(report, report.tests, inputs)));
}

/** Creates a made-up report, to show how a letterhead looks in print. */
export function samplePages(inputs: PageInputs): LaidOutPage[] {
  const { setup, printedAt, timeZone } = inputs;
  const printing = { setup, printedAt: printedAt.toISOString(), timeZone };
  return reportLayout({ ...SAMPLE_REPORT, ...printing, include: 'all', sample: true }, inputs);
}

function reportLayout(input: ReportInput, { setup, measure, letterheadMeasure, letterheadSpace }: PageInputs): LaidOutPage[] {
  const letterhead = printedLetterhead(setup, 'reports', letterheadMeasure);
  return layoutReport(buildReportModel(input), measure, { letterheadSpace, letterhead });
}

export function patientInvoicePages(
  { patientInvoice, events, money, patient }: PatientInvoiceDocument,
  invoicing: InvoicingSetup | null | undefined,
  { setup, printedAt, timeZone, letterheadSpace, measure, letterheadMeasure }: PageInputs,
): LaidOutPage[] {
  // Hidden payment modes and clients must be found too, because old invoices still show their names.
  const modeOf = (code: string) => invoicing?.paymentModes.find(mode => mode.code === code)?.name ?? code;
  const moved = ({ modeCode, amountPaise, occurredAt: at }: { modeCode: string; amountPaise: number; occurredAt: string }) => ({
    mode: modeOf(modeCode),
    amountPaise,
    at,
  });
  const client = patientInvoice.clientPays && invoicing?.clients.find(({ id }) => id === patientInvoice.clientId);
  return layoutPatientInvoice(
    {
      patientInvoice,
      state: money,
      patientPayments: events.flatMap(event => (event.type === 'PatientPaymentTaken' ? [moved(event)] : [])),
      patientRefunds: events.flatMap(event =>
        event.type === 'PatientRefundGiven' ? [{ ...moved(event), reason: event.reason }] : [],
      ),
      patient,
      setup,
      printedAt: printedAt.toISOString(),
      timeZone,
      clientName: client ? client.name : null,
    },
    measure,
    { letterheadSpace, letterhead: printedLetterhead(setup, 'invoices', letterheadMeasure) },
  );
}

/** The letterhead design in use for reports or invoices. Undefined if the lab has no designs and prints its plain letterhead. */
export function printedLetterhead(
  { letterheadDesigns, labDetails, logo }: ReportSetup,
  use: 'reports' | 'invoices',
  measure: LetterheadMeasure,
): PrintedLetterhead | undefined {
  return letterheadDesigns && { design: letterheadDesigns[use], lab: labDetails ?? null, hasLogo: Boolean(logo), measure };
}

type Asset = (id: string) => Promise<Uint8Array | null | undefined>;

/** Loads all pictures on the pages before they are drawn. If a picture can't be loaded, its place stays empty. */
export const pictures = (pages: readonly LaidOutPage[], setup: ReportSetup, asset: Asset): Promise<PictureBytes> =>
  loadPagePictures(pages, setup, id => asset(id).catch(() => null));

/** Loads all pictures on the pages. Throws if one of them can't be read. */
export async function loadPagePictures(
  pages: readonly LaidOutPage[],
  { logo }: ReportSetup,
  asset: Asset,
): Promise<PictureBytes> {
  const ids = new Set(
    pages
      .flatMap(({ letterhead = [], boxes }) => [...letterhead, ...boxes])
      .flatMap(box => (box.kind === 'image' ? [box.assetId] : [])),
  );
  const read = (id: string) => (id === LOGO_ASSET_ID ? logo && Buffer.from(logo.base64, 'base64') : asset(id));
  // All pictures are loaded at the same time, because downloading one may take seconds.
  const held = new Map(await Promise.all([...ids].map(async id => [id, await read(id)] as const)));
  return id => held.get(id) ?? undefined;
}
