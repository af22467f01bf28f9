// Links the typed payee of an entry to the vendor of that name, and fills in the vendor's usual category.
import type { EntryInput } from '@orvane/application';
import type { InvoicingSetup } from '@orvane/contracts';
import { hasWordStart, isOneOfNames } from '@orvane/domain';

type Lists = Pick<InvoicingSetup, 'voucherEntryCategories' | 'vendors' | 'vendorCategories'>;
type Vendor = NonNullable<Lists['vendors']>[number];

type CorrectedEntry = Pick<EntryInput, 'payee' | 'categoryId' | 'vendorId'>;

export interface PayeeFields {
  payee: string;
  /** The id of the category that the user selected in this form. Empty if none was selected. */
  categoryId: string;
  /**
   * If the user has removed the link to a vendor, this is the payee's name at that moment. Typing this name again doesn't restore
   * the link.
   */
  unlinkedName: string;
}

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

/**
 * Returns the vendor to whom the entry is linked: the only one with the payee's name. A corrected entry keeps its vendor until the
 * user changes the payee.
 */
export function findLinkedVendor(
  { payee, unlinkedName }: PayeeFields,
  entry: CorrectedEntry | null,
  vendors: readonly Vendor[],
): Vendor | undefined {
  if (isOneOfNames(payee, [unlinkedName])) return undefined;
  if (payee === entry?.payee) return vendors.find(({ id }) => id === entry.vendorId);
  const [named, ...namesakes] = findVendorsByName(payee, vendors);
  return namesakes.length === 0 ? named : undefined;
}

/**
 * Returns the id of the entry's category. This is the selected category, or else the default category of the linked vendor. A
 * corrected entry keeps its category, unless this was only the default of a vendor whom the payee no longer names.
 */
export function findCategoryId(
  { payee, categoryId }: PayeeFields,
  entry: CorrectedEntry | null,
  linked: Vendor | undefined,
  lists: Lists,
): string {
  if (categoryId) return categoryId;
  const vendorBefore = lists.vendors?.find(({ id }) => id === entry?.vendorId);
  const isKept = entry && (payee === entry.payee || entry.categoryId !== defaultCategoryOf(vendorBefore, lists));
  return isKept ? entry.categoryId : defaultCategoryOf(linked, lists);
}

/** Returns the id of the expense category that is preset for payments to this kind of vendor. Empty if there is none. */
function defaultCategoryOf(vendor: Vendor | undefined, lists: Lists): string {
  const suggested = lists.vendorCategories?.find(({ id }) => id === vendor?.categoryId)?.voucherEntryCategoryId;
  return offeredCategories(lists).find(({ id, kind }) => id === suggested && kind === 'expense')?.id ?? '';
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
