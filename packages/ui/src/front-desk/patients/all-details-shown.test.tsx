/*
 * Renders the patient card and the read-only details to static HTML and looks for the expected
 * text of each field in PATIENT_FIELDS. A detail added to that list therefore needs a text here
 * too.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { listedPatient } from '../../../page/made-up-lab.ts';
import { ReadOnlyPatientDetails } from '../../patients/details-form.tsx';
import { PATIENT_FIELDS } from '../../patients/patient-text.ts';
import { PatientCard } from './patient-card.tsx';

/**
 * Only the name and address are set here, so the other expected texts must match what
 * listedPatient fills in.
 */
const patient = listedPatient(1, 'Asha Pillai', { address: 'Beach Road' });
const card = (
  <PatientCard patient={patient} record={null} onEdit={undefined} onNewInvoice={undefined} isEditing={false} disabled={false} />
);

/** For each detail of this patient, the text that appears on the screen. */
const TEXTS = { name: 'Asha Pillai', sex: 'Female', birth: '14 Mar 1992', phone: '98470 12345', address: 'Beach Road' };

// Each row replaces just the text that its component shows differently.
test.each([
  ['the patient card shows every detail, and the age instead of the birth date', card, { ...TEXTS, birth: '34 y' }],
  [
    'the list of details shows every detail but the name, which the card above it shows',
    <ReadOnlyPatientDetails key="" patient={patient} />,
    { ...TEXTS, name: '' },
  ],
])('%s', (_, shown, texts) => {
  const markup = renderToStaticMarkup(shown);
  for (const [field] of PATIENT_FIELDS) expect(markup).toContain(texts[field]);
});
