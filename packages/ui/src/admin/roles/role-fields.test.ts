/*
 * Checks the way from a role's saved limits to the form's texts and back, and the message shown
 * after permissions are copied from another role.
 */
import { expect, test } from 'vitest';
import { copyGrantablePermissions, fieldsOf, readLimits } from './role-fields.ts';

/**
 * Has no limits, like a role from an older server, so the cases add them where needed.
 */
const role = { id: 'desk', name: 'Desk', permissions: ['b', 'a'] };
const DISCOUNT = 'Enter the discount limit as 0 to 100, such as 10.';

// 1250 / 100 gives "12.5", and 42,050 paise give "420.50". A null refund limit selects "none",
// while a missing one leaves an empty text.
test.each([
  [
    { ...role, discountLimitBp: 1250, refundLimitPaise: 42_050 },
    { discount: '12.5', refundKind: 'amount', refund: '420.50' },
  ],
  [
    { ...role, discountLimitBp: 1000, refundLimitPaise: null },
    { discount: '10', refundKind: 'none', refund: '' },
  ],
  [role, { discount: '', refundKind: 'amount', refund: '' }],
  [null, { discount: '0', refundKind: 'amount', refund: '0' }],
])('the limits of the role %j fill the form with %j', (saved, fields) => {
  expect(fieldsOf(saved)).toMatchObject(fields);
});

// Each case overrides the fields of a new role, whose limits are both "0". With "none" the refund
// text isn't read, so "x" causes no problem.
test.each([
  [{ discount: '12.5 %' }, { discountLimitBp: 1250, refundLimitPaise: 0 }],
  [{ discount: '100', refundKind: 'none', refund: 'x' } as const, { discountLimitBp: 10_000, refundLimitPaise: null }],
  [{ discount: '100.01' }, { problem: DISCOUNT }],
  [{ discount: '' }, { problem: DISCOUNT }],
  [{ refund: 'much' }, { problem: 'Enter the refund limit in rupees, such as 500, or 0 for none.' }],
])('the typed limits %j are read as %j', (typed, read) => {
  expect(readLimits({ ...fieldsOf(null), ...typed })).toEqual(read);
});

// Desk has two permissions. Holding only "a" leaves 2 − 1 = 1 out, hence "it".
test.each([
  [['a', 'b'], [], '2 permissions ticked from Desk.'],
  [['a'], ['b'], '2 permissions ticked from Desk.'],
  [['a'], [], '1 ticked from Desk; 1 left out because you don’t hold it.'],
  [[], [], '0 ticked from Desk; 2 left out because you don’t hold them.'],
])('copying a role reports what was left out, for a user with the permissions %j and an open role with %j', (held, had, said) => {
  expect(copyGrantablePermissions(role, held, had).said).toBe(said);
});
