// Makes the snapshots that computers store for offline work. They are calculated from the lab's setup.
import { createHash } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import {
  type CatalogSnapshot,
  DEFAULT_LETTERHEAD_OPTIONS,
  type Directory,
  type InvoicingSetup,
  type Letterhead,
  type LetterheadDesign,
  type Package,
  type ReportSetup,
  type SettingsResponse,
  type SetupPatientInvoiceReportSignatory,
} from '@orvane/contracts';
import { waitingReviews } from './catalog/waiting-reviews.ts';
import type { Lab, Parts } from './lab.ts';
import { limitsOf, permissionsOf, workEndedAt } from './people.ts';
import type { LabComputer, LabView, Signatory } from './setup.ts';
import { labSources } from './sources.ts';

/**
 * The parts of the lab's setup that computers download again only after a change. The staff list is downloaded with every sync
 * instead.
 */
export const SNAPSHOTS = ['catalog', 'invoicing', 'reportSetup'] as const;
export type Snapshot = (typeof SNAPSHOTS)[number];

/**
 * Functions that return the content of each part of the lab's setup, to compare it before and after a change. In both calls,
 * `computers` is the list from before the change. Otherwise, a new computer would count as changed content, and all other
 * computers would download the part again.
 */
const CONTENT: Record<Snapshot, (lab: LabView, computers: readonly LabComputer[]) => unknown> = {
  catalog: catalogContent,
  // Each computer's copy of this snapshot contains the computer's own invoice code. So a changed code also changes the snapshot.
  invoicing: ({ setup }, computers) => [
    listsForComputers(setup),
    computers.map(({ id }) => setup.computers.find(one => one.id === id)?.invoiceCode),
  ],
  reportSetup: reportSetupContent,
};

/**
 * Finds the snapshots that a change affects. A snapshot is setup data that every computer stores, such as the catalog. The whole
 * content is compared, so that no difference is missed.
 */
export function snapshotsChangedBy(lab: LabView, parts: Parts): Snapshot[] {
  const after: LabView = { setup: { ...lab.setup, ...parts }, company: { ...lab.company, ...parts } };
  const { computers } = lab.setup;
  return SNAPSHOTS.filter(snapshot => {
    const content = CONTENT[snapshot];
    return !isDeepStrictEqual(content(lab, computers), content(after, computers));
  });
}

export function directory(lab: LabView): Directory {
  const { settings, features } = lab.setup;
  const { offlineDays, lockMinutes, timeZone, sloAtRiskPercent, keepMonths } = settings;
  const content = {
    // People who have left are included, so that their earlier work still shows their names. People who never worked at this lab
    // are left out. Their `deactivatedAt` is undefined.
    staff: lab.company.people.flatMap(person => {
      const deactivatedAt = workEndedAt(person, lab.setup.lab.id);
      if (deactivatedAt === undefined) return [];
      const { id, name } = person;
      return [{ id, name, deactivatedAt, permissions: permissionsOf(lab.setup, person), ...limitsOf(lab.setup, person) }];
    }),
    settings: { offlineDays, lockMinutes, timeZone, sloAtRiskPercent, keepMonths, features: features.map(({ name }) => name) },
  };
  return { version: createHash('sha256').update(JSON.stringify(content)).digest('hex').slice(0, 16), ...content };
}

export const catalog = (lab: Lab): CatalogSnapshot => ({
  revision: String(lab.log.revisionOf('catalog')),
  ...catalogContent(lab),
});

export function catalogContent({ setup, company }: LabView): Omit<CatalogSnapshot, 'revision'> {
  return {
    tests: setup.tests,
    packages: soldPackages(setup),
    pendingCatalogTestUpdateReviews: waitingReviews({ setup, company }).length,
    departments: company.departments.filter(({ retiredAt }) => !retiredAt).map(({ code, name }) => ({ code, name })),
    analytes: company.analytes.map(({ code, name, loincCode }) => ({ code, name, loincCode })),
  };
}

/**
 * The packages as they are sold. Deactivated tests are removed, but the price stays the same. A package without any tests isn't
 * sold.
 */
function soldPackages({ tests, packages }: LabView['setup']): Package[] {
  const active = new Set(tests.filter(test => test.active).map(({ id }) => id));
  return packages.map(one => {
    const testIds = one.testIds.filter(id => active.has(id));
    return { ...one, testIds, active: one.active && testIds.length > 0 };
  });
}

export const invoicing = (lab: Lab, computer: LabComputer | null): InvoicingSetup => ({
  revision: lab.log.revisionOf('invoicing'),
  invoiceCode: computer?.invoiceCode ?? null,
  ...lab.setup.invoicing,
});

/** The billing setup that a computer stores, so that it can bill patients while offline. */
export const invoicingForComputer = (lab: Lab, computer: LabComputer): InvoicingSetup => ({
  ...invoicing(lab, computer),
  ...listsForComputers(lab.setup),
});

/**
 * The billing setup that is sent to the lab's computers. Contact details of clients, doctors and vendors are left out, and stay
 * on the server.
 */
export function listsForComputers({ invoicing }: LabView['setup']) {
  const { clients, patientInvoiceDoctors, vendors = [] } = invoicing;
  return {
    ...invoicing,
    clients: clients.map(({ id, patientInvoiceChannelId, name, clientPays, percentOffBp, hidden }) => ({
      id,
      patientInvoiceChannelId,
      name,
      clientPays,
      percentOffBp,
      hidden,
    })),
    patientInvoiceDoctors: patientInvoiceDoctors.map(({ id, name, hidden }) => ({ id, name, hidden })),
    vendors: vendors.map(({ id, name, retired, categoryId }) => ({ id, name, retired, categoryId, phone: null })),
  };
}

export const reportSetup = (lab: Lab): ReportSetup => ({
  revision: String(lab.log.revisionOf('reportSetup')),
  ...reportSetupContent(lab),
});

export function reportSetupContent({ setup, company }: LabView): Omit<ReportSetup, 'revision'> {
  const { settings, signatories, departmentSignatories, letterheadImages, testSourceRates } = setup;
  const signing = new Map(
    signatories.flatMap((signatory): [string, SetupPatientInvoiceReportSignatory][] => {
      const person = company.people.find(({ id }) => id === signatory.staffId);
      const signs = person && workEndedAt(person, setup.lab.id) === null && !signatory.retiredAt;
      return signs ? [[signatory.id, asPrinted(signatory, person.name)]] : [];
    }),
  );
  return {
    approvalMode: setup.approvalMode,
    letterhead: plainLetterhead(settings),
    logo: settings.logo,
    ...(setup.letterheadUses && { letterheadDesigns: designsInUse(setup.letterheadUses, setup.letterheads) }),
    labDetails: settings.labDetails,
    headerAssetId: letterheadImages.header,
    footerAssetId: letterheadImages.footer,
    departments: company.departments
      .filter(({ retiredAt }) => !retiredAt)
      .map(({ code }) => ({
        code,
        patientInvoiceReportSignatories: (departmentSignatories[code] ?? []).flatMap(id => signing.get(id) ?? []),
      })),
    patientInvoiceReportSignatories: [...signing.values()],
    sources: labSources(setup),
    testSources: setup.tests.map(({ id, defaultSourceId }) => {
      const priced = testSourceRates.filter(({ testId }) => testId === id).map(({ sourceId }) => sourceId);
      return { testId: id, defaultSourceId, sourceIds: [...new Set([defaultSourceId, ...priced])] };
    }),
  };
}

const asPrinted = ({ id, qualifications, signatureAssetId, staffId }: Signatory, name: string) => ({
  id,
  name,
  qualifications,
  signatureAssetId,
  staffId,
});

/** The plain letterhead, which is printed until the lab uses one of its own designs. Null until the lab's details are saved. */
function plainLetterhead({ labDetails, letterheadOptions }: SettingsResponse): Letterhead | null {
  if (!labDetails) return null;
  const { show, footerText } = letterheadOptions ?? DEFAULT_LETTERHEAD_OPTIONS;
  return {
    labName: labDetails.labName,
    addressLines: show.address ? labDetails.addressLines : [],
    phone: show.phone ? labDetails.phone : '',
    email: show.email ? labDetails.email : '',
    registrationNumber: show.registrationNumber ? labDetails.registrationNumber : '',
    footerText,
  };
}

function designsInUse(uses: { reports: string; invoices: string }, letterheads: LabView['setup']['letterheads']) {
  const inForce = (id: string): LetterheadDesign => {
    const version = letterheads.find(one => one.id === id)?.versions.at(-1);
    if (!version) throw new Error(`The letterhead ${id} prints without a version`);
    return version.document;
  };
  return { reports: inForce(uses.reports), invoices: inForce(uses.invoices) };
}
