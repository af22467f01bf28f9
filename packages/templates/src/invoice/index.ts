export * from './layout.ts';
export * from './make-invoice-row-builders.ts';
export * from './rows.ts';
