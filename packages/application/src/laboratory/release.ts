import type { PatientInvoiceReportSignatoryCopy, ReportSetup, SetupPatientInvoiceReportSignatory } from '@orvane/contracts';
import type { Ids, LabContext, LabTestRecord, UnitOfWorkTx } from '../store/index.ts';
import { finalResults } from './entered-results.ts';
import type { HeldReportSetup } from './lab-deps.ts';
import { type LoadedTest, patientOf, releaseBase } from './loaded-test.ts';
import { writeRecord } from './write-record.ts';

/**
 * Releases a test's saved values, either on submission or after an approval. An approver who may sign reports becomes the first
 * signatory.
 */
export function release(
  tx: UnitOfWorkTx,
  ctx: LabContext,
  ids: Ids,
  loaded: LoadedTest,
  how: HeldReportSetup & { release: 'auto' | 'approved' },
  now: Date,
): LabTestRecord {
  const { test, state } = loaded;
  const signer = how.release === 'approved' ? ctx.actorId : undefined;
  const payload = {
    type: 'LabTestReleased',
    ...releaseBase(ctx, loaded, now),
    mode: how.release,
    results: finalResults(test, state.results, patientOf(tx, loaded)),
    remark: state.remark,
    patientInvoiceReportSignatories: patientInvoiceReportSignatoriesFor(how.setup, test.content.departmentCode, signer),
  } as const;
  return writeRecord(tx, ctx, ids, loaded, payload, now, how.mode);
}

/**
 * Returns the details of the people who sign a department's reports. These details are stored with the released results. If
 * `signer` may sign reports, that person comes first.
 */
export function patientInvoiceReportSignatoriesFor(
  setup: ReportSetup | null,
  departmentCode: string,
  signer?: string,
): PatientInvoiceReportSignatoryCopy[] {
  const department = setup?.departments.find(({ code }) => code === departmentCode);
  const signatories = department?.patientInvoiceReportSignatories ?? [];
  const signing = signer && setup?.patientInvoiceReportSignatories?.find(({ staffId }) => staffId === signer);
  if (!signing) return signatories.map(copySignatory);
  return [signing, ...signatories.filter(({ staffId }) => staffId !== signer)].map(copySignatory);
}

const copySignatory = ({
  name,
  qualifications,
  signatureAssetId,
  staffId = null,
}: SetupPatientInvoiceReportSignatory): PatientInvoiceReportSignatoryCopy => ({
  name,
  qualifications,
  signatureAssetId,
  staffId,
});
