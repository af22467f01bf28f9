export * from './letterhead/index.ts';
export * from './page/index.ts';
export * from './table/index.ts';
export * from './text/index.ts';
