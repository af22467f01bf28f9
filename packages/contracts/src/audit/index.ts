export * from './actions.ts';
export * from './events.ts';
export * from './log.ts';
export * from './storable.ts';
