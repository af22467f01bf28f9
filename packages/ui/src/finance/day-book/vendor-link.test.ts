import { expect, test } from 'vitest';
import { NOBODY, offeredVendors, type PayeeFields, payeeOf, typePayee, unlink } from './vendor-link.ts';

const contact = { phone: null, email: null, address: null, gstin: null, contactPerson: null, note: null };
const vendor = (id: string, name: string, categoryId?: string, retired = false) => ({
  ...contact,
  id,
  name,
  retired,
  ...(categoryId && { categoryId }),
});
const expense = (id: string) => ({ id, kind: 'expense' as const, name: id, key: null, retired: false });
const vendorCategory = (id: string, voucherEntryCategoryId: string | null) => ({
  id,
  name: id,
  key: null,
  voucherEntryCategoryId,
  retired: false,
});

const LISTS = {
  voucherEntryCategories: [expense('supplies'), expense('repairs'), expense('tea')],
  vendorCategories: [vendorCategory('reagents', 'supplies'), vendorCategory('care', 'repairs'), vendorCategory('other', null)],
  vendors: [
    vendor('malabar', 'Malabar Reagents', 'reagents'),
    vendor('cochin', 'Cochin Analyser Care', 'care'),
    vendor('metro', 'Metro', 'other'),
    vendor('old', 'Old Press', 'care', true),
  ],
};
const CORRECTED = payeeOf({ payee: 'Metro, Kochi', categoryId: 'tea', vendorId: 'metro' }, LISTS);
const USUAL = payeeOf({ payee: 'Malabar Reagents', categoryId: 'supplies', vendorId: 'malabar' }, LISTS);
const CHOSEN = payeeOf({ payee: 'Malabar Reagents', categoryId: 'tea', vendorId: 'malabar' }, LISTS);
const UNLINK = Symbol('unlink');

/** What the payee box was given, one text after another. */
const after = (start: Partial<PayeeFields>, ...steps: (string | typeof UNLINK)[]) => {
  const { vendorId, categoryId } = steps.reduce<PayeeFields>(
    (fields, step) => (step === UNLINK ? unlink(fields) : typePayee(fields, String(step), LISTS, offeredVendors(LISTS))),
    { ...NOBODY, ...start },
  );
  return [vendorId, categoryId];
};

test.each([
  ['a name in other letters links, with the category it suggests', after({}, ' malabar REAGENTS '), ['malabar', 'supplies']],
  ['another vendor moves a suggested category', after({}, 'Malabar Reagents', 'Cochin Analyser Care'), ['cochin', 'repairs']],
  ['a category that was chosen stays', after({ categoryId: 'tea' }, 'Malabar Reagents', 'Metro'), ['metro', 'tea']],
  ['a vendor that suggests none takes away what the last one did', after({}, 'Malabar Reagents', 'Metro'), ['metro', '']],
  ['text that goes on ends the link', after({}, 'Metro', 'Metro Electricals'), [null, '']],
  ['and with it goes the category that it brought', after({}, 'Malabar Reagents', 'Malabar Reagents Hotel'), [null, '']],
  ['a chosen category stays', after({ categoryId: 'supplies' }, 'Malabar Reagents', 'Malabar Re'), [null, 'supplies']],
  ['a corrected entry keeps its own link', after(CORRECTED, 'Metro, Kollam', '', 'Mal'), ['metro', 'tea']],
  ['until another vendor is named', after(CORRECTED, 'Malabar Reagents', 'Metro, Kochi'), [null, 'tea']],
  [
    'whose category takes the place of the one that the old vendor suggests',
    after(USUAL, 'Cochin Analyser Care'),
    ['cochin', 'repairs'],
  ],
  ['but of no other', after(CHOSEN, 'Cochin Analyser Care'), ['cochin', 'tea']],
  ['or it is taken away', after(CORRECTED, UNLINK, 'Metro, Kochi'), [null, 'tea']],
  ['no text takes it away', after({}, 'Metro', ' '), [null, '']],
  ['an unlinked name links nothing again', after({}, 'Metro', UNLINK, 'Metr', 'Metro'), [null, '']],
  [
    'nor does it keep the vendor typed in between',
    after({}, 'Malabar Reagents', UNLINK, 'Cochin Analyser Care', 'Malabar Reagents'),
    [null, 'supplies'],
  ],
  ['a retired vendor is only text', after({}, 'Old Press'), [null, '']],
])('%s', (_, got, wanted) => {
  expect(got).toEqual(wanted);
});

test('the vendor of a corrected entry stays on offer and linked, though retired', () => {
  expect(offeredVendors(LISTS, 'old').map(({ id }) => id)).toContain('old');
  expect(payeeOf({ payee: 'Old Press', categoryId: 'repairs', vendorId: 'old' }, LISTS).vendorId).toBe('old');
});
