export * from './entries.ts';
export * from './patients.ts';
export * from './pull.ts';
export * from './push.ts';
