export * from './draw.ts';
export * from './fonts.ts';
export * from './measure.ts';
export * from './pictures.ts';
export * from './renderer.ts';
