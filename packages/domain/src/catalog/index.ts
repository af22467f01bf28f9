export * from './decimal-rounding.ts';
export * from './formula.ts';
