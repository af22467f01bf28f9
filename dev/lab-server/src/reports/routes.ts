// The routes for finance reports. Each report is calculated from the books at the time of the request.
import { type DayRangeQuery, dayRangeQuerySchema, instantRangeQuerySchema, salesQuerySchema } from '@orvane/contracts';
import { collectionStatement, PERMISSION_SETS, type PermissionNeed, seesTestCosts } from '@orvane/domain';
import type { Books } from '../books/books.ts';
import { booksOf } from '../books/lab-books.ts';
import { type Ask, get, type Route } from '../routes.ts';
import { discountsAndRefunds } from './discounts-and-refunds.ts';
import { outlabCosts } from './outlabs.ts';
import { paidOut } from './paid-out.ts';
import { clientReport, doctorReport, testReport } from './performance.ts';
import { sales } from './sales.ts';
import { departmentSales, priceAndCost } from './sold-items.ts';
import { turnaround } from './turnaround.ts';

/**
 * Two of the sets are renamed because `sales` and `turnaround` are already the names of imported
 * report functions.
 */
const { sales: salesReaders, dayBookReaders, costReaders, turnaround: turnaroundReaders } = PERMISSION_SETS;

/**
 * Makes a route for a report that needs only a range of days. The books come from `ask.lab`, the
 * lab whose data the person manages, which may differ from the lab of the computer. `ask` comes
 * last, so a report function that takes only books and days can be passed directly.
 */
const report = (path: string, need: PermissionNeed, make: (books: Books, days: DayRangeQuery, ask: Ask) => object): Route =>
  get(path, need, dayRangeQuerySchema, (ask, days) => make(booksOf(ask.lab), days, ask));

/**
 * The first two routes use `get` directly because their queries need other schemas. People who may
 * read sales can open the departments report, but its costs are filled in only if `seesTestCosts`
 * accepts their permissions. The reports on prices and outlab costs have no such reduced form, so
 * they need `costReaders`.
 */
export const reportRoutes: Route[] = [
  get('/finance/collection-statement', salesReaders, instantRangeQuerySchema, ({ lab }, range) =>
    collectionStatement({ ...booksOf(lab), ...range }),
  ),
  get('/finance/sales', salesReaders, salesQuerySchema, ({ lab }, query) => sales(booksOf(lab), query)),
  report('/finance/performance/patient-invoice-doctors', salesReaders, doctorReport),
  report('/finance/performance/clients', salesReaders, clientReport),
  report('/finance/performance/tests', salesReaders, testReport),
  report('/finance/turnaround', turnaroundReaders, (books, days, { lab }) =>
    turnaround(books, days, lab.setup.settings.sloAtRiskPercent),
  ),
  report('/finance/reports/departments', salesReaders, (books, days, { permissions }) =>
    departmentSales(books, days, seesTestCosts(permissions)),
  ),
  report('/finance/reports/price-and-cost', costReaders, priceAndCost),
  report('/finance/reports/discounts-and-refunds', salesReaders, discountsAndRefunds),
  report('/finance/reports/outlab-costs', costReaders, outlabCosts),
  report('/finance/reports/paid-out', dayBookReaders, paidOut),
];
