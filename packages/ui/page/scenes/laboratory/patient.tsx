/*
 * Shows a patient's history in PatientTab, found by patient or by invoice, and in a dialog. All
 * scenes share one set of fake answers, which builds each history page from a total and an offset,
 * so a request for further visits gets the page that belongs to it.
 */
import { Button } from '@orvane/ui-kit';
import { useState } from 'react';
import { PatientRecordDialog } from '../../../src/laboratory/patient/patient-record-dialog.tsx';
import { PatientTab } from '../../../src/laboratory/patient/patient-tab.tsx';
import { idOf, listedPatient } from '../../made-up-lab.ts';
import { historyPage } from '../../made-up-visits.ts';
import type { Scene } from '../../scene.ts';

const ASHA = { id: idOf(61), name: 'Asha Pillai' };

const answers = (total: number, change = {}): Scene['answers'] => ({
  // The first request may come without an offset and then starts at 0. The id is ignored, so any
  // patient gets the same history.
  patientRecord: (_, offset = 0) => historyPage(total, offset, change),
  patientHistory: (_, offset = 0) => historyPage(total, offset, change),
  listPatients: [listedPatient(61, ASHA.name)],
  updatePatient: undefined,
});

export const Visits: Scene = {
  answers: answers(25),
  shows: ({ api, note }) => (
    <PatientTab
      api={api}
      of={{ patientId: ASHA.id }}
      timeZone="Asia/Kolkata"
      visits
      showPatient={false}
      onOpenInvoice={id => note('opened', id)}
      onHistory={({ earlier }) => note('history', earlier.length)}
    />
  ),
};
/**
 * This tab starts from an invoice instead of a patient id, and the change tells it that the server
 * has older visits than these three.
 */
export const EarlierReports: Scene = {
  answers: answers(3, { olderOnServer: true }),
  shows: ({ api, note }) => (
    <PatientTab
      api={api}
      of={{ patientInvoiceId: idOf(900) }}
      timeZone="Asia/Kolkata"
      edit={api}
      onReport={id => note('report', id)}
      onPatientSaved={() => note('saved')}
    />
  ),
};
/**
 * There is no patient and no visit, yet editing is still offered to the tab.
 */
export const Unheld: Scene = {
  answers: answers(0, { patient: null }),
  shows: ({ api }) => <PatientTab api={api} of={{ patientInvoiceId: idOf(900) }} timeZone="Asia/Kolkata" edit={api} />,
};
export const Record: Scene = {
  answers: answers(12),
  shows: function Searched({ api }) {
    const [open, setOpen] = useState(true);
    // Closing removes the dialog from the tree, so it starts afresh when opened again.
    return (
      <>
        <Button onClick={() => setOpen(true)}>{ASHA.name}</Button>
        {open && <PatientRecordDialog patient={ASHA} api={api} canEdit onClose={() => setOpen(false)} />}
      </>
    );
  },
};
