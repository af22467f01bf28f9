// The vendors that matter where tests run: outlabs, and those who sell the lab its equipment.
import type { InvoicingSetup } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';

export const OUTLAB_KEY = 'outlab';
export const SUPPLIER_KEY = 'supplier';

export type VendorChoice = { id: string; name: string };

type Vendors = Pick<InvoicingSetup, 'vendors' | 'vendorCategories'>;

const categoriesOf = (setup: Vendors | null, key: string) =>
  (setup?.vendorCategories ?? []).filter(category => category.key === key && !category.retired);

export const categoryIdOf = (setup: Vendors | null, key: string): string | undefined => categoriesOf(setup, key)[0]?.id;

/** Those still offered in the category, by name. */
export function vendorsIn(setup: Vendors | null, key: string): VendorChoice[] {
  const categories = categoriesOf(setup, key).map(({ id }) => id);
  return (setup?.vendors ?? [])
    .filter(({ retired, categoryId }) => !retired && categoryId !== undefined && categories.includes(categoryId))
    .map(({ id, name }) => ({ id, name }))
    .sort((a, b) => a.name.localeCompare(b.name));
}

/** The bridge of a person who may not make vendors lacks the request: no outlab or supplier is offered to be made. */
export type SourceBridge = Omit<Bridge, 'saveVendor'> & { readonly saveVendor?: Bridge['saveVendor'] | undefined };

export const vendorMakingAs = (api: Bridge, makesVendors: boolean): SourceBridge =>
  makesVendors ? api : Object.create(api, { saveVendor: { value: undefined } });

/**
 * What the server has, for those who may read it: the copy on this computer is refused to people without a right to bill, and an
 * outlab that it lacks would be made a second time.
 */
export const readVendors = (api: Pick<SourceBridge, 'saveVendor' | 'getInvoicingSetup' | 'invoicingSetup'>) =>
  api.saveVendor ? api.getInvoicingSetup() : api.invoicingSetup();
