export * from './flag-permissions.ts';
