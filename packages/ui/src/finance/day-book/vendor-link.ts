// Who an entry is paid to: any typed name, and the vendor that it names.
import type { EntryInput } from '@orvane/application';
import type { InvoicingSetup } from '@orvane/contracts';
import { isNamed } from '@orvane/domain';

type Lists = Pick<InvoicingSetup, 'voucherEntryCategories' | 'vendors' | 'vendorCategories'>;
type Vendor = NonNullable<Lists['vendors']>[number];

export interface PayeeFields {
  payee: string;
  /** Empty while none is chosen. */
  categoryId: string;
  /** The category that came with the link, and goes with it; empty once the person chose one. */
  linkedCategoryId: string;
  vendorId: string | null;
  /** The link is the corrected entry's own: it was made knowingly, whatever the payee is called there. */
  isOwnLink: boolean;
  /** The name at which the person took a link away; typed again it links nothing. */
  unlinkedName: string;
}

/** Before anything is typed. */
export const NOBODY: PayeeFields = {
  payee: '',
  categoryId: '',
  linkedCategoryId: '',
  vendorId: null,
  isOwnLink: false,
  unlinkedName: '',
};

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

/** As a corrected entry has them. The category that its vendor suggests may have come with the link, and goes with it. */
export function payeeOf(entry: Pick<EntryInput, 'payee' | 'categoryId' | 'vendorId'>, lists: Lists): PayeeFields {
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

/** Links the vendor who is named, and no other: what is typed may only have begun like one. */
export function typePayee<Fields extends PayeeFields>(
  fields: Fields,
  payee: string,
  lists: Lists,
  vendors: readonly Vendor[],
): Fields {
  const named = isNamed(payee, [fields.unlinkedName]) ? undefined : vendors.find(({ name }) => isNamed(payee, [name]));
  if (named ? named.id === fields.vendorId : fields.isOwnLink) return { ...fields, payee };
  const chosenId = fields.categoryId === fields.linkedCategoryId ? '' : fields.categoryId;
  const linkedCategoryId = chosenId ? '' : (defaultCategoryOf(named, lists) ?? '');
  const categoryId = chosenId || linkedCategoryId;
  return { ...fields, payee, vendorId: named?.id ?? null, isOwnLink: false, categoryId, linkedCategoryId };
}

export const unlink = <Fields extends PayeeFields>(fields: Fields): Fields => ({
  ...fields,
  vendorId: null,
  isOwnLink: false,
  linkedCategoryId: '',
  unlinkedName: fields.payee,
});
