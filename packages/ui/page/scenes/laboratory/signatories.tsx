/*
 * Shows the screen for choosing who signs reports, backed by a small fake server. The server keeps
 * a list of signatories per department code and builds the report setup from it on request, so an
 * assignment made on the screen is still there when the setup is fetched again. Each scene gets
 * its own server and may replace single answers to show an empty, refused or reduced reply.
 */
import type { Department, PatientInvoiceReportSignatorySummary, ReportSetup } from '@orvane/contracts';
import type { ListedCatalogTest } from '@orvane/requests';
import { PatientInvoiceReportSignatoriesScreen } from '../../../src/laboratory/signatories/signatories-screen.tsx';
import { idOf, STAFF } from '../../made-up-lab.ts';
import { REPORT_SETUP } from '../../made-up-report.ts';
import type { Scene } from '../../scene.ts';

/**
 * One number gives the staff id, the sort order and, with 700 added, the signatory's own id.
 * Number 12 has id idOf(712) and staff id idOf(12), so the two can't be mixed up unnoticed.
 */
const signatory = (
  number: number,
  name: string,
  change: Partial<PatientInvoiceReportSignatorySummary> = {},
): PatientInvoiceReportSignatorySummary => ({
  id: idOf(700 + number),
  name,
  staffId: idOf(number),
  staffDeactivated: false,
  qualifications: 'MD (Pathology)',
  hasSignature: true,
  signatureType: 'image/png',
  sortOrder: number,
  retiredAt: null,
  ...change,
});

const SIGNATORIES = [
  signatory(1, 'Dr Meera Nair'),
  signatory(12, 'Dr Rajesh Kumar Venkatanarasimharajuvaripeta', {
    qualifications: 'MBBS, MD (Microbiology), DNB, Fellow of the College of Pathologists',
    hasSignature: false,
  }),
  signatory(13, 'Dr Anitha Thomas', { retiredAt: '2026-10-01T04:30:00.000Z', qualifications: null }),
  signatory(14, 'Dr Bijoy Mathew', { staffDeactivated: true }),
];

/**
 * The codes are the first four letters: HAEM, BIOC, MICR and HIST. The keys of the lists in
 * `answers` must use the same spelling to belong to a department.
 */
const DEPARTMENTS: Department[] = ['Haematology', 'Biochemistry', 'Microbiology', 'Histopathology'].map((name, index) => ({
  code: name.slice(0, 4).toUpperCase(),
  name,
  sortOrder: index,
  retiredAt: null,
}));

/**
 * SEND is used by a test but has no department. The cast is needed because just the two fields
 * given here are filled in.
 */
const TESTS = [...DEPARTMENTS.map(({ code }) => code), 'SEND'].map(
  departmentCode => ({ active: true, content: { departmentCode } }) as ListedCatalogTest,
);

const signedBy = (lists: Record<string, readonly PatientInvoiceReportSignatorySummary[]>): ReportSetup => ({
  ...REPORT_SETUP,
  departments: Object.entries(lists).map(([code, signers]) => ({
    code,
    patientInvoiceReportSignatories: signers.map(({ id, name, qualifications }) => ({
      id,
      name,
      qualifications,
      signatureAssetId: null,
    })),
  })),
});

/**
 * The gap skips the third signatory, who is retired, so no department starts with her.
 */
const [MEERA, RAJESH, , BIJOY] = SIGNATORIES;
/**
 * Destructured array elements may be undefined for the type checker; this filter removes that case
 * from the type as well as from the list.
 */
const some = (...signatories: (PatientInvoiceReportSignatorySummary | undefined)[]) =>
  signatories.filter(one => one !== undefined);

/** A fake server for signatories. It stores changes while the scene is open. */
function answers(): NonNullable<Scene['answers']> {
  // MICR and HIST have no list at first, while OLD has one without being among the departments.
  let lists: Record<string, readonly PatientInvoiceReportSignatorySummary[]> = {
    HAEM: some(MEERA, RAJESH, BIJOY),
    BIOC: some(MEERA),
    OLD: some(RAJESH),
  };
  return {
    getReportSetup: () => signedBy(lists),
    listPatientInvoiceReportSignatories: SIGNATORIES,
    listPatientInvoiceReportSignatoryStaff: [
      ...STAFF.map(({ id, name }) => ({ id, name, active: true })),
      { id: idOf(14), name: 'Dr Bijoy Mathew', active: false },
    ],
    listCatalogTests: TESTS,
    listDepartments: DEPARTMENTS,
    setPatientInvoiceReportDepartmentSignatories: (code, ids) => {
      // Keeps the order of `ids`, which is the order of signing in the setup, and drops ids that
      // match nobody. Sending idOf(714) and idOf(701) gives Bijoy, then Meera. The object is
      // replaced, so setups returned before don't change.
      lists = { ...lists, [code]: ids.flatMap(id => SIGNATORIES.find(one => one.id === id) ?? []) };
      return signedBy(lists);
    },
    savePatientInvoiceReportSignatory: () => signatory(1, 'Dr Meera Nair'),
  };
}

/**
 * `answers()` runs per call, so assignments in one scene don't show in another. `change` comes
 * second and wins over the server's answer of the same name.
 */
const shown = (change: Scene['answers'] = {}, loggedInOffline = false): Scene => ({
  whole: true,
  answers: { ...answers(), ...change },
  shows: ({ api, shell }) => <PatientInvoiceReportSignatoriesScreen api={api} shell={shell} loggedInOffline={loggedInOffline} />,
});

export const Departments = shown();
export const NobodyYet = shown({
  getReportSetup: signedBy({}),
  listPatientInvoiceReportSignatories: [],
  listPatientInvoiceReportSignatoryStaff: [],
});
export const WithoutCatalog = shown({
  // Just this request fails; signatories, staff and departments still arrive.
  listCatalogTests: () => {
    throw new Error('FORBIDDEN');
  },
});
/**
 * Takes `staffId` out of each summary, so the screen gets signatories without a link to a member
 * of staff.
 */
export const OlderServer = shown({
  listPatientInvoiceReportSignatories: SIGNATORIES.map(({ staffId: _, ...signatory }) => signatory),
});
export const LoggedInOffline = shown({}, true);
