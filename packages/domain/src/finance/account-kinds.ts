import type { ClosedMonth } from '@orvane/contracts';

export type AccountKind = ClosedMonth['accounts'][number]['kind'];

/** The lab's chart of money accounts: the words in which the server tells how a closed month came out. */
export const ACCOUNT_KINDS = {
  sales: 'income',
  'service-charge': 'income',
  // Owed on, yet in the result: the day book books an invoice's whole total as its sale.
  tax: 'income',
  'patient-refunds': 'income',
  'patients-owe': 'asset',
  'refund-due': 'liability',
  'client-owes': 'asset',
  drawer: 'asset',
  mode: 'asset',
  expense: 'expense',
  income: 'income',
  'uncategorised-expense': 'expense',
  'outlab-cost': 'expense',
  'outlab-difference': 'expense',
  'vendor-owed': 'liability',
  'vendor-unbilled': 'liability',
  'drawer-difference': 'expense',
  // Cash that left a drawer for a place the lab doesn't follow.
  'taken-out': 'asset',
  'opening-balances': 'equity',
} as const satisfies Record<string, AccountKind>;
