export * from './days.ts';
export * from './zoned-time.ts';
