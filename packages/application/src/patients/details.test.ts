import type { PatientState } from '@orvane/domain';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { draftOf, expectRefusal, openTestLab, type TestLab } from '../../test/lab.ts';
import { ASHA, COUNTER, id, LAB, OTHER_LAB, TESTS } from '../../test/small-lab.ts';
import { type PatientEntry, UpdatePatientDetails } from './details.ts';
import { ListPatients } from './list.ts';

let lab: TestLab;

beforeEach(() => {
  lab = openTestLab();
});
afterEach(() => lab.close());

function held(patientId: string): PatientState {
  const patient = lab.store.tx.patients.findById(patientId);
  if (!patient) throw new Error('Not held');
  return patient;
}

/** Updates a patient as a screen would that has just loaded them. */
function update(patient: PatientState, fields: Partial<PatientEntry>, ctx = lab.as()): Promise<void> {
  const { id: patientId, labId: _, version, ...details } = patient;
  const entry = { ...details, birth: undefined, age: { value: 34, unit: 'years' } as const, ...fields };
  return new UpdatePatientDetails(lab.patients).execute(ctx, patientId, { version, details }, entry);
}

const birth = { year: 1990, month: 6, day: 15 };

describe('a patient', () => {
  test('is registered with the birth that the typed age implies', async () => {
    const patientId = await lab.register({ name: ' Meera ', sex: 'female', age: { value: 4, unit: 'months' }, phone: '98765' });
    const details = {
      name: 'Meera',
      sex: 'female',
      birth: { year: 2024, month: 11, day: null },
      phone: '98765',
      address: null,
    };
    expect(held(patientId)).toEqual({ ...details, id: patientId, labId: LAB, version: 1 });
    expect(lab.store.outbox.pending()).toMatchObject([
      {
        labId: LAB,
        labComputerId: COUNTER,
        actorId: ASHA,
        aggregateType: 'patient',
        aggregateId: patientId,
        type: 'PatientRegistered',
        baseVersion: 0,
        payload: details,
      },
    ]);
  });

  test('keeps the exact date of birth if the age in the form was not changed', async () => {
    const patientId = await lab.register({ birth });
    // Shortly after midnight in the lab, on the patient's birthday. In UTC it is still the day before.
    lab.clock.set('2025-06-15T00:10:00+05:30');
    await update(held(patientId), { phone: '12345', age: { value: 35, unit: 'years' } });
    expect(held(patientId)).toMatchObject({ version: 2, birth, phone: '12345' });
    await update(held(patientId), { age: { value: 36, unit: 'years' } });
    expect(held(patientId)).toMatchObject({ version: 3, birth: { year: 1989, month: null, day: null } });
    expect(lab.store.outbox.pending().map(({ type, baseVersion }) => [type, baseVersion])).toEqual([
      ['PatientRegistered', 0],
      ['PatientDetailsUpdated', 1],
      ['PatientDetailsUpdated', 2],
    ]);
  });

  test('is not overwritten if their record has changed since the screen loaded it', async () => {
    const loaded = held(await lab.register({ birth }));
    await expectRefusal(lab, 'PATIENT_CHANGED', () => update({ ...loaded, name: 'Ravi ' }, {}));
    await update(loaded, { phone: '1' });
    await expectRefusal(lab, 'PATIENT_CHANGED', () => update(loaded, { phone: '2' }));
  });

  test('is not changed by invalid input, which is reported before other errors', async () => {
    const loaded = held(await lab.register({ birth }));
    const age = { value: 0, unit: 'years' } as const;
    await expectRefusal(lab, 'INVALID_AGE', () => update({ ...loaded, id: id(9) }, { age }));
    await expectRefusal(lab, 'PATIENT_NOT_FOUND', () => update({ ...loaded, id: id(9) }, {}));
    await expectRefusal(lab, 'PATIENT_NOT_FOUND', () => update(loaded, {}, { ...lab.as(), labId: OTHER_LAB }));
    await expectRefusal(lab, 'INVALID_PATIENT_NAME', () => update(loaded, { name: ' ' }));
    await expectRefusal(lab, 'INVALID_BIRTH', () => lab.register({ birth: { ...birth, year: 2026 } }));
  });
});

test('patients are listed with their age today and their last visit', async () => {
  const ravi = await lab.register({ birth, phone: '98470 11111' });
  const invoice = await lab.place(draftOf(ravi, [TESTS.urine]));
  const list = async (search?: string) => {
    const patients = { list: (query: { limit: number }) => lab.store.unitOfWork.run(tx => tx.patients.list(query)) };
    return new ListPatients({ ...lab.patients, patients }).execute({ search, limit: 5 });
  };
  lab.clock.set('2025-06-15T00:10:00+05:30');
  expect(await list('470 1')).toMatchObject([{ id: ravi, age: { value: 35, unit: 'years' }, lastVisitDay: '2025-03-10' }]);
  await lab.cancel.execute(lab.as(), { patientInvoiceId: invoice.patientInvoiceId, reason: 'Left' });
  expect(await list()).toMatchObject([{ lastVisitDay: null }]);
  expect(await list('nobody')).toEqual([]);
});
