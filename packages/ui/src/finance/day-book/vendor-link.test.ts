/*
 * Checks which vendor and category an entry gets from its payee, and which vendors a payee may
 * mean. In the first table, `linked` narrows the vendors with `offeredVendors`, looks for the link
 * and passes the vendor it finds on to `findCategoryId`. The suggestions are tested directly on
 * `findMentionedVendors`. Both groups read the same fixed lists.
 */
import { expect, test } from 'vitest';
import {
  type CorrectedEntry,
  findCategoryId,
  findLinkedVendor,
  findMentionedVendors,
  offeredVendors,
  type PayeeFields,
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

/**
 * The cases rely on these details: `lab` and `supplier` have the same name apart from letter case,
 * `old` is retired, and `other` has no default expense category. The order of the vendors counts
 * too, because `findMentionedVendors` returns matches in list order.
 */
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
/**
 * The payee doesn't match the vendor's present name, and `metro` has no default category, so `tea`
 * counts as chosen and survives a change of vendor.
 */
const RENAMED = { payee: 'Metro, Kochi', categoryId: 'tea', vendorId: 'metro' };
/**
 * Here `supplies` is just the default of `malabar`, reached through `reagents`, so it is dropped
 * when the payee changes.
 */
const USUAL = { payee: 'Malabar Reagents', categoryId: 'supplies', vendorId: 'malabar' };
const OF_SUPPLIER = { payee: 'Kochi Scans', categoryId: 'supplies', vendorId: 'supplier' };
const WITHOUT_VENDOR = { payee: 'Malabar Reagents', categoryId: 'tea', vendorId: null };
const OF_RETIRED = { payee: 'Old Press', categoryId: 'repairs', vendorId: 'old' };

/** Returns the vendor and category of a new entry, or of `entry` while it is being corrected. */
function linked(change: Partial<PayeeFields>, entry: CorrectedEntry | null = null) {
  // Without a typed payee, a corrected entry keeps its vendor, or null if it had none. Undefined,
  // for a new entry or a typed payee, lets the name decide.
  const keptVendorId = change.payee === undefined ? entry?.vendorId : undefined;
  const fields = { payee: entry?.payee ?? '', categoryId: '', unlinkedName: '', keptVendorId, ...change };
  // Passing the entry's vendor id keeps `old` in the list. Without it, the entry of the retired
  // vendor would lose its link.
  const vendor = findLinkedVendor(fields, entry, offeredVendors(LISTS, entry?.vendorId));
  return [vendor?.id, findCategoryId(fields, entry, vendor, LISTS)];
}

// With `Cochin Analyser Care` typed over `USUAL`, the entry's category equals the old vendor's
// default, `supplies`, so it isn't kept, and `cochin` leads through `care` to `repairs`. Over
// `RENAMED`, `tea` differs from the empty default and stays.
test.each([
  ['a vendor’s name in other letter case', linked({ payee: ' malabar REAGENTS ' }), ['malabar', 'supplies']],
  ['the name of a vendor without a default category', linked({ payee: 'Metro' }), ['metro', '']],
  ['a category that the user chose', linked({ payee: 'Malabar Reagents', categoryId: 'tea' }), ['malabar', 'tea']],
  ['more text after a vendor’s name', linked({ payee: 'Malabar Reagents Hotel' }), [undefined, '']],
  ['a part of a vendor’s name', linked({ payee: 'Malabar Re', categoryId: 'tea' }), [undefined, 'tea']],
  ['no payee', linked({ payee: ' ' }), [undefined, '']],
  ['a name that two vendors have', linked({ payee: 'Kochi Scans' }), [undefined, '']],
  ['the name of a retired vendor', linked({ payee: 'Old Press' }), [undefined, '']],
  ['a name whose link was removed', linked({ payee: 'Metro', unlinkedName: 'metro ' }), [undefined, '']],
  [
    'another name than the one whose link was removed',
    linked({ payee: 'Malabar Reagents', unlinkedName: 'Metro' }),
    ['malabar', 'supplies'],
  ],
  ['a corrected entry whose vendor has a new name', linked({}, RENAMED), ['metro', 'tea']],
  ['a corrected entry whose vendor has a namesake', linked({}, OF_SUPPLIER), ['supplier', 'supplies']],
  ['a corrected entry whose vendor is retired', linked({}, OF_RETIRED), ['old', 'repairs']],
  ['a corrected entry whose vendor was added later', linked({}, WITHOUT_VENDOR), [undefined, 'tea']],
  [
    'a corrected entry whose vendor was added later, with the same payee typed again',
    linked({ payee: 'Malabar Reagents' }, WITHOUT_VENDOR),
    ['malabar', 'tea'],
  ],
  [
    'a corrected entry whose vendor has a new name, with the same payee typed again',
    linked({ payee: RENAMED.payee }, RENAMED),
    ['metro', 'tea'],
  ],
  [
    'a corrected entry with the same payee typed again, which is now the name of another vendor',
    linked({ payee: 'Cochin Analyser Care' }, { ...USUAL, payee: 'Cochin Analyser Care' }),
    ['cochin', 'repairs'],
  ],
  [
    'a corrected entry whose link was removed',
    linked({ unlinkedName: RENAMED.payee, keptVendorId: null }, RENAMED),
    [undefined, 'tea'],
  ],
  ['a corrected entry with another vendor', linked({ payee: 'Cochin Analyser Care' }, USUAL), ['cochin', 'repairs']],
  [
    'a corrected entry with another vendor, but a category that the user had chosen',
    linked({ payee: 'Cochin Analyser Care' }, RENAMED),
    ['cochin', 'tea'],
  ],
  ['a corrected entry with another payee', linked({ payee: 'Malabar Hotel' }, USUAL), [undefined, '']],
])('the vendor and category of an entry: %s', (_, got, wanted) => {
  expect(got).toEqual(wanted);
});

// `MALABAR-REAGENTS, bill 118` contains the whole names of `short` and `malabar`, but `short`
// drops out as part of the longer name. `Cochin Anal. Care` contains no whole name and matches
// because each of its words starts a word of the vendor's name.
test.each([
  ['Metro', ['metro']],
  ['cochin', ['cochin']],
  ['Cochin Anal. Care', ['cochin']],
  ['Kochi', ['lab', 'supplier']],
  ['MALABAR-REAGENTS, bill 118', ['malabar']],
  ['Malabar, bill 118', ['short']],
  ['Bill 7 of Metro and Cochin Analyser Care', ['cochin', 'metro']],
  ['Metropolis', []],
  ['അവൻ ട്രേഡേഴ്സ്, ബിൽ 7', ['malayalam']],
  ['laser', []],
  [' ', []],
])('the payee %j may mean the vendors %j', (payee, ids) => {
  const vendors = [vendor('short', 'Malabar'), ...offeredVendors(LISTS), vendor('malayalam', 'അവന\u0D4D\u200D ട്രേഡേഴ്സ്')];
  const found = findMentionedVendors({ payee, unlinkedName: '' }, vendors);
  expect(found.map(({ id }) => id)).toEqual(ids);
});

test('a vendor whose link the user has removed is no longer offered', () => {
  const payee = 'Malabar Reagents, bill 118';
  // The removed name is the whole typed text with its bill number, so the vendor's name only has
  // to occur in it.
  expect(findMentionedVendors({ payee, unlinkedName: payee }, LISTS.vendors)).toEqual([]);
});
