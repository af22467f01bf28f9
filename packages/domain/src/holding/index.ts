export * from './closed-work.ts';
