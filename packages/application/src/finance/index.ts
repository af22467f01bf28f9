export * from './cash-drawer.ts';
export * from './day-book.ts';
export * from './office-rules.ts';
export * from './statement-records.ts';
export * from './statements.ts';
export * from './use-cases.ts';
export * from './vendor-charges.ts';
export * from './voids.ts';
