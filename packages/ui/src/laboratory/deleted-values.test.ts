/*
 * Runs `findDeletedValues` on short histories of a test, oldest record first, and compares the
 * codes it returns. Each save stands for the whole set of values at that time, so a code left out
 * of a later save counts as emptied.
 */
import type { LabTestRecord } from '@orvane/application';
import { expect, test } from 'vitest';
import { result } from '../../page/made-up-bench.ts';
import { step } from '../../page/made-up-steps.ts';
import { findDeletedValues } from './deleted-values.ts';

const save = (...codes: string[]) => step('LabTestResultsSaved', '10:00', { results: codes.map(code => result(code, '1')) });
const submit = step('LabTestSubmitted', '10:05');
const sendBack = step('LabTestSentBack', '10:10', { note: 'Repeat ALT' });
const reject = step('LabTestSampleRejected', '10:15', { reason: 'Clotted' });

test.each<[string, LabTestRecord[], string[]]>([
  ['was deleted after the submit', [save('ALT', 'AST'), submit, save('AST')], ['ALT']],
  ['was typed again meanwhile', [save('ALT', 'AST'), submit, save('AST'), save('ALT', 'AST')], []],
  ['was always empty', [save('AST'), submit], []],
  ['was deleted before the submit, which asked about it', [save('ALT', 'AST'), save('AST'), submit], []],
  ['is missing when a test that was sent back is submitted again', [save('ALT'), submit, sendBack, save('AST'), submit], ['ALT']],
  ['belonged to a rejected sample', [save('ALT'), submit, reject, save('AST'), submit], []],
])('a value that %s', (_, records, deleted) => {
  // The last save doubles as what the fields hold now. In the first row, the submit marks ALT and
  // AST, and the final save still has AST, so only ALT remains.
  const saved = records.findLast(record => record.type === 'LabTestResultsSaved');
  expect([...findDeletedValues(records, saved?.results ?? [])]).toEqual(deleted);
});
