export * from './logged-out.ts';
export * from './offline-login.ts';
export * from './permission-sets.ts';
export * from './permissions.ts';
