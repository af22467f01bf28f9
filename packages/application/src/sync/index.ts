export * from './aggregates.ts';
export * from './apply-pulled.ts';
export type * from './conflict-store.ts';
export * from './errors.ts';
export * from './patient-state.ts';
export * from './pulled-payloads.ts';
export type * from './sync-store.ts';
