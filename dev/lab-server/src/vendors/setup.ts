import type { SavedVendor, SavedVendorCategory, SaveVendorCategoryRequest, SaveVendorRequest, Vendor } from '@orvane/contracts';
import { findChangedFields } from '../audit.ts';
import { conflict } from '../refusal.ts';
import type { Ask } from '../routes.ts';
import { replaceRow } from '../rows.ts';
import type { Setup } from '../setup.ts';

/**
 * Saves a vendor. Fields that weren't sent keep their values. A new vendor gets the category for outside labs if the request
 * contains no category.
 */
export function saveVendor({ lab, change }: Ask, sent: SaveVendorRequest): SavedVendor {
  const { invoicing } = lab.setup;
  const { vendors = [], vendorCategories = [] } = invoicing;
  const before = vendors.find(({ id }) => id === sent.id) ?? null;
  const outlabId = vendorCategories.find(({ key }) => key === 'outlab')?.id;
  const categoryId = sent.categoryId ?? before?.categoryId ?? outlabId;
  const category = vendorCategories.find(({ id }) => id === categoryId);
  if (!category) throw conflict('CATEGORY_NOT_FOUND');
  if (category.retired && category.id !== before?.categoryId) throw conflict('CATEGORY_RETIRED');
  if (before?.categoryId === outlabId && category.id !== outlabId && runsTests(lab.setup, sent.id)) {
    throw conflict('VENDOR_IN_USE_AS_OUTLAB');
  }
  const saved: Vendor = { ...before, ...sent, categoryId: category.id };
  change(
    { action: 'vendor.saved', targetId: saved.id, ...findChangedFields(before, saved) },
    { invoicing: { ...invoicing, vendors: replaceRow(vendors, saved) } },
  );
  const { id, name, phone, retired } = saved;
  return { id, name, phone, retired };
}

/** Whether any test runs at the vendor by default or has a cost there. */
function runsTests({ sources, tests, testSourceRates }: Setup, vendorId: string): boolean {
  const here = new Set(sources.filter(source => source.vendorId === vendorId).map(({ id }) => id));
  return (
    tests.some(({ defaultSourceId }) => here.has(defaultSourceId)) || testSourceRates.some(({ sourceId }) => here.has(sourceId))
  );
}

/** Saves a vendor category. A built-in category keeps its key. The category for outside labs can't be renamed or retired. */
export function saveVendorCategory({ lab, change }: Ask, sent: SaveVendorCategoryRequest): SavedVendorCategory {
  const { invoicing } = lab.setup;
  const { vendorCategories = [], voucherEntryCategories = [] } = invoicing;
  const before = vendorCategories.find(({ id }) => id === sent.id) ?? null;
  if (before?.key === 'outlab' && (sent.retired || sent.name !== before.name)) throw conflict('BUILT_IN_CATEGORY');
  const { voucherEntryCategoryId } = sent;
  const isExpense = voucherEntryCategories.some(({ id, kind }) => id === voucherEntryCategoryId && kind === 'expense');
  if (voucherEntryCategoryId !== null && !isExpense) throw conflict('VOUCHER_ENTRY_CATEGORY_NOT_FOUND');
  const saved: SavedVendorCategory = { ...sent, key: before?.key ?? null };
  change(
    { action: 'vendor-category.saved', targetId: saved.id, ...findChangedFields(before, saved) },
    { invoicing: { ...invoicing, vendorCategories: replaceRow(vendorCategories, saved) } },
  );
  return saved;
}
