export type * from './bridge.ts';
export type * from './documents.ts';
export type * from './ipc.ts';
export * from './last-save.ts';
export * from './requests.ts';
export type * from './startup-status.ts';
export type * from './update-status.ts';
