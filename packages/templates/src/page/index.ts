export * from './formats.ts';
export * from './frame.ts';
export * from './geometry.ts';
export * from './marks.ts';
export * from './plain-letterhead.ts';
export * from './sizes.ts';
