// Who an entry is paid to: any typed name, and the vendor that it names.
import type { InvoicingSetup } from '@orvane/contracts';

type Lists = Pick<InvoicingSetup, 'voucherEntryCategories' | 'vendors' | 'vendorCategories'>;
type Vendor = NonNullable<Lists['vendors']>[number];

export interface PayeeFields {
  payee: string;
  /** Empty while none is chosen. */
  categoryId: string;
  vendorId: string | null;
  /** The name at which the person took a link away; typed again it links nothing. */
  unlinkedName: string;
}

const nameOf = (text: string) => text.trim().toLowerCase();

/** The vendors that can be named; that of a corrected entry stays though it has been retired since. */
export const offeredVendors = ({ vendors = [] }: Lists, keptId?: string | null): Vendor[] =>
  vendors.filter(({ id, retired }) => !retired || id === keptId);

export const offeredCategories = ({ voucherEntryCategories = [] }: Lists) => {
  const inUse = voucherEntryCategories.filter(({ retired }) => !retired);
  return [...inUse.filter(({ kind }) => kind === 'expense'), ...inUse.filter(({ kind }) => kind === 'income')];
};

/** The expense category that the vendor's own category suggests. */
function defaultCategoryOf(vendor: Vendor | undefined, lists: Lists): string | undefined {
  const suggested = lists.vendorCategories?.find(({ id }) => id === vendor?.categoryId)?.voucherEntryCategoryId;
  return offeredCategories(lists).find(({ id, kind }) => id === suggested && kind === 'expense')?.id;
}

/** Text that names no vendor leaves the link as it was. */
export function typePayee<Fields extends PayeeFields>(
  fields: Fields,
  payee: string,
  lists: Lists,
  vendors: readonly Vendor[],
): Fields {
  const name = nameOf(payee);
  // A name that was unlinked must not keep the link to another vendor, typed in between.
  if (name === '' || name === fields.unlinkedName) return { ...fields, payee, vendorId: null };
  const named = vendors.find(vendor => nameOf(vendor.name) === name);
  if (!named || named.id === fields.vendorId) return { ...fields, payee };
  const linked = vendors.find(({ id }) => id === fields.vendorId);
  const suggested = defaultCategoryOf(named, lists);
  const isOwnChoice = fields.categoryId !== '' && fields.categoryId !== defaultCategoryOf(linked, lists);
  const categoryId = suggested && !isOwnChoice ? suggested : fields.categoryId;
  return { ...fields, payee, vendorId: named.id, categoryId };
}

export const unlink = <Fields extends PayeeFields>(fields: Fields): Fields => ({
  ...fields,
  vendorId: null,
  unlinkedName: nameOf(fields.payee),
});
