// Made-up reports and invoices of the demo lab, to look at documents and to measure how fast they are made.
import { copyTest } from '@orvane/application';
import { type CopiedParameter, type CopiedTest, type ReportSetup, reportSetupSchema } from '@orvane/contracts';
import { ageInDays, band, formatWithoutExponent, type ReleasedVersion, sexesOverlap } from '@orvane/domain';
import type { PatientInvoiceLayoutInput, ReportInput, ReportPatient, ReportTestInput } from '@orvane/templates';
import { demoSnapshots } from '../lab-server/src/demo/index.ts';

/**
 * Takes the demo lab's catalog and setup once, when the module loads, and builds the input for
 * report and invoice layouts from them. A test is copied out of the catalog, given made-up results
 * by `releasedTest`, and passed to `report`; `invoice` needs no results. All of them share one
 * patient, one invoice head and one printing time. The builders end by spreading `more`, so a
 * caller can replace whole fields but must spread nested objects itself.
 */
const { catalog, reportSetup } = demoSnapshots();

/**
 * The revision comes first in the spread, so a revision inside `reportSetup` would win over '1'.
 */
export const setup: ReportSetup = reportSetupSchema.parse({ revision: '1', ...reportSetup });

const age = { value: 42, unit: 'years' } as const;
/**
 * `ageDays` is derived from `age`, so the two agree. `madeUpValue` picks the normal range by these
 * days and by the sex.
 */
const patient: ReportPatient = { name: 'Sreelakshmi Menon', sex: 'female', age, ageDays: ageInDays(age), phone: '9847000042' };

const patientInvoice = {
  number: 'R1-081126-1432-007',
  placedAt: '2026-11-08T09:10:00+05:30',
  patientInvoiceDoctorName: 'Dr Anita Joseph',
};
const printing = { printedAt: '2026-11-08T17:20:00+05:30', timeZone: 'Asia/Kolkata' };

/**
 * Throws on an unknown code, so a test renamed in the demo catalog stops the caller at once
 * instead of leaving a gap in a document.
 */
export function demoTest(shortCode: string): CopiedTest {
  const test = catalog.tests.find(({ content }) => content.shortCode === shortCode);
  if (!test) throw new Error(`The demo lab has no test ${shortCode}`);
  return copyTest(test, catalog.departments);
}

export const allTests = (): CopiedTest[] => catalog.tests.map(test => copyTest(test, catalog.departments));

/** Returns an example value, usually within the normal range. For numbers, every seventh value is above the range. */
function madeUpValue({ resultType, options, normalOptions = [], rules, decimals }: CopiedParameter, place: number): string {
  if (resultType === 'choice') return normalOptions[0] ?? options[0] ?? '';
  if (resultType === 'text') return 'As expected for the age; nothing unusual was seen.';
  // Takes the first rule without a condition that fits the shared patient's sex and age, whichever
  // patient the report later names. The lower age limit counts as inside the band and the upper
  // one as outside, so adjoining bands don't both match.
  const rule = rules.find(one => {
    const { from, to } = band(one);
    return !one.condition && sexesOverlap(one.sex, patient.sex) && from <= patient.ageDays && patient.ageDays < to;
  });
  const low = rule?.low ?? 0;
  // Without an upper limit, twice the lower one is used: 60 gives 120. If the lower limit is
  // missing or 0, the upper one becomes 20, so the range is never empty.
  const high = rule?.high ?? (low || 10) * 2;
  // For a range of 70 to 100, most places give 88, which is 60% of the way up. Places 6, 13, 20
  // and so on give 120.
  const value = place % 7 === 6 ? high * 1.2 : low + (high - low) * 0.6;
  return formatWithoutExponent(Number(value.toFixed(decimals ?? 1)));
}

/**
 * `more` changes fields of the version, not the stage around it. Calculated parameters are
 * filtered out before the places are counted, so they get no result here and don't shift which
 * value comes out high.
 */
export function releasedTest(content: CopiedTest, more: Partial<ReleasedVersion> = {}): ReportTestInput {
  const signs = setup.departments.find(({ code }) => code === content.departmentCode)?.patientInvoiceReportSignatories ?? [];
  return {
    content,
    stage: 'released',
    collectedAt: '2026-11-08T09:30:00+05:30',
    version: {
      version: 1,
      results: content.parameters
        .filter(({ resultType }) => resultType !== 'calculated')
        .map((parameter, place) => ({
          code: parameter.code,
          value: madeUpValue(parameter, place),
          calculatedOverride: false,
          markOverride: null,
        })),
      remark: '',
      patientInvoiceReportSignatories: signs.map(({ name, qualifications, signatureAssetId, staffId }) => ({
        name,
        qualifications,
        signatureAssetId,
        staffId,
      })),
      releasedAt: '2026-11-08T14:00:00+05:30',
      releasedBy: 'made-up',
      mode: 'approved',
      reason: null,
      ...more,
    },
  };
}

export function report(tests: readonly ReportTestInput[], more: Partial<ReportInput> = {}): ReportInput {
  return { patientInvoice, patient, tests, setup, ...printing, include: 'all', ...more };
}

export function invoice(more: Partial<PatientInvoiceLayoutInput> = {}): PatientInvoiceLayoutInput {
  // Prices come from the place in this list and not from the catalog: 35,000, 52,550, 70,100 and
  // 87,650 paise, together 245,300. The discount and payments in `draw.ts` are worked out from
  // that sum.
  const items = ['CBC', 'LIPID', 'TFT', 'HBA1C'].map((shortCode, place) => ({
    name: demoTest(shortCode).name,
    pricePaise: 35_000 + place * 17_550,
  }));
  const grossPaise = items.reduce((sum, { pricePaise }) => sum + pricePaise, 0);
  return {
    patientInvoice: {
      ...patientInvoice,
      items,
      grossPaise,
      discountPaise: 0,
      serviceChargePaise: 0,
      taxPaise: 0,
      totalPaise: grossPaise,
    },
    state: {
      cancelled: false,
      clientPays: false,
      discountStatus: 'none',
      totalPaise: grossPaise,
      balanceDuePaise: grossPaise,
      refundDuePaise: 0,
    },
    patientPayments: [],
    patientRefunds: [],
    patient,
    setup,
    ...printing,
    clientName: null,
    ...more,
  };
}
