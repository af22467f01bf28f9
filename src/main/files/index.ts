export { toCsv } from './csv.ts';
export { readTableFile } from './table-file.ts';
export * from './table-rows.ts';
export { writeXlsx } from './write-xlsx.ts';
