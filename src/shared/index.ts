export type * from './bridge.ts';
export * from './ipc.ts';
export type * from './startup-status.ts';
export type * from './update-status.ts';
