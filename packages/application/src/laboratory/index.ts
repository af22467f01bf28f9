export * from './batches.ts';
export * from './entered-results.ts';
export * from './lab-deps.ts';
export * from './loaded-test.ts';
export * from './record-views.ts';
export * from './standing-records.ts';
export * from './write-record.ts';
