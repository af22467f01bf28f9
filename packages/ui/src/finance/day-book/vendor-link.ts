// Links the typed payee of an entry to the vendor of that name, and fills in the vendor's usual category.
import type { EntryInput } from '@orvane/application';
import type { InvoicingSetup } from '@orvane/contracts';
import { hasWordStart, isOneOfNames } from '@orvane/domain';

type Lists = Pick<InvoicingSetup, 'voucherEntryCategories' | 'vendors' | 'vendorCategories'>;
type Vendor = NonNullable<Lists['vendors']>[number];

export interface PayeeFields {
  payee: string;
  /** The id of the selected category; empty if none is selected. */
  categoryId: string;
  /**
   * The category that the program filled in for the linked vendor. If the user types another payee and the link ends, this
   * category is replaced or cleared. Empty if the user chose the category.
   */
  linkedCategoryId: string;
  vendorId: string | null;
  /**
   * True if the entry was already linked to this vendor before the user began to correct it. The link then stays, unless the user
   * removes it or types another vendor's name.
   */
  isOwnLink: boolean;
  /**
   * If the user has removed the link to a vendor, this is the payee's name at that moment. Typing this name again doesn't restore
   * the link.
   */
  unlinkedName: string;
}

/** The fields of an empty form. */
export const NOBODY: PayeeFields = {
  payee: '',
  categoryId: '',
  linkedCategoryId: '',
  vendorId: null,
  isOwnLink: false,
  unlinkedName: '',
};

/**
 * Returns the vendors that the form offers. Retired vendors are left out, except `keptId`, the vendor of the entry that is being
 * corrected.
 */
export const offeredVendors = ({ vendors = [] }: Lists, keptId?: string | null): Vendor[] =>
  vendors.filter(({ id, retired }) => !retired || id === keptId);

export const offeredCategories = ({ voucherEntryCategories = [] }: Lists) => {
  const inUse = voucherEntryCategories.filter(({ retired }) => !retired);
  return [...inUse.filter(({ kind }) => kind === 'expense'), ...inUse.filter(({ kind }) => kind === 'income')];
};

/** Returns the expense category that is preset for payments to this kind of vendor. */
function defaultCategoryOf(vendor: Vendor | undefined, lists: Lists): string | undefined {
  const suggested = lists.vendorCategories?.find(({ id }) => id === vendor?.categoryId)?.voucherEntryCategoryId;
  return offeredCategories(lists).find(({ id, kind }) => id === suggested && kind === 'expense')?.id;
}

/**
 * Fills the form with the expense or income that the user corrects. If the entry has its vendor's default category, this category
 * is treated as filled in by the program, not as chosen by the user.
 */
export function buildPayeeFieldsFromEntry(
  entry: Pick<EntryInput, 'payee' | 'categoryId' | 'vendorId'>,
  lists: Lists,
): PayeeFields {
  const vendor = offeredVendors(lists, entry.vendorId).find(({ id }) => id === entry.vendorId);
  const categoryId = offeredCategories(lists).find(({ id }) => id === entry.categoryId)?.id ?? '';
  const isSuggested = defaultCategoryOf(vendor, lists) === categoryId;
  return {
    ...NOBODY,
    payee: entry.payee,
    categoryId,
    linkedCategoryId: isSuggested ? categoryId : '',
    vendorId: vendor?.id ?? null,
    isOwnLink: vendor !== undefined,
  };
}

export const findVendorsByName = (name: string, vendors: readonly Vendor[]): Vendor[] =>
  vendors.filter(vendor => isOneOfNames(name, [vendor.name]));

/**
 * Returns the vendors whom the payee names only in part: "Sahyadri Ref. Lab" may mean "Sahyadri Reference Laboratory". Returns
 * none if the payee is a vendor's full name. Leaves out the vendor whose link the user has removed.
 */
export function findPartlyNamedVendors(
  { payee, unlinkedName }: Pick<PayeeFields, 'payee' | 'unlinkedName'>,
  vendors: readonly Vendor[],
): Vendor[] {
  const words = payee.split(/[^\p{L}\p{M}\p{N}]+/u).filter(Boolean);
  if (words.length === 0 || findVendorsByName(payee, vendors).length > 0) return [];
  return vendors.filter(({ name }) => !isOneOfNames(name, [unlinkedName]) && words.every(word => hasWordStart(word, name)));
}

/** Returns whether the payee is the name of a retired vendor, and of no vendor to whom the entry can be linked. */
export const isNameOfRetiredVendor = (payee: string, { vendors = [] }: Lists, offered: readonly Vendor[]): boolean =>
  findVendorsByName(payee, offered).length === 0 && findVendorsByName(payee, vendors).length > 0;

/**
 * Updates the payee. If `payee` is a vendor's full name, the entry is linked to that vendor, but not if the user has removed this
 * link before (`unlinkedName`), or if several vendors have the name. Any other text removes the link, but not if the entry had it
 * before its correction (`isOwnLink`).
 */
export function updatePayeeVendorAndCategory<Fields extends PayeeFields>(
  fields: Fields,
  payee: string,
  lists: Lists,
  vendors: readonly Vendor[],
): Fields {
  const namesakes = isOneOfNames(payee, [fields.unlinkedName]) ? [] : findVendorsByName(payee, vendors);
  const named = namesakes.length === 1 ? namesakes[0] : undefined;
  const isNameOfOthers =
    (namesakes.length > 0 && namesakes.every(({ id }) => id !== fields.vendorId)) || isNameOfRetiredVendor(payee, lists, vendors);
  if (named ? named.id === fields.vendorId : fields.isOwnLink && !isNameOfOthers) return { ...fields, payee };
  const chosenId = fields.categoryId === fields.linkedCategoryId ? '' : fields.categoryId;
  const linkedCategoryId = chosenId ? '' : (defaultCategoryOf(named, lists) ?? '');
  const categoryId = chosenId || linkedCategoryId;
  return { ...fields, payee, vendorId: named?.id ?? null, isOwnLink: false, categoryId, linkedCategoryId };
}

export const removeVendorLink = <Fields extends PayeeFields>(fields: Fields): Fields => ({
  ...fields,
  vendorId: null,
  isOwnLink: false,
  linkedCategoryId: '',
  unlinkedName: fields.payee,
});
