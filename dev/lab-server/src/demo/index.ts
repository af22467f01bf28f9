// A lab that a newcomer can work in at once.
import type { SetupPatientInvoiceReportSignatory } from '@orvane/contracts';
import { tokenHash } from '../secrets.ts';
import type { ActivationCode, Setup } from '../setup.ts';
import { DEPARTMENTS, demoCatalog } from './catalog/index.ts';
import { demoInvoicing } from './counter.ts';
import { demoId } from './ids.ts';
import { defaultSource, demoEquipment, demoSources, sourcesOf } from './sources.ts';
import { demoRoles, demoStaff } from './staff.ts';

export { demoId } from './ids.ts';
export { DEMO_PASSWORD, demoLogins } from './staff.ts';

const LAB = { id: demoId('lab', 'Kayal'), name: 'Kayal Diagnostics' };

const labDetails = {
  labName: LAB.name,
  addressLines: ['14/226 Jetty Road', 'Alappuzha, Kerala 688001'],
  phone: '0477 555 0100',
  email: 'hello@kayal.example',
  registrationNumber: 'KL-DEMO-0042',
};

const footerText = 'Results relate only to the sample tested.\nPlease read them together with your doctor.';

const signatory = (username: string, name: string, qualifications: string): SetupPatientInvoiceReportSignatory => ({
  id: demoId('signatory', username),
  name,
  qualifications,
  signatureAssetId: null,
  staffId: demoId('staff', username),
});
const REKHA = signatory('rekha', 'Dr Rekha Thenmala', 'MD Pathology, consultant pathologist');
const TOBIN = signatory('tobin', 'Dr Tobin Arackal', 'MD Microbiology, consultant microbiologist');

/** An activation code good for one computer, and when it ends; a computer with an invoice code is a counter. */
export const activationCode = (code: string, invoiceCode: string | null, expiresAt: string): ActivationCode => ({
  codeHash: tokenHash(code),
  expiresAt,
  invoiceCode,
});

export function demoSetup(): Setup {
  const catalog = demoCatalog(defaultSource);
  return {
    lab: LAB,
    settings: {
      offlineDays: 7,
      lockMinutes: 15,
      labDetails,
      letterheadOptions: { show: { address: true, phone: true, email: true, registrationNumber: true }, footerText },
      logo: null,
      timeZone: 'Asia/Kolkata',
      sloAtRiskPercent: 80,
      keepMonths: 6,
      readiness: { done: [], dismissed: false },
      features: ['letterhead-designer', 'rule-conditions'],
    },
    roles: demoRoles,
    staff: demoStaff(),
    computers: [],
    activationCodes: [],
    catalog,
    invoicing: demoInvoicing,
    equipment: demoEquipment,
    reportSetup: {
      approvalMode: 'manual',
      letterhead: { ...labDetails, footerText },
      logo: null,
      labDetails,
      headerAssetId: null,
      footerAssetId: null,
      departments: DEPARTMENTS.map(({ code }) => ({
        code,
        patientInvoiceReportSignatories: ['MICRO', 'SERO'].includes(code) ? [TOBIN] : [REKHA],
      })),
      patientInvoiceReportSignatories: [REKHA, TOBIN],
      sources: demoSources,
      testSources: catalog.tests.map(({ id, defaultSourceId }) => ({
        testId: id,
        defaultSourceId,
        sourceIds: sourcesOf(defaultSourceId),
      })),
    },
    pictures: {},
  };
}
