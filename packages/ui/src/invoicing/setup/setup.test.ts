/*
 * Checks the rules behind the setup lists without drawing them: codes, default and offered expense
 * categories, and the doctor search.
 */
import { expect, test } from 'vitest';
import { category, doctor, SETUP } from '../../../page/made-up-setup.ts';
import { checkCoded, modeCode, reasonCode } from './coded-lists.tsx';
import { filterDoctors } from './doctor-list.ts';
import { chooseExpenseForVendorCategory, expenseChoices } from './vendor-categories-panel.tsx';

const TAKEN = 'That code is already in the list. Edit its row instead.';

// With both boxes blank, the code is complained about first. " camp " is trimmed and matched to
// "CAMP" whatever the case, while "staff" matches neither saved code.
test.each([
  [' ', ' ', 'Enter a short code, such as UPI.'],
  ['camp', ' ', 'Enter a name.'],
  [' camp ', 'Free for staff', TAKEN],
  ['UPI', 'Free for staff', TAKEN],
  ['staff', 'Free for staff', null],
])('a new entry with the code "%s" and the name "%s" is accepted or gets the right message', (code, name, problem) => {
  expect(checkCoded({ code, name }, null, [{ code: 'CAMP' }, { code: 'upi' }])).toBe(problem);
});

test('a saved entry keeps its code, and a new mode called cash always gets the code of cash', () => {
  const upi = { code: 'upi' };
  // The code is in the rows, but passing the saved row turns off the check for a taken code.
  expect(checkCoded({ code: 'upi', name: 'UPI' }, upi, [upi])).toBeNull();
  // The saved "upi" stays in small letters, while a typed " upi " becomes "UPI". Only `modeCode`
  // treats cash specially, so as a reason it becomes "CASH".
  expect([
    modeCode('upi', upi),
    reasonCode('upi', upi),
    modeCode(' upi ', null),
    modeCode(' Cash', null),
    reasonCode('cash', null),
  ]).toEqual(['upi', 'upi', 'UPI', 'cash', 'CASH']);
});

test('a new vendor category starts with the expense category "Other", or else with the first one offered', () => {
  const other = category(3, 'Other');
  const builtIn = category(2, 'Other', { key: 'other' });
  const retired = category(1, 'Rent', { retired: true });
  const income = category(4, 'Interest', { kind: 'income' });
  // `other` wins although `builtIn` stands before it, because only an "Other" without a key is
  // preferred.
  expect(chooseExpenseForVendorCategory([income, retired, builtIn, other])).toBe(other.id);
  expect(chooseExpenseForVendorCategory([income, retired, builtIn])).toBe(builtIn.id);
  // One is income and one is retired, so nothing is left to offer.
  expect(chooseExpenseForVendorCategory([income, retired])).toBe('');
});

test('a retired expense category is only offered to the vendor category that already has it', () => {
  const [outlab, , repairs] = SETUP.vendorCategories ?? [];
  const names = (row: typeof outlab) => expenseChoices(SETUP.voucherEntryCategories ?? [], row ?? null).map(({ label }) => label);
  expect(names(outlab)).toEqual(['Vendors', 'Rent', 'Other']);
  // "Old expenses" appears here because it is the category that this row already has.
  expect(names(repairs)).toEqual(['Vendors', 'Rent', 'Other', 'Old expenses']);
});

// "1122" is found in a registration number and in a phone number. In the last case both conditions
// must hold, and Dr Latha isn't hidden.
test.each([
  [{ words: ' LATHA ', show: null }, ['Dr Latha']],
  [{ words: '1122', show: null }, ['Dr Latha', 'Dr Anil']],
  [{ words: '', show: 'hidden' as const }, ['Dr Anil']],
  [{ words: 'latha', show: 'hidden' as const }, []],
])('the search for doctors finds the right ones for %o', (view, names) => {
  const doctors = [
    doctor(1, 'Dr Latha', { registrationNumber: 'TCMC 1122' }),
    doctor(2, 'Dr Anil', { phone: '98111 11223', hidden: true }),
    doctor(3, 'Dr Mary', { phone: null }),
  ];
  expect(filterDoctors(doctors, view).map(({ name }) => name)).toEqual(names);
});
