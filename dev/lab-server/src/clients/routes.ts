// The routes for the lab's clients, such as hospitals: their details, rates, debts, payments and statements.
import {
  clientOpeningBalanceRequestSchema,
  clientOpeningBalanceVoidRequestSchema,
  clientPaymentRequestSchema,
  issueStatementRequestSchema,
  saveClientRequestSchema,
  saveRateRequestSchema,
} from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import { z } from 'zod';
import { booksOf } from '../books/lab-books.ts';
import { known } from '../refusal.ts';
import { get, noInput, post, put, type Route, remove } from '../routes.ts';
import { clientBalances, clientDayBook, clientsOutstanding } from './accounts.ts';
import { recordPayment, setOpening, voidOpening } from './money.ts';
import { clientsSetup, removeRate, saveClient, saveRate } from './setup.ts';
import { issueStatement } from './statements.ts';

/**
 * `clientSetup` guards setting and voiding opening balances, which change a debt without an
 * invoice or payment. The other routes here need `clients`.
 */
const { clients, clientSetup } = PERMISSION_SETS;

/**
 * The month has the same format as in a statement request. It may be left out, and then
 * `clientBalances` receives undefined.
 */
const aMonth = z.object({ month: issueStatementRequestSchema.shape.month.optional() });
const someDays = z.object({ from: z.iso.date().optional(), to: z.iso.date().optional() });

/**
 * Fixed paths such as `/invoicing/clients/outstanding` also fit the pattern
 * `/invoicing/clients/:clientId`. Keep them above it: where routes are matched from top to bottom,
 * the pattern would take `outstanding` for a client id.
 */
export const clientRoutes: Route[] = [
  get('/invoicing/clients/setup', clients, noInput, ({ lab }) => clientsSetup(lab)),
  put('/invoicing/setup/clients/:id', clients, saveClientRequestSchema, saveClient),
  put(
    '/invoicing/setup/clients/:clientId/rates/:itemKind/:itemId',
    clients,
    saveRateRequestSchema.pick({ rate: true }),
    saveRate,
  ),
  remove('/invoicing/setup/clients/:clientId/rates/:itemKind/:itemId', clients, noInput, removeRate),

  get('/invoicing/clients', clients, aMonth, ({ lab }, { month }) => clientBalances(booksOf(lab), month)),
  get('/invoicing/clients/outstanding', clients, noInput, ({ lab }) => clientsOutstanding(booksOf(lab))),
  post('/invoicing/clients/openings/:openingId/void', clientSetup, clientOpeningBalanceVoidRequestSchema, voidOpening),
  get('/invoicing/clients/statements/:statementId', clients, noInput, ({ lab, param }) =>
    known(lab.setup.clientStatements, param('statementId')),
  ),

  get('/invoicing/clients/:clientId', clients, someDays, ({ lab, param }, days) =>
    clientDayBook(booksOf(lab), known(lab.setup.invoicing.clients, param('clientId')), days),
  ),
  post('/invoicing/clients/:clientId/payments', clients, clientPaymentRequestSchema, recordPayment),
  post('/invoicing/clients/:clientId/openings', clientSetup, clientOpeningBalanceRequestSchema, setOpening),
  get('/invoicing/clients/:clientId/statements', clients, noInput, ({ lab, param }) => {
    // The client is looked up first, so that an unknown id is refused instead of giving an empty
    // list.
    const { id } = known(lab.setup.invoicing.clients, param('clientId'));
    // New statements are appended, so this list is in order of issue, not of month. A month that
    // was issued again appears once for each issue: October, November and October again give
    // S-0001, S-0002 and S-0003.
    return lab.setup.clientStatements.filter(({ clientId }) => clientId === id);
  }),
  post('/invoicing/clients/:clientId/statements', clients, issueStatementRequestSchema, issueStatement),
];
