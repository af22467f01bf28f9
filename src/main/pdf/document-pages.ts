// Turns an invoice's records into the pages of its report or its invoice, and gathers the pictures that those pages name.
import type { PatientInvoiceDocument, ReportDocument } from '@orvane/application';
import { type InvoicingSetup, NO_REPORT_SETUP, type ReportSetup } from '@orvane/contracts';
import { DomainError, type ReleasedVersion, shownDayNumber } from '@orvane/domain';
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
  /** The lab's. */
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

/** What is due before a report goes out; a discount that still waits for approval counts as not given. */
export function balanceToWarn({ patientInvoice, money }: PatientInvoiceDocument): number {
  return patientInvoice.clientPays || money.clientPays ? 0 : money.balanceForReleasePaise;
}

export function prepareReport(report: ReportDocument): PreparedReport {
  const { patientInvoice, patient, tests } = report;
  return {
    patientInvoiceId: patientInvoice.id,
    patientInvoiceNumber: patientInvoice.number,
    dayNumber: shownDayNumber(patientInvoice.number),
    patientName: patient.name,
    phone: patient.phone,
    tests: tests.flatMap(test => {
      const current = currentVersion(test);
      const { id: labTestId, content } = test.test;
      return current ? [{ labTestId, shortCode: content.shortCode, name: content.name, version: current.version }] : [];
    }),
    pending: tests.filter(isPending).map(({ test }) => test.content.name),
    balanceDuePaise: balanceToWarn(report),
  };
}

/** Each once, in the order first named. */
export function chosenTests({ tests }: ReportDocument, labTestIds: readonly string[]): { labTestId: string; version: number }[] {
  return Array.from(new Set(labTestIds), labTestId => {
    const chosen = tests.find(({ test }) => test.id === labTestId);
    if (!chosen) throw new DomainError('TEST_NOT_FOUND', 'That test is not on this invoice.');
    const current = currentVersion(chosen);
    if (!current) throw new DomainError('NOT_RELEASED', 'That test is not released.');
    return { labTestId, version: current.version };
  });
}

/** The reason for letting a report go although money is due; null when there is none and none is needed. */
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

/** The chosen tests, with the pending ones by name so that the copy says it is partial. */
export function reportPages(report: ReportDocument, labTestIds: readonly string[], inputs: PageInputs): LaidOutPage[] {
  const chosen = new Set(labTestIds);
  const isOnReport = (test: TestOfReport) => chosen.has(test.test.id) || isPending(test);
  const leftOut = report.tests.some(test => !isOnReport(test) && test.state.stage !== 'not-done');
  return reportLayout({ ...reportInput(report, report.tests.filter(isOnReport), inputs), selected: leftOut }, inputs);
}

export function reportOnScreen(report: ReportDocument, inputs: Pick<PageInputs, 'setup' | 'printedAt' | 'timeZone'>): ReportView {
  return reportViewOf(buildReportModel(reportInput(report, report.tests, inputs)));
}

/** A made-up report, to see on paper how a letterhead comes out. */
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
  // A hidden mode or client still gives its name to old invoices.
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

/** The design in force for a kind of document; a lab without designs prints its plain letterhead. */
export function printedLetterhead(
  { letterheadDesigns, labDetails, logo }: ReportSetup,
  use: 'reports' | 'invoices',
  measure: LetterheadMeasure,
): PrintedLetterhead | undefined {
  return letterheadDesigns && { design: letterheadDesigns[use], lab: labDetails ?? null, hasLogo: Boolean(logo), measure };
}

type Asset = (id: string) => Promise<Uint8Array | null | undefined>;

/** Reads every picture that the pages name, so that drawing waits for none. One that can't be had leaves its place empty. */
export const pictures = (pages: readonly LaidOutPage[], setup: ReportSetup, asset: Asset): Promise<PictureBytes> =>
  everyPicture(pages, setup, id => asset(id).catch(() => null));

/** Fails with any picture that can't be read. */
export async function everyPicture(pages: readonly LaidOutPage[], { logo }: ReportSetup, asset: Asset): Promise<PictureBytes> {
  const ids = new Set(
    pages
      .flatMap(({ letterhead = [], boxes }) => [...letterhead, ...boxes])
      .flatMap(box => (box.kind === 'image' ? [box.assetId] : [])),
  );
  const read = (id: string) => (id === LOGO_ASSET_ID ? logo && Buffer.from(logo.base64, 'base64') : asset(id));
  // All at once: each that this computer has yet to fetch may take seconds.
  const held = new Map(await Promise.all([...ids].map(async id => [id, await read(id)] as const)));
  return id => held.get(id) ?? undefined;
}
