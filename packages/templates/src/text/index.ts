export * from './measure.ts';
export * from './script-runs.ts';
export * from './split-by-font.ts';
export * from './wrap.ts';
