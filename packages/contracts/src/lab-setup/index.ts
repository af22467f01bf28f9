export * from './equipment.ts';
export * from './report-setup.ts';
export * from './signatory-limit.ts';
export * from './sources.ts';
