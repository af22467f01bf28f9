export * from './offline-login.ts';
export * from './permissions.ts';
