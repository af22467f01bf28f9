// The setup of the demo lab. It is complete, so that new users can start to work immediately.
import type { FirstSetup } from '../company.ts';
import { emptyLab } from '../empty-lab.ts';
import { tokenHash } from '../secrets.ts';
import type { ActivationCode, Signatory } from '../setup.ts';
import { catalogContent, listsForComputers, reportSetupContent } from '../snapshots.ts';
import { demoAnalytes } from './catalog/analytes.ts';
import { demoDepartments, demoPackages, demoTests } from './catalog/index.ts';
import { demoMasterTests } from './catalog/master.ts';
import { demoInvoicing } from './counter.ts';
import { demoId } from './ids.ts';
import { defaultSource, demoEquipment, demoSources } from './sources.ts';
import { demoPeople, demoRoles } from './staff.ts';

export { demoId } from './ids.ts';
export { DEMO_PASSWORD, demoLogins } from './staff.ts';

/**
 * The id comes from the short key, not from the displayed name, so the name can change while the
 * id stays the same.
 */
const LAB = { id: demoId('lab', 'Kayal'), name: 'Kayal Diagnostics' };

const labDetails = {
  labName: LAB.name,
  addressLines: ['14/226 Jetty Road', 'Alappuzha, Kerala 688001'],
  phone: '0477 555 0100',
  email: 'hello@kayal.example',
  registrationNumber: 'KL-DEMO-0042',
};

/**
 * `staffId` is made in the same way as the ids in `demoPeople`. The username must therefore be one
 * from the staff list, or the signatory points to nobody. Both ids change if the username changes.
 */
const signatory = (username: string, qualifications: string, sortOrder: number): Signatory => ({
  id: demoId('signatory', username),
  staffId: demoId('staff', username),
  qualifications,
  signatureAssetId: null,
  sortOrder,
  retiredAt: null,
});
const REKHA = signatory('rekha', 'MD Pathology, consultant pathologist', 1);
/**
 * Signs for the departments MICRO and SERO in `demoSetup`. The other signatory gets every other
 * department, including any that is added later.
 */
const TOBIN = signatory('tobin', 'MD Microbiology, consultant microbiologist', 2);

/**
 * Makes an activation code for one computer. If `invoiceCode` is null, the computer can't bill patients and has no cash drawer.
 */
export const activationCode = (code: string, invoiceCode: string | null, expiresAt: string): ActivationCode => ({
  codeHash: tokenHash(code),
  expiresAt,
  invoiceCode,
});

/**
 * Each call builds a new outer object and hashes the demo password again. Lists such as
 * `demoDepartments` and `demoRoles` are the same objects in every result, so a caller that changes
 * them in place changes them for all later calls too.
 */
export function demoSetup(): FirstSetup {
  // The empty lab must be spread first, since the fields after it replace its values. Placed last,
  // it would overwrite the demo data with its own.
  return {
    ...emptyLab(LAB),
    people: demoPeople(LAB.id),
    masterTests: demoMasterTests,
    departments: demoDepartments,
    analytes: demoAnalytes,

    settings: {
      offlineDays: 7,
      lockMinutes: 15,
      labDetails,
      letterheadOptions: {
        show: { address: true, phone: true, email: true, registrationNumber: true },
        footerText: 'Results relate only to the sample tested.\nPlease read them together with your doctor.',
      },
      logo: null,
      timeZone: 'Asia/Kolkata',
      sloAtRiskPercent: 80,
      keepMonths: 6,
      readiness: { done: [], dismissed: false },
    },
    features: [
      { name: 'letterhead-designer', label: 'Letterhead designer', switchedOnAt: '2026-01-05T04:30:00.000Z' },
      { name: 'rule-conditions', label: 'Conditions of reference rules', switchedOnAt: '2026-01-05T04:30:00.000Z' },
    ],
    roles: demoRoles,
    tests: demoTests(defaultSource),
    packages: demoPackages,
    equipment: demoEquipment,
    sources: demoSources,
    invoicing: demoInvoicing,
    signatories: [REKHA, TOBIN],
    departmentSignatories: Object.fromEntries(
      demoDepartments.map(({ code }) => [code, [['MICRO', 'SERO'].includes(code) ? TOBIN.id : REKHA.id]]),
    ),
  };
}

/** The demo lab's catalog and settings as its computers store them, but without version numbers. */
export function demoSnapshots() {
  const setup = demoSetup();
  // One setup serves as both the lab's and the company's part, because the demo's `FirstSetup`
  // holds the fields of both. Building it once also avoids hashing the password a second time.
  const lab = { setup, company: setup };
  return { catalog: catalogContent(lab), invoicing: listsForComputers(setup), reportSetup: reportSetupContent(lab) };
}
