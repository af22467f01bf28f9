export * from './aggregates.ts';
export * from './apply-pulled.ts';
export * from './errors.ts';
export * from './patient-state.ts';
export * from './pulled-payloads.ts';
