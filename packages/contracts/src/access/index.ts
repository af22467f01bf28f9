export * from './lab-computers.ts';
export * from './login.ts';
export * from './passwords.ts';
export * from './server-console.ts';
export type * from './session.ts';
