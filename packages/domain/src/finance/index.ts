export * from './account-kinds.ts';
export * from './collection-statement.ts';
export * from './drawer.ts';
export * from './drawer-ledger.ts';
export * from './money-records.ts';
export * from './voucher-entry-check.ts';
