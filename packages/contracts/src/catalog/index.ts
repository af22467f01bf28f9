export * from './master.ts';
export * from './price-lists.ts';
export * from './reference-rules.ts';
export * from './reviews.ts';
export * from './snapshot.ts';
export * from './test-edits.ts';
export * from './test-shapes.ts';
