export * from './fit-text.ts';
export * from './table-report.ts';
