/*
 * Connects two addresses to the discount requests: one lists those that wait, the other decides
 * one of them. Both need the same `approvals` permissions, and the list is worked out from the
 * lab's books at each request.
 */
import { patientInvoiceDiscountDecisionRequestSchema } from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import { booksOf } from '../books/lab-books.ts';
import { get, noInput, post, type Route } from '../routes.ts';
import { decideDiscount, discountRequests } from './requests.ts';

const { approvals } = PERMISSION_SETS;

export const discountRoutes: Route[] = [
  get('/invoicing/discount-requests', approvals, noInput, ({ lab }) => discountRequests(booksOf(lab))),
  post(
    '/invoicing/discount-requests/:patientInvoiceId/decision',
    approvals,
    patientInvoiceDiscountDecisionRequestSchema,
    decideDiscount,
  ),
];
