export * from './copied-tests.ts';
export * from './handovers.ts';
export * from './lab-orders.ts';
export * from './lab-test-log.ts';
export * from './results.ts';
