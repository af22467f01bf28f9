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

export function vendorsIn(setup: Vendors | null, key: string): VendorChoice[] {
  const categories = categoriesOf(setup, key).map(({ id }) => id);
  return (setup?.vendors ?? [])
    .filter(({ retired, categoryId }) => !retired && categoryId !== undefined && categories.includes(categoryId))
    .map(({ id, name }) => ({ id, name }))
    .sort((a, b) => a.name.localeCompare(b.name));
}

/**
 * The functions that send requests to the back end. `saveVendor` is missing if the user isn't allowed to add vendors. Forms then
 * don't offer to add an outside lab or a supplier.
 */
export type SourceBridge = Omit<Bridge, 'saveVendor'> & { readonly saveVendor?: Bridge['saveVendor'] | undefined };

/** Returns the bridge without `saveVendor` if the user may not add vendors. Forms then don't offer to add one. */
export const vendorMakingAs = (api: Bridge, makesVendors: boolean): SourceBridge =>
  makesVendors ? api : Object.create(api, { saveVendor: { value: undefined } });

/**
 * Users who can add vendors load the server's list, because this computer's copy may lack new vendors. Some of these users also
 * have no permission to read the copy.
 */
export const loadSetupWithVendors = (api: Pick<SourceBridge, 'saveVendor' | 'getInvoicingSetup' | 'invoicingSetup'>) =>
  api.saveVendor ? api.getInvoicingSetup() : api.invoicingSetup();
