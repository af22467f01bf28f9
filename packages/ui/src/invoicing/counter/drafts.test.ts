import { expect, test } from 'vitest';
import { idOf } from '../../../page/made-up-lab.ts';
import { type CounterSummary, type Draft, draftLabels, EMPTY, withDraft } from './drafts.ts';

const ASHA = { id: idOf(1), name: 'Asha', phone: null, sex: 'female', age: { value: 34, unit: 'years' } } as const;

const draft = (id: string, summary: Partial<CounterSummary> = {}): Draft => ({ id, summary: { ...EMPTY, ...summary } });
const idsWith = (drafts: Draft[], added: Draft) => withDraft(drafts, added)?.map(({ id }) => id) ?? null;

test('a draft for a patient takes the place of the first blank one, any other stands at the end', () => {
  const drafts = [draft('a', { testCount: 1, hasDraft: true }), { ...draft('b'), startPatient: ASHA }, draft('c'), draft('d')];
  expect(idsWith(drafts, { ...draft('new'), startPatient: ASHA })).toEqual(['a', 'b', 'new', 'd']);
  expect(idsWith(drafts, draft('new'))).toEqual(['a', 'b', 'c', 'd', 'new']);
});

test('there are at most eight, one for a patient not counted while another is blank', () => {
  const full = Array.from({ length: 8 }, (_, n) => draft(`${n}`, { hasDraft: n !== 3 }));
  expect(withDraft(full, draft('new'))).toBeNull();
  expect(idsWith(full, { ...draft('new'), startPatient: ASHA })).toEqual(['0', '1', '2', 'new', '4', '5', '6', '7']);
});

test('labels tell drafts of the same words apart', () => {
  const asha = { patientName: 'Asha' };
  const drafts = [draft('a'), draft('b'), draft('c', { testCount: 1 }), draft('d', { ...asha, testCount: 2 }), draft('e', asha)];
  expect(draftLabels([...drafts, draft('f')])).toEqual([
    'New patient',
    'New patient (2)',
    'New patient · 1 test',
    'Asha · 2 tests',
    'Asha',
    'New patient (3)',
  ]);
});
