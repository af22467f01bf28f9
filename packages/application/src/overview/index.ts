export * from './my-day.ts';
export * from './to-collect.ts';
