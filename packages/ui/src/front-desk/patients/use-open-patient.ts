import type { ListedPatient } from '@orvane/application';
import type { TypedPatient } from '@orvane/requests';
import { useState } from 'react';
import { useNewestRequest } from '../../reading/use-newest-request.ts';
import type { PaneTab } from './patient-card-with-tabs.tsx';
import type { PatientList } from './use-patient-list-and-open-patient.ts';

export type OpenPatient = ReturnType<typeof useOpenPatient>;

/** What is open beside the list: the form for a new patient, or a patient with one of their tabs or invoices. */
export function useOpenPatient(list: PatientList, startsNew: boolean) {
  const [isNew, setNew] = useState(startsNew);
  const [chosenTab, setTab] = useState<{ patientId: string; tab: PaneTab } | null>(null);
  const [invoice, setInvoice] = useState<{ patientId: string; id: string } | null>(null);
  const begin = useNewestRequest();
  const patient = isNew ? null : list.open;

  function open(patientId: string | null) {
    begin();
    setNew(patientId === null);
    setInvoice(null);
    if (patientId !== null) list.choose(patientId);
  }

  return {
    isNew,
    patient,
    tab: patient && chosenTab?.patientId === patient.id ? chosenTab.tab : 'Visits',
    invoiceId: patient && invoice?.patientId === patient.id ? invoice.id : null,
    open,
    openNew: () => open(null),
    /** Closes the form for a new patient, and shows the patient who was open before. */
    leaveNew() {
      begin();
      setNew(false);
    },
    openTab(patientId: string, tab: PaneTab) {
      list.choose(patientId);
      setTab({ patientId, tab });
    },
    openInvoice(patientId: string, id: string) {
      list.choose(patientId);
      setInvoice({ patientId, id });
    },
    leaveInvoice: () => setInvoice(null),
    /** Reads a patient again after saving, and shows this patient unless the user has opened another one meanwhile. */
    async readStored(
      id: string,
      entry: Pick<TypedPatient, 'phone' | 'name'>,
      show: (stored: ListedPatient | null) => void,
    ): Promise<ListedPatient | null> {
      const isStillWanted = begin();
      const stored = await list.readStored(id, entry);
      if (isStillWanted()) show(stored);
      return stored;
    },
  };
}
