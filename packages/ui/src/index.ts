export * from './access/index.ts';
export * from './app.tsx';
