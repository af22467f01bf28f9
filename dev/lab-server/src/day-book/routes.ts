// The routes for the day book, for closing months, and for the front desk's cash drawers.
import { cashLedgerQuerySchema, dayRangeQuerySchema } from '@orvane/contracts';
import { PERMISSION_SETS, type Permission } from '@orvane/domain';
import { booksOf } from '../books/lab-books.ts';
import { cashLedger, cashMismatches } from '../drawers/drawers.ts';
import { get, noInput, post, type Route } from '../routes.ts';
import { closedMonth, closeMonth, moneyMonths } from './months.ts';
import { dayBook } from './report.ts';

/**
 * Reading the day book and closing a month need different permission sets, so a user who can open
 * the month pages isn't thereby allowed to close one.
 */
const { dayBookReaders, monthClosers } = PERMISSION_SETS;
/**
 * A list with one entry, because the route helpers take a list of permissions. The annotation
 * makes the compiler check the string against `Permission`.
 */
const drawerOfficers: readonly Permission[] = ['cash-drawers.remove'];

/**
 * The month handlers take the lab itself, while the day book and drawer reports take its books, so
 * `booksOf` is called on each such request. `closeMonth` is passed without a wrapper and gets the
 * handler's arguments directly.
 */
export const dayBookRoutes: Route[] = [
  get('/finance/day-book', dayBookReaders, dayRangeQuerySchema, ({ lab }, days) => dayBook(booksOf(lab), days)),
  get('/finance/months', dayBookReaders, noInput, ({ lab }) => moneyMonths(lab)),
  get('/finance/months/:month', dayBookReaders, noInput, ({ lab, param }) => closedMonth(lab, param('month'))),
  post('/finance/months/:month/close', monthClosers, noInput, closeMonth),
  get('/finance/cash-mismatches', drawerOfficers, dayRangeQuerySchema, ({ lab }, days) => cashMismatches(booksOf(lab), days)),
  get('/finance/cash-ledger', drawerOfficers, cashLedgerQuerySchema, ({ lab }, query) => cashLedger(booksOf(lab), query)),
];
