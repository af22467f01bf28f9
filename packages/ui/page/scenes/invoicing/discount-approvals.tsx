/*
 * Defines scenes for the discounts that wait for approval. The fake server keeps the waiting
 * requests in one variable, and each decision takes its request out, so the next read is shorter.
 */
import type { DiscountRequest } from '@orvane/contracts';
import { ApprovalsScreen } from '../../../src/invoicing/discount-approvals/approvals-screen.tsx';
import { at } from '../../made-up-invoices.ts';
import { discountRequest } from '../../made-up-money.ts';
import type { Scene } from '../../scene.ts';

/**
 * The fixed clock keeps ages stable: the request placed at 11:54 is six minutes old at any real
 * time.
 */
const NOON = () => new Date(at('12:00'));

function waiting(requests: DiscountRequest[], loggedInOffline = false): Scene {
  let left = requests;
  return {
    whole: true,
    answers: {
      listDiscountRequests: () => left,
      // Approving and refusing have the same effect here, since only the id is read.
      decideDiscount: id => {
        left = left.filter(({ patientInvoiceId }) => patientInvoiceId !== id);
      },
    },
    shows: ({ api, shell }) => <ApprovalsScreen api={api} shell={shell} loggedInOffline={loggedInOffline} now={NOON} />,
  };
}

export const Three = waiting([
  discountRequest(3, { placedAt: at('11:54') }),
  discountRequest(1, { placedAt: at('16:00', '2026-10-31'), reasonName: null }),
  discountRequest(2, { note: 'Regular patient, asked for by Dr Nila', discountPaise: 1_234_550, grossPaise: 12_345_500 }),
]);
export const Empty = waiting([]);
export const LoggedInOffline = waiting([], true);
