export * from './master.ts';
export * from './reference-rules.ts';
export * from './snapshot.ts';
export * from './tests.ts';
