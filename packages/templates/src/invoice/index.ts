export * from './layout.ts';
export * from './row-kinds.ts';
export * from './rows.ts';
