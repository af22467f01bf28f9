export * from './invoice-number.ts';
export * from './money-checks.ts';
export * from './money-rounding.ts';
export * from './money-state.ts';
export * from './ready-at.ts';
export * from './totals.ts';
