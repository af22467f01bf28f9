/*
 * Checks three plain functions without rendering anything: the order of the list, who stays open
 * after it is read again, and the words for what a patient owes. The first two tests share the
 * same made-up patients and compare names.
 */
import type { ListedPatient } from '@orvane/application';
import { expect, test } from 'vitest';
import { listedPatient } from '../../page/made-up-lab.ts';
import { owedText } from './patient-card.tsx';
import { openAfter, orderPatients } from './patient-list.tsx';

/**
 * Asha and Unni share a day, so their names must decide between them. bindu has a small first
 * letter and is given no visit day.
 */
const [ASHA, BINDU, CELIN, UNNI] = [
  listedPatient(1, 'Asha', { lastVisitDay: '2026-11-07' }),
  listedPatient(2, 'bindu'),
  listedPatient(3, 'Celin', { lastVisitDay: '2026-11-08' }),
  listedPatient(4, 'Unni', { lastVisitDay: '2026-11-07' }),
];
const names = (patients: readonly ListedPatient[]) => patients.map(({ name }) => name).join(' ');

test('the newest visit comes first, and whoever was never billed last', () => {
  // This matches neither expected order, so a function that returned its input unsorted would
  // fail.
  const patients = [UNNI, BINDU, ASHA, CELIN];
  expect(names(orderPatients(patients, 'visit'))).toBe('Celin Asha Unni bindu');
  // Comparing character codes would put the small b after Unni.
  expect(names(orderPatients(patients, 'name'))).toBe('Asha bindu Celin Unni');
});

/**
 * Keeps Asha's id, by which `openAfter` finds the fresh row.
 */
const renamed = { ...ASHA, name: 'Asha Pillai', version: 2 };

// Without `newSearch` the list was only read again.
test.each<[string, ListedPatient | null, ListedPatient[], { newSearch?: string; hasTyping?: boolean }, string | undefined]>([
  ['nobody yet', null, [CELIN, ASHA], { newSearch: 'a' }, 'Celin'],
  ['another moved to the top', ASHA, [CELIN, ASHA], {}, 'Asha'],
  ['they were changed elsewhere', ASHA, [CELIN, renamed], {}, 'Asha Pillai'],
  ['they left the list', ASHA, [CELIN], {}, 'Asha'],
  ['a new search lacks them', ASHA, [CELIN], { newSearch: 'a' }, 'Celin'],
  ['a new search lacks them, over typing', ASHA, [CELIN], { newSearch: 'a', hasTyping: true }, 'Asha'],
  ['a new search holds them', ASHA, [CELIN, ASHA], { newSearch: 'a' }, 'Asha'],
  ['a new search names another whole', BINDU, [CELIN, BINDU, UNNI], { newSearch: 'unni' }, 'Unni'],
  ['a new search names them and another', BINDU, [{ ...UNNI, name: 'Bindu' }, BINDU], { newSearch: 'BINDU' }, 'bindu'],
  ['a new search finds nobody', ASHA, [], { newSearch: 'a' }, 'Asha'],
  ['a lab without patients', null, [], { newSearch: 'a' }, undefined],
])('when %s, the open patient follows', (_, open, rows, { newSearch = null, hasTyping = false }, name) => {
  expect(openAfter(open, { rows, newSearch }, hasTyping)?.name).toBe(name);
});

// Amounts are in paise and are added before they become rupees: 10 050 + 10 050 = 20 100, so ₹201.
// A cancelled invoice owes nothing, even with a balance.
test.each([
  [[{ dayNumber: 'R1-007', balanceDuePaise: 35_000, cancelled: false }], 'Owes ₹350 on R1-007'],
  [[7, 8].map(number => ({ dayNumber: `R1-00${number}`, balanceDuePaise: 10_050, cancelled: false })), 'Owes ₹201 on 2 invoices'],
  [[{ dayNumber: 'R1-007', balanceDuePaise: 35_000, cancelled: true }], null],
])('visits %o: %s', (visits, words) => {
  expect(owedText(visits)).toBe(words);
});
