import type { PatientInvoiceDoctor } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Section } from '@orvane/ui-kit';
import type { Place } from '../../look/page-slots.tsx';
import { ContactForm } from '../../records/contact-form.tsx';
import { requireRowInFreshList } from '../../records/require-row-in-fresh-list.ts';
import { useChange } from '../../records/use-change.ts';
import { PATIENT_INVOICE_DOCTOR_CONTACT, useContact } from '../../records/use-contact.ts';
import { useRecordForm } from '../../records/use-record-form.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { NameAndVisibility } from './name-and-visibility.tsx';
import { needName } from './setup-columns.tsx';
import { SETUP_PROBLEMS } from './setup-problems.ts';

type PatientInvoiceDoctorFormProps = {
  api: Pick<Bridge, 'getInvoicingSetup' | 'savePatientInvoiceDoctor'>;
  /** The saved doctor, or null for a new one. */
  row: PatientInvoiceDoctor | null;
  /** The id for a new doctor. Saving again with the same id doesn't create a second doctor. */
  newId?: string;
  canChange: boolean;
  /**
   * Called after the server has saved the doctor. `isTypedOn` returns whether more was typed while saving. `onSaved` resolves to
   * true if the doctor could be reloaded.
   */
  onSaved: (made: { isTypedOn: () => boolean }) => Promise<boolean>;
  onCancel: () => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
  /**
   * The contact fields are shown in the element `side`, and the save bar in the element `saveSide`. Both elements are beside the
   * form.
   */
  side: Place;
  saveSide: Place;
};

/** The form for a referring doctor. Use the doctor's id as its `key`, since the form's state belongs to one doctor. */
export function PatientInvoiceDoctorForm(props: PatientInvoiceDoctorFormProps) {
  const { api, row, newId, onSaved, onFailure, ...rest } = props;
  const fields = useRecordForm({ name: row?.name ?? '', hidden: row?.hidden ?? false });
  const { values, changes, set, settle } = fields;
  const contact = useContact(PATIENT_INVOICE_DOCTOR_CONTACT, row);
  const change = useChange(onFailure, SETUP_PROBLEMS);

  async function save(isTypedOn: () => boolean) {
    const stop = needName(values) ?? contact.problem;
    if (stop !== null) return change.setProblem(stop);
    const now = row
      ? requireRowInFreshList((await api.getInvoicingSetup()).patientInvoiceDoctors, one => one.id === row.id)
      : null;
    const { name, hidden } = { ...values, ...now, ...changes };
    const id = row?.id ?? newId;
    await api.savePatientInvoiceDoctor({ ...(id !== undefined && { id }), name: name.trim(), hidden, ...contact.saved(now) });
    if (!(await onSaved({ isTypedOn }))) return;
    settle(values);
    contact.settle(contact.values);
  }

  return (
    <ContactForm {...rest} label="Doctor" fields={fields} contact={contact} change={change} isNew={!row} save={save}>
      <Section title="Doctor">
        <div className="grid gap-3 sm:grid-cols-2">
          <NameAndVisibility values={values} isNew={!row} onChange={set} />
        </div>
      </Section>
    </ContactForm>
  );
}
