// Filters and sorts the vendor list.
import type { VendorBalance } from '@orvane/contracts';
import { formatDay } from '../../words/time-text.ts';
import { filterAccounts, type RowPill } from '../account-list.tsx';

/** The key of the built-in category for outlabs, which are labs that run tests for this one. */
export const OUTLAB_KEY = 'outlab';
export const isOutlab = ({ categoryKey }: Pick<VendorBalance, 'categoryKey'>): boolean => categoryKey === OUTLAB_KEY;

export type Show = 'all' | 'owed' | 'retired';

export const SHOW_ITEMS: readonly { id: Show; label: string }[] = [
  { id: 'all', label: 'All' },
  { id: 'owed', label: 'Owed' },
  { id: 'retired', label: 'Retired' },
];

type VendorOrder = 'owed' | 'name';

export const SORTS: readonly { value: VendorOrder; label: string }[] = [
  { value: 'owed', label: 'Owed most' },
  { value: 'name', label: 'Name' },
];

export type VendorsView = { words: string; show: Show; categoryId: string | null; order: VendorOrder };

/** Whether the filter `show` includes the vendor. "Owed" includes retired vendors, so that no debt is hidden. */
export function matches({ owedPaise, retired = false }: VendorBalance, show: Show): boolean {
  if (show === 'owed') return owedPaise > 0;
  return retired === (show === 'retired');
}

export function listedVendors(vendors: readonly VendorBalance[], view: VendorsView): VendorBalance[] {
  const { words, show, categoryId, order } = view;
  // Ignores the category filter if no vendor is in that category any more. The filter menu would no longer list it, so the user
  // couldn't clear it.
  const isAnyCategory = !vendors.some(vendor => vendor.categoryId === categoryId);
  const shown = vendors.filter(vendor => matches(vendor, show) && (isAnyCategory || vendor.categoryId === categoryId));
  return filterAccounts(shown, words, order);
}

/**
 * Returns the vendors' categories, each with the number of its vendors that match the filter `show`. Returns none if there is
 * only one category.
 */
export function categoryFilterOptions(vendors: readonly VendorBalance[], show: Show) {
  const names = new Map<string, string>();
  for (const { categoryId, categoryName } of vendors) if (!names.has(categoryId)) names.set(categoryId, categoryName);
  if (names.size < 2) return [];
  return [...names].map(([id, label]) => ({
    id,
    label,
    count: vendors.filter(vendor => vendor.categoryId === id && matches(vendor, show)).length,
  }));
}

export const rowDetail = ({ categoryName, lastInvoiceDay }: VendorBalance): string =>
  `${categoryName} · ${lastInvoiceDay ? `last invoice ${formatDay(lastInvoiceDay)}` : 'no invoices yet'}`;

export function vendorPill({ retired, owedPaise }: VendorBalance): RowPill | null {
  if (retired) return { tone: 'neutral', label: 'Retired' };
  return owedPaise > 0 ? { tone: 'soon', label: 'Owed' } : null;
}
