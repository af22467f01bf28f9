/*
 * Checks how addDraft places a new invoice in the list and how draftLabels numbers equal labels.
 */
import { expect, test } from 'vitest';
import { idOf } from '../../../page/made-up-lab.ts';
import { addDraft, type CounterSummary, type Draft, draftLabels, EMPTY } from './drafts.ts';

const ASHA = { id: idOf(1), name: 'Asha', phone: null, sex: 'female', age: { value: 34, unit: 'years' } } as const;

const draft = (id: string, summary: Partial<CounterSummary> = {}): Draft => ({ id, summary: { ...EMPTY, ...summary } });
/**
 * Reduces the result to ids, so that a test sees just the order. A refused invoice stays null.
 */
const idsWith = (drafts: Draft[], added: Draft) => addDraft(drafts, added)?.map(({ id }) => id) ?? null;

test('a new invoice for a chosen patient replaces the first empty one, any other is added at the end', () => {
  // Draft b has an empty summary but was started for a patient, so it doesn't count as empty. The
  // first empty one is c, ahead of d.
  const drafts = [draft('a', { testCount: 1, hasDraft: true }), { ...draft('b'), startPatient: ASHA }, draft('c'), draft('d')];
  expect(idsWith(drafts, { ...draft('new'), startPatient: ASHA })).toEqual(['a', 'b', 'new', 'd']);
  expect(idsWith(drafts, draft('new'))).toEqual(['a', 'b', 'c', 'd', 'new']);
});

test('at most eight invoices can be open, but one for a chosen patient may still replace an empty one', () => {
  // Only invoice 3 is empty. Without a chosen patient it isn't reused, so the ninth invoice is
  // refused.
  const full = Array.from({ length: 8 }, (_, n) => draft(`${n}`, { hasDraft: n !== 3 }));
  expect(addDraft(full, draft('new'))).toBeNull();
  expect(idsWith(full, { ...draft('new'), startPatient: ASHA })).toEqual(['0', '1', '2', 'new', '4', '5', '6', '7']);
});

test('new invoices with the same label are numbered', () => {
  const asha = { patientName: 'Asha' };
  // The test count is part of the label, so c doesn't use up a number and f becomes "New patient
  // (3)".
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
