export * from './design.ts';
export * from './terms.ts';
