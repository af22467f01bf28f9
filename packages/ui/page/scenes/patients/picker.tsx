/*
 * Runs the patient search against a small family, with the matching done by the made-up answers.
 * `picker` builds each scene from the shared answers plus its own changes. `Crowd` and `Namesakes`
 * replace the patient list with a fixed one, so they return the same patients whatever is typed.
 */
import type { Bridge } from '@orvane/requests';
import { useState } from 'react';
import type { PickedPatient } from '../../../src/menu/shell-link.ts';
import { PatientPicker } from '../../../src/patients/patient-picker.tsx';
import { patientLine } from '../../../src/patients/patient-text.ts';
import type { Answers } from '../../made-up-bridge.ts';
import { earlierInvoice } from '../../made-up-counter.ts';
import { idOf, listedPatient } from '../../made-up-lab.ts';
import type { Scene } from '../../scene.ts';

const FAMILY = [
  listedPatient(501, 'Asha Pillai', { lastVisitDay: '2026-10-01' }),
  listedPatient(502, 'Ravi Pillai', { sex: 'male', age: { value: 6, unit: 'days' } }),
  listedPatient(503, 'Venkatanarasimharajuvaripeta Subrahmanyan Lakshminarayanan Pillai', {
    phone: null,
    age: { value: 8, unit: 'months' },
  }),
];

/**
 * Finds the typed text as one piece, in the name or in the phone. The phone loses its first space
 * before the comparison, so `98470 12345` is found by `9847012345`. A patient without a phone can
 * match by name only, and an empty search matches everyone.
 */
const matching = (search = '') =>
  FAMILY.filter(
    ({ name, phone }) => name.toLowerCase().includes(search.toLowerCase()) || phone?.replace(' ', '').includes(search),
  );

/**
 * Each word may stand anywhere in the name, so `pillai asha` finds Asha Pillai, which `matching`
 * does not.
 */
const havingWords = (search = '') =>
  FAMILY.filter(({ name }) =>
    search
      .toLowerCase()
      .split(' ')
      .every(word => name.toLowerCase().includes(word)),
  );

/**
 * The two valid invoices add up to 45,000. The cancelled one still carries 90,000, so a total that
 * wrongly counted it would stand out as 135,000.
 */
const OWING = [
  earlierInvoice(1, { duePaise: 20_000 }),
  earlierInvoice(2, { duePaise: 25_000 }),
  earlierInvoice(3, { duePaise: 90_000, cancelled: true }),
];

const answers: Answers = {
  // Whole matches come first. The `Set` removes patients found both ways, which works because both
  // filters return the same objects from `FAMILY`.
  listPatients: ({ search, inAnyOrder }) => [...new Set([...matching(search), ...(inAnyOrder ? havingWords(search) : [])])],
  listPatientInvoices: ({ search }) =>
    OWING.filter(({ patientInvoice }) => matching(search).some(({ id }) => id === patientInvoice.patientId)),
  registerPatient: { patientId: idOf(599) },
};

/** The patient search as in a new invoice. It disappears once a patient is selected. */
function picker(canRegister: boolean, change: Answers = {}): Scene {
  function Picked({ api, note }: { api: Bridge; note: (name: string, ...details: unknown[]) => void }) {
    const [picked, setPicked] = useState<PickedPatient | null>(null);
    if (picked) return <p>{patientLine(picked)}</p>;
    const pick = (patient: PickedPatient) => {
      note('picked', patient);
      setPicked(patient);
    };
    return (
      <>
        <PatientPicker api={api} canRegister={canRegister} onPick={pick} onDraft={reportDraft(note)} />
        <p>What stands below</p>
      </>
    );
  }
  // `change` is spread last so that a scene's own answers win over the shared ones.
  return { answers: { ...answers, ...change }, shows: Picked };
}

/**
 * Keeps one callback for each `note` function. `reportDraft` runs on every render of `Picked`, and
 * without this map the picker would get a new `onDraft` each time.
 */
const reports = new Map<unknown, (hasDraft: boolean) => void>();
/** Returns the same function each time, as the invoice form does. */
function reportDraft(note: (name: string, ...details: unknown[]) => void) {
  const report = reports.get(note) ?? ((hasDraft: boolean) => note('drafting', hasDraft));
  reports.set(note, report);
  return report;
}

export const Picker = picker(true);
export const LookUpOnly = picker(false);
export const Crowd = picker(true, {
  listPatients: Array.from({ length: 20 }, (_, n) => listedPatient(510 + n, `Asha Pillai ${n + 1}`)),
});

/** Two patients have the same name, and one of them shares her phone number with another patient. */
export const Namesakes = picker(true, {
  listPatients: [
    listedPatient(511, 'Deepa Nair', { age: { value: 61, unit: 'years' } }),
    listedPatient(512, 'deepa  nair'),
    listedPatient(513, 'Deepak Menon'),
  ],
});
