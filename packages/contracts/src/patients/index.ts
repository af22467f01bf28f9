export * from './patient-details.ts';
