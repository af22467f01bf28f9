export * from './access-error.ts';
export type * from './auth-gateway.ts';
export { passwordDelayMs, type SecretHasher } from './secret-checks.ts';
export * from './session-manager.ts';
