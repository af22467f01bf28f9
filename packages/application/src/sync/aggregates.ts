// The kinds of laboratory and finance records (aggregates) in the server's log of changes.

export const LAB_AGGREGATES = ['patient-order', 'lab-test-log', 'patient-invoice-handover'] as const;

export const FINANCE_AGGREGATES = [
  'voucher-entry',
  'voucher-entry-void',
  'vendor-entry-void',
  'cash-drawer-count',
  'cash-drawer-removal',
  'vendor-entry',
] as const;
export type FinanceAggregate = (typeof FINANCE_AGGREGATES)[number];

/** The parts of the lab's setup that a computer loads again when the server reports that they have changed. */
export const NOTED_SNAPSHOTS = ['catalog', 'invoicing', 'reportSetup'] as const;
export type NotedSnapshot = (typeof NOTED_SNAPSHOTS)[number];

export const isOneOf = <Kind extends string>(kinds: readonly Kind[], text: string): text is Kind =>
  kinds.some(kind => kind === text);
