/*
 * Shows either one invoice of the open patient or the patient's card with its tabs, depending on
 * `open.invoiceId`. Both branches share the visits kept in `record`: the card stores there what it
 * loads, while the invoice branch finds its line there and has that visit read again after a
 * change.
 */
import type { ListedPatient } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import type { useBilling } from '../../invoicing/use-billing.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import { DetailsForm, ReadOnlyPatientDetails } from '../../patients/details-form.tsx';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { InvoiceOpenedFromVisits, type InvoiceWork } from './invoice-opened-from-visits.tsx';
import { PatientCardWithTabs } from './patient-card-with-tabs.tsx';
import type { useLastPatientHistoryCache } from './use-last-patient-history-cache.ts';
import type { OpenPatient } from './use-open-patient.ts';
import type { PatientList } from './use-patient-list-and-open-patient.ts';

type OpenPatientPaneProps = {
  api: Bridge;
  permissions: readonly string[];
  canWrite: boolean;
  canInvoice: boolean;
  shell: ShellLink;
  work?: InvoiceWork | undefined;
  list: PatientList;
  open: OpenPatient;
  patient: ListedPatient;
  record: ReturnType<typeof useLastPatientHistoryCache>;
  billing: ReturnType<typeof useBilling>;
  /** Whether the patient's details contain unsaved text. */
  hasTyping: boolean;
  /** Calls `go`. If typed text would be lost, first asks the user whether to continue. */
  guard: (go: () => void) => void;
  onDraft: ReportDraft;
  /** Goes back from an invoice to its patient. */
  onUp: () => void;
};

/** Shows the open patient or one of the patient's invoices. */
export function OpenPatientPane(props: OpenPatientPaneProps) {
  const { api, permissions, canWrite, canInvoice, shell, work, list, open, patient, record, billing, hasTyping, guard } = props;
  const { id } = patient;
  const { invoiceId } = open;
  // The line is null if the invoice isn't among the visits loaded for this patient so far. A
  // refusal of `billing` is also passed on as null, so the invoice can't tell it from billing that
  // is still missing.
  if (invoiceId !== null) {
    return (
      <InvoiceOpenedFromVisits
        api={api}
        permissions={permissions}
        shell={shell}
        patientName={patient.name}
        patientInvoiceId={invoiceId}
        line={record.of(id)?.earlier.find(visit => visit.patientInvoiceId === invoiceId) ?? null}
        work={work}
        billing={billing && 'refusal' in billing ? null : billing}
        onUp={props.onUp}
        onChanged={() => record.readVisitAgain(id, invoiceId)}
      />
    );
  }

  // The card mounts this element only while its Details tab is open. After a refused save, the
  // list is left alone if `readStored` hands back no patient.
  const details = canWrite ? (
    <DetailsForm
      api={api}
      patient={patient}
      onDraft={props.onDraft}
      onSaved={entry => {
        shell.statusChanged();
        return open.readStored(id, entry, list.show);
      }}
      onRefused={() => open.readStored(id, patient, latest => latest && list.show(latest))}
    />
  ) : (
    <ReadOnlyPatientDetails patient={patient} />
  );
  // The key gives another patient a fresh card, so its reload counter starts again at 0. Without
  // the right to invoice, `onNewInvoice` is undefined and the card leaves the button out.
  return (
    <PatientCardWithTabs
      key={id}
      api={api}
      shell={shell}
      patient={patient}
      tab={open.tab}
      onTab={tab => open.openTab(id, tab)}
      isSearching={list.isSearching}
      billing={billing}
      record={record.of(id)}
      onRecord={history => record.hold(id, history)}
      canWrite={canWrite}
      hasTyping={hasTyping}
      guard={guard}
      onNewInvoice={canInvoice ? () => shell.openNewPatientInvoice(patient) : undefined}
      onOpenInvoice={invoice => open.openInvoice(id, invoice)}
      details={details}
    />
  );
}
