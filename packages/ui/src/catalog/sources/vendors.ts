// Finds the vendors that run tests for the lab (outlabs) or sell it equipment (suppliers).
import type { InvoicingSetup } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';

export const OUTLAB_KEY = 'outlab';
export const SUPPLIER_KEY = 'supplier';

export type VendorChoice = { id: string; name: string };

type Vendors = Pick<InvoicingSetup, 'vendors' | 'vendorCategories'>;

const categoriesOf = (setup: Vendors | null, key: string) =>
  (setup?.vendorCategories ?? []).filter(category => category.key === key && !category.retired);

export const categoryIdOf = (setup: Vendors | null, key: string): string | undefined => categoriesOf(setup, key)[0]?.id;

/** Returns the active vendors of a category, sorted by name. */
export function vendorsIn(setup: Vendors | null, key: string): VendorChoice[] {
  const categories = categoriesOf(setup, key).map(({ id }) => id);
  return (setup?.vendors ?? [])
    .filter(({ retired, categoryId }) => !retired && categoryId !== undefined && categories.includes(categoryId))
    .map(({ id, name }) => ({ id, name }))
    .sort((a, b) => a.name.localeCompare(b.name));
}

/**
 * For users who may not add vendors, the bridge has no `saveVendor`. Forms then don't offer to add an outside lab or a supplier.
 */
export type SourceBridge = Omit<Bridge, 'saveVendor'> & { readonly saveVendor?: Bridge['saveVendor'] | undefined };

/** Removes `saveVendor` from the bridge if the user may not add vendors. */
export const vendorMakingAs = (api: Bridge, makesVendors: boolean): SourceBridge =>
  makesVendors ? api : Object.create(api, { saveVendor: { value: undefined } });

/**
 * Loads the vendors from the server for users who may add some. This computer's copy may lack a new outside lab, which would then
 * be added twice. The copy is also refused to users who may not bill.
 */
export const loadSetupWithVendors = (api: Pick<SourceBridge, 'saveVendor' | 'getInvoicingSetup' | 'invoicingSetup'>) =>
  api.saveVendor ? api.getInvoicingSetup() : api.invoicingSetup();
