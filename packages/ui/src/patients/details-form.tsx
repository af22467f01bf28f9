import type { ListedPatient } from '@orvane/application';
import type { Bridge, TypedPatient } from '@orvane/requests';
import { Fact, Facts, SaveBar } from '@orvane/ui-kit';
import { useState } from 'react';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import { useAttempt } from '../saving/use-attempt.ts';
import { useDraft } from '../saving/use-draft.ts';
import { knownRefusal, type RefusalWords } from '../words/refusal.ts';
import { formatDay } from '../words/time-text.ts';
import { PatientFields } from './patient-fields.tsx';
import { samePatientForm, toExpected, toForm, validatePatientForm } from './patient-form.ts';
import { ageLabel, birthText, sexLabel } from './patient-text.ts';
import { RenameWarning } from './rename-warning.tsx';

/**
 * Returns the message that tells the user why a patient's details couldn't be saved. `specific` holds the form's own messages by
 * error code.
 */
export const saveProblem = (error: unknown, specific: RefusalWords = {}): string =>
  knownRefusal(error, specific) ?? 'The patient could not be saved. Please try again.';

const CHANGED_ELSEWHERE: RefusalWords = {
  PATIENT_CHANGED:
    'This patient was changed on another computer. Your edit was not saved. Click Discard changes to load the latest details, then enter your change again.',
};

type DetailsFormProps = {
  api: Pick<Bridge, 'updatePatient'>;
  patient: ListedPatient;
  onDraft: ReportDraft;
  /** Called after a save. Reads the patient again, and returns null if the patient can't be found. */
  onSaved: (entry: TypedPatient) => Promise<ListedPatient | null>;
  onRefused: () => void;
};

/**
 * The form for editing the open patient's details. If another computer has changed the patient since the form was loaded, the
 * save is refused and doesn't overwrite that change.
 */
export function DetailsForm({ api, patient, onDraft, onSaved, onRefused }: DetailsFormProps) {
  const [loaded, setLoaded] = useState(patient);
  const [form, setForm] = useState(() => toForm(patient));
  const { busy, problem, setProblem, submit } = useAttempt(error => saveProblem(error, CHANGED_ELSEWHERE));
  const isDirty = !samePatientForm(form, toForm(loaded));
  useDraft(onDraft, isDirty);

  function load(latest: ListedPatient) {
    setLoaded(latest);
    setForm(toForm(latest));
  }
  if (!isDirty && !busy && patient !== loaded) load(patient);

  async function save() {
    const checked = validatePatientForm(form, toForm(loaded));
    if (checked.problem !== null) return checked.problem;
    await api.updatePatient(loaded.id, toExpected(loaded), checked.entry);
    const stored = await onSaved(checked.entry);
    if (stored) load(stored);
    return null;
  }

  return (
    <form
      aria-label="Details"
      noValidate
      className="flex flex-1 flex-col gap-4"
      onSubmit={event => {
        event.preventDefault();
        if (isDirty) submit(event, async () => setProblem(await save()), onRefused);
      }}
    >
      {/* Ignores typing while a save is running. After the save, the form loads the stored details, which would replace the
          new text. */}
      <div className="max-w-160">
        <PatientFields form={form} onChange={next => !busy && setForm(next)} />
      </div>
      <Facts label="Known">
        <Fact label="Born" value={birthText(patient.birth)} />
        <LastVisit patient={patient} />
      </Facts>
      <SaveBar
        isNew={false}
        dirty={isDirty}
        busy={busy}
        problem={problem}
        onDiscard={() => {
          load(patient);
          setProblem(null);
        }}
      >
        <RenameWarning patient={loaded} name={form.name} />
      </SaveBar>
    </form>
  );
}

export function ReadOnlyPatientDetails({ patient }: { patient: ListedPatient }) {
  const { phone, sex, age, birth, address } = patient;
  return (
    <Facts label="Details">
      <Fact label="Phone" value={phone} />
      <Fact label="Sex" value={sexLabel(sex)} />
      <Fact label="Age" value={ageLabel(age)} />
      <Fact label="Born" value={birthText(birth)} />
      <Fact label="Address" value={address} />
      <LastVisit patient={patient} />
    </Facts>
  );
}

function LastVisit({ patient: { lastVisitDay, mayHaveNewerVisits } }: { patient: ListedPatient }) {
  const day = lastVisitDay && formatDay(lastVisitDay);
  return <Fact label="Last visit" value={mayHaveNewerVisits ? 'Not known on this computer' : day} />;
}
