// Converts a package of tests to the texts in its form, and these texts to the request that saves the package.
import type { Package, PackageRequest } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { requireRowInFreshList } from '../../records/require-row-in-fresh-list.ts';
import { paiseOf, rupeesOf } from '../price-text.ts';

/**
 * `price` is the text as typed, in rupees, so the form can also hold an unfinished or invalid
 * amount.
 */
export interface PackageForm {
  name: string;
  shortCode: string;
  price: string;
  testIds: readonly string[];
}

export const BLANK: PackageForm = { name: '', shortCode: '', price: '', testIds: [] };

export const PRICE_WORDS = 'Enter the price in rupees, such as 420 or 420.50.';

export const formOf = ({ name, shortCode, pricePaise, testIds }: Package): PackageForm => ({
  name,
  shortCode,
  price: rupeesOf(pricePaise),
  testIds,
});

/**
 * Loads the whole list again and picks the package by id, so that an edit starts from the server's
 * current values.
 */
export const readPackage = async (api: Pick<Bridge, 'listPackages'>, id: string): Promise<Package> =>
  requireRowInFreshList(await api.listPackages(), one => one.id === id);

export const typedPrice = ({ price }: PackageForm): number | null => paiseOf(price) ?? null;

/**
 * Stops at the first problem, in the order name, price, tests, so the user gets one message at a
 * time. An empty short code isn't refused here. `active` isn't set either: the editor adds it for
 * a new package.
 */
export function buildPackageRequest(form: PackageForm): PackageRequest | { problem: string } {
  const name = form.name.trim();
  if (name === '') return { problem: 'Enter the package’s name.' };
  const pricePaise = typedPrice(form);
  if (pricePaise === null) return { problem: PRICE_WORDS };
  if (form.testIds.length === 0) return { problem: 'Pick at least one test for the package.' };
  return { shortCode: form.shortCode.trim(), name, pricePaise, testIds: [...form.testIds] };
}
