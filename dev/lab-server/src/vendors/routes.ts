// The routes for vendors: their details, what the lab owes them, and the tests sent to outside labs.
import {
  dayRangeQuerySchema,
  saveVendorCategoryRequestSchema,
  saveVendorRequestSchema,
  type VendorOutlabStatement,
  type VendorOutlabStatementQuery,
  vendorOutlabStatementQuerySchema,
} from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import { booksOf } from '../books/lab-books.ts';
import { conflict, known } from '../refusal.ts';
import { outlabStatement } from '../reports/outlabs.ts';
import { type Ask, get, noInput, post, type Route } from '../routes.ts';
import { isOutlab } from '../sources.ts';
import { vendorBalances, vendorTab } from './accounts.ts';
import { saveVendor, saveVendorCategory } from './setup.ts';

/**
 * Saving a category needs the `settings` set, not the `vendorEditors` set that allows saving a
 * vendor.
 */
const { vendorReaders, vendorEditors, vendorCategoryReaders, settings, costReaders } = PERMISSION_SETS;

/**
 * The reading routes for vendors calculate their answer from `booksOf(lab)` on each request, while
 * the category list comes straight from the setup. Saving is passed on to handlers that take the
 * whole request, because they need its `change` function. A setup without vendors counts as an
 * empty list, so a request for a single vendor is then refused like one with an unknown id.
 */
export const vendorRoutes: Route[] = [
  get('/finance/vendors', vendorReaders, noInput, ({ lab }) => vendorBalances(booksOf(lab))),
  post('/finance/vendors', vendorEditors, saveVendorRequestSchema, saveVendor),
  get('/finance/vendors/:id', vendorReaders, dayRangeQuerySchema, ({ lab, param }, days) =>
    vendorTab(booksOf(lab), known(lab.setup.invoicing.vendors ?? [], param('id')), days),
  ),
  get('/finance/vendor-categories', vendorCategoryReaders, noInput, ({ lab }) => lab.setup.invoicing.vendorCategories ?? []),
  post('/finance/vendor-categories', settings, saveVendorCategoryRequestSchema, saveVendorCategory),
  get('/finance/outlab-statement', costReaders, vendorOutlabStatementQuerySchema, statement),
];

/**
 * The vendor is looked up before its kind is checked, so an unknown id is refused as not found,
 * and an existing supplier gets NOT_AN_OUTLAB.
 */
function statement({ lab }: Ask, { vendorId, from, to }: VendorOutlabStatementQuery): VendorOutlabStatement {
  const vendor = known(lab.setup.invoicing.vendors ?? [], vendorId);
  if (!isOutlab(lab.setup, vendorId)) throw conflict('NOT_AN_OUTLAB');
  return outlabStatement(booksOf(lab), vendor, { from, to });
}
