export * from './buttons/index.ts';
export * from './marks/index.ts';
export * from './notices/index.ts';
export * from './theme/index.ts';
export * from './waits/index.ts';
