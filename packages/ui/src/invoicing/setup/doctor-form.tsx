import type { PatientInvoiceDoctor } from '@orvane/contracts';
import { SaveBar, Section, SectionCards, TextField } from '@orvane/ui-kit';
import { useEffect, useId } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { inSide, type Place } from '../../common/page-slots.tsx';
import type { ReportDraft } from '../../common/unsaved-typing.ts';
import { heldNow } from '../../records/held-now.ts';
import { useChange } from '../../records/use-change.ts';
import { useDraft } from '../../records/use-draft.ts';
import { useRecordForm } from '../../records/use-record-form.ts';
import { NAME_MAX } from '../clients/client-form.tsx';
import { ContactFields, ContactSection } from '../contact-fields.tsx';
import { PATIENT_INVOICE_DOCTOR_CONTACT, useContact } from '../use-contact.ts';
import { FormEnd } from './form-end.tsx';
import { needName } from './setup-columns.tsx';
import { SETUP_PROBLEMS } from './setup-problems.ts';
import { Visibility } from './visibility.tsx';

type PatientInvoiceDoctorFormProps = {
  api: Pick<Bridge, 'getInvoicingSetup' | 'savePatientInvoiceDoctor'>;
  /** None makes a new one. */
  row?: PatientInvoiceDoctor;
  /** The id of a new doctor: saved twice, it is still one. */
  newId?: string;
  canChange: boolean;
  /** The server has said yes. Tells whether the doctor was read again. */
  onSaved: () => Promise<boolean>;
  onClose: () => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
  /** The third column and its foot; without them the form stands alone in one column. */
  side?: Place;
  saveSide?: Place;
};

/** A referring doctor's details. It serves one doctor: give it the doctor's id as its key. */
export function PatientInvoiceDoctorForm(props: PatientInvoiceDoctorFormProps) {
  const { api, row, newId, canChange, onSaved, onClose, onDraft, onFailure, side, saveSide } = props;
  const form = useId();
  const { values, changes, changed, set, discard, settle } = useRecordForm({
    name: row?.name ?? '',
    hidden: row?.hidden ?? false,
  });
  const contact = useContact(PATIENT_INVOICE_DOCTOR_CONTACT, row ?? null);
  const { run, busy, problem, setProblem } = useChange(onFailure, SETUP_PROBLEMS);
  const isChanged = changed || contact.changed;
  useDraft(onDraft, isChanged);
  // Why the server could not be used stands above the form until it is back; then there is nothing left to say.
  useEffect(() => {
    if (!canChange) setProblem(null);
  }, [canChange, setProblem]);

  async function save() {
    const stop = needName(values) ?? contact.problem;
    if (stop !== null) return setProblem(stop);
    const now = row ? heldNow((await api.getInvoicingSetup()).patientInvoiceDoctors, one => one.id === row.id) : null;
    const { name, hidden } = { ...values, ...now, ...changes };
    const id = row?.id ?? newId;
    await api.savePatientInvoiceDoctor({ ...(id !== undefined && { id }), name: name.trim(), hidden, ...contact.saved(now) });
    if (!(await onSaved())) return;
    settle(values);
    contact.settle(contact.values);
  }
  const canSave = canChange && (!row || isChanged);

  const fields = (
    <div className="grid gap-3 sm:grid-cols-2">
      <TextField
        label="Name"
        value={values.name}
        maxLength={NAME_MAX}
        autoFocus={!row}
        onChange={event => set({ name: event.target.value })}
      />
      <Visibility hidden={values.hidden} onChange={hidden => set({ hidden })} />
    </div>
  );
  const isAlone = side === undefined;
  const contactPart = (
    <fieldset disabled={!canChange} className="min-w-0">
      <SectionCards>{isAlone ? <ContactFields contact={contact} /> : <ContactSection contact={contact} />}</SectionCards>
    </fieldset>
  );
  return (
    <form
      id={form}
      aria-label="Doctor"
      noValidate
      onSubmit={event => (canSave ? run(event, save) : event.preventDefault())}
      className="grid gap-4"
    >
      <fieldset disabled={!canChange} className="min-w-0">
        {isAlone ? (
          fields
        ) : (
          <SectionCards>
            <Section title="Doctor">{fields}</Section>
          </SectionCards>
        )}
      </fieldset>
      {inSide(contactPart, side)}
      {canChange &&
        (isAlone ? (
          <FormEnd problem={problem} busy={busy} onClose={onClose} />
        ) : (
          inSide(
            <SaveBar
              form={form}
              busy={busy}
              dirty={isChanged}
              isNew={!row}
              problem={problem}
              onCancel={onClose}
              onDiscard={() => {
                discard();
                contact.reset();
                setProblem(null);
              }}
            />,
            saveSide,
          )
        ))}
    </form>
  );
}
