export * from './flag-areas.ts';
export * from './list-flags.ts';
export * from './settle-flag.ts';
