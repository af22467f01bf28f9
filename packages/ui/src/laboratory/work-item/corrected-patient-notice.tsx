import type { WorkInvoiceLine } from '@orvane/application';
import type { PatientAtInvoicing } from '@orvane/contracts';
import { Notice } from '@orvane/ui-kit';
import { ageLabel, sexLabel } from '../../patients/patient-text.ts';

const who = ({ sex, age }: PatientAtInvoicing) => `${sexLabel(sex)}, ${ageLabel(age)}`;

/** Warns that the patient's age or sex was corrected after billing. Results are still marked as high or low by the old data. */
export function CorrectedPatientNotice({ line: { patient, patientNow, stage } }: { line: WorkInvoiceLine }) {
  if (!patientNow) return null;
  const wasGiven = stage === 'handed-over' || stage === 'partly-handed-over';
  return (
    <Notice tone="problem">
      The patient’s record now says {who(patientNow)}. This invoice was made for {who(patient)}, and its results are marked and
      printed that way.{!wasGiven && ' If the record is right, cancel this invoice and make it again.'}
    </Notice>
  );
}
