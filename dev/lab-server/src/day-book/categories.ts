// Finds the income or expense category of a line in the day book.
import type { EntryKind } from '@orvane/contracts';
import type { Books } from '../books/books.ts';

export interface Category {
  id: string;
  name: string;
  kind: EntryKind;
}

export function entryCategory({ setup }: Books, categoryId: string): Category | null {
  return setup.invoicing.voucherEntryCategories?.find(({ id }) => id === categoryId) ?? null;
}

/**
 * Returns the expense category for a vendor's invoices. It is set in the vendor category. If it isn't set there, the vendor
 * category itself is used.
 */
export function vendorCategory(books: Books, vendorId: string): Category | null {
  const { vendors, vendorCategories } = books.setup.invoicing;
  const vendor = vendors?.find(({ id }) => id === vendorId);
  const category = vendorCategories?.find(({ id }) => id === vendor?.categoryId);
  if (!category) return null;
  const expense = category.voucherEntryCategoryId && entryCategory(books, category.voucherEntryCategoryId);
  return expense || { id: category.id, name: category.name, kind: 'expense' };
}
