import type { ListedPatient } from '@orvane/application';
import { expect, test } from 'vitest';
import { listedPatient } from '../../page/made-up-lab.ts';
import { owedText } from './patient-card.tsx';
import { openAfter, orderPatients } from './patient-list.tsx';

const [ASHA, BINDU, CELIN, UNNI] = [
  listedPatient(1, 'Asha', { lastVisitDay: '2026-11-07' }),
  listedPatient(2, 'bindu'),
  listedPatient(3, 'Celin', { lastVisitDay: '2026-11-08' }),
  listedPatient(4, 'Unni', { lastVisitDay: '2026-11-07' }),
];
const names = (patients: readonly ListedPatient[]) => patients.map(({ name }) => name).join(' ');

test('the newest visit comes first, and whoever was never billed last', () => {
  const patients = [UNNI, BINDU, ASHA, CELIN];
  expect(names(orderPatients(patients, 'visit'))).toBe('Celin Asha Unni bindu');
  expect(names(orderPatients(patients, 'name'))).toBe('Asha bindu Celin Unni');
});

const renamed = { ...ASHA, name: 'Asha Pillai', version: 2 };

test.each<[string, ListedPatient | null, ListedPatient[], { isNewSearch?: boolean; hasTyping?: boolean }, string | undefined]>([
  ['nobody yet', null, [CELIN, ASHA], { isNewSearch: true }, 'Celin'],
  ['another moved to the top', ASHA, [CELIN, ASHA], {}, 'Asha'],
  ['they were changed elsewhere', ASHA, [CELIN, renamed], {}, 'Asha Pillai'],
  ['they left the list', ASHA, [CELIN], {}, 'Asha'],
  ['a new search lacks them', ASHA, [CELIN], { isNewSearch: true }, 'Celin'],
  ['a new search lacks them, over typing', ASHA, [CELIN], { isNewSearch: true, hasTyping: true }, 'Asha'],
  ['a new search holds them', ASHA, [CELIN, ASHA], { isNewSearch: true }, 'Asha'],
  ['a new search finds nobody', ASHA, [], { isNewSearch: true }, 'Asha'],
  ['a lab without patients', null, [], { isNewSearch: true }, undefined],
])('when %s, the open patient follows', (_, open, rows, { isNewSearch = false, hasTyping = false }, name) => {
  expect(openAfter(open, { rows, isNewSearch }, hasTyping)?.name).toBe(name);
});

test.each([
  [[{ dayNumber: 'R1-007', balanceDuePaise: 35_000, cancelled: false }], 'Owes ₹350 on R1-007'],
  [[7, 8].map(number => ({ dayNumber: `R1-00${number}`, balanceDuePaise: 10_050, cancelled: false })), 'Owes ₹201 on 2 invoices'],
  [[{ dayNumber: 'R1-007', balanceDuePaise: 35_000, cancelled: true }], null],
])('visits %o: %s', (visits, words) => {
  expect(owedText(visits)).toBe(words);
});
