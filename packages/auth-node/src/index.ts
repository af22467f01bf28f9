export * from './secret-hashing.ts';
