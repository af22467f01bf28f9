export * from './day-instants.ts';
export * from './days.ts';
export * from './zoned-time.ts';
