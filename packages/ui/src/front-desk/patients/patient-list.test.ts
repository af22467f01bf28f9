/*
 * Checks the rules of the patient list without drawing a screen: the two sort orders, which
 * patient is open after the list was read, and the words for a debt.
 */
import type { ListedPatient } from '@orvane/application';
import { expect, test } from 'vitest';
import { listedPatient } from '../../../page/made-up-lab.ts';
import { owedText } from './patient-card.tsx';
import { choosePatientToShow, orderPatients } from './patient-list.tsx';

/**
 * Asha and Unni share a visit day, so the order by visit has to fall back on their names. The
 * small "b" of "bindu" shows that names aren't compared by character code, which would put her
 * after Unni.
 */
const [ASHA, BINDU, CELIN, UNNI] = [
  listedPatient(1, 'Asha', { lastVisitDay: '2026-11-07' }),
  listedPatient(2, 'bindu'),
  listedPatient(3, 'Celin', { lastVisitDay: '2026-11-08' }),
  listedPatient(4, 'Unni', { lastVisitDay: '2026-11-07' }),
];
const names = (patients: readonly ListedPatient[]) => patients.map(({ name }) => name).join(' ');

test('the patient with the newest visit comes first, and a patient without a visit last', () => {
  const patients = [UNNI, BINDU, ASHA, CELIN];
  expect(names(orderPatients(patients, 'visit'))).toBe('Celin Asha Unni bindu');
  expect(names(orderPatients(patients, 'name'))).toBe('Asha bindu Celin Unni');
});

const renamed = { ...ASHA, name: 'Asha Pillai', version: 2 };

// The columns are the open patient, the rows read, the circumstances and the name expected
// afterwards. Where two patients are called Bindu, the renamed Unni comes first in the rows, but
// the open "bindu" is put ahead of her before sorting and wins the tie.
test.each<[string, ListedPatient | null, ListedPatient[], { newSearch?: string; hasTyping?: boolean }, string | undefined]>([
  ['nobody was open before', null, [CELIN, ASHA], { newSearch: 'a' }, 'Celin'],
  ['another patient moved to the top', ASHA, [CELIN, ASHA], {}, 'Asha'],
  ['another computer changed the open patient', ASHA, [CELIN, renamed], {}, 'Asha Pillai'],
  ['the open patient left the list', ASHA, [CELIN], {}, 'Asha'],
  ['a new search does not find the open patient', ASHA, [CELIN], { newSearch: 'a' }, 'Celin'],
  [
    'a new search does not find the open patient, who has unsaved text',
    ASHA,
    [CELIN],
    { newSearch: 'a', hasTyping: true },
    'Asha',
  ],
  ['a new search also finds the open patient', ASHA, [CELIN, ASHA], { newSearch: 'a' }, 'Asha'],
  ['a new search is the full name of another patient', BINDU, [CELIN, BINDU, UNNI], { newSearch: 'unni' }, 'Unni'],
  [
    'a new search is the full name of the open patient and of another one',
    BINDU,
    [{ ...UNNI, name: 'Bindu' }, BINDU],
    { newSearch: 'BINDU' },
    'bindu',
  ],
  ['a new search finds nobody', ASHA, [], { newSearch: 'a' }, 'Asha'],
  ['the lab has no patients', null, [], { newSearch: 'a' }, undefined],
])('the right patient is open when %s', (_, open, rows, { newSearch = null, hasTyping = false }, name) => {
  expect(choosePatientToShow(open, { rows, newSearch }, hasTyping)?.name).toBe(name);
});

// Amounts are in paise: 10,050 is ₹100.50, and two of them make 20,100, shown as ₹201 without
// decimals.
test.each([
  [[7], 'Owes ₹100.50 on R1-007'],
  [[7, 8], 'Owes ₹201 on 2 invoices'],
  [[], null],
])('a patient who owes ₹100.50 on each of the invoices %o: %s', (numbers, words) => {
  expect(owedText(numbers.map(number => ({ dayNumber: `R1-00${number}`, balanceDuePaise: 10_050 })))).toBe(words);
});
