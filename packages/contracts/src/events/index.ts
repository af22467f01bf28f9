export * from './event-types.ts';
export * from './loosen.ts';
export * from './snapshots.ts';
