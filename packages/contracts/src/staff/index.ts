export * from './directory.ts';
export * from './roles.ts';
export * from './settings.ts';
export * from './signatories.ts';
export * from './staff.ts';
export * from './time-zones.ts';
