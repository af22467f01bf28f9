export * from './details.ts';
export * from './list.ts';
