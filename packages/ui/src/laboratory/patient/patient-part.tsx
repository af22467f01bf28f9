/*
 * Shows who a patient is: a line of personal details above a line on their visits, or a sentence
 * in their place when the patient is null. The plain section takes its buttons from outside
 * through `actions`. The editable variant wraps it, adds a button that starts the edit, and draws
 * the edit's dialog and notice beside it.
 */
import type { PatientHistory } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { Button, Section } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { ageLabel, sexLabel } from '../../patients/patient-text.ts';
import { usePatientEdit } from '../../patients/use-patient-edit.tsx';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatDay } from '../../words/time-text.ts';
import { visitCountText } from './older-visits-hint.tsx';

type Patient = NonNullable<PatientHistory['patient']>;

type PatientPartProps = Pick<PatientHistory, 'patient' | 'olderOnServer'> & { actions?: ReactNode };

/** Shows the patient's details, if this computer has them. */
export function PatientPart({ patient, olderOnServer, actions }: PatientPartProps) {
  return (
    <Section title={patient?.name ?? 'Patient'} actions={actions}>
      {patient ? (
        <>
          <p className="wrap-anywhere">{recordLine(patient)}</p>
          <p className="text-small text-muted">{visitsLine(patient, olderOnServer)}</p>
        </>
      ) : (
        <p className="text-muted">
          This patient is not on this computer yet: the name is a placeholder, and the age and sex are not known.
        </p>
      )}
    </Section>
  );
}

const recordLine = ({ age, birthYear, sex, phone, address }: Patient) =>
  joinWithDots(`${ageLabel(age)} (born ${birthYear})`, sexLabel(sex), phone, address);

/**
 * With no first visit day, only the count remains: null and 2 visits give "2 visits on this
 * computer". Zero is worded here and never reaches `visitCountText`, so it doesn't depend on
 * `olderOnServer`.
 */
function visitsLine({ firstVisitDay, visits }: Patient, olderOnServer: PatientHistory['olderOnServer']): string {
  return joinWithDots(
    firstVisitDay && `Patient since ${formatDay(firstVisitDay)}`,
    visits === 0 ? 'No visit held here' : visitCountText(visits, olderOnServer),
  );
}

export type PatientEdits = Pick<Bridge, 'listPatients' | 'updatePatient'>;

type EditablePatientProps = Pick<PatientHistory, 'olderOnServer'> & {
  patient: Patient;
  edits: PatientEdits;
  onSaved: () => void;
};

/**
 * Needs a patient that is not null, since `start` is handed that record. The hook returns the
 * dialog and the notice as elements, so both must stay in the output for the edit to be seen.
 */
export function PatientWithEditButton({ patient, olderOnServer, edits, onSaved }: EditablePatientProps) {
  const { start, dialog, notice } = usePatientEdit(edits, onSaved);
  return (
    <>
      <PatientPart
        patient={patient}
        olderOnServer={olderOnServer}
        actions={
          <Button size="sm" onClick={() => start(patient)}>
            Edit patient
          </Button>
        }
      />
      {notice}
      {dialog}
    </>
  );
}
