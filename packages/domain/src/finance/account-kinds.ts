import type { ClosedMonth } from '@orvane/contracts';

export type AccountKind = ClosedMonth['accounts'][number]['kind'];

/** The lab's money accounts and their kinds. The server uses these account names when it sends the totals of a closed month. */
export const ACCOUNT_KINDS = {
  sales: 'income',
  'service-charge': 'income',
  // The lab passes tax on to the government. Tax still counts as income, because an invoice's whole total is recorded as a sale.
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
  // Cash taken out of a drawer to a place that the program doesn't track.
  'taken-out': 'asset',
  'opening-balances': 'equity',
} as const satisfies Record<string, AccountKind>;
