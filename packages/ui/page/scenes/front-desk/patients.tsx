/*
 * Defines scenes that show the patients screen against a fake server held in memory. `shown`
 * builds a scene from prop changes and an optional list of patients, and the plain exports at the
 * end vary one or the other. The screen lists patients through the fake server, and registrations
 * and edits replace the list behind it, so the next read shows them. `WithWork` and `ComeBackTo`
 * write their own `shows`, because one passes the scene's `api` on in a further prop and the other
 * keeps state around the screen.
 */
import type { ListedPatient } from '@orvane/application';
import type { Permission } from '@orvane/domain';
import { Button } from '@orvane/ui-kit';
import { useState } from 'react';
import { PatientsScreen, type PatientsScreenProps } from '../../../src/front-desk/patients/patients-screen.tsx';
import { invoice, invoiceView, moneyAnswers } from '../../made-up-invoice-view.ts';
import { INVOICING_SETUP, idOf, listedPatient } from '../../made-up-lab.ts';
import { historyPage } from '../../made-up-visits.ts';
import type { Scene } from '../../scene.ts';

const PATIENTS: ListedPatient[] = [
  listedPatient(61, 'Asha Pillai', { lastVisitDay: '2026-11-08' }),
  listedPatient(62, 'Thekkekuttukaranveettil Muhammed Abdurahiman Kunjalikutty', {
    lastVisitDay: '2026-11-07',
    sex: 'male',
    address: 'Thekkekuttukaranveettil House, Near the Old Ferry Landing, Kuttanad, Alappuzha 688561',
  }),
  listedPatient(63, 'Unni', {
    phone: null,
    sex: 'male',
    birth: { year: 2026, month: 10, day: 27 },
    age: { value: 12, unit: 'days' },
  }),
  listedPatient(64, 'Bindu Thomas'),
];

/** A fake server for patients. Edited and new patients appear in its lists. */
function answers(patients = PATIENTS): Scene['answers'] {
  // Each call of `answers` has its own list. Changes assign a new array instead of altering this
  // one, so `PATIENTS` stays intact for the other scenes.
  let held = patients;
  // The name is compared without regard to case, the phone exactly as typed. A null phone yields
  // `undefined`, which `filter` takes as no match. An empty search matches everyone.
  const matches = ({ name, phone }: ListedPatient, search: string) =>
    name.toLowerCase().includes(search.toLowerCase()) || phone?.includes(search);
  return {
    ...moneyAnswers(invoiceView(invoice())),
    invoicingSetup: INVOICING_SETUP,
    // The limit cuts the list after the search, so it counts matches. Without a limit, `slice`
    // returns them all.
    listPatients: ({ search = '', limit }) => held.filter(patient => matches(patient, search)).slice(0, limit),
    // `birth` is left out of the fields that are merged into the listed patient.
    registerPatient: ({ birth: _, ...entry }) => {
      // `PATIENTS` uses the numbers 61 to 64, so 70 is free.
      const patientId = idOf(70);
      held = [...held, listedPatient(70, entry.name, entry)];
      return { patientId };
    },
    updatePatient: (id, { version }, { birth: _, ...entry }) => {
      // The version counts on from the one the caller sent, so 3 becomes 4. An unknown id changes
      // nothing.
      held = held.map(patient => (patient.id === id ? { ...patient, ...entry, version: version + 1 } : patient));
    },
    patientRecord: (id, offset = 0) => historyPage(id === idOf(64) ? 0 : 25, offset),
  };
}

const ALL: Permission[] = ['patient-invoices.manage', 'patient-payments.manage', 'patients.write', 'patients.read'];

const shown = (change: Partial<PatientsScreenProps> = {}, patients?: ListedPatient[]): Scene => ({
  whole: true,
  answers: answers(patients),
  // `change` comes last, so that it can override the props before it, as `MayLook` does.
  shows: ({ api, shell }) => (
    <PatientsScreen api={api} permissions={ALL} canWrite canInvoice shell={shell} pollMs={500} {...change} />
  ),
});

/** The patients page as the menu opens it, with invoices and their lab work. */
export const WithWork: Scene = {
  ...shown(),
  shows: ({ api, shell }) => (
    <PatientsScreen
      api={api}
      permissions={[...ALL, 'patient-invoices.track', 'lab-test-samples.manage']}
      canWrite
      canInvoice
      work={{ api, staffId: idOf(1) }}
      shell={shell}
      pollMs={500}
    />
  ),
};

/** The patients page with a button that closes it and opens it again. */
export const ComeBackTo: Scene = {
  whole: true,
  answers: answers(),
  shows({ api, shell }) {
    // Closing takes the screen out of the tree and loses its React state, while the fake server
    // keeps its patients.
    const [isOpen, setOpen] = useState(true);
    return (
      <>
        <Button onClick={() => setOpen(!isOpen)}>{isOpen ? 'Leave' : 'Come back'}</Button>
        {isOpen && <PatientsScreen api={api} permissions={ALL} canWrite canInvoice shell={shell} />}
      </>
    );
  },
};

export const Desk = shown();
/**
 * The default list replaces only `undefined`, so this empty list stays empty.
 */
export const Empty = shown({}, []);
export const MayLook = shown({ permissions: ['patient-payments.manage', 'patients.read'], canWrite: false, canInvoice: false });
export const Linked = shown({ openPatientId: idOf(64), openPatientName: 'Bindu Thomas' });
export const NewAsked = shown({ startsNew: true });
/**
 * No patient in `PATIENTS` has the number 99.
 */
export const LinkedToNobody = shown({ openPatientId: idOf(99), openPatientName: 'Asha' });
