export * from './chain-choice.ts';
export * from './flags.ts';
