export * from './grapheme-runs.ts';
export * from './measure.ts';
export * from './script-runs.ts';
export * from './wrap.ts';
