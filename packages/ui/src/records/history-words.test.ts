/*
 * Checks the lines that `changeLines` writes for an audit entry and the words that `actionWords`
 * gives for an action. The cases compare the complete list of lines, so an extra line, a missing
 * one or another order fails.
 */
import { expect, test } from 'vitest';
import { actionWords, changeLines } from './history-words.ts';

/**
 * A case is spread over these defaults, so one that leaves out `before` has no earlier values.
 */
const change = { before: null, after: null, valuesWithheld: false, reason: null };

// In the first case the three id fields and the empty `method` give no line, but `fasting: false`
// does, because false is a value.
test.each([
  [
    'a new record',
    { after: { id: '1', name: 'HB', pricePaise: 60_000, method: '', defaultSourceId: '2', sourceIds: ['3'], fasting: false } },
    ['Name: HB', 'Price: ₹600', 'Fasting: No'],
  ],
  [
    'a changed record',
    {
      before: { name: 'HB', discountLimitBp: 1000, note: null },
      after: { name: 'HB', discountLimitBp: 1250, note: 'x' },
      reason: 'Why',
    },
    ['Reason: Why', 'Discount limit: 10% → 12.5%', 'Note: — → x'],
  ],
  [
    'a limit taken off',
    { before: { refundLimitPaise: 50_000 }, after: { refundLimitPaise: null } },
    ['Refund limit: ₹500 → No limit'],
  ],
  ['a field that was and is empty', { before: { name: 'HB' }, after: { name: 'HB', note: null } }, []],
  ['a removed record', { before: { name: 'HB', roles: ['a', 'b'] } }, ['Name: HB, removed', 'Roles: a, b, removed']],
  ['long lists and records in records', { after: { roles: [...'abcde'], at: {} } }, ['Roles: changed', 'At: changed']],
  ['a list in place of a record', { before: ['a'], after: { name: 'HB' } }, ['Name: HB']],
  ['hidden values', { after: { name: 'HB' }, valuesWithheld: true, reason: 'Why' }, ['Values hidden: you may not see them.']],
])('the lines of the change history for %s', (_, fields, lines) => {
  expect(changeLines({ ...change, ...fields })).toEqual(lines);
});

test('an unknown action is shown by its name', () => {
  expect([actionWords('staff-login-pin.set'), actionWords('staff.updated')]).toEqual(['Staff login pin set', 'Changed']);
});
