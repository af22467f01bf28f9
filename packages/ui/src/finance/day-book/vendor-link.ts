// Links the typed payee of an entry to the vendor of that name, and fills in the vendor's usual category.
import type { EntryInput } from '@orvane/application';
import type { InvoicingSetup } from '@orvane/contracts';
import { hasWordStart, isOneOfNames, nameWords } from '@orvane/domain';

type Lists = Pick<InvoicingSetup, 'voucherEntryCategories' | 'vendors' | 'vendorCategories'>;
type Vendor = NonNullable<Lists['vendors']>[number];

export type CorrectedEntry = Pick<EntryInput, 'payee' | 'categoryId' | 'vendorId'>;

export interface PayeeFields {
  payee: string;
  /** The id of the category that the user selected in this form. Empty if none was selected. */
  categoryId: string;
  /**
   * If the user has removed the link to a vendor, this is the payee's name at that moment. Typing this name again doesn't restore
   * the link.
   */
  unlinkedName: string;
  /**
   * The id of the vendor to whom the entry stays linked until the user types or chooses a payee. Null if it stays linked to none.
   * Undefined if the payee's name decides.
   */
  keptVendorId?: string | null | undefined;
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

/** Returns the vendor to whom the entry is linked: `keptVendorId`, or else the only vendor with the payee's name. */
export function findLinkedVendor(
  { payee, unlinkedName, keptVendorId }: PayeeFields,
  entry: CorrectedEntry | null,
  vendors: readonly Vendor[],
): Vendor | undefined {
  if (keptVendorId !== undefined) return vendors.find(({ id }) => id === keptVendorId);
  if (isOneOfNames(payee, [unlinkedName])) return undefined;
  const [named, ...namesakes] = findVendorsByName(payee, vendors);
  if (named && namesakes.length === 0) return named;
  // The user may have changed a corrected entry's payee and then restored it. The entry then keeps its vendor, even if the vendor
  // was renamed.
  return payee === entry?.payee ? vendors.find(({ id }) => id === entry.vendorId) : undefined;
}

/**
 * Returns the id of the entry's category. This is the selected category, or else the default category of the linked vendor. A
 * corrected entry keeps its category, unless this was only the default of the vendor to whom it was linked.
 */
export function findCategoryId(
  { categoryId }: PayeeFields,
  entry: CorrectedEntry | null,
  linked: Vendor | undefined,
  lists: Lists,
): string {
  if (categoryId) return categoryId;
  const vendorBefore = lists.vendors?.find(({ id }) => id === entry?.vendorId);
  const isKept = entry && entry.categoryId !== defaultCategoryOf(vendorBefore, lists);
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
 * Whether the payee contains a vendor's whole name, such as "Malabar Reagents" in "Malabar Reagents, bill 118". Ignores letter
 * case and punctuation.
 */
export const containsName = (payee: string, name: string): boolean => joinWords(payee).includes(joinWords(name));

const joinWords = (text: string): string => ` ${nameWords(text).join(' ').toLowerCase()} `;

/**
 * Returns the vendors whom the payee may mean. "Malabar Reagents, bill 118" contains a vendor's whole name, and "Sahyadri Ref.
 * Lab" may be short for "Sahyadri Reference Laboratory". Leaves out the vendor whose link the user has removed.
 */
export function findMentionedVendors(
  { payee, unlinkedName }: Pick<PayeeFields, 'payee' | 'unlinkedName'>,
  vendors: readonly Vendor[],
): Vendor[] {
  const words = nameWords(payee);
  if (words.length === 0) return [];
  const whole = vendors.filter(({ name }) => containsName(payee, name));
  // "Malabar Reagents, bill 118" doesn't mean the vendor "Malabar" if there is also a vendor "Malabar Reagents".
  const isInLongerName = (name: string) => whole.some(other => containsName(other.name, name) && !containsName(name, other.name));
  return vendors.filter(
    vendor =>
      !containsName(unlinkedName, vendor.name) &&
      !isInLongerName(vendor.name) &&
      (whole.includes(vendor) || words.every(word => hasWordStart(word, vendor.name))),
  );
}

/** Returns whether the payee is the name of a retired vendor, and of no vendor to whom the entry can be linked. */
export const isNameOfRetiredVendor = (payee: string, { vendors = [] }: Lists, offered: readonly Vendor[]): boolean =>
  findVendorsByName(payee, offered).length === 0 && findVendorsByName(payee, vendors).length > 0;
