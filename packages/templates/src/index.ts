export * from './invoice/index.ts';
export * from './letterhead/index.ts';
export * from './page/index.ts';
export * from './report/index.ts';
export * from './table/index.ts';
export * from './text/index.ts';
