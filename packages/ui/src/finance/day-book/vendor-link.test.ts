import { expect, test } from 'vitest';
import {
  buildPayeeFieldsFromEntry,
  findPartlyNamedVendors,
  NOBODY,
  offeredVendors,
  type PayeeFields,
  removeVendorLink,
  updatePayeeVendorAndCategory,
} from './vendor-link.ts';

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
    vendor('lab', 'Kochi Scans', 'other'),
    vendor('supplier', 'KOCHI SCANS', 'reagents'),
  ],
};
const CORRECTED = buildPayeeFieldsFromEntry({ payee: 'Metro, Kochi', categoryId: 'tea', vendorId: 'metro' }, LISTS);
const USUAL = buildPayeeFieldsFromEntry({ payee: 'Malabar Reagents', categoryId: 'supplies', vendorId: 'malabar' }, LISTS);
const OF_SUPPLIER = buildPayeeFieldsFromEntry({ payee: 'Kochi Scans', categoryId: 'supplies', vendorId: 'supplier' }, LISTS);
const CHOSEN = buildPayeeFieldsFromEntry({ payee: 'Malabar Reagents', categoryId: 'tea', vendorId: 'malabar' }, LISTS);
const UNLINK = Symbol('unlink');

/** Returns the vendor and category after these texts were typed into the payee box one after another. */
const after = (start: Partial<PayeeFields>, ...steps: (string | typeof UNLINK)[]) => {
  const { vendorId, categoryId } = steps.reduce<PayeeFields>(
    (fields, step) =>
      step === UNLINK
        ? removeVendorLink(fields)
        : updatePayeeVendorAndCategory(fields, String(step), LISTS, offeredVendors(LISTS)),
    { ...NOBODY, ...start },
  );
  return [vendorId, categoryId];
};

test.each([
  [
    'a vendor’s name in other letter case links the vendor and fills in its category',
    after({}, ' malabar REAGENTS '),
    ['malabar', 'supplies'],
  ],
  [
    'naming another vendor changes a category that was filled in',
    after({}, 'Malabar Reagents', 'Cochin Analyser Care'),
    ['cochin', 'repairs'],
  ],
  [
    'naming another vendor keeps a category that the user chose',
    after({ categoryId: 'tea' }, 'Malabar Reagents', 'Metro'),
    ['metro', 'tea'],
  ],
  [
    'a vendor without a default category clears the last vendor’s category',
    after({}, 'Malabar Reagents', 'Metro'),
    ['metro', ''],
  ],
  ['typing on after a vendor’s name removes the link', after({}, 'Metro', 'Metro Electricals'), [null, '']],
  [
    'removing the link clears the category that came with it',
    after({}, 'Malabar Reagents', 'Malabar Reagents Hotel'),
    [null, ''],
  ],
  [
    'removing the link keeps a category that the user chose',
    after({ categoryId: 'supplies' }, 'Malabar Reagents', 'Malabar Re'),
    [null, 'supplies'],
  ],
  [
    'a corrected entry keeps its vendor although its payee has another name',
    after(CORRECTED, 'Metro, Kollam', '', 'Mal'),
    ['metro', 'tea'],
  ],
  [
    'a corrected entry loses its vendor once another vendor was named',
    after(CORRECTED, 'Malabar Reagents', 'Metro, Kochi'),
    [null, 'tea'],
  ],
  [
    'naming another vendor in a corrected entry replaces the old vendor’s default category',
    after(USUAL, 'Cochin Analyser Care'),
    ['cochin', 'repairs'],
  ],
  [
    'naming another vendor in a corrected entry keeps any other category',
    after(CHOSEN, 'Cochin Analyser Care'),
    ['cochin', 'tea'],
  ],
  ['a corrected entry loses its vendor once the link was removed', after(CORRECTED, UNLINK, 'Metro, Kochi'), [null, 'tea']],
  ['clearing the payee removes the link', after({}, 'Metro', ' '), [null, '']],
  ['typing the same name after removing its link doesn’t link it again', after({}, 'Metro', UNLINK, 'Metr', 'Metro'), [null, '']],
  [
    'typing a name whose link was removed also drops the vendor named in between',
    after({}, 'Malabar Reagents', UNLINK, 'Cochin Analyser Care', 'Malabar Reagents'),
    [null, 'supplies'],
  ],
  ['the name of a retired vendor links nothing', after({}, 'Old Press'), [null, '']],
  [
    'a corrected entry loses its vendor once a retired one was named',
    after(CORRECTED, 'Metro, Kochi', ' old press', 'Metro, Kochi'),
    [null, 'tea'],
  ],
  ['a name that two vendors have links neither', after({}, 'Malabar Reagents', 'Kochi Scans'), [null, '']],
  [
    'a corrected entry keeps its vendor if another one has the same name',
    after(OF_SUPPLIER, 'Kochi', 'Kochi Scans'),
    ['supplier', 'supplies'],
  ],
  ['a corrected entry loses its vendor once a name was typed that two others have', after(USUAL, 'Kochi Scans'), [null, '']],
])('payee box: %s', (_, got, wanted) => {
  expect(got).toEqual(wanted);
});

test.each([
  ['Metro', []],
  ['cochin', ['cochin']],
  ['Cochin Anal. Care', ['cochin']],
  ['Kochi', ['lab', 'supplier']],
  ['Metro Electricals', []],
  ['laser', []],
  [' ', []],
])('%j is a part of the names of the vendors %j', (payee, ids) => {
  const found = findPartlyNamedVendors({ payee, unlinkedName: '' }, offeredVendors(LISTS));
  expect(found.map(({ id }) => id)).toEqual(ids);
});

test('a corrected entry keeps its vendor, even if that vendor has since been retired', () => {
  expect(offeredVendors(LISTS, 'old').map(({ id }) => id)).toContain('old');
  expect(buildPayeeFieldsFromEntry({ payee: 'Old Press', categoryId: 'repairs', vendorId: 'old' }, LISTS).vendorId).toBe('old');
});
