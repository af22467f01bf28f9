import { IMAGE_TYPES, type PatientInvoiceReportSignatoryStaff } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, CheckboxGroup, FileField, FormFoot, Notice, SelectField, TextField, useKeepDialogOpen } from '@orvane/ui-kit';
import { useState } from 'react';
import { usePicture } from '../../records/pictures.ts';
import { useChange } from '../../records/use-change.ts';
import { useRecordForm } from '../../records/use-record-form.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import type { Signatory } from './signing.ts';

const PROBLEMS: RefusalWords = {
  STAFF_ALREADY_SIGNS: 'That person already signs reports. Edit their signatory instead.',
  NOT_FOUND: 'That person is no longer on staff, or was deactivated. Reload and choose again.',
};

const QUALIFICATIONS_MAX = 200;
const REMOVE = 'remove';

export type PatientInvoiceReportSignatoryFormProps = {
  api: Pick<Bridge, 'savePatientInvoiceReportSignatory'>;
  /** The signatory to edit, or null for a new one. */
  signatory: Signatory | null;
  signatories: readonly Signatory[];
  staff: readonly PatientInvoiceReportSignatoryStaff[];
  onSaved: () => void;
  onCancel: () => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
};

/** Lists the staff who can be chosen for this signatory: the current person, and all active staff who aren't signatories yet. */
function choicesFor({ signatory, signatories, staff }: PatientInvoiceReportSignatoryFormProps) {
  const others = new Set(signatories.filter(({ id }) => id !== signatory?.id).map(({ staffId }) => staffId));
  return staff
    .filter(({ id, active }) => !others.has(id) && (active || id === signatory?.staffId))
    .map(({ id, name, active }) => ({ value: id, label: active ? name : `${name} (deactivated)` }));
}

/**
 * Whether another person than before was chosen for a signatory. An older server sends no `staffId`, so the names are compared
 * instead.
 */
function isReplaced({ signatory, staff }: PatientInvoiceReportSignatoryFormProps, chosenId: string): boolean {
  if (!signatory || chosenId === '') return false;
  return chosenId !== (signatory.staffId ?? staff.find(({ name }) => name === signatory.name)?.id);
}

/** The form for adding or changing a person who signs reports, with the person's qualifications and signature. */
export function PatientInvoiceReportSignatoryForm(props: PatientInvoiceReportSignatoryFormProps) {
  const { api, signatory, onSaved, onCancel, onDraft, onFailure } = props;
  const choices = choicesFor(props);
  const { values, changes, changed, set } = useRecordForm({
    // An older server sends no `staffId`. Then no name is preselected. If the user saved a wrong name without noticing it, the
    // stored signature would be assigned to that person.
    staffId: signatory ? (signatory.staffId ?? '') : (choices[0]?.value ?? ''),
    qualifications: signatory?.qualifications ?? '',
  });
  const [removes, setRemoves] = useState(false);
  const { picture, problem: pictureProblem, choose } = usePicture();
  const { run, busy, problem } = useChange(onFailure, PROBLEMS);
  useKeepDialogOpen(busy);
  useDraft(onDraft, changed || removes || picture !== null);

  // The stored signature and qualifications belong to the person who signed so far. So they are removed with that person.
  const replaced = isReplaced(props, values.staffId) ? signatory : null;
  const isOnFile = signatory?.hasSignature === true && picture === null;
  const qualificationsOf = (staffId: string) => (isReplaced(props, staffId) ? '' : (signatory?.qualifications ?? ''));
  const qualifications = values.qualifications.trim();

  async function save() {
    if (signatory) {
      await api.savePatientInvoiceReportSignatory({
        id: signatory.id,
        ...(changes.staffId !== undefined && { staffId: changes.staffId }),
        ...(changes.qualifications !== undefined && { qualifications: qualifications || null }),
        // If `signature` is left out, the server keeps the current picture.
        ...(picture ? { signature: picture } : isOnFile && (removes || replaced) && { signature: null }),
      });
    } else {
      await api.savePatientInvoiceReportSignatory({
        staffId: values.staffId,
        ...(qualifications !== '' && { qualifications }),
        ...(picture && { signature: picture }),
      });
    }
    onSaved();
  }

  const [isUnchosen, setUnchosen] = useState(false);
  return (
    <form
      className="grid gap-4"
      onSubmit={event => {
        event.preventDefault();
        setUnchosen(values.staffId === '');
        if (values.staffId !== '' && choices.length > 0) run(save);
      }}
    >
      {choices.length === 0 ? (
        <Notice>Everyone on staff already signs, or there is nobody yet. Add the person on the Staff screen first.</Notice>
      ) : (
        <div className="grid gap-1">
          <SelectField
            label="Member of staff"
            value={values.staffId}
            options={choices}
            onChange={staffId => {
              setUnchosen(false);
              const isTyped = values.qualifications !== qualificationsOf(values.staffId);
              set({ staffId, ...(!isTyped && { qualifications: qualificationsOf(staffId) }) });
            }}
          />
          <Notice>The name printed is their name on the Staff screen.</Notice>
          {replaced && (replaced.hasSignature || replaced.qualifications) && (
            <Notice>Saving removes the signature and qualifications of {replaced.name}.</Notice>
          )}
        </div>
      )}
      <TextField
        label="Qualifications"
        // Without this focus, Enter would press the button above, which retires the signatory.
        autoFocus={signatory !== null}
        maxLength={QUALIFICATIONS_MAX}
        value={values.qualifications}
        onChange={event => set({ qualifications: event.target.value })}
      />
      <div className="grid gap-1">
        <FileField label="Signature (PNG or JPEG, up to 1 MB)" accept={IMAGE_TYPES.join(',')} onFile={choose} />
        {pictureProblem && <Notice tone="problem">{pictureProblem}</Notice>}
      </div>
      {isOnFile && !replaced && (
        <CheckboxGroup
          legend="Signature on file"
          options={[{ value: REMOVE, label: 'Remove the signature on file' }]}
          selected={removes ? [REMOVE] : []}
          onChange={ticked => setRemoves(ticked.length > 0)}
        />
      )}
      {(isUnchosen || problem) && (
        <Notice tone="problem">{isUnchosen ? 'Choose the member of staff who signs.' : problem}</Notice>
      )}
      <FormFoot>
        <Button size="sm" type="submit" variant="primary" busy={busy} disabled={choices.length === 0}>
          Save
        </Button>
        <Button size="sm" disabled={busy} onClick={onCancel}>
          Cancel
        </Button>
      </FormFoot>
    </form>
  );
}
